/*
 * Checks the two readers of printed balance sheets, one for cells and one for running text,
 * against the same seven items. Each case adds its own rows or text to them and compares the
 * resulting accounts, debit before credit, or the warnings. Seven items alone are too few for a
 * reading, so a case has to contribute at least one.
 */
import { describe, expect, test } from 'vitest';
import type { Row } from '../../../sheets/sheet.ts';
import { parseBilancoCiktisiMatris } from './from-cells.ts';
import { parseBilancoCiktisi } from './from-text.ts';
import type { PrintoutReading } from './reading.ts';

const linesOf = (reading: PrintoutReading | null) =>
  reading?.lines.map(
    (line) => `${line.accountCode} ${line.accountName} ${line.debitBalance}/${line.creditBalance}`,
  );

/** Seven items whose sides agree; a test adds what it is about. */
const SEVEN: Row[] = [
  ['1-102 Bankalar', '100,00', '3-321 Borç Senetleri', '100,00'],
  ['1-120 Alıcılar', '200,00', '3-329 Diğer Ticari Borçlar', '200,00'],
  ['1-153 Ticari Mallar', '300,00', '5-500 Sermaye', '300,00'],
  ['2-255 Demirbaşlar', 0],
];

describe('cells', () => {
  const TITLE = ['AKTİF (VARLIKLAR)', null, 'PASİF (KAYNAKLAR)', null];
  // The case's rows stand before the seven, so its accounts come first in the result.
  const read = (...rows: Row[]) => parseBilancoCiktisiMatris([TITLE, [], ...rows, ...SEVEN]);

  // Bare three-digit numbers are the hard part: 300 followed by "Krediler" and 500 begins a new
  // item, so 101 before it is left without an amount and dropped. 250 followed by "Toplam" begins
  // none and is the amount of 101.
  test.each<[string, Row, string[]]>([
    [
      'an item on each side of the row',
      ['1-100 Kasa', '350,00', '3-320 Satıcılar', '350,00'],
      ['100 Kasa 350/0', '320 Satıcılar 0/350'],
    ],
    ['code, name and an amount that looks like a code', [100, 'Kasa', 350], ['100 Kasa 350/0']],
    ['an amount that looks like a code in the second column', ['1-100 Kasa', 350, 'Not'], ['100 Kasa 350/0']],
    ['no amount of its own', ['1-100 Kasa', null, '3-320 Satıcılar', 350], ['320 Satıcılar 0/350']],
    [
      'bare codes, the first without an amount',
      [101, 'Çekler', null, 300, 'Krediler', 500],
      ['300 Krediler 0/500'],
    ],
    [
      'bare codes on both sides',
      [101, 'Çekler', 250, 300, 'Krediler', 500],
      ['101 Çekler 250/0', '300 Krediler 0/500'],
    ],
    [
      'bare codes without any amount',
      [101, 'Çekler', null, 300, 'Krediler', null, '5-570 Kârlar', 1],
      ['570 Kârlar 0/1'],
    ],
    ['an amount like a code before a total', [101, 'Çekler', 250, 'Toplam', 500], ['101 Çekler 250/0']],
    ['a total before other text', ['Toplam', 350, 'Borçlar', 700, '5-570 Kârlar', 1], ['570 Kârlar 0/1']],
    [
      'a minus, parentheses',
      ['257 Amortisman', '-50,00', '580 Zarar', '(10,00)'],
      ['257 Amortisman 0/50', '580 Zarar 10/0'],
    ],
    ['a contra item printed without a minus', ['257 Amortisman (-)', '50,00'], ['257 Amortisman (-) 0/50']],
    [
      'an account that stands in no balance sheet',
      ['900 Teminatlar', 5, '2025 YILI', 6, '100 Kasa', 7],
      ['100 Kasa 7/0'],
    ],
  ])('%s', (_, row, expected) => {
    // Cuts off the seven common items; what remains belongs to the case.
    expect(linesOf(read(row))?.slice(0, -7)).toEqual(expected);
  });

  test('too few items or no title of both sides is no printout', () => {
    expect(read()).toBeNull();
    // Nine rows are enough, but no cell says "pasif", so the title check alone turns this sheet
    // down.
    expect(parseBilancoCiktisiMatris([['AKTİF'], ...SEVEN, ...SEVEN])).toBeNull();
  });

  test('repeated accounts and sides that differ by more than one lira are reported', () => {
    // Both sides of the seven add up to 600, so 1 more is just tolerated and 1,01 is not.
    expect(read(['100 Kasa', 1])?.uyarilar).toEqual([]);
    expect(read(['100 Kasa', '1,01'])?.uyarilar).toHaveLength(1);
    // The repeated account also adds just 1, which keeps the warning about unequal sides out of
    // the list.
    expect(read(['102 Bankalar', 1])?.uyarilar).toEqual([
      '"102 Bankalar" birden çok satırda göründü; tutarlar toplandı.',
    ]);
  });
});

test('text: items in running text, on one side or on both', () => {
  const items = SEVEN.map((row) => row.join(' ').replace(/ 0$/, ' 0,00')).join('\n');
  const printout = (extra: string) => parseBilancoCiktisi(`ÖRNEK A.Ş. İŞLETME BİLANÇOSU\n${items}\n${extra}`);
  expect(printout('')).toBeNull();
  // The name continues on the next line, and its "(-)" puts the amount on the credit side.
  expect(linesOf(printout('2-257 Birikmiş\nAmortismanlar (-) 1.050,00'))?.at(-1)).toBe(
    '257 Birikmiş Amortismanlar (-) 0/1050',
  );
  // "Kasa" has no amount before the next code and must not take that of 259.
  expect(linesOf(printout('1-100 Kasa 2-259 Verilen Avanslar (1.050,5)'))?.at(-1)).toBe(
    '259 Verilen Avanslar 0/1050.5',
  );
  // Fourteen items, but no title.
  expect(parseBilancoCiktisi(`${items}\n${items}`)).toBeNull();
  // With two amounts per item the one under "Cari Dönem" counts: 90 and 91, not 7 and 8.
  const twoPeriods = 'Önceki Dönem Cari Dönem\n1-100 Kasa 7,00 90,00 5-570 Kârlar 8,00 91,00';
  expect(linesOf(printout(twoPeriods))?.slice(-2)).toEqual(['100 Kasa 90/0', '570 Kârlar 0/91']);
});
