/*
 * Tests the text and parsing helpers of the rates screens without rendering anything: typed
 * amounts, trimmed numbers, the age of prices, stored converter choices and the order of the
 * offered assets. Time is passed in as a fixed moment, so the results don't depend on the day of
 * the run.
 */
import { expect, test } from 'vitest';
import { D } from '#shared/money/decimal.ts';
import { cryptoFreshness, formatClock } from './clock-text.ts';
import { parseAmountInput } from './donusturucu/amount-input.ts';
import { buildAssetOptions } from './donusturucu/asset-options.ts';
import { DEFAULT_CONVERTER_PREFS, readConverterPrefs } from './donusturucu/preferences.ts';
import { formatTrimmed } from './price-text.ts';

test.each([
  ['', 'Çevrilecek tutarı yazın.'],
  ['12a', 'Tutar yalnız rakam, binlik ayırıcı nokta ve ondalık virgül içerebilir (ör. 1.000,50).'],
  ['1.2.3', 'Tutar okunamadı; 1.000,50 biçiminde yazın.'],
  ['0,00', 'Tutar sıfırdan büyük olmalıdır.'],
  ['1.000,50', '1000.5'],
])('the amount "%s" is read as "%s"', (text, expected) => {
  const amount = parseAmountInput(text);
  expect(amount.ok ? amount.value : amount.reason).toBe(expected);
});

// A value that rounds to zero must lose its minus sign as well. Only zeros of the fraction may go:
// −1200 keeps both of its own.
test.each([
  ['-0.001', 2, '0'],
  ['1234.5000', 4, '1.234,5'],
  ['-1200', 2, '−1.200'],
])('%s with at most %s decimals is %s', (value, decimals, text) => {
  expect(formatTrimmed(D(value), decimals)).toBe(text);
});

test('prices tell how old they are', () => {
  const now = new Date(2026, 0, 15, 12, 0);
  // Takes local day and hour and gives UTC text, as the expected clock times are local ones.
  const at = (day: number, hour: number, minute = 0) => new Date(2026, 0, day, hour, minute).toISOString();
  // Seen from 12:00 on the 15th, 15 minutes is "taze", one hour "eski" and 25 hours
  // "guncel_degil"; null and unreadable text both give "yok".
  expect(
    [null, 'dün', at(15, 11, 45), at(15, 11), at(14, 11)].map((time) => cryptoFreshness(time, now)),
  ).toEqual(['yok', 'yok', 'taze', 'eski', 'guncel_degil']);
  expect([at(15, 9, 5), at(14, 23), 'dün'].map((time) => formatClock(time, now))).toEqual([
    '09:05',
    '14.01.2026 23:00',
    '—',
  ]);
});

test('the choices of last time return as far as they still make sense', () => {
  // A number is no asset and "selling" is no known side, so both fall back, while the coin is kept
  // and 60 digits are cut to 40.
  const stored = { from: 3, to: 'crypto:bitcoin', amount: '1'.repeat(60), side: 'selling' };
  expect(readConverterPrefs(stored)).toEqual({
    ...DEFAULT_CONVERTER_PREFS,
    to: 'crypto:bitcoin',
    amount: '1'.repeat(40),
  });
  expect(readConverterPrefs('bozuk')).toEqual(DEFAULT_CONVERTER_PREFS);
});

test('the currencies of the top bar are offered first, the others by name', () => {
  const rate = (currency: string, name: string) => ({
    currency,
    name,
    rateDate: '',
    unit: '1',
    buying: null,
    selling: null,
    fetchedAt: '',
    forexBuying: null,
    forexSelling: '1',
    source: 'TCMB' as const,
  });
  // USD and GBP stand last here and must still come first. The name of ZAR equals its code, so its
  // label has no brackets.
  const rates = [rate('ZAR', 'ZAR'), rate('CNY', 'Çin yuanı'), rate('GBP', 'Sterlin'), rate('USD', 'Dolar')];
  const coins = [{ coinId: 'b', symbol: 'BTC', name: 'Bitcoin', priceTry: '1', priceUsd: null, rank: 1 }];
  expect(buildAssetOptions({ rates, rateDate: null }, { coins }).map(({ label }) => label)).toEqual([
    'Türk lirası (TL)',
    'Dolar (USD)',
    'Sterlin (GBP)',
    'Çin yuanı (CNY)',
    'ZAR',
    'Bitcoin (BTC)',
  ]);
});
