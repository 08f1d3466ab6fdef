/*
 * Declares two contracts around a company's meeting with a bank: a read that compiles everything
 * worth taking along into one file, and a write that measures the covenants and stores the
 * results. The file's shape is a single schema, and its TypeScript type is inferred from it, so
 * both change together. The read can go without a run or a period, while the write demands a run,
 * because a measurement is stored for one analysis.
 */
import { z } from 'zod';
import { COVENANT_RESULTS } from '../../banka/kayit/vocabulary.ts';
import { CASH_NONCASH } from '../../banka/kredi/terms.ts';
import { ATTENTION_PRIORITIES } from '../../rapor/degerlendirme/summary.ts';
import { figureDtoSchema as figure } from '../../wire/figure-dto.ts';
import { nullableMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, nullableText, optionalText, orNone } from '../fields.ts';
import { FOLLOW_UP_WRITE, READ, storedMinor } from './record.ts';

/**
 * One number for the note's length: the input below passes it to optionalText, and code that
 * imports it stays in step when it changes.
 */
export const LONGEST_REQUEST_NOTE = 200;

/**
 * Takes any string, the empty one too, but not null, so fields that can lack a value use
 * nullableText. In insolvency the shorthand makes this constant a field as well, as it does with
 * figure in prep and models; renaming either constant there would rename the field on the wire.
 */
const text = z.string();

/**
 * Parsing with z.object drops unknown keys, so a new section has to be added here before it can
 * come through. The totals are lists with a currency in each entry: sums in TRY and USD stand side
 * by side and needn't be added up. ratePeriod spells out its two values itself, so a further
 * period would have to be added here too.
 */
const fileSchema = z.object({
  company: z.object({ id: text, code: text, name: text }),
  run: z.object({ id: text, periodLabel: text, runNo: z.int() }).nullable(),
  request: z.object({ amountMinor: storedMinor, currency: text, note: nullableText }),
  /** Whether what rests on an analysis could be made; the records stand in any case. */
  available: z.boolean(),
  reason: nullableText,
  /** The debts exceed the assets or the capital is all but lost, and what to do then. */
  insolvency: z.object({ equity: figure, text, step: text }).nullable(),
  /** What misleads in the ratios unless it is said beside them. */
  ratioNotes: z.array(text),
  packVersions: z.object({ models: text, prepScore: text }),
  prep: z.object({
    figure,
    rule: text,
    components: z.array(
      z.object({ label: text, score: nullableText, max: z.int(), rule: text, lacking: z.array(text) }),
    ),
  }),
  improvements: z.array(
    z.object({ code: text, title: text, current: text, target: text, component: text, gain: text }),
  ),
  models: z.array(
    z.object({
      name: text,
      figure,
      zone: z.object({ label: text, tone: z.enum(['success', 'warning', 'danger']) }).nullable(),
      rule: text,
      parts: z.array(z.object({ label: text, text: nullableText })),
    }),
  ),
  ratios: z.array(
    z.object({
      code: text,
      name: text,
      unit: text,
      figure,
      band: nullableText,
      bandLabel: nullableText,
      /** The priority of a critical one that the score is made of. */
      oncelik: z.enum(ATTENTION_PRIORITIES).nullable(),
    }),
  ),
  covenants: z.array(
    z.object({
      id: text,
      name: text,
      bankName: nullableText,
      metricCode: text,
      rule: text,
      valueText: text,
      result: z.enum(COVENANT_RESULTS),
      note: nullableText,
    }),
  ),
  stress: z.object({
    outcomes: z.array(
      z.object({
        name: text,
        breachNote: nullableText,
        missing: nullableText,
        /** The company doesn't have what the scenario would strike. */
        absent: z.boolean(),
        skipped: nullableText,
        /** What lies in the critical band without the scenario, too. */
        critical: z.array(text),
      }),
    ),
  }),
  qualitative: z
    .object({ score: z.int().nullable(), maxTotal: z.int(), answered: z.int(), total: z.int() })
    .nullable(),
  products: z.array(
    z.object({
      id: text,
      bankName: text,
      productType: text,
      cashNoncash: z.enum(CASH_NONCASH).nullable(),
      currency: text,
      currentRisk: figure,
      riskDate: nullableText,
      maturityDate: nullableText,
      interestRate: nullableText,
      ratePeriod: z.enum(['aylik', 'yillik']).nullable(),
    }),
  ),
  productTotals: z.array(z.object({ currency: text, cash: figure, noncash: figure, total: figure })),
  collaterals: z.array(
    z.object({
      id: text,
      bankName: text,
      typeLabel: text,
      currency: text,
      amountMinor: z.int(),
      appraisalMinor: storedMinor,
      maturityDate: nullableText,
      status: text,
    }),
  ),
  collateralTotals: z.array(z.object({ currency: text, total: figure })),
  disclaimers: z.array(text),
});
export type BankFile = z.output<typeof fileSchema>;

/**
 * The currency falls back to TRY when it is undefined; null doesn't trigger a default.
 */
export const gorusmeDosyasiGetir = defineProcedure({
  name: 'gorusmeDosyasi.getir',
  description:
    'Banka görüşmesi için şirketin hazırlık skorunu, oranlarını, kovenantlarını, ürün ve teminatlarını derler; hiçbir şey kaydetmez.',
  input: z.object({
    companyId: idSchema,
    runId: orNone(idSchema),
    periodId: orNone(idSchema),
    requestAmountMinor: nullableMinor,
    currency: currencySchema.default('TRY'),
    note: optionalText(LONGEST_REQUEST_NOTE),
  }),
  output: fileSchema,
  ...READ,
});

/**
 * A repeated call for the same run is harmless to earlier results: a covenant already measured
 * there under the same rule counts in skipped and isn't stored again. The permission stands before
 * the spread, so a permission key inside FOLLOW_UP_WRITE would win over it.
 */
export const gorusmeDosyasiOlcumKaydet = defineProcedure({
  name: 'gorusmeDosyasi.olcumKaydet',
  description:
    'Şirketin aktif kovenantlarını bir analizde ölçüp kaydeder. Aynı analizde aynı kuralla ölçülmüş kovenant atlanır.',
  input: z.object({ companyId: idSchema, runId: idSchema }),
  output: z.object({ saved: z.int(), skipped: z.int() }),
  permission: 'create',
  ...FOLLOW_UP_WRITE,
});
