/*
 * Builds the summary of a single-entry book for one part of a fiscal year. The entries are first
 * adjusted for VAT that can't be deducted, then narrowed to the part, and bundled with the entered
 * balances and the basis the figures rest on. One of two generators, for business or for
 * self-employed books, works out the profit its own way and hands it to a shared step for VAT,
 * withholding, provisional tax, indicators and warnings. The work is split by yields, and the
 * synchronous entry point runs the same generator through atOnce.
 */
import { SPENDING_KINDS } from '#shared/analiz/defter/entries.ts';
import type { BookPart } from '#shared/analiz/defter/spans.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { combineDiff, combineSum } from '#shared/money/combine.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { settledFigure, settledFigures } from '#shared/money/settled.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { type CompanyType, WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { buildIndicators } from './indicators.ts';
import type {
  BookAccountSummary,
  BookBalances,
  BookBasis,
  BookEngineEntry,
  BusinessBookSummary,
  FreelanceBookSummary,
  MonthlyPoint,
} from './records.ts';
import { expenseBreakdown, monthlySeries } from './series.ts';
import {
  buildVatSummary,
  buildWithholdingSummary,
  EXEMPTION_GIVEN_UP,
  estimateProvisionalTax,
  mixedBookNotes,
  revenueOf,
  vatExemption,
} from './taxes.ts';
import {
  type BookData,
  balanceFigure,
  earned,
  fromEntriesOnly,
  ofKinds,
  sumAmounts,
  sumEntries,
  totalOrMissing,
} from './totals.ts';
import type { CarriedVat } from './vat-returns.ts';

export interface BookSummaryInput {
  companyType: CompanyType;
  /** A business of an association, which pays corporate tax. */
  ofAssociation?: boolean;
  /** That of the card. */
  name?: string;
  /**
   * Null is read as an empty code, which matches no service.
   */
  naceCode?: string | null;
  bookType: BookType;
  part: BookPart;
  /** Those that count of the whole fiscal year. */
  entries: readonly BookEngineEntry[];
  /**
   * Used in place of entries when the part has none, and for the stock even when it has some.
   */
  balances: BookBalances | null;
  /** Why the entries aren't all of the part. */
  gap?: string | null;
  /** What the user should know of the entries. */
  notes?: readonly string[];
  /** What tells that its owner lives of rents that are no business. */
  ofRent?: string | undefined;
  /** Whenever its owner counted goods, there were none. */
  hasCountedNoGoods?: boolean;
  /** From before the part's first month. */
  carriedVat?: CarriedVat | null;
  parameters?: ParameterSet;
}

/** Sums up a single-entry book; none for balance-sheet books, whose statements come from their trial balance. */
export const buildBookAccountSummary = (input: BookSummaryInput): BookAccountSummary | null =>
  atOnce(bookSummaryInSteps(input));

export function* bookSummaryInSteps(input: BookSummaryInput): Steps<BookAccountSummary | null> {
  const { bookType, part, balances } = input;
  // Leaves before the first yield, so a balance-sheet book costs no work.
  if (bookType === 'bilanco') return null;
  const months = monthRange(monthOf(part.startDate), monthOf(part.endDate));
  // ISO dates sort as text, so plain comparison is enough. Both ends belong to the part.
  const inPart = (day: string | null) => day !== null && day >= part.startDate && day <= part.endDate;
  // The exemption is judged on the entries of the whole year, not of the part. Null means that the
  // VAT can be deducted, and the entries are then used as they came.
  const untaxed = vatExemption(input, input.entries, balances) ? input.entries.map(withVatInCost) : null;
  const all =
    (WITHOUT_PARTNERS.includes(input.companyType) ? untaxed?.map(spentAtOnce) : untaxed) ?? input.entries;
  // An entry counts in the part where it was earned, and its date moves there so that the monthly
  // series puts it in that month. One dated in the part but earned outside it stays as
  // uncollected. A fee of March collected in April is thus uncollected in the first quarter, and
  // an April income in the whole year.
  const entries = all.flatMap((entry): BookEngineEntry[] => {
    const { date, earnedOn } = entry;
    if (earnedOn !== null && inPart(earnedOn)) return [{ ...entry, date: earnedOn }];
    return inPart(date) ? [{ ...entry, earnedOn: null }] : [];
  });
  // Chosen by their own date alone, and with date and earnedOn left as they are, so the two lists
  // can differ in both members and dates.
  const documents = all.filter(({ date }) => inPart(date));
  // The basis follows the entries of the part: a year with entries elsewhere can still fall back
  // to the entered totals here.
  const data: BookData = { entries, documents, balances, basis: basisOf(entries, balances) };
  yield;
  const summary =
    bookType === 'serbest_meslek'
      ? yield* freelanceSummary(data, months, input)
      : yield* businessSummary(data, months, input);
  const { monthly } = summary;
  // The gap concerns entries, so a summary from entered totals is returned as it is. The monthly
  // points are put back in their unsettled form.
  return data.basis === 'kayit' ? { ...settledFigures(summary, input.gap), monthly } : summary;
}

