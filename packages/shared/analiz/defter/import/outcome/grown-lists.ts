// A client adds a column to his list, drops one or calls it otherwise: what was said of the others still holds.
import type { Row } from '../../../../sheets/sheet.ts';
import { headingKey } from '../headings/column-questions.ts';
import { columnSums } from './money-columns.ts';
import type { ConfirmedReading } from './reading-question.ts';

interface KnownList {
  /** Its kind of book and its headings, by `listKey`. */
  list: string;
  readings: readonly ConfirmedReading[];
}

const headingsOf = (list: string): string[] => list.split(' | ').slice(1);

/** Which of a company's lists a new one goes on from: all that they don't share are columns of money. */
export function grownFrom<List extends KnownList>(
  list: string,
  rows: readonly Row[],
  known: readonly List[],
): List | undefined {
  const [bookType] = list.split(' | ');
  const headings = headingsOf(list);
  const candidates = known.flatMap((one) => {
    const sides = one.readings.flatMap((reading) => reading.sides ?? []);
    if (!sides.length || !one.list.startsWith(`${bookType} | `)) return [];
    const before = headingsOf(one.list);
    const lost = before.filter((heading) => !headings.includes(heading));
    const shared = sides.filter(({ column, side }) => side !== 'sayilmaz' && headings.includes(column));
    const isSameButForMoney = lost.every((heading) => sides.some(({ column }) => column === heading));
    return isSameButForMoney && shared.length
      ? [{ one, added: headings.filter((heading) => !before.includes(heading)), lost }]
      : [];
  });
  if (!candidates.length) return undefined;
  const money = new Set(
    columnSums([rows]).flatMap(({ heading, amountMinor }) => (amountMinor ? headingKey(heading) : [])),
  );
  const [nearest] = candidates
    .filter(({ added }) => added.every((heading) => money.has(heading)))
    .sort((a, b) => a.added.length + a.lost.length - (b.added.length + b.lost.length));
  return nearest?.one;
}
