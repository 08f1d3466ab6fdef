/*
 * Checks, through tables of cases, a cheque limit forecast, the state of a credit limit, the
 * mapping of ledger headings to fields and the reading of ledger dates.
 */
import { expect, test } from 'vitest';
import { classifyHeader } from '../belge/muavin/layout.ts';
import { parseLedgerDate } from '../belge/muavin/rows.ts';
import { chequeLimitForecastFigure } from './dosya/credit.ts';
import { evaluateLimit } from './dosya/limits.ts';

const CARD = {
  id: 'c',
  title: 'Ada',
  establishedYear: 2020,
  chequeScore: 733,
  kkbLimitMinor: 5_000_000_00,
  kkbRiskMinor: 1_234_567_89,
};

// The middle entry overrides fields of CARD. A score of 499 gives 0 even though the founding year
// is null, while 1001 gives no value, so zero and unknown must stay apart.
test.each([
  ['is rounded down once', {}, '67870.36'],
  ['is nothing for a low score, whatever is missing', { chequeScore: 499, establishedYear: null }, '0'],
  ['is nothing for a full bureau limit', { kkbLimitMinor: 0 }, '0'],
  ['is nothing for a new firm', { establishedYear: 2025 }, '0'],
  ['is unknown without a valid score', { chequeScore: 1001 }, undefined],
])('the cheque limit %s', (_, card, value) => {
  expect(chequeLimitForecastFigure({ ...CARD, ...card }, 2026).value?.toString()).toBe(value);
});

// Minor units go in and major units come out: 40_00 of 100_00 is a usage of 0.4 with 60 available.
// A zero limit has no usage to divide out, yet its whole risk of 5 is excess.
test.each([
  [100_00, 40_00, 'icinde', '0.4', '60', '0'],
  [100_00, 100_00, 'dolu', '1', '0', '0'],
  [0, 5_00, 'asim', undefined, '0', '5'],
  [100_00, null, 'eksik', undefined, undefined, undefined],
])('a limit of %s with a risk of %s is %s', (limitMinor, riskMinor, ...expected) => {
  const { state, usage, available, excess } = evaluateLimit({
    id: 'l',
    limitKind: 'dbs',
    label: '',
    asOf: null,
    limitMinor,
    riskMinor,
  });
  expect([state, ...[usage, available, excess].map(({ value }) => value?.toString())]).toEqual(expected);
});

test.each([
  ['Borç Bakiye', null],
  ['Vade Tarihi', null],
  ['Evrak Tarihi', 'date'],
  ['CARİ HESAP KODU', 'counterpartyCode'],
  ['KDV Dahil Tutar', 'amount'],
  ['Meblağ', 'amount'],
  ['Satır Açıklaması', 'description'],
  ['Hesap Açıklaması', 'accountName'],
])('the heading %s is %s', (heading, field) => {
  expect(classifyHeader(heading)).toBe(field);
});

// A number is read as a spreadsheet day count: 45000.75 is 2023-03-15, its fraction being a time
// of day that is dropped. A two-digit year and a day that the calendar lacks both give null.
test.each([
  ['5/3/2024', '2024-03-05'],
  ['05.03.2024 14:30', '2024-03-05'],
  ['2024-3-5', '2024-03-05'],
  [45000.75, '2023-03-15'],
  ['29.02.2023', null],
  ['05.03.24', null],
  ['31.12.1899', null],
])('the date %s reads as %s', (cell, date) => {
  expect(parseLedgerDate(cell)).toBe(date);
});