/** Where sales bear no VAT, that which is paid can't be deducted and is part of the price (KDVK md. 30/a). */
export const withVatInCost = (entry: BookEngineEntry): BookEngineEntry =>
  SPENDING_KINDS.includes(entry.kind) ? { ...entry, amount: entry.amount.plus(entry.vat), vat: ZERO } : entry;

/** An association or a building owes no tax on its surplus: a fine or a new boiler lowers it like all that it spends. */
const spentAtOnce = (entry: BookEngineEntry): BookEngineEntry =>
  entry.kind === 'demirbas' || entry.kind === 'kkeg' ? { ...entry, kind: 'gider' } : entry;

/**
 * Entries win over entered totals as soon as there is one, and the two are not mixed into one
 * basis.
 */
function basisOf(entries: readonly BookEngineEntry[], balances: BookBalances | null): BookBasis {
  if (entries.length) return 'kayit';
  return balances ? 'ozet' : 'yok';
}

/**
 * An exempt association's fixed assets have become "gider" by now, so they are counted among its
 * expenses and not here.
 */
const fixedAssets = (data: BookData) =>
  fromEntriesOnly(data, 'Demirbaş alımları', () => sumAmounts(data.entries, 'demirbas'));

/** Their VAT can't be deducted either (KDVK md. 30/d). */
const nonDeductible = (data: BookData) =>
  fromEntriesOnly(data, 'Kanunen kabul edilmeyen giderler', () =>
    sumEntries(ofKinds(data.entries, ['kkeg']), ({ amount, vat }) => amount.plus(vat)),
  );

const UNTOLD_GOODS =
  'Emtia satışları “Gelir” ya da alışları “Gider” türünde yazılmış: satılan emtianın maliyeti ve brüt kâr bunlar olmadan hesaplandı. Kayıtların türünü “Emtia satışı” ve “Emtia alışı” yapın; dönem kârı değişmez.';

/** A list that merely parts receipts from costs leaves out which of them are goods. */
function areGoodsUntold({ basis, entries }: BookData, cost: Figure): boolean {
  // Totals entered by hand have no kinds to judge, and a cost of zero leaves nothing to explain.
  if (basis !== 'kayit' || !cost.value || cost.value.isZero()) return false;
  const isSoldAsIncome = !ofKinds(entries, ['emtia_satis']).length && ofKinds(entries, ['gelir']).length > 0;
  // A negative cost means that the closing stock exceeds opening stock plus purchases: 200 + 0 −
  // 400 = −200. With no purchase of goods in the book, they must stand among the expenses.
  const isBoughtAsExpense = cost.value.isNegative() && !ofKinds(entries, ['emtia_alis']).length;
  return isSoldAsIncome || isBoughtAsExpense;
}

/** Who carries, washes cars, lets, insures, advises, cleans, teaches, heals, plays or cuts hair has no goods to count. */
const SERVICES = /^(?:45\D?20\D?06|49|5[0-39]|6[2-6]|68\D?[23]|69|7[0-47-9]|8[0-24-8]|9[036])/;

/**
 * The profit is the income side less the expense side, with the closing stock on the first and the
 * opening stock on the second. A stock that wasn't entered must either be known to be zero or make
 * the result partial, and that is decided first.
 */
