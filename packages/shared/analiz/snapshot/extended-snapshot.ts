/*
 * Adds to a period's base amounts those that come from statement lines, depreciation and the cash
 * flow, along with their sources and a list of the estimated ones. Statements are first flattened
 * into lines with an item code, so that fresh and stored runs go through the same rules. The
 * builder starts from nulls and fills in what it finds: null means unknown, zero is a real figure.
 * Where it can tell why an amount is missing or misleading, it adds a sentence as an obstacle. The
 * result is then read for its sources, without repeats, and for the profit before depreciation.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { BalanceSheet } from '../tablolar/balance/balance-sheet.ts';
import type { IncomeStatement } from '../tablolar/income/income-statement.ts';
import { TOTAL_ITEM_CODES } from '../tablolar/item-codes.ts';
import {
  type BaseKey,
  EMPTY_EXTRAS,
  type ExtendedRatioSnapshot,
  type ExtraKey,
  lacksBalances,
  type RatioSnapshot,
} from './amounts.ts';

/** A statement line, fresh or read back from a stored run. */
export interface StatementLineValue {
  itemCode: string;
  label: string;
  amount: Decimal | null;
  sources: readonly SourceRef[];
  estimated: boolean;
}

/**
 * A missing sheet or an unavailable income statement gives an empty list, which the builder takes
 * as unknown amounts, not as zeros.
 */
export function statementLineValues(
  sheet: BalanceSheet | null | undefined,
  income: IncomeStatement | null | undefined,
): { balanceLines: StatementLineValue[]; incomeLines: StatementLineValue[] } {
  const incomeLines = income?.available
    ? income.lines.map(({ figure, ...line }) => lineValue(line, figure))
    : [];
  return { balanceLines: sheet ? balanceLinesOf(sheet) : [], incomeLines };
}

const lineValue = (
  { itemCode, label, amount }: Omit<StatementLineValue, 'sources' | 'estimated'>,
  { sources, status }: Figure,
): StatementLineValue => ({ itemCode, label, amount, sources, estimated: status === 'tahmini' });

const balanceLinesOf = (sheet: BalanceSheet): StatementLineValue[] => [
  lineValue(
    { itemCode: TOTAL_ITEM_CODES.assets, label: 'Aktif Toplamı', amount: sheet.totalAssets },
    sheet.totalAssetsFigure,
  ),
  lineValue(
    {
      itemCode: TOTAL_ITEM_CODES.liabilitiesEquity,
      label: 'Pasif Toplamı',
      amount: sheet.totalLiabilitiesEquity,
    },
    sheet.totalLiabilitiesEquityFigure,
  ),
  ...sheet.sections.flatMap(({ groups, total, figure, ...section }) => [
    lineValue({ ...section, amount: total }, figure),
    ...groups.map((group) => lineValue(group, group.figure)),
  ]),
];

/** The totals of an indirect cash flow. */
export interface CashflowTotals {
  available: boolean;
  faaliyetNakit: Decimal | null;
  yatirimNakit: Decimal | null;
  finansmanNakit: Decimal | null;
  figures: Readonly<Record<'faaliyet' | 'yatirim' | 'finansman', Pick<Figure, 'sources'>>>;
}

/** The accumulated depreciation shrank or was restated, so the period's own can't be told from it. */
export const DEPRECIATION_OBSTACLE =
  'birikmiş amortismandaki değişim dönemin amortismanını göstermiyor; satılan veya kayıttan çıkarılan kıymetler ya da enflasyon düzeltmesi onu örtüyor';

/** A profit's tax is booked when the year closes: until then it is no rate of zero. */
const UNBOOKED_TAX = 'dönem kârının vergi karşılığı kaydedilmemiş';

/**
 * An indirect cash flow adds depreciation back to the profit and needs it again to work out what
 * was spent on fixed assets, so both flows fall with it. Financing doesn't depend on it and gets
 * no obstacle.
 */
const OBSTACLES_WITHOUT_DEPRECIATION = {
  depreciation: DEPRECIATION_OBSTACLE,
  operatingCashflow: DEPRECIATION_OBSTACLE,
  investingCashflow: DEPRECIATION_OBSTACLE,
};

interface ExtendedInput {
  base: RatioSnapshot;
  incomeLines: readonly StatementLineValue[];
  balanceLines: readonly StatementLineValue[];
  /**
   * False withholds just the profit before tax and the tax; sales, discounts and operating
   * expenses are still read.
   */
  incomeReliable?: boolean;
  /**
   * Null and undefined differ: null beside a cash flow brings up the obstacle, undefined leaves
   * the gap unexplained.
   */
  depreciation?: { value: Decimal; sources: readonly SourceRef[] } | null | undefined;
  /** Made whenever there is an opening balance sheet. */
  cashflow?: CashflowTotals | null | undefined;
}

interface LineRule {
  key: ExtraKey;
  itemCode: string;
  /** Stands as a negative amount in the statement. */
  cost?: true;
  /** Worth nothing while costs are missing from the result. */
  profit?: true;
}

