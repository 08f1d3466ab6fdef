/*
 * Declares the way from an unknown database to a verified mapping. Discovery reads tables and
 * columns and ranks candidates, a preview shows the first rows of one table, and a mapping is then
 * saved as the source's own profile. That mapping can be tried on a date range, and comparing it
 * with an Excel trial balance settles whether the profile counts as verified. Profiles can also be
 * listed, written to a JSON file and taken in from one. The discovery result comes first, because
 * previewing and saving accept just the tables seen in it.
 */
import { z } from 'zod';
import { candidatesSchema, profileNameSchema, TABLE_ROLES } from '../../kaynak/mapping/profile.ts';
import { sourceMappingSchema } from '../../kaynak/mapping/schema.ts';
import { discoveredTableSchema, tableSuggestionSchema } from '../../kaynak/mapping/suggestions.ts';
import { ACCOUNTING_PROGRAMS } from '../../kaynak/programs.ts';
import { derivationStatsSchema, derivedLineSchema } from '../../kaynak/sync/derive.ts';
import { excelComparisonSchema } from '../../kaynak/sync/excel-comparison.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, isoDateSchema, nullableText, versionSchema } from '../fields.ts';
import { SOURCE_PERIOD_EXEMPT } from './baglanti.ts';
import { dataSourceSchema } from './kaynak.ts';
import { readingRuleFields } from './senkron.ts';

/**
 * Spread into the operations here that need more than the read permission. They are audited and
 * exempt from the period lock, since a source belongs to no single month.
 */
const write = { audit: true, periodExempt: SOURCE_PERIOD_EXEMPT } as const;
/**
 * What reads from the source takes this pair: the source to read and the id under which the caller
 * can follow or stop the job. Saving a mapping and handling profile files do without it.
 */
const sourceJob = z.object({ sourceId: idSchema, jobId: jobIdSchema });

/** The answer of an operation that opens a file dialog. */
const unlessCancelled = <Fields extends z.ZodRawShape>(fields: Fields) =>
  z.union([z.object({ status: z.literal('ok'), ...fields }), z.object({ status: z.literal('iptal') })]);

/**
 * Each role in TABLE_ROLES must have an entry in `suggestions`, as a record over an enum is
 * exhaustive in Zod 4; a role without a candidate gets an empty list. `truncated` tells that the
 * list of tables is not complete.
 */
const discoverySchema = z.object({
  sourceId: z.string(),
  database: nullableText,
  fetchedAt: z.string(),
  tables: z.array(discoveredTableSchema),
  suggestions: z.record(z.enum(TABLE_ROLES), z.array(tableSuggestionSchema)),
  candidateProfile: nullableText,
  truncated: z.boolean(),
});
export type Discovery = z.output<typeof discoverySchema>;

export const kaynakKesif = defineProcedure({
  name: 'kaynak.kesif',
  description:
    'Kaynağın tablolarını ve sütunlarını okuyup saklar, eşleme için aday tabloları sıralar. Yazma yetkili kullanıcıyı reddeder.',
  input: sourceJob,
  output: discoverySchema,
  permission: 'create',
  ...write,
});

/**
 * Answers from the store without reaching the server, so it can be called while the server is
 * down. Null stands for a source that has no stored discovery yet.
 */
export const kaynakSonKesif = defineProcedure({
  name: 'kaynak.sonKesif',
  description:
    'Kaynağın son keşifte görülen tablolarını sunucuya bağlanmadan verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ sourceId: idSchema }),
  output: discoverySchema.nullable(),
  permission: 'read',
});

/**
 * Cells are text or null whatever the column's type was, so a caller must not expect numbers or
 * dates. Each row is a plain array, to be read by position against `columns`.
 */
const tablePreviewSchema = z.object({
  columns: z.array(z.string()),
  rows: z.array(z.array(nullableText)),
  durationMs: z.number(),
});
export type TablePreview = z.output<typeof tablePreviewSchema>;

/**
 * The schema limits the names to 128 characters, the length of a SQL Server identifier. That the
 * table was seen in the last discovery can't be told from the input alone and is left to the
 * handler.
 */
export const kaynakTabloOnizle = defineProcedure({
  name: 'kaynak.tabloOnizle',
  description: 'Son keşifte görülen bir tablonun ilk satırlarını okur; okumayı denetim izine yazar.',
  input: sourceJob.extend({ schema: z.string().max(128), table: z.string().max(128) }),
  output: tablePreviewSchema,
  permission: 'create',
  ...write,
});

/**
 * Saving always leaves a profile that has to be verified again, even after a small change, since
 * the earlier comparison was made with another mapping. The version is that of the source the
 * caller last read.
 */
export const kaynakEslemeKaydet = defineProcedure({
  name: 'kaynak.eslemeKaydet',
  description:
    'Eşlemeyi kaynağın kendi profili olarak kaydeder; profil yeniden doğrulanmalıdır. Keşifte görülmeyen tablo ve sütunu reddeder.',
  input: z.object({
    sourceId: idSchema,
    version: versionSchema,
    name: profileNameSchema,
    mapping: sourceMappingSchema,
  }),
  output: z.object({ source: dataSourceSchema }),
  permission: 'create',
  ...write,
});