function* businessSummary(
  data: BookData,
  months: readonly string[],
  input: BookSummaryInput,
): Steps<BusinessBookSummary> {
  const { balances } = data;
  // Looks at the entries of the whole year: goods traded in another quarter mean that there may be
  // stock in this one too. Without entries nothing rules goods out.
  const mayHaveGoods =
    data.basis !== 'kayit' ||
    balances?.openingStock?.gt(0) ||
    balances?.closingStock?.gt(0) ||
    ofKinds(input.entries, ['emtia_alis', 'emtia_satis']).length > 0;
  // These tell of the owner, not of the book. They count just when the book shows no goods either.
  const hasNoGoods =
    input.ofRent ||
    input.hasCountedNoGoods ||
    WITHOUT_PARTNERS.includes(input.companyType) ||
    SERVICES.test(input.naceCode ?? '');
  // A building needs no look at its entries: it is taken to sell nothing as soon as there is any
  // basis at all.
  const sellsNothing =
    (input.companyType === 'APARTMAN' && data.basis !== 'yok') || (!mayHaveGoods && hasNoGoods);
  // An entered stock wins over the assumed zero, and an entered 0 counts as entered, since a
  // Decimal is truthy.
  const stock = (value: 'openingStock' | 'closingStock', label: string) =>
    sellsNothing && !balances?.[value]
      ? figure(ZERO, [], { unit: 'para', note: 'Defterde emtia alışı ya da satışı yok.' })
      : balanceFigure(balances, balances?.[value], label, `Dönem özetinde ${label} girilmedi.`);
  const openingStock = settledFigure(
    stock('openingStock', 'dönem başı emtia mevcudu'),
    balances?.openingStockOutdated,
  );
  const closingStock = stock('closingStock', 'dönem sonu emtia mevcudu');
  const purchases = totalOrMissing(data, ['emtia_alis'], 'purchases', 'dönem içi emtia alışları');
  const expenses = totalOrMissing(data, ['gider'], 'expenses', 'giderler');
  const sales = totalOrMissing(data, ['emtia_satis'], 'sales', 'satışlar');
  const otherIncome = totalOrMissing(data, ['gelir'], 'otherIncome', 'diğer hasılat');
  const expenseTotal = combineSum([openingStock, purchases, expenses], 'para', 'Gider tarafı toplamı');
  const incomeTotal = combineSum([sales, otherIncome, closingStock], 'para', 'Gelir tarafı toplamı');
  // Opening stock of 200 plus purchases of 600 less closing stock of 400 gives a cost of 400.
  const costOfGoodsSold = combineDiff(
    combineSum([openingStock, purchases], 'para'),
    closingStock,
    'para',
    'Satılan emtia maliyeti',
  );
  // The note goes on the cost and the gross profit but not on the profit: moving an amount between
  // two kinds on the same side leaves that side's total unchanged.
  const untold = areGoodsUntold(data, costOfGoodsSold) ? UNTOLD_GOODS : null;
  const revenue = revenueOf(sales, otherIncome);
  const profit = combineDiff(incomeTotal, expenseTotal, 'para', 'Dönem kârı');
  // Stock has no part in the months, so their income less expense need not add up to the profit.
  const monthly = monthlyOf(
    data,
    months,
    ({ kind }) => kind === 'emtia_satis' || kind === 'gelir',
    ({ kind }) => kind === 'emtia_alis' || kind === 'gider',
  );
  return {
    kind: 'isletme',
    expenseSide: { openingStock, purchases, expenses, total: expenseTotal },
    incomeSide: { sales, otherIncome, closingStock, total: incomeTotal },
    costOfGoodsSold: settledFigure(costOfGoodsSold, untold),
    grossProfit: settledFigure(combineDiff(sales, costOfGoodsSold, 'para', 'Brüt kâr'), untold),
    revenue,
    profit,
    ...(yield* commonParts(data, input, { profit, expenses, revenue, monthly, collectedIncome: null })),
  };
}

/**
 * Income counts when it is collected, so the profit is collected fees less expenses, and fees
 * still open are told apart. Stock plays no role here.
 */
