import type { Decimal } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';

/** Amounts of a period from which ratios are made, with the names under which users read them. */
export const BASE_AMOUNTS = {
  donen: 'dönen varlıklar',
  kvyk: 'kısa vadeli yabancı kaynaklar',
  uvyk: 'uzun vadeli yabancı kaynaklar',
  aktif: 'aktif toplamı',
  ozkaynak: 'özkaynaklar',
  hazirDegerler: 'hazır değerler',
  menkulKiymetler: 'menkul kıymetler',
  finansalBorc: 'mali borçlar',
  ticariAlacak: 'ticari alacaklar',
  stoklar: 'stoklar',
  dsoAlacak: 'alıcılar ve alacak senetleri',
  dioStok: 'stoklar (verilen avanslar hariç)',
  dpoBorc: 'satıcılar ve borç senetleri',
  netSales: 'net satışlar',
  smm: 'satışların maliyeti',
  operatingProfit: 'faaliyet kârı',
  netProfit: 'dönem net kârı',
  profitBeforeTax: 'vergi öncesi kâr',
  financeExpense: 'finansman giderleri',
} as const;
export type BaseKey = keyof typeof BASE_AMOUNTS;

/** Amounts that only the statement lines, the cash flow or the opening balance sheet give. */
export const EXTRA_AMOUNTS = {
  grossSales: 'brüt satışlar',
  salesDeductions: 'satış indirimleri',
  operatingExpenses: 'faaliyet giderleri',
  profitBeforeTax: 'vergi öncesi kâr',
  taxProvision: 'vergi karşılığı',
  tangibleFixedAssets: 'maddi duran varlıklar',
  shortFinancialDebt: 'kısa vadeli mali borçlar',
  depreciation: 'dönem amortismanı',
  operatingCashflow: 'faaliyetlerden nakit akışı',
  investingCashflow: 'yatırım faaliyetlerinden nakit akışı',
  financingCashflow: 'finansman faaliyetlerinden nakit akışı',
} as const;
export type ExtraKey = keyof typeof EXTRA_AMOUNTS;

export const AMOUNT_LABELS = { ...BASE_AMOUNTS, ...EXTRA_AMOUNTS, debtService: 'borç servisi' } as const;
export type AmountKey = keyof typeof AMOUNT_LABELS;

/** Those of the balance sheet. */
export const BALANCE_KEYS = [
  'donen',
  'kvyk',
  'uvyk',
  'aktif',
  'ozkaynak',
  'hazirDegerler',
  'menkulKiymetler',
  'finansalBorc',
  'ticariAlacak',
  'stoklar',
] as const satisfies readonly BaseKey[];
type BalanceKey = (typeof BALANCE_KEYS)[number];

/** What books that go on changing leave open, each a sentence for the user. */
export interface OpenBooks {
  /** The last month wasn't over: the period's length is nearly right. */
  length?: string;
  /** The books brought no balances along: each balance lacks what it was before. */
  balances?: string;
  /** Another program kept the year's first months: their income and costs are missing. */
  income?: string;
  /** The income adds up since a day before the period's first. */
  since?: string;
}

/** The amounts of one period. Those of the balance sheet are zero where it has none, the others null. */
export interface RatioSnapshot
  extends Readonly<Record<BalanceKey, Decimal>>,
    Readonly<Record<Exclude<BaseKey, BalanceKey>, Decimal | null>> {
  periodMonths: number;
  sources: Readonly<Partial<Record<BaseKey, readonly SourceRef[]>>>;
  /** Amounts of the income statement that hold estimates; older runs don't tell. */
  estimatedKeys?: readonly BaseKey[];
  open?: OpenBooks;
}

/** All that stand in the balance sheet. */
const SHEET_KEYS: readonly BaseKey[] = [...BALANCE_KEYS, 'dsoAlacak', 'dioStok', 'dpoBorc'];

/** Zeros in place of a balance sheet: the period has an income statement alone. */
export const lacksBalances = (snapshot: Partial<RatioSnapshot> | null | undefined): boolean =>
  (['aktif', 'kvyk', 'uvyk', 'ozkaynak'] as const).every((key) => snapshot?.[key]?.isZero());

export const isUnknownBalance = (
  snapshot: Partial<RatioSnapshot> | null | undefined,
  key: BaseKey,
): boolean => SHEET_KEYS.includes(key) && lacksBalances(snapshot);

/** The amounts that are known: what stands on no paper is none, not zero. */
export const knownAmounts = (snapshot: RatioSnapshot): Readonly<Record<BaseKey, Decimal | null>> =>
  lacksBalances(snapshot)
    ? { ...snapshot, ...Object.fromEntries(SHEET_KEYS.map((key) => [key, null])) }
    : snapshot;

export interface ExtendedRatioSnapshot {
  /** Why an amount can't be had, whatever else were loaded. */
  obstacles?: Readonly<Partial<Record<AmountKey, string>>>;
  base: RatioSnapshot;
  extras: Readonly<Record<ExtraKey, Decimal | null>>;
  extraSources: Readonly<Partial<Record<ExtraKey, readonly SourceRef[]>>>;
  estimatedKeys: readonly ExtraKey[];
}

export const EMPTY_EXTRAS: Readonly<Record<ExtraKey, Decimal | null>> = {
  grossSales: null,
  salesDeductions: null,
  operatingExpenses: null,
  profitBeforeTax: null,
  taxProvision: null,
  tangibleFixedAssets: null,
  shortFinancialDebt: null,
  depreciation: null,
  operatingCashflow: null,
  investingCashflow: null,
  financingCashflow: null,
};
