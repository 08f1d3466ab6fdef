/*
 * Checks in which months missingSales finds too few sales, from thousands of lira written month by
 * month. Sales become book entries, and money from cards and marketplaces becomes proceeds left
 * out of the book. The months are read back from the note's text, so the wording around them may
 * change.
 */
import { expect, test } from 'vitest';
import type { CountedInvoice } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { missingSales } from './missing-sales.ts';

const YEAR = { startDate: '2025-01-01', endDate: '2025-12-31' };
/** "44 0 45": thousands of lira in January, February and March. */
const monthsOf = (told: string) =>
  told.split(' ').map((lira, at) => ({ day: `2025-0${at + 1}-15`, amountMinor: Number(lira) * 1000_00 }));
const entry = (kind: 'gelir' | 'gider', entryDate: string, amountMinor: number) =>
  ({ kind, entryDate, amountMinor, vatMinor: 1, description: 'Z', counterparty: null }) as CountedInvoice;

// In the first row, 29 by cards exceed February's 11 and a tenth of January's 44, 15.4 together.
test.each([
  ['44 11 45', '29 29 29', '', 'Şubat 2025', 'half of a month’s till reports'],
  ['44 0 45', '9 9 9', '', 'Şubat 2025', 'none of them, where most pay in cash'],
  ['44 0 0 45 44', '29 29 29 29 29', '', 'Şubat 2025, Mart 2025', 'none of two months'],
  ['44 41 38', '43 42 39', '', '', 'what came in a month’s first days was sold before it'],
  ['44 45', '46 44', '', '', 'what came in a book’s first days was sold before it'],
  ['40 20 30 15', '0 38 19 28', '', '', 'a bank that keeps the money of cards for a month'],
  ['20 24 18 21', '', '17 17 20 15', '', 'a marketplace that pays a month later'],
  ['90 20 20', '', '80 85 17', '', 'and for more than was sold since'],
  ['20 24 0 21', '', '17 17 20 15', 'Mart 2025', 'costs alone beside it'],
  ['20 24 0 21', '', '', 'Mart 2025', 'costs alone, without a bank'],
  ['20 24 21 0 0 0', '', '', '', 'a closed season'],
])(
  'of sales of %s beside %s by cards and %s from marketplaces %s is told: %s',
  (sold, soon, late, months) => {
    // The cost keeps a month without sales in the book; a sale of zero would count as a month with
    // sales.
    const rows = monthsOf(sold).flatMap(({ day, amountMinor }) => [
      entry('gider', day, 1000_00),
      ...(amountMinor ? [entry('gelir', day, amountMinor)] : []),
    ]);
    // An empty text gives no proceeds at all.
    const proceeds = [soon, late].flatMap((came, at) =>
      came ? monthsOf(came).map((one) => ({ ...one, isLate: at === 1 })) : [],
    );
    // By this day each month used above is over.
    const told = missingSales(rows, [], [proceeds], YEAR, '2025-12-01').notes.join();
    expect(told.match(/\p{L}+ 2025/gu)?.join(', ') ?? '').toBe(months);
  },
);