function* freelanceSummary(
  data: BookData,
  months: readonly string[],
  input: BookSummaryInput,
): Steps<FreelanceBookSummary> {
  const fees = ofKinds(data.entries, ['gelir']);
  const collectedIncome =
    data.basis === 'kayit'
      ? sumAmounts(earned(fees), 'gelir')
      : totalOrMissing(data, ['gelir'], 'collectedIncome', 'tahsil edilen hasılat');
  // A null earnedOn also stands for a fee collected outside the part, as bookSummaryInSteps has
  // cleared those.
  const uncollectedIncome = fromEntriesOnly(data, 'Tahsil edilmemiş hasılat', () =>
    sumAmounts(
      fees.filter(({ earnedOn }) => earnedOn === null),
      'gelir',
    ),
  );
  const expenses = totalOrMissing(data, ['gider'], 'expenses', 'giderler');
  const profit = combineDiff(collectedIncome, expenses, 'para', 'Serbest meslek kazancı');
  const monthly = monthlyOf(
    data,
    months,
    ({ kind, earnedOn }) => kind === 'gelir' && earnedOn !== null,
    ({ kind }) => kind === 'gider',
  );
  // Must run before the return below, because the net collection is the collected income less the
  // withholding worked out in it.
  const common = yield* commonParts(data, input, {
    profit,
    expenses,
    revenue: collectedIncome,
    monthly,
    collectedIncome,
  });
  return {
    kind: 'serbest_meslek',
    collectedIncome,
    uncollectedIncome,
    grossIncome: combineSum([collectedIncome, uncollectedIncome], 'para', 'Kayıtlı toplam hasılat'),
    expenses,
    profit,
    netCollection: combineDiff(
      collectedIncome,
      common.withholding.onIncome,
      'para',
      'Stopaj sonrası tahsilat',
    ),
    ...common,
  };
}

/**
 * Entered totals aren't split by month, so a summary based on them has an empty series.
 */
const monthlyOf = (
  { basis, entries }: BookData,
  ...series: [months: readonly string[], isIncome: EntryTest, isExpense: EntryTest]
): MonthlyPoint[] => (basis === 'kayit' ? monthlySeries(entries, ...series) : []);

type EntryTest = Parameters<typeof monthlySeries>[2];

/**
 * What the shared step can't work out alone, because the two kinds of books define profit, revenue
 * and months differently.
 */
interface OwnParts {
  profit: Figure;
  expenses: Figure;
  revenue: Figure;
  monthly: MonthlyPoint[];
  /** Only of a self-employed person. */
  collectedIncome: Figure | null;
}

/** What both kinds of books tell. */
function* commonParts(data: BookData, input: BookSummaryInput, own: OwnParts) {
  const { companyType, ofAssociation, name, naceCode, bookType, part, parameters, ofRent } = input;
  const context = { companyType, ofAssociation, name, naceCode, bookType, part, parameters, ofRent };
  yield;
  // Asks the same question of the same unadjusted entries as bookSummaryInSteps. The answers must
  // agree, or VAT already added to the cost would be treated as deductible too.
  const exemption = vatExemption(input, input.entries, data.balances);
  const vat = buildVatSummary(data, { bookType, exemption, carriedVat: input.carriedVat ?? null });
  yield;
  const withholding = buildWithholdingSummary(data, own.collectedIncome, context);
  yield;
  // Comes after the withholding, since the tax withheld on the income counts against the
  // provisional tax: 750 less 2,000 withheld leaves 0.
  const provisionalTax = estimateProvisionalTax(own.profit, withholding.onIncome, context);
  // The indicators come last among the figures, as they are built from the VAT, withholding and
  // provisional tax above.
  return {
    basedOn: data.basis,
    spanLabel: part.label,
    entryCount: data.entries.length,
    fixedAssetPurchases: fixedAssets(data),
    nonDeductible: nonDeductible(data),
    vat,
    withholding,
    provisionalTax,
    indicators: buildIndicators({ ...own, vat, withholding, provisionalTax, balances: data.balances }),
    warnings: [
      ...(input.notes ?? []),
      ...mixedBookNotes(context, !exemption),
      ...(bookType === 'basit_usul' && !exemption ? [EXEMPTION_GIVEN_UP] : []),
      ...(withholding.warning ? [withholding.warning] : []),
    ],
    monthly: own.monthly,
    expenseBreakdown: expenseBreakdown(ofKinds(data.entries, ['gider']), own.expenses),
  };
}