/**
 * Used by both the preview and the Excel comparison, so the two read under the same rules. ISO
 * dates sort as text in calendar order, which is why a plain comparison is enough. A range of one
 * day passes, because equal dates are allowed; an end one day before the start fails, and the
 * message is shown at `periodEnd`.
 */
const rangeSchema = sourceJob
  .extend({ periodStart: isoDateSchema, periodEnd: isoDateSchema, ...readingRuleFields })
  .refine(({ periodStart, periodEnd }) => periodStart <= periodEnd, {
    path: ['periodEnd'],
    error: 'Dönem sonu, dönem başından önce olamaz.',
  });

/**
 * The answer carries the lines with their totals and warnings because nothing is saved: the caller
 * has no record to fetch them from later.
 */
const trialBalancePreviewSchema = z.object({
  sourceLabel: z.string(),
  profileVerified: z.boolean(),
  lines: z.array(derivedLineSchema),
  totals: z.object({
    debitTotal: figureDtoSchema,
    creditTotal: figureDtoSchema,
    debitBalance: figureDtoSchema,
    creditBalance: figureDtoSchema,
  }),
  stats: derivationStatsSchema,
  warnings: z.array(z.string()),
  readAt: z.string(),
  durationMs: z.number(),
});
export type TrialBalancePreview = z.output<typeof trialBalancePreviewSchema>;

export const kaynakMizanOnizle = defineProcedure({
  name: 'kaynak.mizanOnizle',
  description:
    'Eşlemenin seçilen aralıkta verdiği mizanı okur; mizanı kaydetmez, okumayı denetim izine yazar.',
  input: rangeSchema,
  output: trialBalancePreviewSchema,
  permission: 'create',
  ...write,
});

/**
 * `profileVerified` is the state after the comparison, which itself sets or removes the
 * verification.
 */
const verificationSchema = excelComparisonSchema.extend({
  fileName: z.string(),
  warnings: z.array(z.string()),
  profileVerified: z.boolean(),
});
export type ExcelVerification = z.output<typeof verificationSchema>;

/**
 * This can take a verification away as well as give it: a difference of zero verifies the profile,
 * and a difference of any other size removes what was there. If the user closes the file dialog
 * the answer is 'iptal' and has no `comparison`, so `status` must be checked first.
 */
export const kaynakExcelDogrula = defineProcedure({
  name: 'kaynak.excelDogrula',
  description:
    'Eşlemenin verdiği mizanı programdan alınan Excel mizanıyla karşılaştırır. Fark sıfırsa profili doğrular, değilse doğrulamayı kaldırır.',
  input: rangeSchema,
  output: unlessCancelled({ comparison: verificationSchema }),
  permission: 'create',
  ...write,
});

/**
 * `mapping` may be null, as a profile can consist of candidates alone; `hasMapping` says so
 * without looking into it.
 */
const profileViewSchema = z.object({
  id: z.string(),
  program: z.enum(ACCOUNTING_PROGRAMS),
  name: z.string(),
  versionHint: nullableText,
  verified: z.enum(['dogrulandi', 'dogrulanmali']),
  verifiedAt: nullableText,
  verificationNote: nullableText,
  source: z.enum(['yerlesik', 'kullanici', 'paket']),
  note: z.string(),
  hasMapping: z.boolean(),
  mapping: sourceMappingSchema.nullable(),
  candidates: candidatesSchema,
  version: versionSchema,
});
export type SourceProfileView = z.output<typeof profileViewSchema>;

export const kaynakProfiller = defineProcedure({
  name: 'kaynak.profiller',
  description: 'Kullanıcının görebildiği kaynak profillerini listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(profileViewSchema),
  permission: 'read',
});

/**
 * Names `auditFields` itself, so the audit entry tells which profile left the program. The spread
 * before it sets no such field and is not overridden.
 */
export const kaynakProfilDisaAktar = defineProcedure({
  name: 'kaynak.profilDisaAktar',
  description:
    'Kaynak profilini kullanıcının seçtiği JSON dosyasına yazar. Dosyada bağlantı bilgisi bulunmaz.',
  input: z.object({ profileId: idSchema }),
  output: unlessCancelled({ fileName: z.string() }),
  permission: 'export',
  ...write,
  auditFields: ['profileId'],
});

/**
 * The input is empty because the file is chosen in the dialog. The profile arrives unverified even
 * if it was verified where it was exported, so it has to pass the Excel comparison here.
 */
export const kaynakProfilIceAktar = defineProcedure({
  name: 'kaynak.profilIceAktar',
  description: 'Seçilen JSON dosyasındaki kaynak profilini doğrulanmamış yeni bir profil olarak ekler.',
  input: z.object({}),
  output: unlessCancelled({ profile: profileViewSchema, fileName: z.string() }),
  permission: 'import',
  ...write,
});

export const kesifContracts = [
  kaynakKesif,
  kaynakSonKesif,
  kaynakTabloOnizle,
  kaynakEslemeKaydet,
  kaynakMizanOnizle,
  kaynakExcelDogrula,
  kaynakProfiller,
  kaynakProfilDisaAktar,
  kaynakProfilIceAktar,
] as const;
