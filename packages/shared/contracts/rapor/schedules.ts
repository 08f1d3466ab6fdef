/*
 * Sets the shape of the calls that keep and run scheduled reports, and derives the record type
 * from the schema they answer with. The list is a plain read, while the writes share one set of
 * audit and permission settings. A write that names an existing schedule carries its id, and its
 * version where it changes the record. The writes give the schedule back in the form the list
 * uses, so a caller can replace its row with the answer.
 */
import { z } from 'zod';
import { REPORT_FORMATS } from '../../rapor/formats.ts';
import { REPORT_SCHEDULES, SCHEDULE_RESULTS, SCHEDULE_STATUSES } from '../../rapor/schedule.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone, reasonSchema, recordMetaSchema, versionSchema } from '../fields.ts';
import { reportCodeSchema, reportParamsSchema } from '../report-params.ts';
import { addressesSchema } from './share.ts';

/**
 * Spread into both the stored record and the save input, so a change here alters what is read and
 * what is accepted at once.
 */
const timing = {
  format: z.enum(REPORT_FORMATS),
  schedule: z.enum(REPORT_SCHEDULES),
  dayOf: z.int(),
  timeOfDay: z.string(),
};

/**
 * A last result outside SCHEDULE_RESULTS is read as null, because of the catch. Without it one
 * such record would fail the whole list, as the output is an array of these.
 */
const scheduledReportSchema = recordMetaSchema.extend({
  ...timing,
  id: z.string(),
  name: z.string(),
  reportCode: z.string(),
  /** null when the report is no longer registered. */
  reportTitle: nullableText,
  moduleId: z.string(),
  params: z.record(z.string(), z.union([z.string(), z.boolean(), z.null()])),
  companyId: nullableText,
  templateId: nullableText,
  outputFolder: z.string(),
  emailTo: z.array(z.string()),
  lastRunAt: nullableText,
  lastResult: z.enum(SCHEDULE_RESULTS).nullable().catch(null),
  lastMessage: nullableText,
  /** Why an active schedule doesn't run for now. */
  resting: nullableText,
  /** Only of a schedule that runs; it lies in the past while a run is due. */
  nextRunAt: nullableText,
  status: z.enum(SCHEDULE_STATUSES),
});
export type ScheduledReport = z.output<typeof scheduledReportSchema>;

export const raporScheduleList = defineProcedure({
  name: 'rapor.scheduleList',
  description:
    'Kullanıcının şirketlerine ait zamanlanmış raporları son sonuçları ve sonraki çalışma zamanlarıyla listeler.',
  input: z.object({ includeArchived: z.boolean().default(false) }),
  output: z.array(scheduledReportSchema),
  permission: 'read',
  module: 'rapor',
});

/**
 * Spread after a contract's own fields, so it wins over an equal key written before it.
 */
const writing = {
  output: scheduledReportSchema,
  permission: 'export',
  module: 'rapor',
  audit: true,
  periodExempt: 'Rapor zamanlamak hiçbir ayın kaydını değiştirmez.',
} as const;

/**
 * Id and version are optional because the same call adds and corrects. The name is trimmed before
 * it is measured, so one of spaces alone is refused as empty. The report code goes through two
 * schemas: an empty one stops at the first with its own sentence, and the second then sets the
 * length limit.
 */
export const raporScheduleSave = defineProcedure({
  name: 'rapor.scheduleSave',
  description:
    'Zamanlanmış rapor ekler ya da düzeltir. Kaydeden kullanıcı raporu üretebilmeli ve parametrelerindeki şirketleri görebilmelidir.',
  input: z.object({
    ...timing,
    id: idSchema.optional(),
    version: versionSchema.optional(),
    name: z
      .string()
      .trim()
      .min(1, 'Zamanlamaya bir ad verin.')
      .max(120, 'En fazla 120 karakter yazılabilir.'),
    reportCode: z.string().min(1, 'Üretilecek raporu seçin.').pipe(reportCodeSchema),
    params: reportParamsSchema,
    templateId: orNone(z.string().max(100)),
    outputFolder: z.string().max(1000),
    emailTo: addressesSchema,
  }),
  ...writing,
});

export const raporScheduleStatus = defineProcedure({
  name: 'rapor.scheduleStatus',
  description: 'Zamanlanmış raporu duraklatır, sürdürür, arşive alır ya da arşivden çıkarır.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(SCHEDULE_STATUSES),
    reason: reasonSchema,
  }),
  ...writing,
});

/**
 * The output has to stand after the spread: placed before it, the one in `writing` would replace
 * it and the report's id would be lost from the answer.
 */
export const raporScheduleRun = defineProcedure({
  name: 'rapor.scheduleRun',
  description:
    'Zamanlanmış raporu çağıranın yetkileriyle hemen üretir, klasörüne kaydeder ve alıcıları varsa e-postayla gönderir.',
  input: z.object({ id: idSchema }),
  ...writing,
  output: z.object({ schedule: scheduledReportSchema, reportId: z.string() }),
});

export const scheduleContracts = [
  raporScheduleList,
  raporScheduleSave,
  raporScheduleStatus,
  raporScheduleRun,
] as const;
