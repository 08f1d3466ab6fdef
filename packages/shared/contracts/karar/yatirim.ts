/*
 * Declares the procedures around investment and valuation cases: calculating, comparing scenarios,
 * testing sensitivity, suggesting inputs, saving, listing, reading, archiving and writing a PDF.
 * The calculations take typed input and store nothing, while a save takes the analysis and
 * calculates it again before keeping it. Stored cases share one head, which the list extends with
 * a headline and the detail with the full analysis and results. Records of the earlier check pass
 * through the same shapes and are told apart by their source.
 */
import { z } from 'zod';
import {
  feasibilityInputSchema,
  fractionSchema,
  variableSchema,
  yatirimAnalysisSchema,
} from '../../karar/yatirim/analysis/inputs.ts';
import {
  cardItemSchema,
  scenarioComparisonSchema,
  sensitivityResultSchema,
  yatirimResultSchema,
} from '../../karar/yatirim/analysis/results.ts';
import { YATIRIM_KINDS } from '../../karar/yatirim/kinds.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, orNone, versionSchema } from '../fields.ts';
import { reportOutputSchema } from '../rapor/rapor.ts';
import {
  KARAR_READ,
  KARAR_WRITE,
  savedFilter,
  savedName,
  savedNote,
  savedRecord,
  statusChange,
} from './saved.ts';

const kindSchema = z.enum(YATIRIM_KINDS);
/**
 * None is a valid answer, because a case need not belong to a company; procedures that can't do
 * without an id use idSchema itself.
 */
const optionalId = orNone(idSchema);

/** "eski": a trial of the earlier investment check, shown as a feasibility case. */
const sourceSchema = z.enum(['dosya', 'eski']);

/**
 * Common to the list row and the full case, so a field added here appears in both. Company id and
 * name are nullable for cases that stand apart from any company.
 */
const caseHead = savedRecord.extend({
  source: sourceSchema,
  companyId: nullableText,
  companyName: nullableText,
  kind: kindSchema,
  title: z.string(),
  currency: z.string(),
});

/** What was stored and can no longer be read is none. */
const caseSchema = caseHead.extend({
  analysis: yatirimAnalysisSchema.nullable(),
  result: yatirimResultSchema.nullable(),
  scenario: scenarioComparisonSchema.nullable(),
  sensitivity: sensitivityResultSchema.nullable(),
  sourceTrialId: nullableText,
  createdByName: nullableText,
});
export type InvestmentCase = z.output<typeof caseSchema>;

/**
 * Carries one card in place of the analysis and results, which keeps list rows small; the card may
 * be null, so a reader must handle a row without a headline.
 */
const summarySchema = caseHead.extend({ headline: cardItemSchema.nullable() });
export type CaseSummary = z.output<typeof summarySchema>;

export const yatirimHesapla = defineProcedure({
  name: 'yatirim.hesapla',
  description:
    'Bir yatırım veya değerleme analizini hesaplar; kullanılamayan girdileri sonucun içinde bildirir.',
  input: z.object({ companyId: optionalId, analysis: yatirimAnalysisSchema }),
  output: yatirimResultSchema,
  ...KARAR_READ,
});

/**
 * Shared by the scenario and sensitivity procedures. It takes feasibility input, not the wider
 * analysis schema that yatirimHesapla accepts, so a caller must pass the project's input by
 * itself.
 */
const project = z.object({ companyId: optionalId, input: feasibilityInputSchema });

export const yatirimSenaryo = defineProcedure({
  name: 'yatirim.senaryo',
  description: 'Bir yatırımın kötü, baz ve iyi senaryolarını karşılaştırır.',
  input: project,
  output: scenarioComparisonSchema,
  ...KARAR_READ,
});

/**
 * Caps each axis at 11 values, so a matrix with both lists given asks for at most 11 × 11 = 121
 * combinations.
 */
const steps = orNone(z.array(fractionSchema).max(11));

/**
 * The tornado change and the matrix may each be none. Once a matrix is given, both of its
 * variables are required, while the steps of either axis may still be none.
 */
export const yatirimHassasiyet = defineProcedure({
  name: 'yatirim.hassasiyet',
  description: 'Net bugünkü değerin varsayımlara duyarlılığını ve sıfıra indiği eşikleri hesaplar.',
  input: project.extend({
    tornadoChange: orNone(fractionSchema),
    matrix: orNone(z.object({ x: variableSchema, y: variableSchema, xSteps: steps, ySteps: steps })),
  }),
  output: sensitivityResultSchema,
  ...KARAR_READ,
});

