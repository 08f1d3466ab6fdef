/*
 * Describes the audit risk analysis of a company from its inputs to its reports. The overview is
 * either computed from current data or read from a saved run; analysing stores such a run, and
 * freezing closes it by id and version. The history lists the saved runs, whose id the overview
 * and the report accept to work on that record. A further operation shows where each input came
 * from, and the guide explains topics and scenarios without needing a company. Most share the same
 * scope of company, analysis run and period.
 */
import { z } from 'zod';
import { AUDIT_ANSWER_KINDS, relatedRowSchema, supplierRowSchema } from '../../denetim/audit/answers.ts';
import { AUDIT_INPUT_KINDS } from '../../denetim/audit/inputs.ts';
import { AUDIT_AGENCIES, AUDIT_LEVELS } from '../../denetim/audit/labels.ts';
import { auditResultSchema } from '../../denetim/audit/result.ts';
import { auditSourceSchema } from '../../denetim/audit/sources.ts';
import { REPORT_FORMATS } from '../../rapor/formats.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, orNone, reasonSchema, versionSchema } from '../fields.ts';
import { reportOutputSchema } from '../rapor/rapor.ts';
import { READING_UYUM } from '../uyum/run.ts';

const text = z.string();
const texts = z.array(text);
/**
 * Only the company is required; the analysis run and the period may both be none.
 */
const scope = { companyId: idSchema, analysisRunId: orNone(idSchema), periodId: orNone(idSchema) };

/**
 * Holds no permission, since the operations that spread it need different ones: create, edit or
 * export. Each must name its own, or the contract won't typecheck.
 */
export const WRITING_AUDIT_RISK = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Denetim riski kaydı muhasebe tutarını değiştirmez.',
} as const;

/**
 * The head of a saved analysis, without its findings. Scores are nullable texts, so they need
 * converting before arithmetic, and null must not be read as a score of zero. The fields on who
 * froze it, when and why are nullable, as a run may still be open.
 */
const runSchema = z.object({
  id: text,
  companyId: text,
  analysisRunId: nullableText,
  analysisLabel: nullableText,
  asOf: text,
  vdkScore: nullableText,
  gibScore: nullableText,
  complianceScore: nullableText,
  highCount: z.int(),
  mediumCount: z.int(),
  missingCount: z.int(),
  parameterUnverified: z.int(),
  frozen: z.boolean(),
  frozenAt: nullableText,
  frozenByName: nullableText,
  frozenReason: nullableText,
  version: z.int(),
  createdAt: text,
  createdByName: nullableText,
  note: nullableText,
});
export type AuditRun = z.output<typeof runSchema>;

/**
 * Source tells live figures from a saved record, and record may be null, so check it before using
 * its version. The previous levels are keyed by text, so a key of the current result may have no
 * counterpart there. Freshness names the sources that changed, which lets a screen explain why a
 * saved analysis is old.
 */
export const denetimOzet = defineProcedure({
  name: 'denetim.ozet',
  description:
    'Şirketin denetim riskini güncel veriyle hesaplar ya da kayıtlı bir analizi olduğu gibi verir.',
  input: z.object({ ...scope, kayitId: orNone(idSchema) }),
  output: z.object({
    companyId: text,
    companyName: text,
    analysisRunId: nullableText,
    analysisLabel: nullableText,
    calistirmaYok: z
      .object({ neden: text, mevcutDonemler: z.array(z.object({ periodId: text, label: text })) })
      .nullish(),
    source: z.enum(['canli', 'kayit']),
    record: runSchema.nullable(),
    result: auditResultSchema,
    previous: z
      .object({ id: text, createdAt: text, levels: z.record(text, z.enum(AUDIT_LEVELS)) })
      .nullable(),
    openActions: z.int(),
    overdueActions: z.int(),
    disclaimer: text,
    freshness: z.object({
      status: z.enum(['kayit_yok', 'guncel', 'eski']),
      lastAnalysisAt: nullableText,
      lastChangeAt: nullableText,
      changedSources: texts,
      note: nullableText,
    }),
    inputSummary: z.object({ sistemden: z.int(), elle: z.int(), eksik: z.int(), farkli: z.int() }).optional(),
  }),
  ...READING_UYUM,
});
/**
 * Taken from the contract itself, as the output schema is written inline and has no name of its
 * own.
 */
export type AuditOverview = z.output<(typeof denetimOzet)['output']>;

/**
 * Returns the stored run, whose id and version are what freezing asks for next.
 */
export const denetimAnaliz = defineProcedure({
  name: 'denetim.analiz',
  description: 'Güncel denetim riski sonucunu kaydeder ve bulgularını Risk Masası’na yazar.',
  input: z.object({ ...scope, note: optionalText(1000) }),
  output: runSchema,
  permission: 'create',
  ...WRITING_AUDIT_RISK,
});

/**
 * Freezing can't be undone, hence the required reason, and the version ties it to the state of the
 * run that the user saw.
 */
