// The products' risk month by month: a row for each product type, then the totals.
import { monthRange } from '../../dates/months.ts';
import { MoneyBucket } from '../../money/bucket.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Figure, figure, partial } from '../../money/figure.ts';
import type { Labeler } from '../kredi/labeler.ts';
import { riskTypeOf } from '../kredi/product.ts';
import { orderProductNames, PRODUCT_TYPE_NAMES } from '../kredi/product-types.ts';
import type { EngineInstallment, EngineProduct, ProductPayment } from '../kredi/records.ts';
import { type BankScope, productsHeldOn } from '../kredi/scope.ts';
import { type Allocation, type AllocationLine, allocateRisk, type MonthWindow } from './allocation.ts';

/**
 * The overall name is more than a label: grandTotals in trend-comments.ts finds its row by
 * comparing names with TOTAL_NAMES.all, so use the constant wherever rows are matched.
 */
export const TOTAL_NAMES = {
  gayrinakdi: 'Gayrinakdi toplam',
  nakit: 'Nakit toplam',
  belirtilmedi: 'Risk türü belirtilmedi',
  all: 'Genel toplam',
} as const;

/** "scheduled" is all that isn't past due: before, the months, after and pending. */
type Sum = 'before' | 'after' | 'pending' | 'scheduled' | 'expired' | 'current';

/**
 * The figures overlap, so don't add them up across a row: "scheduled" already holds before, the
 * months, after and pending. "current" comes from the product's present risk rather than from its
 * allocation lines.
 */
export interface RiskGroup extends Record<Sum, Figure> {
  name: string;
  banks: number;
  accounts: number;
  /** Only the months in which something falls due. */
  months: Record<string, Figure>;
}

/** Gives an amount in lira; without a rate it is missing. */
export type Converter = (allocation: Allocation, amount: Decimal) => Figure;

/**
 * Leads from an allocation's bucket to the field of the row. 'ay' isn't here because such a line
 * goes by its own month.
 */
const SUM_OF_BUCKET = { gecmis: 'expired', vadesiz: 'pending', oncesi: 'before', sonrasi: 'after' } as const;

/**
 * Months and named sums share one map of buckets. A leading digit tells "2026-03" from "before",
 * so no named sum may begin with a digit.
 */
const MONTH_KEY = /^\d/;

/** With the sums into which the line goes; those of months go by their keys. */
function withSums(line: AllocationLine) {
  // A line of March 2026 gets the sums "2026-03" and "scheduled", while one in 'gecmis' gets just
  // "expired".
  const place = line.bucket === 'ay' ? String(line.month) : SUM_OF_BUCKET[line.bucket];
  return { ...line, sums: line.bucket === 'gecmis' ? [place] : [place, 'scheduled'] };
}

/**
 * Makes one row out of the allocations given. An empty list still gives a row, with no banks,
 * accounts or months. The default converter passes amounts on unchanged, so without a converter
 * the allocations have to share a currency.
 */
export function aggregateAllocations(
  name: string,
  allocations: readonly Allocation[],
  converter: Converter = (_, amount) => figure(amount),
): RiskGroup {
  const buckets = new Map<string, MoneyBucket>();
  const bucket = (key: string) => buckets.get(key) ?? newBucket(buckets, key);
  // Sets, so that ten products without a rate for the same currency name it once in the figure's
  // list of what is lacking.
  const unknown = new Set<string>();
  const blocked = new Set<string>();

  for (const allocation of allocations) {
    const { product } = allocation;
    if (allocation.unknownAmount) unknown.add(`${product.productType} tutarı`);
    // Shaped like an allocation line, so that the loop below converts and adds both in the same
    // way. The origin 'urun' lets the product's estimate flag apply to it.
    const current = {
      sums: ['current'],
      amount: allocation.current,
      source: allocation.source,
      origin: 'urun',
    };
    for (const { sums, amount, source, origin } of [current, ...allocation.lines.map(withSums)]) {
      const { value, status, sources } = converter(allocation, amount);
      // An estimated rate makes any amount an estimate. An estimated current risk does so just for
      // amounts that come from the product itself; lines of another origin keep their standing.
      const estimated = status === 'tahmini' || (origin === 'urun' && allocation.currentEstimated);
      // A Decimal is an object and so truthy even at zero: a zero is added like other amounts, and
      // a null value is what puts the currency's rate on the list.
      if (value) for (const key of sums) bucket(key).add(value, [source, ...sources], estimated);
      else blocked.add(`${product.currency} kuru`);
    }
  }

  const months = [...buckets.keys()].filter((key) => MONTH_KEY.test(key));
  // What is unknown could fall into any column.
  const lacking = [...unknown, ...[...blocked].sort()];
  // One thing lacking makes each figure of the row partial, even a column into which nothing fell.
  // Asking for the bucket creates it if need be, so the fixed sums exist in an empty row too.
  const finish = (key: string) => {
    const sum = bucket(key);
    return lacking.length ? partial(sum.value, sum.sources, lacking, 'para') : sum.figure();
  };
  // A bank with several products counts once, whereas accounts counts allocations. Keys like
  // "2026-02" sort by time as text, and the object keeps that order for those who read its values
  // in turn.
  return {
    name,
    banks: new Set(allocations.map(({ product }) => product.bankId)).size,
    accounts: allocations.length,
    months: Object.fromEntries(months.sort().map((month) => [month, finish(month)])),
    before: finish('before'),
    after: finish('after'),
    pending: finish('pending'),
    scheduled: finish('scheduled'),
    expired: finish('expired'),
    current: finish('current'),
  };
}