/**
 * The field names form a closed list, so a suggestion for another input needs its name added here
 * before it can leave the procedure.
 */
const suggestionSchema = z.object({
  field: z.enum([
    'netSales',
    'ebitda',
    'ebitdaMargin',
    'netProfit',
    'equity',
    'financialDebt',
    'netDebt',
    'workingCapital',
    'debtWeight',
    'taxRate',
    'reducedTaxRate',
  ] as const),
  label: z.string(),
  sourceLabel: z.string(),
  figure: figureDtoSchema,
});
export type Suggestion = z.output<typeof suggestionSchema>;

/**
 * Needs a company, unlike the calculations, since the suggestions are drawn from its analysed
 * statements. The run and the period may be none.
 */
export const yatirimOneri = defineProcedure({
  name: 'yatirim.oneri',
  description: 'Şirketin analiz edilmiş tablolarından ve parametre defterinden girdi önerileri verir.',
  input: z.object({ companyId: idSchema, runId: optionalId, periodId: optionalId }),
  output: z.object({
    /** Of the suggested amounts. */
    currency: z.string(),
    suggestions: z.array(suggestionSchema),
    notes: z.array(z.string()),
  }),
  ...KARAR_READ,
});

/**
 * One call covers both a new case and a new version of an existing one, which is why id and
 * version may be none. The permission is 'create' in both cases.
 */
export const yatirimKaydet = defineProcedure({
  name: 'yatirim.kaydet',
  description: 'Analizi yeniden hesaplayıp yatırım dosyası olarak ya da dosyanın yeni sürümü olarak saklar.',
  input: z.object({
    companyId: optionalId,
    title: savedName,
    note: savedNote,
    analysis: yatirimAnalysisSchema,
    id: optionalId,
    version: orNone(versionSchema),
    sourceTrialId: optionalId,
  }),
  output: caseSchema,
  permission: 'create',
  ...KARAR_WRITE,
});

export const yatirimListe = defineProcedure({
  name: 'yatirim.liste',
  description:
    'Yatırım dosyalarını ve eski değerlendirme kayıtlarını verir; şirketten bağımsız dosyalar her listede yer alır.',
  input: savedFilter.extend({ kind: kindSchema.optional() }),
  output: z.array(summarySchema),
  ...KARAR_READ,
});

/**
 * A call with an id alone reads a 'dosya' record; a record of the earlier check is found by naming
 * 'eski' as the source.
 */
export const yatirimAyrinti = defineProcedure({
  name: 'yatirim.ayrinti',
  description: 'Bir yatırım dosyasını girdisi ve kaydedildiği günkü sonucuyla verir.',
  input: z.object({ id: idSchema, source: sourceSchema.default('dosya') }),
  output: z.object({ case: caseSchema }),
  ...KARAR_READ,
});

export const yatirimDurum = defineProcedure({
  name: 'yatirim.durum',
  description: 'Yatırım dosyasını arşive alır ya da yeniden etkinleştirir.',
  input: statusChange,
  output: caseSchema,
  permission: 'edit',
  ...KARAR_WRITE,
});

/**
 * Takes either a stored case by id or an analysis that was never saved, so the schema lets both be
 * none. It spreads the write settings, so an export is audited although it changes no case.
 */
export const yatirimPdf = defineProcedure({
  name: 'yatirim.pdf',
  description: 'Kayıtlı bir yatırım dosyasını ya da kaydedilmemiş bir analizi PDF dosyası olarak yazar.',
  input: z.object({
    id: optionalId,
    source: sourceSchema.default('dosya'),
    companyId: optionalId,
    analysis: orNone(yatirimAnalysisSchema),
    title: optionalText(120),
    openAfter: z.boolean().default(false),
  }),
  output: reportOutputSchema,
  permission: 'export',
  ...KARAR_WRITE,
});

export const yatirimContracts = [
  yatirimHesapla,
  yatirimSenaryo,
  yatirimHassasiyet,
  yatirimOneri,
  yatirimKaydet,
  yatirimListe,
  yatirimAyrinti,
  yatirimDurum,
  yatirimPdf,
] as const;
