// What the analysis screens read of a stored run.
import { z } from 'zod';
import { BAND_CODES, STORED_BAND_CODES } from '../../analiz/bands.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone } from '../fields.ts';
import { analizOzet, analysisRunSummarySchema, periodBasisSchema } from './analiz.ts';

/**
 * Spread first in each definition that uses it, so that a key written after it wins:
 * `analiz.tablolar` and `analiz.trend` replace `input` that way and keep the permission and the
 * module. If the spread came last, it would put the plain `runId` input back. `as const` keeps
 * 'read' and 'analiz' as literal types rather than any string.
 */
const ofRun = {
  input: z.object({ runId: idSchema }),
  permission: 'read',
  module: 'analiz',
} as const;

/** A run beside another one of the same company: by default the one before it. */
export const comparedRunInput = z.object({ runId: idSchema, compareRunId: orNone(idSchema) });

/**
 * Bands of results are checked against the stored codes, while `ratioBandSchema` describes a band
 * by `BAND_CODES`. Every use below adds `.nullable()`, so a ratio without a band is sent as null,
 * not left out.
 */
const storedBandCode = z.enum(STORED_BAND_CODES);

/** A line of a stored statement in the run and in the one beside it. */
const comparedLineSchema = z.object({
  itemCode: z.string(),
  label: z.string(),
  level: z.int(),
  isTotal: z.boolean(),
  /** Derived from open accounts, not booked. */
  isSynthetic: z.boolean(),
  current: figureDtoSchema,
  previous: figureDtoSchema.nullable(),
});
export type ComparedLine = z.output<typeof comparedLineSchema>;

/**
 * The caller may name the run to compare with, hence `comparedRunInput` in place of the input from
 * `ofRun`. `compare` and each line's `previous` are nullable separately, and no rule here ties
 * them together. The income statement and the cash flow carry `available` and `reason`, but their
 * other keys stay required: even an unavailable cash flow needs its `reconciliation` figures, and
 * its lists are sent empty. Cash flow lines have no `previous`, unlike those of the two other
 * statements.
 */
export const analizTablolar = defineProcedure({
  name: 'analiz.tablolar',
  description:
    'Bir çalıştırmanın bilançosunu, gelir tablosunu ve dolaylı nakit akışını karşılaştırma dönemiyle verir. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  input: comparedRunInput,
  output: z.object({
    run: analysisRunSummarySchema,
    compare: analysisRunSummarySchema.nullable(),
    balanceSheet: z.object({
      lines: z.array(comparedLineSchema),
      balanced: z.boolean(),
      denklikAciklamasi: z.string(),
      hasSyntheticPnl: z.boolean(),
      warnings: z.array(z.object({ code: z.string(), message: z.string() })),
    }),
    incomeStatement: z.object({
      available: z.boolean(),
      reason: z.string().nullable(),
      estimated: z.boolean(),
      lines: z.array(comparedLineSchema),
    }),
    cashflow: z.object({
      available: z.boolean(),
      reason: z.string().nullable(),
      lines: z.array(
        z.object({
          label: z.string(),
          kind: z.enum(['BASLIK', 'KALEM', 'TOPLAM']),
          current: figureDtoSchema,
          note: z.string().nullable(),
        }),
      ),
      comments: z.array(z.string()),
      reconciliation: z.object({ balanceChange: figureDtoSchema, difference: figureDtoSchema }),
    }),
    /** The amounts that a bank writes into its own form. */
    spread: z.array(
      z.object({
        key: z.string(),
        label: z.string(),
        current: figureDtoSchema,
        previous: figureDtoSchema.nullable(),
      }),
    ),
    disclaimer: z.string(),
    periodBasis: periodBasisSchema,
  }),
});
export type StatementsView = z.output<(typeof analizTablolar)['output']>;

/**
 * Either limit may be null, and both are text, so they must be parsed before they are compared: as
 * strings, "10" sorts before "9". `info` is true or absent; an explicit false fails the check.
 */
export const ratioBandSchema = z.object({
  band: z.enum(BAND_CODES),
  label: z.string(),
  min: z.string().nullable(),
  max: z.string().nullable(),
  meaning: z.string(),
  /** Information only: not a weakness. */
  info: z.literal(true).optional(),
});

/** What a ratio says of the company, in six steps. */
export const ratioCommentSchema = z.object({
  code: z.string(),
  title: z.string(),
  band: storedBandCode.nullable(),
  durum: z.string(),
  kanit: z.string(),
  neden: z.string(),
  etki: z.string(),
  aksiyon: z.string(),
  hedef: z.string(),
  evidence: z.record(z.string(), z.string()),
});