export const denetimDondur = defineProcedure({
  name: 'denetim.dondur',
  description: 'Kayıtlı denetim riski analizini gerekçesiyle dondurur; geri alınamaz.',
  input: z.object({ id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: runSchema,
  permission: 'edit',
  ...WRITING_AUDIT_RISK,
});

/**
 * Gives only the heads of the runs; the full result of one comes from the overview, asked with its
 * id as kayitId.
 */
export const denetimGecmis = defineProcedure({
  name: 'denetim.gecmis',
  description: 'Şirketin kayıtlı denetim riski analizlerini, yenisi önde verir.',
  input: z.object({ companyId: idSchema }),
  output: z.array(runSchema),
  ...READING_UYUM,
});

/**
 * One list shape for the sources of topics, of single facts and of scenarios.
 */
const sources = z.array(auditSourceSchema);

/**
 * The guide is the same question for everyone, so the input has no fields, but an object must
 * still be sent.
 */
export const denetimRehber = defineProcedure({
  name: 'denetim.rehber',
  description: 'Denetim rehberini ve senaryo kataloğunu verir.',
  input: z.object({}),
  output: z.object({
    intro: texts,
    topics: z.array(
      z.object({
        id: text,
        title: text,
        owner: text,
        summary: texts,
        facts: z.array(z.object({ text, sources })),
        checklist: texts,
        ifLetter: texts,
        sources,
      }),
    ),
    catalog: z.array(
      z.object({
        code: text,
        title: text,
        family: text,
        agencies: z.array(z.enum(AUDIT_AGENCIES)),
        whatItChecks: text,
        inputs: z.array(z.enum(AUDIT_INPUT_KINDS)),
        thresholdCodes: texts,
        weight: z.int(),
        sources,
      }),
    ),
    disclaimer: text,
  }),
  ...READING_UYUM,
});
export type AuditGuide = z.output<(typeof denetimRehber)['output']>;

/**
 * The value in use and the one typed by hand are kept apart, so a figure from the system can be
 * shown beside a manual one with their difference. The unit decides how to read the integer:
 * 150000 is 1,500.00 lira as 'para' but 150000 pieces as 'adet'. Null means no value, and zero is
 * a value.
 */
const fieldSchema = z.object({
  kind: z.enum(AUDIT_ANSWER_KINDS),
  /** The payload's field, without "Minor". */
  field: text,
  label: text,
  unit: z.enum(['para', 'adet']),
  source: z.enum(['banka', 'bordro', 'beyanname', 'muavin', 'elle', 'eksik']),
  value: z.int().nullable(),
  detail: text,
  locked: z.boolean(),
  manualValue: z.int().nullable(),
  difference: nullableText,
});
export type AuditInputField = z.output<typeof fieldSchema>;

/**
 * Rows of suppliers and related parties are a selection, so the number of all must be read from
 * total and not from the length of the list. The days for an explanation are null when no
 * parameter gives them; a caller then has no deadline to compute with.
 */
export const denetimGirdiler = defineProcedure({
  name: 'denetim.girdiler',
  description:
    'Denetim riski girdilerinden hangilerinin sistemden alındığını, hangilerinin elle girildiğini verir.',
  input: z.object(scope),
  output: z.object({
    periodLabel: text,
    /** Names the months of a part of the year, whose sums are typed apart. */
    partLabel: nullableText,
    months: texts,
    fields: z.array(fieldSchema),
    /** The months of the filed VAT returns, whose amounts are not typed. */
    filedMonths: texts,
    /** The ledger's largest counterparties and those that carry a mark, with the number of all. */
    suppliers: z.object({ rows: z.array(supplierRowSchema), total: z.int() }),
    relatedParties: z.object({ rows: z.array(relatedRowSchema), total: z.int() }),
    /** The days allowed for an explanation, when the ledger of parameters knows them. */
    explanationDays: z.int().nullable(),
  }),
  ...READING_UYUM,
});
export type AuditInputs = z.output<(typeof denetimGirdiler)['output']>;

/**
 * Asks for the export permission yet is audited like a write, since it leaves a file behind. The
 * format must be a known one, while the report code is checked here only for its length. The file
 * is opened afterwards only on request.
 */
export const denetimRapor = defineProcedure({
  name: 'denetim.rapor',
  description: 'Şirketin bir denetim riski raporunu üretir ve seçilen dosyaya kaydeder.',
  input: z.object({
    ...scope,
    code: text.max(100),
    format: z.enum(REPORT_FORMATS),
    kayitId: orNone(idSchema),
    yaziId: orNone(idSchema),
    openAfter: z.boolean().default(false),
  }),
  output: reportOutputSchema,
  permission: 'export',
  ...WRITING_AUDIT_RISK,
});

export const auditRiskContracts = [
  denetimOzet,
  denetimAnaliz,
  denetimDondur,
  denetimGecmis,
  denetimRehber,
  denetimGirdiler,
  denetimRapor,
] as const;
