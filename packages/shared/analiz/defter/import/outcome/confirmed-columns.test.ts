/*
 * Checks that a confirmed reading of a list's columns survives being applied again. Drawn lists
 * are read once freely, then once more with their columns said outright, and their first day is
 * read alone with the sides carried over from the whole. The readings are compared by sums per
 * side and cost category, not entry by entry. A second test makes sure that misleading headings
 * still leave each column of money open to choice.
 */
import { expect, test } from 'vitest';
import { Lot } from '../../../../data/lot.ts';
import { SALES_KINDS } from '../../entries.ts';
import { placedIn } from '../headings/said-columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { type DrawnList, drawList } from '../testing/drawn-lists.ts';
import { readDrawn } from '../testing/read-drawn.ts';
import { sidesToSay, withSides } from './confirmed-columns.ts';
import { columnSums } from './money-columns.ts';

const LOTS = 150;

/** Income, cost and what each cost was for. */
const sumsOf = (entries: readonly ImportedEntry[]): string =>
  [...Map.groupBy(entries, ({ kind, expenseCategory }) => `${SALES_KINDS.includes(kind)} ${expenseCategory}`)]
    .map(([what, own]) => `${what} ${own.reduce((sum, one) => sum + one.amountMinor + one.vatMinor, 0)}`)
    .sort()
    .join();

/** A single day of a list, as its user has confirmed the whole one. */
function dayAlone(drawn: DrawnList, whole: ReturnType<typeof readDrawn>): ImportedEntry[] {
  const [first] = whole.entries;
  // The rows above the headings are kept with them, so the single day has the same head as the
  // whole list.
  const headings = drawn.rows.findIndex((row) => /^tar[iİ]h/i.test(String(row[0])));
  // `rowNo` counts from one, hence the minus one; without any entry the index is -1 and an empty
  // row stands in.
  const day = {
    ...drawn,
    rows: [...drawn.rows.slice(0, headings + 1), drawn.rows[(first?.rowNo ?? 0) - 1] ?? []],
  };
  const own = readDrawn(day);
  const toSay = sidesToSay(columnSums([day.rows]), own.columns, withSides(whole.columns));
  // Null means that the day alone already counts as confirmed, so its first reading is taken.
  return toSay ? readDrawn({ ...day, said: placedIn(day.rows, toSay) }).entries : own.entries;
}

test('a list drawn by lot counts as it was confirmed, said of its columns or seen in one of its days alone', () => {
  const wrong = Array.from({ length: LOTS }, (_, seed) => drawList(new Lot(seed))).flatMap((drawn) => {
    const whole = readDrawn(drawn);
    // With fewer than two columns of money there are no sides to tell apart.
    if (whole.columns.length < 2) return [];
    const said = readDrawn({ ...drawn, said: placedIn(drawn.rows, whole.columns) });
    const ofDay = whole.entries.filter(({ rowNo }) => rowNo === whole.entries[0]?.rowNo);
    const pairs = [
      [whole.entries, said.entries],
      [ofDay, dayAlone(drawn, whole)],
    ] as const;
    // A mismatch carries the shape, both sums and the rows, so the failed assertion shows the list
    // itself.
    return pairs.flatMap(([one, other]) =>
      sumsOf(one) === sumsOf(other)
        ? []
        : [[drawn.shape, sumsOf(one), sumsOf(other), ...drawn.rows.map(String)]],
    );
  });
  expect(wrong).toEqual([]);
});

test.each([
  'Kuru temizleme;Ütü;Deterjan',
  'Gün;Gece;Masraf',
  'Düğün;Nişan;Masraf',
  'Yemek (KDV %10 dahil);İçki (%20);Malzeme (%20)',
])('each column of money can be chosen, though its name may say something else: %s', (headings) => {
  // No figure is the sum of the other two: 870.25 + 312.40 is 1,182.65, not 1,250.50. So no column
  // can pass for a total.
  const days = [
    ['02.11.2026', 1250.5, 870.25, 312.4],
    ['03.11.2026', 980.75, 1410.1, 255.6],
  ];
  const rows = [['Tarih', ...headings.split(';')], ...days];
  const { columns } = readDrawn({ rows, kind: 'gelir', bookType: 'isletme' });
  expect(columns.map(({ heading }) => heading)).toEqual(headings.split(';'));
});
