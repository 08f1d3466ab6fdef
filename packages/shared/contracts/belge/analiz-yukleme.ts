import { z } from 'zod';
import { ACCOUNT_SECTIONS } from '../../analiz/account-section.ts';
import { AMOUNT_SCALES, TRIAL_BALANCE_SOURCES, TRIAL_BALANCE_STATUSES } from '../../analiz/trial-balance.ts';
import { signedMinor } from '../amounts.ts';
import { parameterSummarySchema, sectorThresholdsSchema } from '../analiz/analiz.ts';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone, reasonSchema, versionSchema } from '../fields.ts';
import { listOrder } from '../list-order.ts';

/** A stored trial balance, as every answer names it that speaks of one. */
export const trialBalanceSummarySchema = z.object({
  id: z.string(),
  version: z.int(),
  companyId: z.string(),
  periodId: z.string(),
  periodLabel: z.string(),
  sourceType: z.enum(TRIAL_BALANCE_SOURCES),
  detectedKind: z.string(),
  sourceLabel: z.string().nullable(),
  status: z.enum(TRIAL_BALANCE_STATUSES),
  scale: z.enum(AMOUNT_SCALES),
  currency: z.string(),
  rowCount: z.int(),
  totalDebitMinor: signedMinor,
  totalCreditMinor: signedMinor,
  createdAt: z.string(),
  createdByName: z.string().nullable(),
  /** Analyses made from it, archived ones too. */
  runCount: z.int(),
  lastRunId: z.string().nullable(),
});
export type TrialBalanceSummary = z.output<typeof trialBalanceSummarySchema>;

export const checkSchema = z.object({
  code: z.string(),
  severity: z.enum(['ERROR', 'WARNING', 'INFO']),
  passed: z.boolean(),
  message: z.string(),
  detail: z.unknown(),
});

export const draftLineSchema = z.object({
  id: z.string(),
  version: z.int(),
  rowNo: z.int(),
  accountCode: z.string(),
  accountName: z.string(),
  debitBalanceMinor: signedMinor,
  creditBalanceMinor: signedMinor,
  origin: z.enum(['dosya', 'elle', 'duzenlendi', 'dengeleme']),
  groupCode: z.string().nullable(),
  groupName: z.string(),
  section: z.enum(ACCOUNT_SECTIONS),
  sectionLabel: z.string(),
});
export type DraftLine = z.output<typeof draftLineSchema>;

const loading = {
  permission: 'import',
  module: 'analiz',
  audit: true,
  periodExempt: 'Mizan analizin kaynağıdır; kapanmış dönemin defterini değiştirmez.',
} as const;

/**
 * The window names each opened upload wizard. What is loaded under the name stays out of the automatic analysis until
 * the wizard is closed, and each further draft replaces the one before it.
 */
const wizardIdSchema = z.string().min(1).max(100);

const draftPlace = {
  companyId: idSchema,
  periodId: idSchema,
  scale: z.enum(AMOUNT_SCALES).default('1'),
  wizardId: orNone(wizardIdSchema),
};

/** An amount as it was typed; the service says what it can't read. */
const typedAmount = z.string().max(60).default('');

const accountName = z.string().trim().max(1000).default('');

/** The user's answers to the questions of an opened file, by their keys. */
export const readingAnswersSchema = z.record(z.string().max(40), z.string().max(300)).default({});

export const yuklemeListe = defineProcedure({
  name: 'analizYukleme.liste',
  description:
    'Şirketin yüklenmiş mizanlarını yeniden eskiye listeler; dönem verilirse yalnız onunkileri. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, periodId: orNone(idSchema) }),
  output: z.array(trialBalanceSummarySchema),
  permission: 'read',
  module: 'analiz',
});

export const yuklemeTaslakOlustur = defineProcedure({
  name: 'analizYukleme.taslakOlustur',
  description:
    'Açılan dosyadan taslak mizan oluşturur ve dosyayı saklar. Başka şirket için açılmış, satırı okunamamış ya da sorusu cevapsız dosyayı kabul etmez.',
  input: z.object({
    ...draftPlace,
    token: z.string().max(100),
    /** The period of a spread template. */
    spreadColumn: orNone(z.string().max(10)),
    answers: readingAnswersSchema,
  }),
  output: trialBalanceSummarySchema,
  ...loading,
});

export const yuklemeElleGiris = defineProcedure({
  name: 'analizYukleme.elleGiris',
  description:
    'Elle yazılan hesap bakiyelerinden taslak mizan oluşturur; okunamayan ya da negatif tutarı kabul etmez.',
  input: z.object({
    ...draftPlace,
    rows: z
      .array(
        z.object({
          accountCode: z.string().trim().max(40),
          accountName,
          debit: typedAmount,
          credit: typedAmount,
        }),
      )
      .min(1)
      .max(5000),
  }),
  output: trialBalanceSummarySchema,
  ...loading,
});

/** An ordinary trial balance fits on one page; of one with tens of thousands of lines the window draws a part. */
export const DRAFT_PAGE_SIZE = 2000;

