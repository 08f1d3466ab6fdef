/*
 * Describes whole books in a few words and checks which lists the reader misses in them. Each
 * table row names the files of month after month; bookOf turns every word into a one-entry file or
 * a typed entry and hands the entries to the reader with the lists whose columns they have. The
 * reader's answer is then written back as month names and a word of the same table, so both sides
 * compare as plain text. No database is needed.
 */
import { expect, test } from 'vitest';
import { withMonthsOf } from '#shared/analiz/defter/import/book/other-lists.ts';
import { addMonths, monthEnd } from '#shared/dates/months.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';
import { missingListsReader } from './missing-lists.ts';

/** Two lists of one program have the same columns; so have the reports of two shops. */
const LISTS = {
  satış: { columns: 'fatura', kind: 'emtia_satis', lira: 25_000 },
  alış: { columns: 'fatura', kind: 'emtia_alis', lira: 17_000 },
  bordro: { columns: 'bordro', kind: 'gider', lira: 40_000 },
  ikisi: { columns: 'bordro', kind: 'gider', lira: 80_000 },
  geç: { columns: 'bordro', kind: 'gider', lira: 40_000 },
  merkez: { columns: 'z', kind: 'emtia_satis', lira: 23_000 },
  şube: { columns: 'z', kind: 'emtia_satis', lira: 30_000 },
  yeni: { columns: 'yeni', kind: 'emtia_satis', lira: 20_000 },
  elle: { columns: '', kind: 'emtia_alis', lira: 15_000 },
  maaş: { columns: 'banka', kind: 'gider', lira: 25_000 },
  personel: { columns: 'banka', kind: 'gider', lira: 40_000 },
  çay: { columns: '', kind: 'emtia_alis', lira: 150 },
} as const;

/** "satış alış, satış": what came in the months from September 2025 on; "-alış" was taken back. */
function bookOf(told: string) {
  // The place of a group is its month: the fourth one is December 2025.
  const entries = told.split(', ').flatMap((lists, at) =>
    lists.split(' ').map((word): BookEntryRow => {
      // The sign is dropped to find the list; the status below still reads it from the word
      // itself.
      const name = word.replace('-', '') as keyof typeof LISTS;
      const { columns, kind, lira } = LISTS[name];
      const month = addMonths('2025-09', at);
      // A late payroll is named after the month before: in January it is “bordro Aralık 2025”,
      // beside that month's own “bordro Ocak 2026”. The name also serves as the time of loading,
      // which keeps files apart.
      const called =
        name === 'geç' ? `bordro ${formatMonth(addMonths(month, -1))}` : `${name} ${formatMonth(month)}`;
      // Payrolls need the month's last day: one counts for two months only if its entries are all
      // dated so and it reaches 1.9 times the least before, here 80,000 against 76,000.
      return {
        entryDate: columns === 'bordro' ? monthEnd(month) : `${month}-10`,
        kind,
        expenseCategory: ['bordro', 'banka'].includes(columns) ? 'personel' : null,
        description: name,
        counterparty: null,
        amountMinor: lira * 100,
        vatMinor: 0,
        source: columns ? 'dbs_excel' : 'elle',
        sourceRef: columns && `${called}.xlsx, satır 2`,
        status: word.startsWith('-') ? 'iptal' : 'aktif',
        createdAt: called,
      } as BookEntryRow;
    }),
  );
  const of = (columns: string) =>
    entries.filter(({ description }) => LISTS[description as 'satış'].columns === columns);
  // Bank files are left out, so they match no columns and can't be missed themselves.
  const lists = ['fatura', 'bordro', 'z', 'yeni'].map((id) => ({
    id,
    months: withMonthsOf([], of(id), []),
    others: [],
  }));
  const [rows, cancelled] = ['aktif', 'iptal'].map((status) =>
    entries.filter((one) => one.status === status),
  );
  return missingListsReader(rows ?? [], cancelled ?? [], lists);
}

/**
 * Three months are just enough for a habit, so the fourth group is the first that can lack
 * something.
 */
const ALL = 'satış alış bordro, satış alış bordro, satış alış bordro';
// Amounts decide several rows. Beside purchases of 17,000 a typed 150 is under a fifth and
// replaces nothing, while 15,000 does. Beside a payroll of 40,000, payments of 25,000 stay under
// three quarters and leave it missed; 40,000 take its place.
test.each([
  [`${ALL}, satış alış`, 'Aralık 2025 bordro', 'the payroll'],
  [`${ALL}, alış bordro`, 'Aralık 2025 satış', 'sales with the columns of the purchases'],
  [`${ALL}, satış çay`, 'Aralık 2025 alış, Aralık 2025 bordro', 'two, beside a little that was typed'],
  [`${ALL}, satış bordro, satış bordro`, 'Aralık 2025 Ocak 2026 alış', 'two months'],
  [`${ALL}, satış bordro, satış bordro, satış bordro`, '', 'ended'],
  [`${ALL}, çay`, '', 'nobody has begun with the month'],
  [`${ALL}, satış bordro elle`, '', 'typed by hand'],
  [`${ALL}, alış bordro yeni`, '', 'from a new program'],
  [`${ALL}, satış bordro -alış`, '', 'taken back'],
  ['satış alış bordro, satış alış bordro, satış alış', '', 'no habit yet'],
  [`satış bordro, satış bordro, satış bordro, satış, satış ikisi`, '', 'a payroll of two months'],
  [
    'satış bordro, satış bordro, satış bordro, satış, satış bordro geç',
    '',
    'wages of December, paid in January',
  ],
  [
    `${ALL}, satış alış, satış alış maaş, satış alış maaş`,
    'Aralık 2025 Ocak 2026 Şubat 2026 bordro',
    'still paid',
  ],
  [`${ALL}, satış alış personel, satış alış personel, satış alış personel`, '', 'a cost of other lists'],
  ['merkez şube, merkez şube, merkez şube, merkez', 'Aralık 2025 şube', 'one of two shops'],
])('of “%s” is missed: %s (%s)', (came, missed) => {
  // The day is long after the last group, so months end with the files that came, not with today.
  const missing = bookOf(came)({ startDate: '2025-01-01', endDate: '2026-12-31' }, '2026-12-31', () => true);
  const told = missing.map(({ months, last }) =>
    [...months.map(formatMonth), last.entries[0]?.description].join(' '),
  );
  expect(told.join(', ')).toBe(missed);
});
