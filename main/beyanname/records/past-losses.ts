import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { type Figure, partial } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { exemptFirst, NOT_DEDUCTIBLE_SINCE, remainingLosses } from '#shared/vergi/past-losses.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';

/** What is left of the losses in the corporate returns before a year: a profit uses up the earliest first. */
export function beyanEdilenZarar(
  db: Db,
  companyId: string,
  year: number,
  /** What of each year's profit was exempt: it uses up no loss, and a loss is greater by it. */
  exemptMinor: ReadonlyMap<number, number>,
): { years: string[]; figure: Figure } | null {
  const returns = listDeclarations(db, { companyId, kinds: ['kurumlar'], statuses: ['verildi'] })
    .filter(({ periodLabel }) => Number(periodLabel) < year)
    .toSorted((a, b) => a.periodLabel.localeCompare(b.periodLabel));
  const left = remainingLosses(
    returns.map((row) => {
      const { ticariKarMinor = 0, matrahMinor = 0 } = storedTotals(row);
      const { id, periodLabel } = row;
      // What may not be deducted is added to a year's own loss before it is taxed.
      return {
        id,
        periodLabel,
        year: Number(periodLabel),
        resultMinor: ticariKarMinor - (exemptMinor.get(Number(periodLabel)) ?? 0),
        isTaxed: matrahMinor > 0,
      };
    }),
    year,
  );
  if (!left.length) return null;
  const amounts = left.map(({ leftMinor }) => fromMinor(leftMinor));
  return {
    years: [...new Set(left.map(({ of }) => of.periodLabel))],
    figure: partial(
      amounts.reduce((sum, amount) => sum.plus(amount), ZERO),
      left.map(({ of }, at) =>
        src('kayit', of.id, `Kurumlar vergisi beyannamesi ${of.periodLabel}`, {
          amount: amounts[at],
          table: 'declarations',
        }),
      ),
      [NOT_DEDUCTIBLE_SINCE],
      'para',
      `Beyannamedeki ticari zarardır; ${NOT_DEDUCTIBLE_SINCE} düşülecek zararı azaltır (KVK md. 9).${exemptFirst(exemptMinor)}`,
    ),
  };
}
