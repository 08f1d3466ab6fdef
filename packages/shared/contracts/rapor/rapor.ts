import { z } from 'zod';
import { MODULE_IDS } from '../../access/modules.ts';
import { PERMISSIONS } from '../../access/permissions.ts';
import { FIGURE_STATUSES, type FigureStatus } from '../../money/figure.ts';
import { REPORT_COLUMN_TYPES } from '../../rapor/document.ts';
import { REPORT_FORMATS } from '../../rapor/formats.ts';
import { EXPORT_COMPANY_IDS_MAX } from '../../rapor/limits.ts';
import { OWN_DOCUMENTS } from '../../rapor/own-documents.ts';
import { REPORT_PARAM_TYPES } from '../../rapor/params.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, nullableText, orNone } from '../fields.ts';
import { reportCodeSchema, reportParamsSchema } from '../report-params.ts';

const reportSourceSchema = z.object({
  code: reportCodeSchema,
  params: reportParamsSchema,
  templateId: orNone(z.string().max(100)),
});

type TableScalar = string | number | boolean | null;

interface TableCellRecord {
  value?: TableScalar;
  status?: FigureStatus;
  note?: string;
  /** Nothing is awaited: its amounts allow no value. */
  notCalculable?: true;
  /** Where the rows of one column differ in it. */
  currency?: string;
}

type TableRow = Readonly<Record<string, TableScalar | TableCellRecord>>;

const isScalar = (value: unknown): boolean =>
  typeof value === 'string' || typeof value === 'boolean' || value === null || Number.isFinite(value);

const isCellRecord = ({ value, status, note, notCalculable, currency }: Record<string, unknown>): boolean =>
  (value === undefined || isScalar(value)) &&
  (status === undefined || FIGURE_STATUSES.some((known) => known === status)) &&
  (note === undefined || typeof note === 'string') &&
  (notCalculable === undefined || notCalculable === true) &&
  (currency === undefined || currencySchema.safeParse(currency).success);

/** By hand, because a schema takes half a second for the cells of 50,000 rows, and a tenth for the rows alone. */
function isTableRow(row: unknown): boolean {
  if (typeof row !== 'object' || row === null || Array.isArray(row)) return false;
  for (const cell of Object.values(row))
    if (!isScalar(cell) && !(typeof cell === 'object' && !Array.isArray(cell) && isCellRecord(cell)))
      return false;
  return true;
}

/** A table as a screen shows it. */
const tableSourceSchema = z.object({
  title: z.string().trim().min(1).max(300),
  scope: orNone(z.string().max(1000)),
  /** The period of the figures, for the file's name. */
  period: orNone(z.string().max(100)),
  /** The analysis whose figures these are. */
  runId: orNone(idSchema),
  /** The table's storage key, its module first. */
  source: orNone(z.string().max(200)),
  /** What its screen takes. */
  module: z.enum(MODULE_IDS).optional(),
  permission: z.enum(PERMISSIONS).optional(),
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
  rows: z.custom<TableRow[]>((rows) => Array.isArray(rows) && rows.every(isTableRow)),
  totals: z.custom<TableRow>(isTableRow).optional(),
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
  /** Its figures rest on an analysis that counts no more. */
  analysisWithdrawn: z.boolean(),
  /** The period was analysed anew since, from corrected books for instance. */
  analysisRenewed: z.boolean(),
  /** The customers' ledgers were read anew since. */
  ledgerRenewed: z.boolean(),
  /** Why the saved result that it prints no longer fits. */
  resultOutdated: nullableText,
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
    'Bir raporu, ekran tablosunu ya da hesap belgesini kaydedilecek dosyanın içeriğiyle HTML sayfası olarak verir; istenmedikçe tabloların yalnız ilk satırlarını gösterir. Hiçbir kaydı değiştirmez.',
  input: z.discriminatedUnion('tur', [
    reportSourceSchema.extend({ tur: z.literal('rapor'), tam }),
    tableSourceSchema.extend({ tur: z.literal('tablo'), tam }),
    /** `girdi` is the input of the operation that saves that document. */
    z.object({
      tur: z.literal('ozel'),
      kaynak: z.enum(OWN_DOCUMENTS),
      girdi: z.record(z.string(), z.unknown()),
      tam,
    }),
  ]),
  output: z.object({
    title: z.string(),
    /** Of a page with 50,000 rows, which the window would have to take all at once. */
    html: z.array(z.string()),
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

export const raporGenerateSample = defineProcedure({
  name: 'rapor.generateSample',
  description: 'Marka ve şablon ayarlarını gösteren, gerçek veri içermeyen örnek bir rapor kaydeder.',
  input: z.object(outputFields),
  output: reportOutputSchema,
  permission: 'export',
  module: 'rapor',
  audit: true,
  periodExempt: NO_MONTH,
});

const catalogEntrySchema = z.object({
  code: z.string(),
  moduleId: z.enum(MODULE_IDS),
  title: z.string(),
  description: z.string(),
  formats: z.array(z.enum(REPORT_FORMATS)).readonly(),
  params: z
    .array(
      z.object({
        key: z.string(),
        label: z.string(),
        type: z.enum(REPORT_PARAM_TYPES),
        required: z.boolean().optional(),
        options: z
          .array(z.object({ value: z.string(), label: z.string() }))
          .readonly()
          .optional(),
        defaultValue: z.union([z.string(), z.boolean()]).nullish(),
        hint: z.string().optional(),
      }),
    )
    .readonly(),
  /** Why the user may not produce it. */
  lockedReason: nullableText,
});
export type CatalogReport = z.output<typeof catalogEntrySchema>;

export const raporCatalog = defineProcedure({
  name: 'rapor.catalog',
  description: 'Bütün raporları parametreleri ve, kullanıcı üretemiyorsa, nedeniyle listeler.',
  input: z.object({}),
  output: z.array(catalogEntrySchema),
  permission: 'read',
  module: 'rapor',
});

export const raporBanks = defineProcedure({
  name: 'rapor.banks',
  description: 'Bir raporun banka parametresi için seçilebilecek bankaları verir.',
  input: z.object({}),
  output: z.array(z.object({ id: z.string(), name: z.string() })),
  permission: 'read',
  module: 'rapor',
});

export const raporHistory = defineProcedure({
  name: 'rapor.history',
  description: 'Kullanıcının görebildiği kaydedilmiş raporları en yenisi başta olmak üzere listeler.',
  input: z.object({
    reportCode: reportCodeSchema.optional(),
    companyId: idSchema.optional(),
    /** Words of the report, its module, its file or its company. */
    search: z.string().trim().max(200).optional(),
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
  raporGenerateSample,
  raporCatalog,
  raporBanks,
  raporHistory,
  raporShowInFolder,
] as const;