/**
 * Registers the bucket before handing it out; otherwise the next lookup of the key would make
 * another and the first amount would be lost.
 */
function newBucket(buckets: Map<string, MoneyBucket>, key: string): MoneyBucket {
  const bucket = new MoneyBucket();
  buckets.set(key, bucket);
  return bucket;
}

export interface MonthlyReport {
  /**
   * The whole window, including months in which a group has no entry.
   */
  months: string[];
  groups: RiskGroup[];
  /**
   * Its last row is the same object as "total", so adding up these rows would count everything
   * twice.
   */
  totals: RiskGroup[];
  total: RiskGroup;
  allocations: readonly Allocation[];
  issues: Allocation[];
}

export function buildMonthlyReport(
  allocations: readonly Allocation[],
  { startMonth, endMonth }: MonthWindow,
  converter?: Converter,
): MonthlyReport {
  // The default list serves product types without products, which still get a row.
  const row = (name: string, own: readonly Allocation[] = []) => aggregateAllocations(name, own, converter);
  const ofType = Map.groupBy(allocations, ({ product }) => product.productType || 'Ürün belirtilmedi');
  // A group without members is undefined here. The first two then become empty rows, while the row
  // for an unstated risk type is left out.
  const { nakit, gayrinakdi, belirtilmedi } = Object.groupBy(allocations, ({ product }) =>
    riskTypeOf(product),
  );
  const total = row(TOTAL_NAMES.all, allocations);
  return {
    months: endMonth ? monthRange(startMonth, endMonth) : [],
    groups: orderProductNames([...PRODUCT_TYPE_NAMES, ...ofType.keys()]).map((name) =>
      row(name, ofType.get(name)),
    ),
    totals: [
      row(TOTAL_NAMES.gayrinakdi, gayrinakdi),
      row(TOTAL_NAMES.nakit, nakit),
      ...(belirtilmedi ? [row(TOTAL_NAMES.belirtilmedi, belirtilmedi)] : []),
      total,
    ],
    total,
    allocations,
    issues: allocations.filter((allocation) => allocation.reason),
  };
}

export interface MonthlyRiskInput extends BankScope, MonthWindow {
  products: readonly EngineProduct[];
  installments: readonly EngineInstallment[];
  payments?: readonly ProductPayment[];
  currency: string;
  asOf: string;
  labeler?: Labeler;
}

/**
 * Plans and payments are grouped once and then looked up by product id. Those of products not held
 * on the day are never looked up.
 */
export function allocateProducts(input: MonthlyRiskInput): Allocation[] {
  const plans = Map.groupBy(input.installments, (installment) => installment.productId);
  const payments = Map.groupBy(input.payments ?? [], (payment) => payment.productId);
  return productsHeldOn(input, input.asOf).map((product) =>
    allocateRisk(
      product,
      plans.get(product.id) ?? [],
      payments.get(product.id) ?? [],
      input,
      input.asOf,
      input.labeler,
    ),
  );
}

export const monthlyRiskReport = (input: MonthlyRiskInput): MonthlyReport =>
  buildMonthlyReport(allocateProducts(input), input);