const INCOME_RULES: readonly LineRule[] = [
  { key: 'grossSales', itemCode: 'GT.BRUT_SATIS' },
  { key: 'salesDeductions', itemCode: 'GT.SATIS_IND', cost: true },
  { key: 'operatingExpenses', itemCode: 'GT.FAAL_GID', cost: true },
  { key: 'profitBeforeTax', itemCode: 'GT.DONEM_KARI', profit: true },
  { key: 'taxProvision', itemCode: 'GT.VERGI', cost: true, profit: true },
];

const BALANCE_RULES: readonly LineRule[] = [
  { key: 'tangibleFixedAssets', itemCode: 'AKTIF.DURAN.25' },
  { key: 'shortFinancialDebt', itemCode: 'PASIF.KVYK.30' },
];

export function buildExtendedSnapshot({
  base,
  incomeLines,
  balanceLines,
  incomeReliable = true,
  depreciation,
  cashflow,
}: ExtendedInput): ExtendedRatioSnapshot {
  // A copy, because the rules below write into it and the empty set is shared by every call.
  const extras = { ...EMPTY_EXTRAS };
  const extraSources: Partial<Record<ExtraKey, readonly SourceRef[]>> = {};
  const estimatedKeys: ExtraKey[] = [];
  const set = (key: ExtraKey, value: Decimal, sources: readonly SourceRef[]) => {
    extras[key] = value;
    extraSources[key] = sources;
  };
  const estimate = (key: ExtraKey, value: Decimal | null, sources: readonly SourceRef[]) => {
    // Only null stops here: a Decimal of zero is an object and passes, so a known zero is kept.
    if (!value) return;
    set(key, value, sources);
    estimatedKeys.push(key);
  };
  const read = (lines: readonly StatementLineValue[], { key, itemCode, cost }: LineRule) => {
    const line = lines.find((candidate) => candidate.itemCode === itemCode);
    if (!line?.amount) return;
    // Costs are turned round to positive amounts: a line of -200 is kept as 200.
    set(key, cost ? ZERO.minus(line.amount) : line.amount, line.sources);
    if (line.estimated) estimatedKeys.push(key);
  };

  for (const rule of INCOME_RULES) if (incomeReliable || !rule.profit) read(incomeLines, rule);
  // Without lines, or with a sheet that is all zeros in place of a missing one, the balance
  // amounts stay null.
  if (balanceLines.length && !lacksBalances(base)) {
    for (const rule of BALANCE_RULES) {
      // In a real balance sheet a group without a line means the company has none of it, so zero
      // is set first and a found line replaces it. Such a zero has no sources.
      extras[rule.key] = ZERO;
      read(balanceLines, rule);
    }
  }
  if (depreciation) estimate('depreciation', depreciation.value, depreciation.sources);
  if (cashflow?.available) {
    const { faaliyetNakit, yatirimNakit, finansmanNakit, figures } = cashflow;
    estimate('operatingCashflow', faaliyetNakit, figures.faaliyet.sources);
    estimate('investingCashflow', yatirimNakit, figures.yatirim.sources);
    estimate('financingCashflow', finansmanNakit, figures.finansman.sources);
  }
  // Needs a profit above zero and a tax line that is exactly zero. With a profit of 1000 and a tax
  // of 0 the obstacle is added while the 0 stays in the extras; a loss, or a tax that is null,
  // adds nothing.
  const isUntaxed = extras.profitBeforeTax?.greaterThan(0) && extras.taxProvision?.isZero();
  // A cash flow exists whenever there is an opening balance sheet, so null depreciation beside it
  // means that even two sheets couldn't tell it. Conditions that fail spread nothing.
  const obstacles = {
    ...(cashflow && depreciation === null && !lacksBalances(base) && OBSTACLES_WITHOUT_DEPRECIATION),
    ...(isUntaxed && { taxProvision: UNBOOKED_TAX }),
  };
  return {
    base,
    extras,
    extraSources,
    estimatedKeys,
    ...(Object.keys(obstacles).length > 0 && { obstacles }),
  };
}

/**
 * The profit before tax is a key of both sets and counts as an extra here, so its sources come
 * from the extras.
 */
const isExtraKey = (key: BaseKey | ExtraKey): key is ExtraKey => key in EMPTY_EXTRAS;

/** The sources of the amounts, each once. */
export function extendedSources(
  { base, extraSources }: ExtendedRatioSnapshot,
  keys: readonly (BaseKey | ExtraKey)[],
): SourceRef[] {
  const all = keys.flatMap((key) => (isExtraKey(key) ? extraSources[key] : base.sources[key]) ?? []);
  const byIdentity = new Map<string, SourceRef>();
  for (const source of all) {
    const identity = `${source.kind} ${source.id}`;
    // The first source of a kind and id wins, even if a later one differs otherwise, and the order
    // follows the keys asked for.
    if (!byIdentity.has(identity)) byIdentity.set(identity, source);
  }
  return [...byIdentity.values()];
}

/** Operating profit before depreciation. */
export const ebitdaOf = ({ base, extras }: Pick<ExtendedRatioSnapshot, 'base' | 'extras'>): Decimal | null =>
  base.operatingProfit && extras.depreciation && base.operatingProfit.plus(extras.depreciation);
