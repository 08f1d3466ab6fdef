// A profit from which the cost of what was sold is still missing.
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { maliyetZinciriKontrol } from '#shared/analiz/tablolar/income/cost-chain.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { formatTRY } from '#shared/text/display.ts';

export interface UnsureProfit {
  /** Why whatever rests on the equity isn't certain. */
  reason: string;
  /** As it would be without that profit: what was sold still stands among the stock. */
  sheetWithout: BalanceSheet;
}

/** None where the equity holds no such profit. Without stock nothing is left that could become a cost. */
export function unsureProfitOf(lines: readonly ParsedMizanLine[], sheet: BalanceSheet): UnsureProfit | null {
  const profit = sheet.openPnl;
  if (!sheet.hasSyntheticPnl || !profit.greaterThan(0)) return null;
  const { kopuk, aralikliEnvanter, stok } = maliyetZinciriKontrol(linesUnder(lines, ['15', '6', '7']));
  if (!(kopuk || aralikliEnvanter) || !stok.greaterThan(0)) return null;
  return {
    reason: `Satışların maliyeti (620–623) henüz kaydedilmemiş: özkaynaktaki ${formatTRY(profit)} dönem kârı kesin değil, maliyet kaydı yapılınca sonuç değişebilir.`,
    sheetWithout: {
      ...sheet,
      totalAssets: sheet.totalAssets.minus(profit),
      sections: sheet.sections.map((section) =>
        section.section === 'OZKAYNAK' || section.section === 'DONEN'
          ? { ...section, total: section.total.minus(profit) }
          : section,
      ),
    },
  };
}
