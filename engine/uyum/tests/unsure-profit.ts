// A result from which the cost of what was sold is still missing.
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { maliyetZinciriKontrol } from '#shared/analiz/tablolar/income/cost-chain.ts';
import type { UncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';

export interface UnsureProfit {
  /** Why whatever rests on the equity isn't certain. */
  reason: string;
  /** As it would be without the profit: what was sold still stands among the stock. */
  sheetWithout: BalanceSheet;
  /** As it would be if all that was sold had cost its price. */
  sheetAtWorst: BalanceSheet;
}

const withLessStock = (sheet: BalanceSheet, cost: Decimal): BalanceSheet => ({
  ...sheet,
  totalAssets: sheet.totalAssets.minus(cost),
  sections: sheet.sections.map((section) =>
    section.section === 'OZKAYNAK' || section.section === 'DONEN'
      ? { ...section, total: section.total.minus(cost) }
      : section,
  ),
});

/** None where the equity holds no such result. Without stock nothing is left that could become a cost. */
export function unsureProfitOf(
  lines: readonly ParsedMizanLine[],
  sheet: BalanceSheet,
  uncosted: UncostedSales | null = null,
): UnsureProfit | null {
  if (!sheet.hasSyntheticPnl) return null;
  const { kopuk, aralikliEnvanter, stok, netSatis } = maliyetZinciriKontrol(
    linesUnder(lines, ['15', '6', '7']),
    uncosted,
  );
  if (!(kopuk || aralikliEnvanter) || !stok.greaterThan(0)) return null;
  const profit = Decimal.max(sheet.openPnl, ZERO);
  const since =
    uncosted && !kopuk ? `${formatMonth(uncosted.costedUntil)} ayından sonraki satışların` : 'Satışların';
  const result = profit.isZero() ? 'dönem sonucu' : `özkaynaktaki ${formatTRY(profit)} dönem kârı`;
  return {
    reason: `${since} maliyeti (620–623) henüz kaydedilmemiş: ${result} kesin değil, maliyet kaydı yapılınca sonuç değişebilir.`,
    sheetWithout: withLessStock(sheet, profit),
    sheetAtWorst: withLessStock(sheet, Decimal.min(stok, uncosted?.sales ?? netSatis)),
  };
}
