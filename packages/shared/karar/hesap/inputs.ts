// What the calculators are asked. Only the shape is checked here: a tool reads the values and words what is wrong.
import { z } from 'zod';
import { YEARLY_METHODS } from '../../banka/kredi/rates.ts';
import { LOAN_CUSTOMER_TYPES, LOAN_TAX_MODES } from '../../banka/kredi/taxes.ts';
import { DAY_BASES, OFFER_FREQUENCIES, RATE_PERIODS } from '../../banka/kredi/terms.ts';
import { currencySchema, isoDateSchema } from '../../contracts/fields.ts';
import { RATE_FIELDS } from '../../kur/fx-rate.ts';
import { LEGAL_RATE_TYPES } from '../faiz/legal-rate-types.ts';
import { LOAN_TYPES } from '../kredi/schedule.ts';
import { CONVERSIONS } from '../muhendislik/factors.ts';
import { COMPOUNDING_OPTIONS, HESAP_MAX_PERIODS } from './constants.ts';
import { HESAP_KINDS, type HesapKind } from './kinds.ts';

/**
 * Null and a missing field both pass, since an unfinished form must still reach the tool that
 * words what is lacking. The fields that use it end in Minor and hold minor units.
 */
const money = z.number().nullish();
const count = z.number().nullish();
/**
 * Rates and shares travel as text, so no digit is lost to floating point. Only the length is
 * limited: "abc" passes here and has to be caught by whoever reads it.
 */
const decimal = z.string().max(40).nullish();
const text = z.string().max(200, 'En fazla 200 karakter yazılabilir.').nullish();
const date = isoDateSchema.nullish();
/**
 * A missing currency becomes TRY, but null is refused, unlike in most fields beside it.
 */
const currency = currencySchema.default('TRY');
const rateUnit = z.enum(RATE_PERIODS);
const periodUnit = z.enum(['ay', 'yil']);
const dayBasis = z.literal(DAY_BASES.value).nullish();
const compoundingsPerYear = z.literal(COMPOUNDING_OPTIONS.value).nullish();
const timing = z.enum(['son', 'bas']).nullish();
const rateField = z.enum(RATE_FIELDS).nullish();
/**
 * One more than the number of periods, for the flow at the start: 600 periods allow 601 entries.
 */
const flowsMinor = z
  .array(z.number())
  .max(HESAP_MAX_PERIODS.value + 1)
  .nullish();
/**
 * Builds a list of at most 50 objects; the type parameter keeps the exact fields of each shape, so
 * the inferred input types stay precise.
 */
const rows = <Shape extends z.ZodRawShape>(shape: Shape) => z.array(z.object(shape)).max(50).nullish();

/**
 * The schema doesn't tie the fields to the mode. resolveStopaj reads the bucket only for "defter"
 * and the rate only for "elle", so a leftover value of the other mode does no harm.
 */
const stopaj = z.object({ mode: z.enum(['yok', 'defter', 'elle']), bucket: text, rate: decimal }).nullish();
export type StopajChoice = z.output<typeof stopaj>;

/**
 * Which fields a mode needs isn't enforced here, so even an empty rate in the "elle" mode gets
 * through.
 */
const rateRef = z
  .object({ mode: z.enum(['kayit', 'elle']), rate: decimal, date, field: rateField })
  .nullish();
export type RateRef = z.output<typeof rateRef>;

/**
 * A bare set of fields and not a schema, so that it can be spread both into a single loan and into
 * each offer of a comparison. A field added here appears in both.
 */
const loanTerms = {
  principalMinor: money,
  rate: decimal,
  rateUnit,
  yearlyMethod: z.enum(YEARLY_METHODS).nullish(),
  termMonths: count,
  frequency: z.enum(OFFER_FREQUENCIES).nullish(),
  feesMinor: money,
  tax: z.object({
    customerType: z.enum(LOAN_CUSTOMER_TYPES),
    mode: z.enum(LOAN_TAX_MODES),
    bsmvRate: decimal,
    kkdfRate: decimal,
  }),
};
/**
 * The fields have no schema of their own, so one is built in the type alone to infer from.
 */
export type LoanTermsInput = z.output<z.ZodObject<typeof loanTerms>>;

/**
 * Shared by simple and compound interest. The unit of the term is left to each, because only
 * simple interest accepts days.
 */
const deposit = { currency, principalMinor: money, rate: decimal, rateUnit, term: decimal, stopaj };
/**
 * Used twice in the replacement comparison, so the old and the new asset are always described by
 * the same fields.
 */
const asset = z.object({ valueMinor: money, annualCostMinor: money, salvageMinor: money, life: count });

/**
 * One schema for each kind. Using satisfies makes a missing or surplus kind a type error, yet
 * keeps the exact type of each schema, which HesapInputs is inferred from; a plain annotation
 * would lose it.
 */
