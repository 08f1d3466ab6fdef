import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { type Figure, partial } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';

/** For so many years a loss may be taken off (KVK md. 9/1-a). */
const YEARS_OF_LOSS = 5;

/** What is left of the losses in the corporate returns before a year: a profit uses up the earliest first. */
export function beyanEdilenZarar(
  db: Db,
  companyId: string,
  year: number,
): { years: string[]; figure: Figure } | null {
  const returns = listDeclarations(db, { companyId, kinds: ['kurumlar'], statuses: ['verildi'] })
    .filter(({ periodLabel }) => Number(periodLabel) < year)
    .toSorted((a, b) => a.periodLabel.localeCompare(b.periodLabel));
  const losses: { id: string; periodLabel: string; leftMinor: number }[] = [];
  // Also a loss that has expired by now took its part of the profits, and left the later ones whole.
  const usableIn = (of: number) =>
    losses.filter(({ periodLabel }) => Number(periodLabel) >= of - YEARS_OF_LOSS);
  for (const row of returns) {
    const { ticariKarMinor: result = 0, matrahMinor: taxed = 0 } = storedTotals(row);
    if (result < 0) losses.push({ id: row.id, periodLabel: row.periodLabel, leftMinor: -result });
    // Income is taxed only once it has used up every loss, its own year's among them: what may not be deducted is added first.
    let profit = taxed > 0 ? Number.POSITIVE_INFINITY : Math.max(0, result);
    for (const loss of usableIn(Number(row.periodLabel))) {
      const used = Math.min(profit, loss.leftMinor);
      loss.leftMinor -= used;
      profit -= used;
    }
  }
  const left = usableIn(year).filter(({ leftMinor }) => leftMinor > 0);
  if (!left.length) return null;
  const amounts = left.map(({ leftMinor }) => fromMinor(leftMinor));
  return {
    years: [...new Set(left.map(({ periodLabel }) => periodLabel))],
    figure: partial(
      amounts.reduce((sum, amount) => sum.plus(amount), ZERO),
      left.map(({ id, periodLabel }, at) =>
        src('kayit', id, `Kurumlar vergisi beyannamesi ${periodLabel}`, {
          amount: amounts[at],
          table: 'declarations',
        }),
      ),
      ['zarar yılının kanunen kabul edilmeyen giderleri'],
      'para',
      'Beyannamedeki ticari zarardır; o yılın kanunen kabul edilmeyen giderleri düşülecek zararı azaltır (KVK md. 9).',
    ),
  };
}
