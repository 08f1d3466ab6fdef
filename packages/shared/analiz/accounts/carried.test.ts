/*
 * Checks that underNewCodes follows a firm by its name when its code and spelling both differ
 * between two charts.
 */
import { expect, test } from 'vitest';
import { underNewCodes } from './carried.ts';

test('last year’s balances stay with their firms where a new program swaps codes and spells names otherwise', () => {
  const balance = (accountCode: string, accountName: string, net: number) => ({
    accountCode,
    accountName,
    net,
    isConcluded: false,
  });
  const balances = [balance('120.01', 'Çelik Yapı A.Ş.', 7), balance('120.02', 'Çelik Gıda Ltd. Şti.', 9)];
  // The codes are crossed on purpose: matched by code alone, Yapı's 7 would land on Gıda's
  // account.
  const chart = [
    ['120.01', 'ÇELİK GIDA LİMİTED ŞİRKETİ'],
    ['120.02', 'ÇELİK YAPI ANONİM ŞİRKETİ'],
  ] as const;
  expect(underNewCodes(balances, chart).map(({ accountCode, net }) => [accountCode, net])).toEqual([
    ['120.02', 7],
    ['120.01', 9],
  ]);
});
