/*
 * Pins down the edge cases of the deferral tables, the choice of equity and the exchange loss. The
 * parsers are tested on text as the ledger would hold it, and the degree lookup gets its rows from
 * the parser and not from hand-made objects.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import {
  kaldiracDerecesi,
  parseDereceler,
  parseSureBantlari,
  parseSureFaizTablosu,
} from './deferral-tables.ts';
import { chooseEquity } from './equity-basis.ts';
import { fgkKurFarki } from './fx-loss.ts';

test('one wrong part refuses a whole deferral table', () => {
  // Rows come back sorted by limit, and the semicolon at the end is ignored.
  expect(parseSureBantlari('100000|12; 50000|6;')?.map(({ months }) => months)).toEqual([6, 12]);
  // In turn: zero months, a fraction of a month, no parts at all, and one half too many.
  expect(['100000|0', '1|6; 100000|1,5', '; ;', '1|2|3'].map(parseSureBantlari)).toEqual([
    null,
    null,
    null,
    null,
  ]);
  expect(parseDereceler('x|1')).toBeNull();
  // Covers the sorting of terms by months, a single number as a range, and the decimal comma.
  expect(parseSureFaizTablosu('0-2:12@2/36@1; 3:24@0,5')).toMatchObject([
    { min: 0, max: 2, rows: [{ months: 36 }, { months: 12 }] },
    { min: 3, max: 3, rows: [{ factor: D('0.5') }] },
  ]);
  // A reversed range, a range that isn't a number, and a term without its factor.
  expect(['3-1:12@1', 'a:12@1', '1:12'].map(parseSureFaizTablosu)).toEqual([null, null, null]);
});

test('a ratio takes the degree of the lowest bound that it doesn’t pass', () => {
  const degrees = (text: string) =>
    ['1', '1.5', '7'].map((ratio) => kaldiracDerecesi(D(ratio), parseDereceler(text) ?? []));
  expect(degrees('2|2; +|3; 1|1')).toEqual([1, 2, 3]);
  // Without an open row, a ratio beyond the last bound has no degree.
  expect(degrees('1|1; 2|2')).toEqual([1, 2, null]);
});

const line = (accountCode: string, debit: number, credit: number) => ({
  accountCode,
  debitBalance: D(debit),
  creditBalance: D(credit),
});

test('the exchange loss is the net debit of 656, never less than nothing', () => {
  const { loss, sources } = fgkKurFarki([
    line('656.01', 1000, 0),
    line(' 656.02', 0, 300),
    line('656.03', 0, 0),
    line('646', 0, 50),
  ]);
  // 1000 − 300 = 700. The empty sub-account and 646 leave no source, hence two.
  expect([loss, sources.length]).toEqual([D(700), 2]);
  expect(fgkKurFarki([line('656', 0, 300)]).loss).toEqual(D(0));
});

test('a declared equity of zero is declared', () => {
  const periodEndEquity = D(9);
  // A Decimal of zero is an object and so truthy, which lets it pass the check that null fails.
  expect(chooseEquity({ openingLines: [], declared: { equity: D(0) }, periodEndEquity }).basis).toBe(
    'beyanname',
  );
  expect(chooseEquity({ declared: { equity: null }, periodEndEquity }).basis).toBe('donem_sonu_tahmini');
});
