/*
 * Draws payrolls from numbered lots, takes each through the import's steps from raw rows to
 * entries, and compares the outcome with the figures that came with the drawing. The raw rows are
 * needed to the end: the parser and both checks of wages get them beside what was prepared.
 */
import { expect, test } from 'vitest';
import { Lot } from '../../../../data/lot.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { detectBookImportLayout } from '../headings/layout.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { prepareBookSheets } from '../prepare.ts';
import { type DrawnPayroll, drawPayroll } from '../testing/drawn-payrolls.ts';
import { untoldOfWages } from './untold-parts.ts';
import { wagesDoubt } from './wages-told.ts';

const PERIOD = { startDate: '2026-01-01', endDate: '2026-12-31', today: '2026-11-07' };
const LOTS = 120;

/** How a month's payroll comes into the book: what it costs, the tax that was withheld, and what its user is asked. */
function read(given: readonly Row[]) {
  const [{ rows } = { rows: [] }] = prepareBookSheets([{ name: '', rows: given }], PERIOD);
  // Without a detected layout the first row counts as headings and no column is mapped, so the
  // payroll fails by its sums rather than by an exception.
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const { entries, doubts, questions } = parseBookImportRows(rows, {
    headerRow,
    mapping,
    defaultKind: 'gider',
    bookType: 'isletme',
    given,
    ...PERIOD,
  });
  const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
    entries.reduce((sum, entry) => sum + entry[field], 0);
  const cost = sumOf('amountMinor');
  // `every` is true of no entries too, so `isGrossAlone` means little unless the cost is compared
  // as well.
  return {
    cost,
    tax: sumOf('withholdingMinor'),
    // Of these the book asks for the employer's shares.
    isGrossAlone: entries.every(({ description }) => normalizeImportText(description) === 'brut ucret'),
    asked: [
      ...doubts,
      ...[...questions, ...untoldOfWages(given)].map(({ found }) => found),
      ...wagesDoubt([given], cost),
    ],
  };
}

/** Each share of each worker may be rounded. */
const isNear = (one: number, other: number, { workers }: DrawnPayroll): boolean =>
  Math.abs(one - other) <= 2 * workers;

test('every payroll drawn by lot costs what its figures tell, whatever its columns are called and stands below them', () => {
  const wrong = Array.from({ length: LOTS }, (_, seed) => seed).flatMap((seed) => {
    const drawn = drawPayroll(new Lot(seed));
    const { cost, tax, isGrossAlone, asked } = read(drawn.rows);
    // With three workers, cost and tax may each be 6 minor units off; a single doubt or question
    // fails the lot.
    const isRight =
      isNear(cost, drawn.cost, drawn) &&
      isNear(tax, drawn.tax, drawn) &&
      isGrossAlone === !drawn.hasShares &&
      !asked.length;
    const list = drawn.rows.map((row) => row.join(';')).join('\n');
    return isRight
      ? []
      : `${list}\nlot ${seed}: ${cost} instead of ${drawn.cost}, tax ${tax} instead of ${drawn.tax}; ${asked}`;
  });
  // Failures are gathered first, so one run shows each failing list with its seed.
  expect(wrong).toEqual([]);
});
