// What an analysis says of books that go on changing: how far they went, and whether they began with their balances.
import type { OpenBooks } from '#shared/analiz/snapshot/amounts.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import type { HeldBooks, SourceInfo } from '#shared/belge/taninma/outcome.ts';
import { settledFigure, settledFigures } from '#shared/money/settled.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { PeriodStatements } from './statements.ts';

export const NO_OPENING =
  'Dönemin açılış kayıtları yok: bilanço yalnız bu dönemin hareketlerini gösteriyor, önceki yılların bakiyeleri eksik.';

export const withoutFirstMonths = (beginsOn: string): string =>
  `Muhasebe programının kayıtları ${formatDate(beginsOn)} gününde başlıyor: yılın önceki aylarının gelir ve giderleri eksik.`;

/** A sync reads its period's days; whoever ends the period sooner afterwards leaves later entries in it. */
const beyond = ({ until, endDate }: HeldBooks, periodEnd: string): string =>
  `Mizan ${formatDate(until ?? endDate)} gününe kadar okunmuş, dönem ise ${formatDate(periodEnd)} gününde bitiyor: sonraki günlerin kayıtları da içinde. Dönemi muhasebe programından yeniden senkronlayın.`;

interface BookedSpan {
  periodEnd: string;
  lacksOpening?: boolean | undefined;
  incomeBeginsOn?: string | null | undefined;
}

/**
 * Gathers the reasons why the figures of a period aren't final, each under the part it concerns.
 * Books that reach past the period come first and end the matter: the other notes would describe a
 * span that the figures don't keep to.
 */
export const openBooks = (
  { held, since }: Pick<SourceInfo, 'held' | 'since'>,
  { periodEnd, lacksOpening, incomeBeginsOn }: BookedSpan,
): OpenBooks => {
  // The dates are compared as text, which orders them rightly only when they are written year
  // first and with fixed width, such as 2025-03-31. Books that end on the last day of the period
  // itself pass.
  if (held && held.endDate > periodEnd) {
    const why = beyond(held, periodEnd);
    return { income: why, balances: why };
  }
  // A key is present only when it has a reason. withOpenBooks counts the keys to see whether there
  // is anything to say, so a key set to undefined would make settled books look open.
  return {
    ...(since && {
      since: `Mizan gelir ve giderleri ${formatDate(since)} gününden beri topluyor; dönemin yalnız kendi ayları değil, o günden beri geçen aylar değerlendirildi.`,
    }),
    ...(incomeBeginsOn && { income: withoutFirstMonths(incomeBeginsOn) }),
    ...(held?.until && {
      length: `Kayıtlar ${formatDate(held.until)} gününe kadar gidiyor; son ay bitmediği hâlde tam sayıldı.`,
    }),
    ...(lacksOpening && { balances: NO_OPENING }),
  };
};

/**
 * Marks the figures of both totals, of the sections and of their groups with the same reason. The
 * amounts are carried over as they are, and the sheet passed in isn't changed.
 */
function withoutOpening(sheet: BalanceSheet, why: string): BalanceSheet {
  const marked = <Item extends { figure: BalanceSheet['totalAssetsFigure'] }>(item: Item): Item => ({
    ...item,
    figure: settledFigure(item.figure, why),
  });
  return {
    ...sheet,
    sections: sheet.sections.map((section) => ({ ...marked(section), groups: section.groups.map(marked) })),
    totalAssetsFigure: settledFigure(sheet.totalAssetsFigure, why),
    totalLiabilitiesEquityFigure: settledFigure(sheet.totalLiabilitiesEquityFigure, why),
  };
}

/**
 * Without a reason the same object comes back. Otherwise the income reason goes to the income
 * statement and both forms of the result, and the balances reason to the sheet; totals and
 * breakdown stay as they were. The snapshot takes all the reasons along.
 */
export function withOpenBooks(statements: PeriodStatements, open: OpenBooks): PeriodStatements {
  if (!Object.keys(open).length) return statements;
  const { sheet, snapshot, income, netResult, netProfit } = statements;
  return {
    ...statements,
    income: settledFigures(income, open.income),
    netResult: settledFigures(netResult, open.income),
    netProfit: settledFigure(netProfit, open.income),
    sheet: open.balances ? withoutOpening(sheet, open.balances) : sheet,
    snapshot: { ...snapshot, open },
  };
}
