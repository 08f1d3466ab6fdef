/*
 * Declares the contracts of the read procedures for period views: currency gaps, payments by day,
 * financing costs and maturities. Each input widens the shared view scope with an optional bank,
 * and each output is a Zod schema from which the view's type is inferred, so schema and type can't
 * drift apart. Months sent in are checked by `monthSchema`, while dates and months in the answers
 * are plain strings. The `cashRead` settings are spread into each contract, and the list at the
 * end gathers the contracts.
 */
import { z } from 'zod';
import { PAYMENT_CATEGORIES } from '../../banka/plan/breakdown.ts';
import { MATURITY_KINDS, MATURITY_RANGES } from '../../nakit/periods/maturity-kinds.ts';
import { figureDtoSchema, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, monthSchema, nullableText } from '../fields.ts';
import { cashIssueSchema, cashRead, viewScope } from './common.ts';
import { dueItemSchema, dueTotalsSchema } from './daily-views.ts';

/**
 * The base of all the inputs below; a request without `bankId` stays valid and isn't narrowed to
 * one bank.
 */
const bankScope = viewScope.extend({ bankId: idSchema.optional() });
/**
 * An omitted count becomes 6. Values outside the range are refused, not clamped: 1 and 36 pass, 0,
 * 37 and 2.5 fail.
 */
const monthCount = z.int().min(1).max(36).default(6);

/**
 * Kept as bare fields instead of a schema, so that they can be spread into the monthly rows and
 * also wrapped alone for the totals. A change here alters both.
 */
const gap = {
  currency: z.string(),
  payments: figureDtoSchema,
  collections: figureDtoSchema,
  gap: figureDtoSchema,
};

/**
 * `fromMonth` may be left out of the request but is required in the answer, so the handler must
 * settle on a first month and report it. Totals carry a currency but no company or month, and
 * `collectionEntered` exists on the rows alone.
 */
export const fxGapGet = defineProcedure({
  name: 'fxGap.get',
  description:
    'Her para biriminin ödemelerini beklenen tahsilatlarıyla ay ay karşılaştırır. Kur kullanılmaz.',
  input: bankScope.extend({
    currency: currencySchema.optional(),
    fromMonth: monthSchema.optional(),
    months: monthCount,
  }),
  output: z.object({
    asOf: z.string(),
    fromMonth: z.string(),
    toMonth: z.string(),
    rows: z.array(
      z.object({ companyId: z.string(), month: z.string(), ...gap, collectionEntered: z.boolean() }),
    ),
    totals: z.array(z.object(gap)),
    note: nullableText,
  }),
  ...cashRead,
});
export type FxGapView = z.output<typeof fxGapGet.output>;

/**
 * Covers a single month, so it takes no month count. The month that was used comes back even if
 * the caller named none. A day is the shared due totals widened with its date and its items.
 */
export const paymentDensityGet = defineProcedure({
  name: 'paymentDensity.get',
  description: 'Bir ayın ödemelerini günlere dağıtır.',
  input: bankScope.extend({ currency: currencySchema.optional(), month: monthSchema.optional() }),
  output: z.object({
    asOf: z.string(),
    month: z.string(),
    maxCount: z.int(),
    days: z.array(dueTotalsSchema.extend({ date: z.string(), items: z.array(dueItemSchema) })),
  }),
  ...cashRead,
});
export type PaymentDensityView = z.output<typeof paymentDensityGet.output>;

/**
 * Used once per currency and once for the lira equivalent. `months` is a record with string keys,
 * and the schema doesn't check that a key is a month; `before` and `after` stand outside that
 * record.
 */
const monthSeries = z.object({
  months: z.record(z.string(), figureDtoSchema),
  before: figureDtoSchema,
  after: figureDtoSchema,
  total: figureDtoSchema,
});
/**
 * The figures carry no month of their own, so their position is the only thing that can place
 * them. The schema doesn't compare the length with the list of months.
 */
const monthlyFigures = z.array(figureDtoSchema);

/**
 * Beware of `months`: in the input it is a count, in the output the list of month names. An entry
 * holds its native amount as an integer in minor units and the lira equivalent as a figure. `rate`
 * is null where an entry has none, and its value is text, which keeps the decimals as written.
 */
