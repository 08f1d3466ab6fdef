import { z } from 'zod';
import { FIGURE_STATUSES } from '../../money/figure.ts';
import { REPORT_COLUMN_TYPES } from '../../rapor/document.ts';
import { REPORT_FORMATS } from '../../rapor/formats.ts';
import { EXPORT_COMPANY_IDS_MAX } from '../../rapor/limits.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, nullableText, orNone } from '../fields.ts';
import { reportCodeSchema, reportParamsSchema } from '../report-params.ts';

const reportSourceSchema = z.object({
  code: reportCodeSchema,
  params: reportParamsSchema,
  templateId: orNone(z.string().max(100)),
});

const scalarSchema = z.union([z.string(), z.number(), z.boolean(), z.null()]);
const cellSchema = z.union([
  scalarSchema,
  z.object({
    value: scalarSchema.optional(),
    status: z.enum(FIGURE_STATUSES).optional(),
    note: z.string().optional(),
  }),
]);

/** A table as a screen shows it. */
const tableSourceSchema = z.object({
  title: z.string().trim().min(1).max(300),
  scope: orNone(z.string().max(1000)),
  /** The table's storage key, its module first. */
  source: orNone(z.string().max(200)),
  companyIds: z.array(idSchema).max(EXPORT_COMPANY_IDS_MAX).optional(),
  columns: z
    .array(
      z.object({
        key: z.string().min(1).max(200),
        label: z.string().max(300),
        type: z.enum(REPORT_COLUMN_TYPES).optional(),
        currency: currencySchema.optional(),
        decimals: z.int().min(0).max(12).optional(),
      }),
    )
    .min(1, 'Dışa aktarılacak sütun yok. Sütunlar menüsünden en az bir sütunu gösterin.')
    .max(200),
  rows: z.array(z.record(z.string(), cellSchema)),
});
export type TableSource = z.output<typeof tableSourceSchema>;

const outputFields = {
  format: z.enum(REPORT_FORMATS),
  /** Opens the saved file with its program. */
  openAfter: z.boolean().default(false),
};

const generatedReportSchema = z.object({
  id: z.string(),
  moduleId: z.string(),
  reportCode: z.string(),
  title: z.string(),
  format: z.enum(REPORT_FORMATS),
  fileName: z.string(),
  sizeBytes: z.int(),
  sha256: z.string(),
  companyId: nullableText,
  periodId: nullableText,
  filters: z.record(z.string(), z.unknown()),
  templateId: nullableText,
  scheduledReportId: nullableText,
  createdAt: z.string(),
  createdBy: nullableText,
  createdByName: nullableText,
  /** The file still lies where it was saved. */
  fileExists: z.boolean(),
});
export type GeneratedReport = z.output<typeof generatedReportSchema>;

/** The answer of every operation that saves a report; "iptal" when the user closed the save dialog. */
export const reportOutputSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('ok'), report: generatedReportSchema, opened: z.boolean() }),
  z.object({ status: z.literal('iptal') }),
]);
export type ReportOutput = z.output<typeof reportOutputSchema>;

const NO_MONTH = 'Rapor üretmek hiçbir ayın kaydını değiştirmez.';

/** Asks for every row of every table. */
const tam = z.boolean().default(false);

export const raporPreview = defineProcedure({
  name: 'rapor.preview',
  description:
    'Bir raporu ya da ekran tablosunu kaydedilecek dosyanın içeriğiyle HTML sayfası olarak verir; istenmedikçe tabloların yalnız ilk satırlarını gösterir. Hiçbir kaydı değiştirmez.',
  input: z.discriminatedUnion('tur', [
    reportSourceSchema.extend({ tur: z.literal('rapor'), tam }),
    tableSourceSchema.extend({ tur: z.literal('tablo'), tam }),
  ]),
  output: z.object({
    title: z.string(),
    html: z.string(),
    /** A table was cut to its first rows. */
    kesildi: z.boolean(),
    gosterilenSatir: z.int(),
    toplamSatir: z.int(),
  }),
  permission: 'export',
  module: 'rapor',
});
export type ReportPreview = z.output<typeof raporPreview.output>;

export const raporGenerate = defineProcedure({
  name: 'rapor.generate',
  description: 'Bir raporu istenen biçimde üretir ve kullanıcının seçtiği yere kaydeder.',
  input: reportSourceSchema.extend(outputFields),
  output: reportOutputSchema,
  permission: 'export',
  module: 'rapor',
  audit: true,
  periodExempt: NO_MONTH,
});

export const raporExportTable = defineProcedure({
  name: 'rapor.exportTable',
  description:
    'Bir tabloyu ekranda göründüğü gibi kullanıcının seçtiği yere kaydeder. Biçimin taşıyabileceğinden uzun tabloyu reddeder.',
  input: tableSourceSchema.extend(outputFields),
  output: reportOutputSchema,
  permission: 'export',
  module: 'rapor',
  audit: true,
  periodExempt: NO_MONTH,
});

export const raporHistory = defineProcedure({
  name: 'rapor.history',
  description: 'Kullanıcının görebildiği kaydedilmiş raporları en yenisi başta olmak üzere listeler.',
  input: z.object({
    reportCode: reportCodeSchema.optional(),
    companyId: idSchema.optional(),
    limit: z.int().min(1).max(500).default(100),
  }),
  output: z.array(generatedReportSchema),
  permission: 'read',
  module: 'rapor',
});

export const raporShowInFolder = defineProcedure({
  name: 'rapor.showInFolder',
  description: 'Kaydedilmiş bir raporun klasörünü açar. Dosya yerinde değilse reddeder.',
  input: z.object({ id: idSchema }),
  output: z.object({}),
  permission: 'read',
  module: 'rapor',
});

export const raporContracts = [
  raporPreview,
  raporGenerate,
  raporExportTable,
  raporHistory,
  raporShowInFolder,
] as const;
