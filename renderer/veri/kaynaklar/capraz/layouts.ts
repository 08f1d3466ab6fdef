/*
 * Sets for each screen which cross-check rows it shows, in what order, under which header, and
 * which reads renew it. The table takes its rows and the items behind them from here, and the
 * warnings are picked by way of the same rows.
 */
import type { CrossCheckOverview } from '#shared/contracts/kaynak/capraz.ts';
import type { CaprazComparisonKey, CrossCheckKey } from '#shared/kaynak/capraz/items.ts';

/**
 * Either an item that stands alone, with the reason why it isn't compared, or a comparison that
 * may unfold its accounts.
 */
type LayoutRow =
  { item: CrossCheckKey; reason: string } | { comparison: CaprazComparisonKey; accounts?: true };

interface Layout {
  recordedHeader: string;
  rows: readonly LayoutRow[];
  /** The screen's own reads: when one is renewed, so is the cross-check. */
  watch: readonly string[];
}

const IN_TOTAL = 'Kayıtlarda vade ayrımı tutulmaz; toplam satırında karşılaştırılır.';
const BALANCES: LayoutRow[] = [
  { comparison: 'bank', accounts: true },
  { comparison: 'cash', accounts: true },
];
const LOANS: LayoutRow[] = [
  { item: 'loansShort', reason: IN_TOTAL },
  { item: 'loansLong', reason: IN_TOTAL },
];

/**
 * `satisfies` checks the entries but keeps their exact keys, from which `CaprazLayout` is made.
 */
export const CAPRAZ_LAYOUTS = {
  bakiye: { recordedHeader: 'Kayıtlı bakiye', rows: BALANCES, watch: ['accountBalances.overview'] },
  limit: {
    recordedHeader: 'Findeks nakit riski',
    rows: [...LOANS, { comparison: 'loansFindeks' }],
    watch: ['bankLimits.list'],
  },
  senkron: {
    recordedHeader: 'Zevra kayıtları',
    rows: [
      ...BALANCES,
      { comparison: 'chequesReceived', accounts: true },
      { comparison: 'chequesIssued', accounts: true },
      ...LOANS,
      { comparison: 'loansTotal' },
      { comparison: 'loansFindeks' },
      { comparison: 'receivables', accounts: true },
      { comparison: 'payables', accounts: true },
    ],
    watch: ['kaynak.senkronlar'],
  },
} satisfies Record<string, Layout>;
export type CaprazLayout = keyof typeof CAPRAZ_LAYOUTS;

export const rowsOf = (layout: CaprazLayout): readonly LayoutRow[] => CAPRAZ_LAYOUTS[layout].rows;

/**
 * Both loan comparisons rest on the same two items. Any other comparison key is an item key as
 * well, and the return type makes the compiler hold to that.
 */
export const itemKeysOf = (key: CaprazComparisonKey): CrossCheckKey[] =>
  key === 'loansTotal' || key === 'loansFindeks' ? ['loansShort', 'loansLong'] : [key];

/** A screen gets the warnings about its own accounts; those about the code sets stay where the sets are edited. */
export function caprazWarnings({ items, warnings }: CrossCheckOverview, layout: CaprazLayout): string[] {
  if (layout === 'senkron') return warnings;
  const keys = rowsOf(layout).flatMap((row) => ('item' in row ? row.item : itemKeysOf(row.comparison)));
  const codes = new Set(
    items.filter(({ key }) => keys.includes(key)).flatMap(({ accounts }) => accounts.map(({ code }) => code)),
  );
  // Relies on the wording: "102.01 hesabı ..." yields "102.01", which must equal an account code
  // exactly. A text without " hesabı" is compared whole and so normally drops out.
  return warnings.filter((warning) => codes.has(warning.split(' hesabı')[0] ?? ''));
}
