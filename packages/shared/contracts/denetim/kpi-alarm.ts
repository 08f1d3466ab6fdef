/*
 * Declares the contracts for alarm thresholds on a company's ratios: listing, adding, correcting,
 * changing the status and reading past alarms. Every call names its company. The three writes
 * answer with the full threshold, whose `version` a caller sends with its next correction or
 * status change.
 */
import { z } from 'zod';
import { KPI_OPERATORS, WATCH_STATUSES } from '../../denetim/kpi.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, reasonSchema, versionSchema } from '../fields.ts';

const operator = z.enum(KPI_OPERATORS);
const status = z.enum(WATCH_STATUSES);

const kpiSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  ratioCode: z.string(),
  ratioName: z.string(),
  unit: z.string(),
  operator,
  threshold: z.string(),
  active: z.boolean(),
  lastTriggeredAt: nullableText,
  lastRunId: nullableText,
  lastValue: nullableText,
  status,
  version: z.int(),
  note: nullableText,
  createdAt: z.string(),
  updatedAt: z.string(),
});
export type KpiThreshold = z.output<typeof kpiSchema>;

const ofCompany = z.object({ companyId: idSchema });
/**
 * A bare shape, so it can be spread into an `extend` next to other fields. Adding a threshold
 * doesn't use it, as there is no id or version yet.
 */
const ofThreshold = { id: idSchema, version: versionSchema };
/**
 * The threshold travels as text with a dot and up to 8 decimals: 12.5 percent is '0.125', while
 * '0,125' and '.5' are refused.
 */
const fields = ofCompany.extend({
  ratioCode: z.string().max(60),
  operator,
  /** In the ratio's own scale: a percentage as a fraction. */
  threshold: z.string().regex(/^-?\d{1,15}(\.\d{1,8})?$/, 'Eşik değeri sayı olmalıdır (ör. 1,2).'),
  note: optionalText(500),
});
const reads = { input: ofCompany, permission: 'read', module: 'analiz' } as const;
const writes = {
  output: kpiSchema,
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'KPI eşiği bir izleme ayarıdır; muhasebe tutarını değiştirmez.',
} as const;

export const kpiAlarmListe = defineProcedure({
  name: 'kpiAlarm.liste',
  description: 'Şirketin KPI eşiklerini, arşivdekilerle birlikte listeler. Hiçbir kaydı değiştirmez.',
  output: z.array(kpiSchema),
  ...reads,
});

export const kpiAlarmEkle = defineProcedure({
  name: 'kpiAlarm.ekle',
  description: 'Şirketin bir oranına alarm eşiği koyar. Analizde saklanmayan oranı reddeder.',
  input: fields,
  ...writes,
});

/**
 * Takes the full set of fields, not only the changed ones. A note left out arrives as null, just
 * like one that was emptied, so a caller should send the old note again to keep it.
 */
export const kpiAlarmGuncelle = defineProcedure({
  name: 'kpiAlarm.guncelle',
  description: 'Bir KPI eşiğini düzeltir. Yeni değer dönemlerin son analizlerine arka planda uygulanır.',
  input: fields.extend(ofThreshold),
  ...writes,
});

/**
 * Status has a call of its own because it needs a reason, also when a threshold is switched on
 * again; the correction above accepts no status.
 */
export const kpiAlarmDurum = defineProcedure({
  name: 'kpiAlarm.durum',
  description:
    'Bir KPI eşiğini gerekçeyle durdurur, etkinleştirir ya da arşive alır. Arşive almak silme yetkisi ister.',
  input: ofCompany.extend({ ...ofThreshold, status, reason: reasonSchema }),
  ...writes,
});

export const kpiAlarmGecmis = defineProcedure({
  name: 'kpiAlarm.gecmis',
  description: 'Şirketin son KPI alarmlarını, en yenisi önce verir. Hiçbir kaydı değiştirmez.',
  output: z.array(
    z.object({
      id: z.string(),
      title: z.string(),
      body: nullableText,
      severity: z.string(),
      status: z.string(),
      createdAt: z.string(),
      resolvedAt: nullableText,
    }),
  ),
  ...reads,
});

export const kpiAlarmContracts = [
  kpiAlarmListe,
  kpiAlarmEkle,
  kpiAlarmGuncelle,
  kpiAlarmDurum,
  kpiAlarmGecmis,
] as const;
