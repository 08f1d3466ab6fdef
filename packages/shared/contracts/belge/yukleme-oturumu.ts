import { z } from 'zod';
import { TRIAL_BALANCE_STATUSES } from '../../analiz/trial-balance.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone } from '../fields.ts';
import { checkSchema, readingAnswersSchema } from './analiz-yukleme.ts';

/** A trial balance, statement or declaration; or the template with several periods that banks ask for. */
export const UPLOAD_KINDS = ['dosya', 'spread'] as const;
export type UploadKind = (typeof UPLOAD_KINDS)[number];

/** An amount as text with two decimals: it is shown, not computed with. */
const amountText = z.string();

/** An opened file as the upload wizard shows it. */
export const uploadSessionSchema = z.object({
  token: z.string(),
  kind: z.enum(UPLOAD_KINDS),
  fileName: z.string(),
  fileFormat: z.enum(['pdf', 'xlsx', 'xls', 'csv']),
  sizeBytes: z.int(),
  /** The file can become a trial balance. */
  ok: z.boolean(),
  detectedKind: z.string(),
  message: z.string(),
  sheetName: z.string().nullable(),
  headerRowNo: z.int().nullable(),
  sheetCount: z.int(),
  /** Of a workbook; which sheet is read depends on the period. */
  unreadSheets: z.array(z.string()),
  /** Recognised columns, counted from 1. */
  columns: z.array(z.object({ key: z.string(), column: z.int() })),
  /** As the file heads them, with the sum of what was read; one without a key wasn't. */
  amountColumns: z.array(
    z.object({
      key: z.string().nullable(),
      column: z.int(),
      heading: z.string(),
      total: amountText.nullable(),
    }),
  ),
  /** What the file's own figures don't prove: until it is answered no draft comes of the file. */
  questions: z.array(
    z.object({
      key: z.string(),
      text: z.string(),
      options: z.array(z.object({ value: z.string(), label: z.string() })),
    }),
  ),
  kaynakProgram: z.string().nullable(),
  docNote: z.string().nullable(),
  lineCount: z.int(),
  totalDebitBalance: amountText,
  totalCreditBalance: amountText,
  previewLines: z.array(
    z.object({
      rowNo: z.int(),
      accountCode: z.string(),
      accountName: z.string(),
      debitBalance: amountText,
      creditBalance: amountText,
    }),
  ),
  checks: z.array(checkSchema),
  /** Why a table was taken for what it is. */
  hints: z.array(z.string()),
  warnings: z.array(z.string()),
  /** A declaration also shows the period before. */
  hasPreviousColumn: z.boolean(),
  previousLabel: z.string().nullable(),
  /** The days that the file's title names. */
  titleDates: z.object({ from: z.string(), to: z.string() }).nullable(),
  suggestedYear: z.int().nullable(),
  ocr: z.boolean(),
  ocrConfidence: z.int().nullable(),
  /** Trial balances that were made from the same file. */
  duplicates: z.array(
    z.object({
      trialBalanceId: z.string(),
      periodLabel: z.string(),
      createdAt: z.string(),
      status: z.enum(TRIAL_BALANCE_STATUSES),
    }),
  ),
  spreadPeriods: z.array(
    z.object({
      column: z.string(),
      label: z.string(),
      year: z.int().nullable(),
      interimMonths: z.int().nullable(),
      filledCount: z.int(),
    }),
  ),
});
export type UploadSessionDto = z.output<typeof uploadSessionSchema>;

export const yuklemeDosyaAc = defineProcedure({
  name: 'analizYukleme.dosyaAc',
  description:
    'Seçilen mizan, bilanço, gelir tablosu, beyanname ya da spread dosyasını okur ve tanır; taranmış PDF’i OCR ile okur. Kayıt yazmaz: okunanlar, taslak oluşturulana ya da oturum kapatılana kadar bellekte bekler.',
  input: z.object({ companyId: idSchema, kind: z.enum(UPLOAD_KINDS), jobId: jobIdSchema }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('ok'), session: uploadSessionSchema }),
    z.object({ status: z.literal('iptal') }),
  ]),
  permission: 'import',
  module: 'analiz',
});

export const yuklemeYenidenOku = defineProcedure({
  name: 'analizYukleme.yenidenOku',
  description:
    'Açılan dosyayı seçilen dönem ve verilen cevaplarla yeniden okur ve ne okunduğunu gösterir. Hiçbir kaydı değiştirmez.',
  input: z.object({ token: z.string().max(100), periodId: orNone(idSchema), answers: readingAnswersSchema }),
  output: uploadSessionSchema,
  permission: 'import',
  module: 'analiz',
});

export const yuklemeKapat = defineProcedure({
  name: 'analizYukleme.kapat',
  description: 'Açılan dosyayı bellekten siler. Hiçbir kaydı değiştirmez.',
  input: z.object({ token: z.string().max(100) }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'import',
  module: 'analiz',
});

export const yuklemeOturumuContracts = [yuklemeDosyaAc, yuklemeYenidenOku, yuklemeKapat] as const;