export const HESAP_INPUTS = {
  basit_faiz: z.object({ ...deposit, termUnit: z.enum(['gun', 'ay', 'yil']), dayBasis }),
  bilesik_faiz: z.object({ ...deposit, termUnit: periodUnit, compoundingsPerYear, inflation: decimal }),
  efektif_faiz: z.object({
    mode: z.enum(['nominal_efektif', 'efektif_nominal', 'donem']),
    rate: decimal,
    compoundingsPerYear,
    from: rateUnit.nullish(),
    to: rateUnit.nullish(),
  }),
  deger: z.object({
    currency,
    mode: z.enum(['tek', 'anuite', 'buyuyen', 'duzensiz']),
    solve: z.enum(['bd', 'gd']),
    amountMinor: money,
    rate: decimal,
    rateUnit,
    periods: count,
    periodUnit,
    timing,
    growth: decimal,
    flowsMinor,
  }),
  kredi: z.object({
    currency,
    ...loanTerms,
    type: z.enum(LOAN_TYPES),
    startDate: date,
    balloonShare: decimal,
    interimInterval: count,
    interimAmountMinor: money,
    gracePeriods: count,
  }),
  kredi_karsilastirma: z.object({
    currency,
    offers: rows({
      label: text,
      ...loanTerms,
      type: z.enum(['esit_taksit', 'esit_anapara']),
      sourceId: text,
    }),
  }),
  taksit: z.object({
    currency,
    mode: z.enum(['fiyat', 'oran']),
    cashPriceMinor: money,
    downPaymentMinor: money,
    count,
    rate: decimal,
    installmentPriceMinor: money,
  }),
  iskonto: z.object({
    currency,
    mode: z.enum(['cek_senet', 'erken_odeme']),
    faceValueMinor: money,
    days: count,
    rate: decimal,
    dayBasis,
    costsMinor: money,
    discountedMinor: money,
    sourceId: text,
    sourceLabel: z.string().max(400).nullish(),
  }),
  basabas: z.object({
    currency,
    mode: z.enum(['tek', 'karma']),
    fixedCostsMinor: money,
    unitPriceMinor: money,
    unitVariableCostMinor: money,
    actualUnits: decimal,
    targetProfitMinor: money,
    products: rows({ name: text, unitPriceMinor: money, unitVariableCostMinor: money, share: decimal }),
  }),
  reel_getiri: z.object({
    currency,
    mode: z.enum(['tek', 'seri']),
    nominal: decimal,
    inflation: decimal,
    inflationSource: text,
    amountMinor: money,
    series: rows({ label: text, nominal: decimal, inflation: decimal }),
  }),
  varlik_getiri: z.object({
    currency,
    inflation: decimal,
    inflationSource: text,
    assets: rows({
      type: z.enum(['mevduat', 'doviz', 'altin']),
      label: text,
      principalMinor: money,
      rate: decimal,
      days: count,
      dayBasis,
      stopaj,
      fxCurrency: currencySchema.nullish(),
      fxAmountMinor: money,
      buy: rateRef,
      sell: rateRef,
      grams: decimal,
      buyPriceMinor: money,
      sellPriceMinor: money,
      costsMinor: money,
      taxMinor: money,
    }),
  }),
  kur: z.object({
    amountMinor: money,
    from: currencySchema,
    to: currencySchema,
    date: isoDateSchema,
    field: rateField,
    historyDays: count,
  }),
  yasal_oran: z.object({
    type: z.enum(LEGAL_RATE_TYPES.value.map(({ type }) => type)),
    principalMinor: money,
    startDate: date,
    endDate: date,
  }),
  ee_esdegerlik: z.object({
    currency,
    conversion: z.enum(CONVERSIONS),
    amountMinor: money,
    rate: decimal,
    periods: count,
  }),
  ee_seriler: z.object({
    currency,
    mode: z.enum(['geometrik', 'aritmetik', 'uc_nokta']),
    firstMinor: money,
    growth: decimal,
    gradientMinor: money,
    rate: decimal,
    periods: count,
    timing,
    pessimisticMinor: money,
    mostLikelyMinor: money,
    optimisticMinor: money,
  }),
  ee_degerleme: z.object({
    currency,
    mode: z.enum(['duzenli', 'duzensiz']),
    rate: decimal,
    investmentMinor: money,
    annualIncomeMinor: money,
    annualCostMinor: money,
    salvageMinor: money,
    periods: count,
    flowsMinor,
  }),
  ee_yenileme: z.object({ currency, rate: decimal, existing: asset, challenger: asset }),
} satisfies Record<HesapKind, z.ZodObject>;

/**
 * The values after parsing, with defaults filled in: a currency that may be absent in the request
 * is always present here.
 */
export type HesapInputs = { [Kind in HesapKind]: z.output<(typeof HESAP_INPUTS)[Kind]> };
/**
 * Gives a union of matching pairs and not a pair of unions, so checking kind also narrows input,
 * and the input of one calculator can't be passed under the kind of another.
 */
export type HesapRequest<Kind extends HesapKind = HesapKind> = {
  [K in Kind]: { kind: K; input: HesapInputs[K] };
}[Kind];

/**
 * The same object under a type that ties each schema to its kind, so that a lookup by a kind known
 * only at run time still gives a usable parser.
 */
const SCHEMAS: { [Kind in HesapKind]: z.ZodType<HesapInputs[Kind]> } = HESAP_INPUTS;

/**
 * The type parameter ties both arguments together; code that builds a request this way needs no
 * cast.
 */
export const requestOf = <Kind extends HesapKind>(
  kind: Kind,
  input: HesapInputs[Kind],
): HesapRequest<Kind> => ({ kind, input });

/**
 * Reads in two steps: first the envelope with a known kind and any object as input, then that
 * object by the schema of its kind. An unknown kind fails in the first step, so the lookup in the
 * transform finds a schema.
 */
export const hesapRequestSchema = z
  .object({ kind: z.enum(HESAP_KINDS), input: z.record(z.string(), z.unknown()) })
  .transform(({ kind, input }, context): HesapRequest => {
    // safeParse gives the issues back instead of throwing, which lets them be handed on to the
    // outer parse.
    const read = SCHEMAS[kind].safeParse(input);
    if (read.success) return requestOf(kind, read.data);
    // Each issue is raised again with "input" in front of its path, so a fault in principalMinor
    // is reported at input.principalMinor, where it sits in the request as sent.
    for (const { path, message } of read.error.issues)
      context.addIssue({ code: 'custom', path: ['input', ...path], message });
    // Satisfies the return type only; the issues added above are what make the parse fail.
    return z.NEVER;
  });