/**
 * One side of a ratio's fraction, with its own label so that the card can show what was divided by
 * what.
 */
const termSchema = z.object({ label: z.string(), value: figureDtoSchema });

/**
 * `value` is a full figure, while `prevValue`, `change` and `periodValue` are plain text.
 * `periodValue` may be null or absent, so readers have to treat both alike; `annualized` is true
 * or absent, never false. `band` and `bandLabel` are nullable on their own, and nothing here
 * guarantees that the code in `band` occurs among `bands`, so a lookup there must allow for no
 * match.
 */
export const ratioCardSchema = z.object({
  code: z.string(),
  name: z.string(),
  group: z.string(),
  formulaText: z.string(),
  meaning: z.string(),
  unit: z.string(),
  direction: z.enum(['yuksek_iyi', 'dusuk_iyi', 'orta_iyi', 'bant_ici_iyi']),
  status: z.string(),
  value: figureDtoSchema,
  band: storedBandCode.nullable(),
  bandLabel: z.string().nullable(),
  bands: z.array(ratioBandSchema),
  thresholdSource: z.enum(['genel', 'sektor', 'dogrulanmali']),
  thresholdSourceText: z.string(),
  verificationStatus: z.enum(['DOGRULANDI', 'DOGRULANMALI']),
  naceCode: z.string().nullable(),
  numerator: termSchema,
  denominator: termSchema,
  prevValue: z.string().nullable(),
  change: z.string().nullable(),
  missing: z.string().nullable(),
  comment: ratioCommentSchema.nullable(),
  annualized: z.literal(true).optional(),
  /** The interim period's own value, beside the annualised one. */
  periodValue: z.string().nullable().optional(),
});
export type RatioCard = z.output<typeof ratioCardSchema>;

/**
 * Takes the input of `ofRun` unchanged, so the caller can't choose a run to compare with; earlier
 * values come only inside each card, as `prevValue` and `change`.
 */
export const analizOranlar = defineProcedure({
  name: 'analiz.oranlar',
  description:
    'Bir çalıştırmanın oranlarını bantları, pay ve paydaları ve yorumlarıyla verir. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    run: analysisRunSummarySchema,
    ratios: z.array(ratioCardSchema),
    disclaimer: z.string(),
    periodBasis: periodBasisSchema,
  }),
});

/**
 * `confidence` is the very schema that `analiz.ozet` answers with, so a change there changes this
 * answer too. It is read while this module loads: `analiz.ts` must not import from here, or
 * `analizOzet` could still be unset at that moment. The total is a whole number, but component
 * scores, weights, points and gains may be fractions. `z.number()` refuses NaN and infinity, so a
 * score that can't be computed has to be sent as null.
 */
export const analizSkor = defineProcedure({
  name: 'analiz.skor',
  description:
    'Bir çalıştırmanın sağlık puanını bileşenleri ve en etkili hamleleriyle, veri güven puanını dökümüyle verir. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    run: analysisRunSummarySchema,
    health: z.object({
      total: z.int().nullable(),
      figure: figureDtoSchema,
      coverageNote: z.string(),
      components: z.array(
        z.object({
          code: z.string(),
          label: z.string(),
          score: z.number().nullable(),
          effectiveWeight: z.number(),
          ratios: z.array(
            z.object({
              code: z.string(),
              name: z.string(),
              band: storedBandCode.nullable(),
              value: z.string().nullable(),
              points: z.number().nullable(),
              notCalculable: z.literal(true).optional(),
            }),
          ),
        }),
      ),
      topMoves: z.array(
        z.object({
          ratioCode: z.string(),
          ratioName: z.string(),
          move: z.string(),
          estimatedGain: z.number(),
        }),
      ),
    }),
    confidence: analizOzet.output.shape.confidence,
    disclaimer: z.string(),
  }),
});
export type ScoreView = z.output<(typeof analizSkor)['output']>;

/**
 * Used as it is for the extras of a card, and extended with `kind` for the cash steps; `extend`
 * makes a new schema, so the cards don't gain that key.
 */
const labelledFigure = z.object({ label: z.string(), figure: figureDtoSchema });

/**
 * `extras` and `basis` may be empty but not absent, so a screen can loop over them without a
 * check.
 */
const cfoCardSchema = z.object({
  code: z.string(),
  title: z.string(),
  figure: figureDtoSchema,
  extras: z.array(labelledFigure),
  comment: z.string(),
  action: z.string(),
  basis: z.array(z.string()),
});
export type CfoCard = z.output<typeof cfoCardSchema>;

/**
 * Apart from the run and the figures on the cards, the answer is finished text. The steps for 30,
 * 60 and 90 days are separate lists, and each may be empty.
 */