export const financingGet = defineProcedure({
  name: 'financing.get',
  description: 'Ürünlerin aylık faiz ve komisyon tahminini, yanında elle girilen komisyonları verir.',
  input: bankScope.extend({ startMonth: monthSchema.optional(), months: monthCount }),
  output: z.object({
    asOf: z.string(),
    startMonth: z.string(),
    endMonth: z.string(),
    months: z.array(z.string()),
    entries: z.array(
      z.object({
        id: z.string(),
        productId: nullableText,
        installmentId: nullableText,
        installmentNo: z.int().nullable(),
        installmentCount: z.int().nullable(),
        companyId: z.string(),
        bankId: z.string(),
        bankName: z.string(),
        month: z.string(),
        dueDate: nullableText,
        title: z.string(),
        category: z.enum(PAYMENT_CATEGORIES),
        currency: z.string(),
        nativeMinor: z.int(),
        tryEquivalent: figureDtoSchema,
        rate: z.object({ value: z.string(), date: nullableText, label: z.string() }).nullable(),
        note: z.string(),
        estimated: z.boolean(),
      }),
    ),
    matrix: z.object({
      groups: z.array(
        z.object({
          companyId: z.string(),
          rows: z.array(z.object({ currency: z.string(), values: monthlyFigures })),
          totalTry: monthlyFigures,
        }),
      ),
      totalTry: monthlyFigures,
    }),
    totals: z.object({
      principal: figureDtoSchema,
      interest: figureDtoSchema,
      commission: figureDtoSchema,
      other: figureDtoSchema,
      unallocated: figureDtoSchema,
      total: figureDtoSchema,
      converted: figureDtoSchema,
      hasForeign: z.boolean(),
    }),
    issues: z.array(cashIssueSchema),
    manual: z.object({
      byCurrency: z.array(monthSeries.extend({ currency: z.string(), banks: z.int() })),
      tryEquivalent: monthSeries,
      missingCurrencies: z.array(z.string()),
      error: z.string(),
    }),
  }),
  ...cashRead,
});
export type FinancingView = z.output<typeof financingGet.output>;

/** An office with many companies has tens of thousands. */
export const MATURITY_PAGE_SIZE = 500;

/**
 * Stepping by `MATURITY_PAGE_SIZE` means offsets 0, 500, 1000; with a `total` of 1200 the third
 * page holds 200 events. The schema itself doesn't limit the length of `events`. Bank, currency
 * and amount may each be null, so a reader can't sum the events without checking.
 */
export const maturityCalendarGet = defineProcedure({
  name: 'maturityCalendar.get',
  description: 'Taksit, ürün, çek, poliçe, yenileme ve teminat vadelerini tarih sırasıyla verir.',
  input: bankScope.extend({
    range: z.enum(MATURITY_RANGES).default('upcoming'),
    offset: z.int().min(0).default(0),
    /** For an export; otherwise one page. */
    whole: z.boolean().default(false),
  }),
  output: z.object({
    asOf: z.string(),
    /** Payments past their day, where the range leaves them out. */
    overdue: z.array(z.object({ id: z.string(), title: z.string(), dueDate: z.string() })),
    total: z.int(),
    /** The day on which the next page begins. */
    nextDate: nullableText,
    events: z.array(
      z.object({
        id: z.string(),
        kind: z.enum(MATURITY_KINDS),
        dueDate: z.string(),
        title: z.string(),
        companyId: z.string(),
        bankId: nullableText,
        currency: nullableText,
        amount: figureDtoSchema.nullable(),
        cashOutflow: z.boolean(),
        note: nullableText,
        sources: z.array(sourceRefDtoSchema),
      }),
    ),
  }),
  ...cashRead,
});
export type MaturityView = z.output<typeof maturityCalendarGet.output>;

/**
 * `as const` keeps the tuple with the exact type of each contract; a plain array would merge them
 * into one union.
 */
export const periodViewContracts = [fxGapGet, paymentDensityGet, financingGet, maturityCalendarGet] as const;
