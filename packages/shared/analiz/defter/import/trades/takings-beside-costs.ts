// "Nakit" and "Kart", or "Kasa 1" and "Kasa 2": what a day brought, whatever stands beside them was spent.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import { CAME, SOLD_AT } from '../headings/day-columns.ts';
import { datedOrMonthlyTable } from '../headings/equations.ts';
import { MAYBE_SPENT } from '../headings/read-names.ts';
import { sumOf } from '../headings/relations.ts';
import { isProvenBySums, sumsOf } from '../headings/said-by-sums.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { isOfTakings } from '../headings/side-words.ts';
import { holdsAmounts, isGivenAway } from '../kinds/measures.ts';
import { PAID_BY, PAID_TO_SHOPS } from '../kinds/words.ts';
import { allThatCame, PAPER } from './all-that-came.ts';

const DELIVERED = /^paket$/;
/** Paid before or later, it is a part of something else. */
const OTHERWISE =
  /^(?:pesinat|kapora|veresiye|taksitli|acik hesap)|\b(?:kdv|stopaj|tevkifat|matrah|vergi)\b|%/;

type Table = ReturnType<typeof datedOrMonthlyTable>;

/** The columns of what came in, and those beside them. */
function takingsIn({ texts, below, day }: Table): { ways: number[]; others: number[] } {
  const textOf = (column: number) => texts[column] ?? '';
  const money = texts.flatMap((text, column) =>
    text && column !== day && holdsAmounts(below, column) ? [column] : [],
  );
  const among = (...names: RegExp[]) =>
    money.filter((column) => names.some((name) => name.test(textOf(column))));
  // Beside lunch and dinner breakfast was sold, too.
  const meals = among(/^(?:ogle|aksam)/).length ? [/^kahvalti$/] : [];
  const several = among(PAID_BY, PAID_TO_SHOPS, SOLD_AT, DELIVERED, ...meals);
  // Of a customer's row it may be a part of his price.
  const ways = several.length > 1 ? several : isOfTakings({ texts, money, below }) ? among(CAME) : [];
  const isOther = texts.some((text) => OTHERWISE.test(text)) || below.length < 2;
  // Beside its cash “Kasa” is what is in the till.
  const isTill = among(/^kasa$/).length > 0 && among(/^(?:nakit|pesin|elden)$/).length > 0;
  return {
    ways: isOther || isTill ? [] : ways,
    others: money.filter((column) => !ways.includes(column) && !isGivenAway(textOf(column), texts)),
  };
}

/** Reads them as one column "Gün sonu" would be, where their list was read otherwise. */
export function withTakingsBesideCosts(
  sheet: SheetData,
  read: SheetData | undefined,
  naceCode?: string | null,
): SheetData {
  const table = datedOrMonthlyTable(sheet);
  const { headerRow, headings, texts, below } = table;
  if (headerRow < 0 || headerRow !== headingsRowOf(sheet.rows) || isSaidOf(sheet)) return sheet;
  const { ways, others } = takingsIn(table);
  if (!ways.length || !others.length || isProvenBySums(sheet)) return sheet;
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
  // A ramp's number is asked about alone.
  if (!sides.some(({ column, side }) => side === 'gider' || PAPER.test(texts[column] ?? ''))) return sheet;
  const sumOn = (columns: readonly number[]) =>
    below.reduce<Decimal>((sum, row) => sum.plus(sumOf(row, columns)), ZERO);
  const spent = sides.flatMap(({ column, side }) => (side === 'sayilmaz' ? [] : [column]));
  const [earned, costs] = read ? sumsOf(read) : [ZERO, ZERO];
  if (earned.eq(sumOn(ways)) && costs.eq(sumOn(spent))) return sheet;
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