export const analizDegerlendirme = defineProcedure({
  name: 'analiz.degerlendirme',
  description:
    'Bir çalıştırmanın güçlü yanlarını, risklerini, çelişkilerini ve 30, 60, 90 günlük adımlarını verir. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    run: analysisRunSummarySchema,
    summaryParagraph: z.string(),
    healthLine: z.string(),
    strengths: z.array(z.string()),
    risks: z.array(z.string()),
    contradictions: z.array(z.string()),
    actions30: z.array(z.string()),
    actions60: z.array(z.string()),
    actions90: z.array(z.string()),
    cfoCards: z.array(cfoCardSchema),
    cashCycleNote: z.string(),
    disclaimer: z.string(),
  }),
});

export type AssessmentView = z.output<(typeof analizDegerlendirme)['output']>;

/**
 * A plain set of keys, not a schema, so that it can be spread beside `key` and `label` in the
 * totals. `previous` isn't nullable here: even without an earlier run each total needs a figure in
 * that place, whereas the compared ratios may send null.
 */
const comparedFigures = {
  current: figureDtoSchema,
  previous: figureDtoSchema,
  difference: figureDtoSchema,
};

/** A main item with its weight in the whole; the fractions are decimal text. */
const comparedItemSchema = z.object({
  statement: z.enum(['bilanco', 'gelir']),
  label: z.string(),
  prev: z.string().nullable(),
  curr: z.string().nullable(),
  change: z.string().nullable(),
  shareBefore: z.string().nullable(),
  shareAfter: z.string().nullable(),
  comment: z.string(),
});

/**
 * The caller names only the run; the one it was compared with comes back as `previous`, or null.
 * The order of `cashSteps` carries meaning, and balances stand among flows: with an opening
 * balance of 100, a flow of -30 and a closing balance of 70, adding up all steps would give 140,
 * so only steps of kind `akis` may be summed.
 */
export const analizKarsilastirma = defineProcedure({
  name: 'analiz.karsilastirma',
  description:
    'Bir çalıştırmayı önceki dönemin çalıştırmasıyla kıyaslar: ana tutarlar, kalemler, oranlar ve nakdin nereden nereye geldiği. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  output: z.object({
    run: analysisRunSummarySchema,
    previous: analysisRunSummarySchema.nullable(),
    totals: z.array(z.object({ key: z.string(), label: z.string(), ...comparedFigures })),
    items: z.array(comparedItemSchema),
    /** What weighed on the result, and what helped it. */
    recipe: z.array(z.string()),
    successes: z.array(z.string()),
    ratios: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        unit: z.string(),
        current: figureDtoSchema,
        previous: figureDtoSchema.nullable(),
        /** Decimal text in the ratio's own scale. */
        change: z.string().nullable(),
        band: storedBandCode.nullable(),
        previousBand: storedBandCode.nullable(),
        /** The interim period's own value, where the shown one is annualised. */
        periodValue: z.string().nullable(),
      }),
    ),
    /** From the opening to the closing cash. */
    cashSteps: z.array(labelledFigure.extend({ kind: z.enum(['bakiye', 'akis']) })),
    disclaimer: z.string(),
    periodBasis: periodBasisSchema,
  }),
});
export type RunComparison = z.output<(typeof analizKarsilastirma)['output']>;

/**
 * Asks by company instead of by run, so only the permission and the module of `ofRun` remain.
 * Points and periods both carry `runId`, which is the key to join them by: the schema doesn't
 * demand that a series has as many points as there are periods. A point may have a null value,
 * which is a gap and not zero.
 */
export const analizTrend = defineProcedure({
  name: 'analiz.trend',
  description:
    'Şirketin oranlarını dönemler boyunca, her dönemin son çalıştırmasından verir. Hiçbir kaydı değiştirmez.',
  ...ofRun,
  input: z.object({ companyId: idSchema }),
  output: z.object({
    periods: z.array(
      z.object({
        runId: z.string(),
        periodId: z.string(),
        periodLabel: z.string(),
        endDate: z.string(),
      }),
    ),
    series: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        group: z.string(),
        unit: z.string(),
        points: z.array(
          z.object({ runId: z.string(), value: z.string().nullable(), band: storedBandCode.nullable() }),
        ),
      }),
    ),
  }),
});
export type RatioTrend = z.output<(typeof analizTrend)['output']>;

/**
 * `as const` keeps this a tuple in which each entry has its own input and output types; a plain
 * array would blur them into one union. A new procedure of this module has to be added here to be
 * part of the list.
 */
export const analizGorunumContracts = [
  analizTablolar,
  analizOranlar,
  analizSkor,
  analizDegerlendirme,
  analizKarsilastirma,
  analizTrend,
] as const;
