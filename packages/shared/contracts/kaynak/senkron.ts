/*
 * Declares the contracts for reading a connected accounting source: syncing a period, listing
 * earlier syncs, comparing trial balances, scheduling, and watching a backup folder. A sync
 * returns a row in the same shape that the history list uses, and the comparison then takes a
 * sync's id as its input. The scheduling and folder contracts give back the data source instead.
 * Nothing is read or written here: each procedure pairs schemas with access flags, and a closing
 * tuple gathers them.
 */
import { z } from 'zod';
import { syncDifferenceSchema } from '../../kaynak/sync/difference.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone, versionSchema } from '../fields.ts';
import { SOURCE_PERIOD_EXEMPT } from './baglanti.ts';
import { dataSourceSchema } from './kaynak.ts';

/** Whether opening and closing vouchers enter the trial balance. */
export const readingRuleFields = {
  openingRule: z.enum(['devir', 'haric']).default('devir'),
  closingRule: z.enum(['dahil', 'haric']).default('haric'),
};

/**
 * One row of the sync history. The end time, duration and result ids may be null, so a row can
 * stand without them, as when the source was unchanged and nothing new was written. rowsRead can't
 * be null: a sync that read nothing has to say 0.
 */
export const sourceSyncSchema = z.object({
  id: z.string(),
  dataSourceId: z.string(),
  startedAt: z.string(),
  finishedAt: nullableText,
  status: z.enum(['basarili', 'degisiklik_yok', 'hata']),
  periodLabel: nullableText,
  rowsRead: z.int(),
  durationMs: z.int().nullable(),
  trialBalanceId: nullableText,
  ledgerBatchId: nullableText,
  triggeredBy: z.enum(['elle', 'zamanlayici']),
  profileVerified: z.boolean(),
  sourceLabel: nullableText,
  diffSummary: nullableText,
  message: nullableText,
});
export type SourceSync = z.output<typeof sourceSyncSchema>;

/**
 * importId is required in both cases, so a "guncel" answer must still name an import.
 */
export const journalOutcomeSchema = z.object({
  /** "guncel": the same lines were stored already. */
  durum: z.enum(['yazildi', 'guncel']),
  importId: z.string(),
  satir: z.int(),
  mesaj: z.string(),
});
export type JournalOutcome = z.output<typeof journalOutcomeSchema>;

/**
 * An input without rules or force parses to openingRule "devir", closingRule "haric" and force
 * false. Callers must be ready for null ids and a null yevmiye even when the call itself succeeds.
 */
export const kaynakSenkron = defineProcedure({
  name: 'kaynak.senkron',
  description:
    'Kaynağın dönem fişlerini okur; taslak mizanı, yevmiyeyi ve muavini yazar. Kaynak değişmediyse, zorlanmadıkça yalnız geçmişe not düşer.',
  input: z.object({
    sourceId: idSchema,
    periodId: idSchema,
    ...readingRuleFields,
    force: z.boolean().default(false),
    jobId: jobIdSchema,
  }),
  output: z.object({
    sync: sourceSyncSchema,
    /** None when nothing changed, or the period has no vouchers. */
    trialBalanceId: nullableText,
    ledgerBatchId: nullableText,
    unchanged: z.boolean(),
    warnings: z.array(z.string()),
    yevmiye: journalOutcomeSchema.nullable(),
  }),
  permission: 'import',
  audit: true,
  periodExempt: 'Senkron, yükleme gibi taslak mizan üretir; kapanmış ayın kayıtları da okunur.',
});

export const kaynakSenkronlar = defineProcedure({
  name: 'kaynak.senkronlar',
  description: 'Kaynağın senkronlarını yeniden eskiye listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ sourceId: idSchema }),
  output: z.array(sourceSyncSchema),
  permission: 'read',
});

/**
 * Test replaced before reading rows: when it is true, an empty list doesn't mean that the two
 * trial balances agree.
 */
export const kaynakSenkronFark = defineProcedure({
  name: 'kaynak.senkronFark',
  description:
    'Senkronun mizanını aynı kaynağın önceki mizanıyla hesap hesap karşılaştırır. Hiçbir kaydı değiştirmez.',
  input: z.object({ syncId: idSchema }),
  output: z.object({
    previousSyncId: nullableText,
    /** Given when the period has no earlier trial balance and another one's stands in. */
    otherPeriodLabel: nullableText,
    /** Newer readings have taken the place of one of both, whose accounts aren't kept: nothing is known of the difference. */
    replaced: z.boolean(),
    rows: z.array(syncDifferenceSchema),
  }),
  permission: 'read',
});

/**
 * The schedule field is taken from dataSourceSchema itself, so what is accepted here can't drift
 * from what the source is returned with.
 */
export const kaynakZamanlama = defineProcedure({
  name: 'kaynak.zamanlama',
  description: 'Zamanlanmış senkronu açar veya kapatır. Profili doğrulanmamış kaynakta açmayı reddeder.',
  input: z.object({
    sourceId: idSchema,
    version: versionSchema,
    schedule: dataSourceSchema.shape.schedule,
    periodId: orNone(idSchema),
  }),
  output: dataSourceSchema,
  permission: 'import',
  audit: true,
  periodExempt: SOURCE_PERIOD_EXEMPT,
});

/**
 * "iptal" carries no source, so a caller must test status before reading one. With clear left out
 * it parses to false, which means picking a folder.
 */
export const kaynakKlasorSec = defineProcedure({
  name: 'kaynak.klasorSec',
  description: 'Programın yedeklerini bıraktığı klasörü seçtirip izlemeye alır veya izlemeyi kapatır.',
  input: z.object({ sourceId: idSchema, version: versionSchema, clear: z.boolean().default(false) }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('ok'), source: dataSourceSchema }),
    z.object({ status: z.literal('iptal') }),
  ]),
  permission: 'import',
  audit: true,
  auditFields: ['sourceId'],
  periodExempt: SOURCE_PERIOD_EXEMPT,
});

/**
 * "as const" keeps each procedure's own type at its place; a plain array would widen them to one
 * union. A contract added above must be listed here too.
 */
export const senkronContracts = [
  kaynakSenkron,
  kaynakSenkronlar,
  kaynakSenkronFark,
  kaynakZamanlama,
  kaynakKlasorSec,
] as const;
