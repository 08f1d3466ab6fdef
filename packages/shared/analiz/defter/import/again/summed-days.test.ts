/*
 * Builds 59 days of takings and sums of some of them, then checks from both sides, list and book,
 * which sums are told as days in a row and which only agree by chance.
 */
import { expect, test } from 'vitest';
import { addDays } from '../../../../dates/iso-date.ts';
import type { RecordedDocument } from '../book/duplicates.ts';
import { correctedDoubts } from './corrected-list.ts';
import { typedSumsOfDays } from './summed-days.ts';

/**
 * Without a `source` no entry counts as typed, so typedSumsOfDays keeps them all as the book's.
 */
const entry = (entryDate: string, lira: number, description = 'Ciro'): RecordedDocument => ({
  entryDate,
  kind: 'emtia_satis',
  description,
  amountMinor: lira * 100,
  vatMinor: 0,
  vatRate: '0',
});
/**
 * 37 and 90 share no factor, so no two of the days have the same amount.
 */
const days = Array.from({ length: 59 }, (_, at) => entry(addDays('2025-01-01', at), 1000 + ((at * 37) % 90)));
/** What the days from one place to another come to, on the last or first of them. */
const sumOf = (from: number, to: number, on = to - 1, description = 'Ciro') => {
  // `to` is left out: 5 to 12 are the seven days from 6 to 12 January, 7272 lira.
  const minor = days.slice(from, to).reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  return entry(addDays('2025-01-01', on), minor / 100, description);
};
const thirtyDays = [sumOf(0, 30), sumOf(30, 59)];

// 994_50 is nine times 110_50, but tellsDays drops such a span, as that list has the days inside
// it too. One sum suffices only where its text says so, as "Haftalık satış" does and "Kira geliri"
// doesn't.
test.each([
  ['thirty days, of which the last end on 28 February', thirtyDays, days, 1],
  ['the days of what the book has in thirties', days, thirtyDays, 1],
  ['the days of a week that the book has by its first', days, [sumOf(5, 12, 5, 'Haftalık satış')], 1],
  ['other takings of the same days', days.map((day) => ({ ...day, amountMinor: 700_50 })), days, 0],
  [
    'days of a till that some days of orders happen to make',
    days.map((day) => ({ ...day, amountMinor: 110_50 })),
    days.map((day, at) => (at === 12 || at === 40 ? { ...day, amountMinor: 994_50 } : day)),
    0,
  ],
  ['a single amount that some days happen to make', [sumOf(5, 12, 11, 'Kira geliri')], days, 0],
])('what adds up the book’s days is asked about: %s', (_, rows, inBook, asked) => {
  // `asked` counts questions, not sums: both thirties make one.
  expect(correctedDoubts([], rows, inBook, new Set())).toHaveLength(asked);
});

test('a typed week of days that a list has is told as theirs', () => {
  const [week] = typedSumsOfDays([sumOf(5, 12, 11, 'Haftalık satış')], days);
  expect(week?.documentNo).toContain('06.01.2025–12.01.2025');
});
