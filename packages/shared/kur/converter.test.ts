/*
 * Checks conversions between lira, currencies and coins against one small fixed rate table, and
 * the cleaning of a stored watch list. Each conversion case overrides part of a default request,
 * 100 USD to lira, and compares the exact decimal text, the legs through the lira and the figure
 * with its sources. Failing requests are checked for their status and their Turkish messages.
 */
import { expect, test } from 'vitest';
import { type Conversion, type ConverterRates, convertAmount } from './converter.ts';
import { sanitizeWatchlist } from './kripto.ts';

const fx = (
  currency: string,
  forexSelling: string | null,
  more: Partial<ConverterRates['fx'][number]> = {},
) => ({
  currency,
  unit: '1',
  forexSelling,
  forexBuying: null,
  rateDate: '2026-01-14',
  source: 'TCMB' as const,
  ...more,
});
/**
 * The older USD row stands first, so taking the first match instead of the newest would give 4000
 * and not 4192.77. The CHF unit is a fraction on purpose, to make that row unusable.
 */
const rates: ConverterRates = {
  fx: [
    fx('USD', '40', { rateDate: '2026-01-12' }),
    fx('USD', '41.9277', { forexBuying: '41' }),
    fx('JPY', '25', { unit: '100', forexBuying: '24.6' }),
    fx('CHF', '52', { unit: '1.5' }),
  ],
  crypto: [
    {
      coinId: 'bitcoin',
      symbol: 'btc',
      priceTry: '4000000',
      fetchedAt: '2026-01-15T09:00:00.000Z',
      source: 'CoinGecko',
    },
  ],
};
const converted = (conversion: Partial<Conversion>) =>
  convertAmount({ amount: '100', from: 'fx:USD', to: 'TRY', rates, ...conversion });

// Dollars to yen at the buying side: 100 × 41 × 100 / 24.6 = 16666.66666666667. The last case
// needs no rate, yet its 19 digits are still cut to 16.
test.each<[Partial<Conversion>, string, string[]]>([
  [{}, '4192.77', ['USD TL']],
  [{ from: 'TRY', to: 'fx:USD' }, '2.385058088089735', ['TL USD']],
  [{ from: 'fx:JPY', amount: '1000' }, '250', ['JPY TL']],
  [{ to: 'fx:JPY', fxSide: 'forexBuying' }, '16666.66666666667', ['USD TL', 'TL JPY']],
  [{ to: 'crypto:bitcoin' }, '0.0010481925', ['USD TL', 'TL BTC']],
  [{ to: 'fx:USD', amount: '1234567.123456789012' }, '1234567.123456789', []],
])('%j gives %s', (conversion, value, legs) => {
  const result = converted(conversion);
  if (result.status !== 'ok') throw new Error(result.reason);
  expect(result.value.toFixed()).toBe(value);
  expect(result.legs.map(({ from, to }) => `${from} ${to}`)).toEqual(legs);
  expect(result.figure).toMatchObject({
    status: 'kesin',
    unit: conversion.to === 'crypto:bitcoin' ? 'adet' : 'para',
    sources: legs.length ? legs.map(() => ({ kind: 'kur' })) : [{ label: 'Girilen tutar' }],
  });
});

test('what can not be converted says which rates it waits for, the source first', () => {
  // Neither asset is in the table, so both reasons appear, and the unknown coin goes by its id
  // because it has no symbol.
  const result = converted({ from: 'fx:SEK', to: 'crypto:yok' });
  const reason =
    'SEK için TCMB kuru yok; kurları şeritten güncelleyin veya elle kur girin. yok için CoinGecko fiyatı yok; kripto fiyatlarını şeritten güncelleyin.';
  expect(result).toMatchObject({
    status: 'eksik',
    reason,
    missing: ['SEK kuru', 'yok fiyatı'],
    figure: { value: null, note: `${reason} SEK → yok sonucu hesaplanmadı.` },
  });
  // A row exists here, so the message names the missing side and not the whole currency.
  expect(converted({ from: 'fx:CHF' })).toMatchObject({ missing: ['CHF döviz satış kuru'] });
  expect(converted({ amount: '0' })).toEqual({
    status: 'gecersiz',
    reason: 'Tutar sıfırdan büyük olmalıdır.',
  });
  expect(converted({ amount: '1,5' })).toMatchObject({ reason: 'Tutar sayı olarak okunamadı.' });
});

test('a stored watch list is used as far as it makes sense', () => {
  // The number and the blank text drop out, and " btc" and "BTC" become one entry after trimming
  // and upper-casing.
  expect(sanitizeWatchlist([' btc', '', 3, 'BTC', 'eth'])).toEqual(['BTC', 'ETH']);
  expect(sanitizeWatchlist([' '])).toEqual(['BTC', 'ETH']);
  expect(sanitizeWatchlist(Array.from({ length: 30 }, (_, index) => `C${index}`))).toHaveLength(10);
});
