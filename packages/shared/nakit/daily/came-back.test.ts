/*
 * Checks which payments `returnsOf` takes as sent back, using hand-made payments and bank
 * movements. Sent money is a negative bigint and a movement's amount a plain number, just as the
 * function expects them. The cases cover whom a return belongs to, payments made more than once,
 * and the wording that tells a returned tax.
 */
import { expect, test } from 'vitest';
import { returnsOf } from './came-back.ts';

test('a return among equal payments is that of the one whom it names, else the first one’s alone', () => {
  const place = { companyId: 'c', bankAccountId: 'a' };
  const sent = ['Demir', 'Boya'].map((to) => ({ ...place, to, date: '2026-01-12', amountMinor: -600n }));
  const back = {
    ...place,
    id: '1',
    bankId: 'b',
    accountLabel: 'Vadesiz',
    currency: 'TRY',
    txDate: '2026-01-13',
    amountMinor: 600,
    standsAlone: false,
  };
  const returnedTo = (text: string) =>
    [...returnsOf(sent, [{ ...back, text }], ({ to }, movement) => movement.text.includes(to)).keys()].map(
      ({ to }) => to,
    );
  // The pass by name comes first, so the second payment gets the return although the first is
  // equal in sum and date.
  expect(returnedTo('İADE EFT Boya')).toEqual(['Boya']);
  // No name matches here, so the second pass gives it to the first in the list; the other finds it
  // taken.
  expect(returnedTo('İADE EFT hatalı IBAN')).toEqual(['Demir']);
});

const [again, toOther, back] = [
  ['2026-01-12', -600, 'GİDEN EFT DEMİR GIDA'],
  ['2026-01-12', -600, 'GİDEN EFT EGE CAM'],
  ['2026-01-14', 600, 'İADE EFT DEMİR GIDA'],
] as const;
// The count is 1 when more returns than equal payments remain: one return against one repeated
// payment gives 0, two against one give 1. A payment to someone else before the return isn't
// counted.
test.each([
  ['it was paid twice', [again, back], 0],
  ['it was paid twice, and both came back', [again, back, back], 1],
  ['another one was paid as much', [toOther, back], 1],
])('a paid invoice whose money came back is open again: %s', (_, movements, count) => {
  const place = { companyId: 'c', bankAccountId: 'a' };
  const money = { ...place, date: '2026-01-12', amountMinor: -600n };
  const unexplained = movements.map(([txDate, amountMinor, text], index) => ({
    ...place,
    id: String(index),
    bankId: 'b',
    accountLabel: 'Vadesiz',
    currency: 'TRY',
    txDate,
    amountMinor,
    standsAlone: false,
    text,
  }));
  // The callback looks at the text alone, so it recognises the repeated payment as well as the
  // return.
  expect(returnsOf([money], unexplained, (_money, { text }) => text.includes('DEMİR')).size).toBe(count);
});

test.each([
  ['Ekim KDV', 'İADE GİB VERGİ TAHSİLATI KDV 2026/10', 1],
  ['Ekim KDV', 'GİB VERGİ TAHSİLATI KDV 2026/10', 1],
  ['Ekim KDV', 'GELEN HAVALE AHMET YILMAZ', 0],
  ['Ekim KDV', 'GELEN EFT TEDARİKÇİ AKIN LTD MAL İADESİ', 0],
  ['Ekim KDV', 'GELEN HAVALE AYŞE AKIN İADE', 0],
  ['Ekim KDV', 'GELEN EFT İADE DENEME GIDA HATALI IBAN', 1],
  ['Fatura 7', 'KDV İADESİ VERGİ DAİRESİ', 0],
])('“%s” whose sum came as “%s” is open again: %i', (title, text, count) => {
  const place = { companyId: 'c', bankAccountId: 'a' };
  // `sender` matters for the row that names the company itself: its own names don't count as a
  // stranger's.
  const money = {
    ...place,
    title,
    sender: 'Deneme Gıda Ltd. Şti.',
    date: '2026-11-26',
    amountMinor: -9_791_00n,
  };
  const back = { ...place, txDate: '2026-11-27', amountMinor: 9_791_00, text, standsAlone: false };
  const movement = { ...back, id: '1', bankId: 'b', accountLabel: 'Vadesiz', currency: 'TRY' };
  expect(returnsOf([money], [movement]).size).toBe(count);
});
