// Two views of payment entries: companies and currencies against months, and the list of one month.
import { sumItems } from '../../money/bucket.ts';
import { byCurrency, MAIN_CURRENCIES, orderedCurrencies } from '../../money/currency-order.ts';
import type { Figure } from '../../money/figure.ts';
import { EMPTY_VALUE } from '../../text/display.ts';
import { compareText, toTurkishLower } from '../../text/folding.ts';
import { type Lookups, makeLabeler } from '../kredi/labeler.ts';
import { installmentLabel } from '../kredi/product.ts';
import type { EngineProduct } from '../kredi/records.ts';
import { type BankScope, inScope, inScopeWord } from '../kredi/scope.ts';
import { PAYMENT_CATEGORIES, PAYMENT_LABELS, type PaymentCategory } from '../plan/breakdown.ts';
import { type PaymentEntry, type PaymentTotals, paymentTotals, sumEntries } from './payment-entries.ts';

export type Measure = 'total' | PaymentCategory;

const inMeasure = (entry: PaymentEntry, measure: Measure) =>
  measure === 'total' || entry.category === measure;

/**
 * Adds amounts without looking at their currency, so the entries must share one.
 */
const sumNative = (entries: readonly PaymentEntry[]) =>
  sumItems(entries.map(({ native, sources, estimated }) => ({ amount: native, sources, estimated })));

/** The figures stand in the order of the months. */
export interface PaymentMatrix {
  /**
   * The index links the lists: the third figure of a row belongs to the third month here.
   */
  months: readonly string[];
  groups: { companyId: string; rows: { currency: string; values: Figure[] }[]; totalTry: Figure[] }[];
  totalTry: Figure[];
}

/**
 * Only the given companies count. Entries of others are left out of the groups and of the grand
 * total alike, and a company that is listed twice would be counted twice.
 */
export function paymentMatrix(
  entries: readonly PaymentEntry[],
  companyIds: readonly string[],
  months: readonly string[],
  measure: Measure = 'total',
): PaymentMatrix {
  // Gives one figure for each month, from an empty list where nothing is due, so the lists keep
  // the length of the months. The sum is passed in because rows add native amounts and totals add
  // lira.
  const monthly = (own: readonly PaymentEntry[], sum: typeof sumEntries) => {
    const ofMonth = Map.groupBy(
      own.filter((entry) => inMeasure(entry, measure)),
      (entry) => entry.month,
    );
    return months.map((month) => sum(ofMonth.get(month) ?? []));
  };
  const ofCompany = Map.groupBy(entries, (entry) => entry.companyId);
  const groups = companyIds.map((companyId) => {
    const own = ofCompany.get(companyId) ?? [];
    // The main currencies get a row even if the company has no entry in them.
    const rows = orderedCurrencies([...MAIN_CURRENCIES, ...own.map((entry) => entry.currency)]).map(
      (currency) => ({
        currency,
        values: monthly(
          own.filter((entry) => entry.currency === currency),
          sumNative,
        ),
      }),
    );
    // A missing rate voids only the months in which it is needed: a USD entry without a rate in
    // March leaves the total of April intact.
    return { companyId, rows, totalTry: monthly(own, sumEntries) };
  });
  // Summed anew from the entries, not from the groups' figures. A month without a value in one
  // group has none here either.
  return {
    months,
    groups,
    totalTry: monthly(
      companyIds.flatMap((id) => ofCompany.get(id) ?? []),
      sumEntries,
    ),
  };
}

export interface PaymentItem {
  entry: PaymentEntry;
  product: EngineProduct | undefined;
  bankName: string;
  productType: string;
  reference: string;
  installmentLabel: string;
}

export interface PaymentDetails {
  groups: {
    companyId: string;
    items: PaymentItem[];
    currencies: { currency: string; native: Figure }[];
    totals: PaymentTotals;
  }[];
  items: PaymentItem[];
  totals: PaymentTotals;
}

export interface PaymentFilters extends BankScope {
  month: string;
  currency?: string;
  category?: PaymentCategory | 'all';
  query?: string;
}