export const yuklemeTaslak = defineProcedure({
  name: 'analizYukleme.taslak',
  description:
    'Mizanın satırlarını, grup toplamlarını, dengeleme kaydını ve kontrollerini verir; uzun mizanın satırlarını sayfa sayfa. Hiçbir kaydı değiştirmez.',
  input: z.object({
    trialBalanceId: idSchema,
    /** The beginning of an account code, or a part of the name. */
    ara: z.string().max(1000).default(''),
    offset: z.int().min(0).default(0),
    sira: listOrder(['kod', 'ad', 'borc', 'alacak']),
  }),
  output: z.object({
    trialBalance: trialBalanceSummarySchema,
    /** A page of those that were searched. */
    lines: z.array(draftLineSchema),
    /** On all pages. */
    lineCount: z.int(),
    groups: z.array(
      z.object({
        section: z.enum(ACCOUNT_SECTIONS),
        sectionLabel: z.string(),
        /** "—" for accounts outside the chart. */
        groupCode: z.string(),
        groupName: z.string(),
        debitMinor: signedMinor,
        creditMinor: signedMinor,
        lineCount: z.int(),
      }),
    ),
    totals: z.object({ debitMinor: signedMinor, creditMinor: signedMinor, differenceMinor: signedMinor }),
    /** The automatic line that closes the income accounts. */
    balancing: z.object({
      present: z.boolean(),
      amountMinor: signedMinor.nullable(),
      side: z.enum(['borc', 'alacak']).nullable(),
      note: z.string(),
    }),
    /** Of the lines as they stand. */
    checks: z.array(checkSchema),
    /** Made when the source was read. */
    uploadChecks: z.array(checkSchema),
    editable: z.boolean(),
    editReason: z.string().nullable(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type DraftView = z.output<(typeof yuklemeTaslak)['output']>;

export const yuklemeSatirKaydet = defineProcedure({
  name: 'analizYukleme.satirKaydet',
  description:
    'Taslak mizana satır ekler ya da satırını düzeltir. Analiz edilmiş veya reddedilmiş mizan değiştirilemez.',
  input: z.object({
    trialBalanceId: idSchema,
    /** None for a new line. */
    id: orNone(idSchema),
    version: orNone(versionSchema),
    accountCode: z.string().trim().min(1).max(40),
    accountName,
    debit: typedAmount,
    credit: typedAmount,
  }),
  output: draftLineSchema,
  ...loading,
});

export const yuklemeSatirKaldir = defineProcedure({
  name: 'analizYukleme.satirKaldir',
  description:
    'Taslak mizandan gerekçesiyle bir satır çıkarır. Dengeleme kaydı çıkarılamaz; analiz edilmiş mizan değiştirilemez.',
  input: z.object({
    trialBalanceId: idSchema,
    id: idSchema,
    version: versionSchema,
    reason: reasonSchema,
  }),
  output: z.object({ ok: z.literal(true) }),
  ...loading,
});

export const yuklemeReddet = defineProcedure({
  name: 'analizYukleme.reddet',
  description:
    'Taslak mizanı gerekçesiyle reddeder; reddedilen mizan analiz edilmez, onunla açılan beyanname kaydı arşive alınır.',
  input: z.object({ trialBalanceId: idSchema, version: versionSchema, reason: reasonSchema }),
  output: trialBalanceSummarySchema,
  ...loading,
});

export const yuklemeSihirbazKapat = defineProcedure({
  name: 'analizYukleme.sihirbazKapat',
  description:
    'Yükleme sihirbazından çıkıldığını bildirir; analiz edilmeden bırakılan taslak bundan sonra kendiliğinden analiz edilir, vazgeçilen ise reddedilir.',
  input: z.object({
    wizardId: wizardIdSchema,
    /** Başka bir şirket ya da dosya seçildi: taslak kimsenin istemediği bir kayıttır. */
    vazgecildi: z.boolean().default(false),
  }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'import',
  module: 'analiz',
});

export const yuklemeKontrol = defineProcedure({
  name: 'analizYukleme.kontrol',
  description:
    'Mizanın analizini dener ve neyin engel olduğunu, neyle kıyaslanacağını söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({ trialBalanceId: idSchema, jobId: jobIdSchema }),
  output: z.object({
    checks: z.array(checkSchema),
    /** The data must be corrected first. */
    blocking: z.boolean(),
    /** Only warnings stand in the way: the analysis starts with a reason for accepting them. */
    requiresAcceptance: z.boolean(),
    reasons: z.array(z.string()),
    previousRun: z.object({ runId: z.string(), periodLabel: z.string(), runNo: z.int() }).nullable(),
    thresholds: sectorThresholdsSchema,
    parameters: parameterSummarySchema,
  }),
  permission: 'import',
  module: 'analiz',
});

export const analizYuklemeContracts = [
  yuklemeListe,
  yuklemeTaslakOlustur,
  yuklemeElleGiris,
  yuklemeTaslak,
  yuklemeSatirKaydet,
  yuklemeSatirKaldir,
  yuklemeReddet,
  yuklemeKontrol,
  yuklemeSihirbazKapat,
] as const;
