/*
 * Checks which refused amount carCostsBeside tells for a set of account balances, and when it
 * tells nothing. Each row becomes trial-balance lines, goes in with the 2025 year end and a trade
 * code, and the amount is read back out of the returned sentence.
 */
import { expect, test } from 'vitest';
import { D, Decimal, ZERO } from '#shared/money/decimal.ts';
import { src } from '#shared/money/source-ref.ts';
import { testBooks } from '../../testing/test-books.ts';
import { carCostsBeside } from './car-costs.ts';

const CAR = { '254.01 BİNEK OTOMOBİL 34 ABC 12': 900_000 };
const TAX = { '770.08 MOTORLU TAŞITLAR VERGİSİ': 18_000 };
const FUEL = { '770.10 ARAÇ YAKIT GİDERLERİ': 60_000 };

test.each<[Record<string, number>, refused: string | null, naceCode?: string]>([
  [{ ...CAR, ...TAX, ...FUEL }, '36.000,00'],
  [{ '254 TAŞITLAR': 900_000, '760.03 Oto bakım onarım': 10_000 }, '3.000,00'],
  [{ '770.04 Araç kiralama': 90_000, '770.05 HGS ve otopark': 1_000 }, '300,00'],
  [{ ...CAR, ...FUEL, '770.11 Araç trafik cezaları': 500 }, '18.000,00'],
  [{ ...CAR, ...TAX, ...FUEL, '689.02 Binek oto giderleri KKEG': 18_000 }, '18.000,00'],
  [{ ...CAR, '770.05 Taşıt yakıt': 84_000, '770.99 KKEG': 36_000 }, null],
  [{ ...CAR, '770.05 Taşıt yakıt': 84_000, '770.99 KKEG': 43_200 }, null],
  [{ ...CAR, '770.05 Taşıt yakıt': 84_000, '770.06 HGS': 1_000, '770.99 KKEG': 36_000 }, '300,00'],
  [{ ...CAR, '770.05 Taşıt yakıt': 84_000, '770.99 KKEG': 30_000 }, '25.200,00'],
  [{ ...CAR, ...TAX, ...FUEL }, '18.000,00', '49.32.01'],
  [{ ...CAR, ...TAX, ...FUEL }, null, '77.11.01'],
  [{ '254.01 Kamyonet': 900_000, ...TAX, ...FUEL }, null],
  [{ ...CAR, '770.01 Aracılık komisyonu': 9, '770.02 Otomasyon': 9, '770.03 Kalorifer yakıtı': 9 }, null],
])('what %j holds of passenger cars and may not be deducted: %s', (balances, refused, naceCode) => {
  const lines = Object.entries(balances).map(([account, balance]) => {
    // The code ends at the first space; the rest is the name, by which cars and their costs are
    // recognised.
    const [, kod = '', ad = ''] = /^(\S+) (.*)$/.exec(account) ?? [];
    const net = D(balance);
    return { kod, ad, net, borc: Decimal.max(net, ZERO), alacak: ZERO, source: src('mizan', kod, ad) };
  });
  const told = carCostsBeside(testBooks().db, naceCode ?? '46.74.01', { periodEnd: '2025-12-31' }, lines);
  // Relies on the sentence's wording: the amount must follow "binek otomobilinse" directly.
  expect(told?.match(/binek otomobilinse (\S+)/)?.[1] ?? null).toBe(refused);
});