/**
 * Rank of companies that have no sort order or aren't in the lookups. They come after those with a
 * lower number and are ordered by name among themselves.
 */
const LAST_IN_ORDER = 999;
/**
 * An entry without a due date goes to the end of its month: 2025-03-99 sorts after 2025-03-31.
 */
const dayOf = ({ entry }: PaymentItem) => entry.dueDate ?? `${entry.month}-99`;

/**
 * The later criteria matter for entries of one product on one day: they stand by installment,
 * those without a number first, and then in the fixed order of the categories.
 */
const itemOrder = (a: PaymentItem, b: PaymentItem) =>
  compareText(dayOf(a), dayOf(b)) ||
  compareText(a.bankName, b.bankName) ||
  compareText(a.entry.title, b.entry.title) ||
  compareText(a.entry.productId ?? '', b.entry.productId ?? '') ||
  (a.entry.installmentNo ?? 0) - (b.entry.installmentNo ?? 0) ||
  PAYMENT_CATEGORIES.indexOf(a.entry.category) - PAYMENT_CATEGORIES.indexOf(b.entry.category);

/**
 * Filters, names and sorts the entries of one month. Groups and totals are built from the
 * resulting items, so they cover just what the list shows, search included.
 */
export function paymentDetails(
  entries: readonly PaymentEntry[],
  products: readonly EngineProduct[],
  filters: PaymentFilters,
  lookups: Lookups,
): PaymentDetails {
  const labeler = makeLabeler(lookups);
  const productsById = new Map(products.map((product) => [product.id, product]));
  // Query and searched text are lowered in the same way, so case makes no difference. Without a
  // query each item matches, as any text includes the empty one.
  const query = toTurkishLower(filters.query?.trim() ?? '');
  // The fields are joined by spaces, so a query can run from the end of the title into the bank's
  // name.
  const searchText = ({ entry, bankName, productType, reference, installmentLabel: place }: PaymentItem) =>
    toTurkishLower(
      [
        labeler.company(entry.companyId),
        entry.title,
        bankName,
        productType,
        reference,
        place,
        PAYMENT_LABELS[entry.category],
        entry.note,
      ].join(' '),
    );

  // The search comes after the mapping because it needs the names that are looked up there.
  const items = entries
    .filter(
      (entry) =>
        entry.month === filters.month &&
        inScope(filters, entry) &&
        inScopeWord(filters.currency, entry.currency) &&
        inScopeWord(filters.category, entry.category),
    )
    .map((entry): PaymentItem => {
      // An entry whose product isn't found, such as a commission entered by hand, stays in the
      // list with an empty type and reference.
      const product = productsById.get(entry.productId ?? '');
      return {
        entry,
        product,
        bankName: labeler.bank(entry.bankId),
        productType: product?.productType ?? '',
        reference: product?.contractNo ?? '',
        installmentLabel: entry.installmentNo
          ? installmentLabel(entry.installmentNo, entry.installmentCount)
          : EMPTY_VALUE,
      };
    })
    .filter((item) => searchText(item).includes(query))
    .sort(itemOrder);

  const rank = (id: string) =>
    lookups.companies?.find((company) => company.id === id)?.sortOrder ?? LAST_IN_ORDER;
  // Grouping keeps the order of the items, so only the companies need sorting here; within each,
  // the items still stand by day.
  const groups = [...Map.groupBy(items, ({ entry }) => entry.companyId)]
    .sort(([a], [b]) => rank(a) - rank(b) || compareText(labeler.company(a), labeler.company(b)))
    .map(([companyId, own]) => {
      const ownEntries = own.map(({ entry }) => entry);
      const currencies = byCurrency(ownEntries).map(([currency, alike]) => ({
        currency,
        native: sumNative(alike),
      }));
      return { companyId, items: own, currencies, totals: paymentTotals(ownEntries) };
    });
  return { groups, items, totals: paymentTotals(items.map(({ entry }) => entry)) };
}
