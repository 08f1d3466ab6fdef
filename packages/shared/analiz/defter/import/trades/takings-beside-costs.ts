// "Nakit" and "Kart", or "Kasa 1" and "Kasa 2": what a day brought, whatever stands beside them was spent.
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import { SOLD_AT } from '../headings/day-columns.ts';
import { datedOrMonthlyTable } from '../headings/equations.ts';
import { MAYBE_SPENT } from '../headings/read-names.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY } from '../kinds/words.ts';
import { allThatCame, isPaidOut, PAPER } from './all-that-came.ts';

/** Paid before or later, it is a part of something else. */
const OTHERWISE = /^(?:pesinat|kapora|veresiye|taksitli|acik hesap)/;

const GOODS = /^mal(?:lar)?$/;
/** What its readers know by no other word. */
const isLost = (text: string): boolean => isPaidOut(text) || GOODS.test(text) || PAPER.test(text);

/** Reads them as one column "Gün sonu" would be. */
export function withTakingsBesideCosts(sheet: SheetData, naceCode?: string | null): SheetData {
  const table = datedOrMonthlyTable(sheet);
  const { headerRow, headings, texts, below, day } = table;
  if (headerRow < 0 || headerRow !== headingsRowOf(sheet.rows) || isSaidOf(sheet)) return sheet;
  const money = texts.flatMap((text, column) =>
    text && column !== day && holdsAmounts(below, column) ? [column] : [],
  );
  const textOf = (column: number) => texts[column] ?? '';
  const ways = money.filter((column) => [PAID_BY, SOLD_AT].some((name) => name.test(textOf(column))));
  const others = money.filter((column) => !ways.includes(column));
  if (
    ways.length < 2 ||
    !others.some((column) => isLost(textOf(column))) ||
    ways.some((column) => OTHERWISE.test(textOf(column)))
  )
    return sheet;
  const summed = (row: Row): Row => [
    ...texts.map((_, column) => (ways.includes(column) ? null : row[column])),
    sumOf(row, ways).toNumber(),
  ];
  const whole = texts.length;
  const came = allThatCame(
    {
      ...table,
      texts: [...texts.map((text, column) => (ways.includes(column) ? '' : text)), 'gun sonu'],
      below: below.map(summed),
    },
    naceCode,
  );
  const sides = others.map((column) => ({ column, side: came.sideOf(column) }));
  if (came.whole !== whole || sides.some(({ side }) => side === null)) return sheet;
  const asked = sides.flatMap(({ column, side }) => (side === 'sorulur' ? [column] : []));
  const named = headings.map((heading, column) =>
    asked.includes(column) ? `${cellText(heading)}${MAYBE_SPENT}` : heading,
  );
  return withColumnsSaid(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    placedIn(sheet.rows, [
      ...ways.map((column) => ({ column, side: 'gelir' as const })),
      ...sides.flatMap(({ column, side }) =>
        side === 'gider' || side === 'sayilmaz' ? [{ column, side }] : [],
      ),
    ]),
  );
}
