/*
 * Runs the currency and crypto rate stores against an in-memory database that each test opens for
 * itself, so no rows pass from one test to the other. The currency test writes rows of two sources
 * for the same day and reads them back as a plain list, as one row per asked currency and as a row
 * merged from both sources. The crypto test inserts prices at two times, reads the newest and then
 * prunes.
 */
import { expect, test } from 'vitest';
import { initializeDatabase } from '../../initialize.ts';
import { insertCryptoRates, latestCryptoRates, pruneCryptoRates } from './crypto-rates.ts';
import {
  type FxRateInput,
  latestFxRates,
  latestFxRatesByKind,
  listFxRates,
  upsertFxRates,
} from './fx-rates.ts';

const rate = (rateDate: string, source: FxRateInput['source'], values: Partial<FxRateInput> = {}) => ({
  rateDate,
  source,
  currency: 'USD',
  unit: 1,
  buying: null,
  selling: null,
  forexBuying: null,
  forexSelling: null,
  ...values,
});
const EARLY = '2026-01-15T13:00:00.000Z';
const LATE = '2026-01-15T15:00:00.000Z';

test('the newest day counts, and on it what a user typed', () => {
  const { db } = initializeDatabase(':memory:').handle;
  const write = (at: string, ...rates: FxRateInput[]) => upsertFxRates(db, rates, at);
  write(
    EARLY,
    rate('2026-01-14', 'manuel', { buying: '39' }),
    rate('2026-01-15', 'manuel', { forexBuying: '41' }),
  );
  const bulletin = rate('2026-01-15', 'TCMB', { buying: '40.1', forexBuying: '40.2', selling: '' });
  write(EARLY, bulletin, rate('2026-01-15', 'TCMB', { currency: 'JPY', unit: 100, buying: '27' }));
  const [first] = listFxRates(db, { currency: 'USD', from: '2026-01-15' });
  write(LATE, { ...bulletin, buying: '40.3' });

  expect(listFxRates(db).map((row) => [row.rateDate, row.currency])).toEqual([
    ['2026-01-15', 'JPY'],
    ['2026-01-15', 'USD'],
    ['2026-01-15', 'USD'],
    ['2026-01-14', 'USD'],
  ]);
  // The answer follows the order of the asked codes: USD stands twice because it is asked twice,
  // and EUR, which has no row, is left out.
  expect(latestFxRates(db, ['USD', 'EUR', 'JPY', 'USD']).map((row) => [row.source, row.unit])).toEqual([
    ['manuel', '1'],
    ['TCMB', '100'],
    ['manuel', '1'],
  ]);
  expect(latestFxRates(db, ['USD'], '2026-01-14')).toMatchObject([{ buying: '39' }]);
  const [merged] = latestFxRatesByKind(db, ['USD', 'USD']);
  expect(merged).toMatchObject({ source: 'manuel', forexBuying: '41', buying: '40.3', selling: null });
  expect(merged?.sources).toEqual({
    forexBuying: { source: 'manuel', id: merged?.id },
    buying: { source: 'TCMB', id: expect.any(String) },
  });
  // The second write of a day changes the row and keeps its id.
  expect(listFxRates(db, { currency: 'USD', from: '2026-01-15' }).map(({ id }) => id)).toContain(first?.id);

  // The bulletin now quotes per 100 while the typed row is per 1. Prices of different units must
  // not meet in one merged row, so buying is expected to be null and not 40.3.
  write(LATE, { ...bulletin, unit: 100 });
  expect(latestFxRatesByKind(db, ['USD'])).toMatchObject([{ forexBuying: '41', buying: null }]);
});

test('each asset shows its newest price; old prices go', () => {
  const { db } = initializeDatabase(':memory:').handle;
  const price = (coinId: string, priceTry: string) => ({
    coinId,
    symbol: coinId.toUpperCase(),
    name: coinId,
    priceTry,
    priceUsd: null,
    change24h: null,
    source: 'x',
  });
  insertCryptoRates(db, [price('btc', '1'), price('eth', '2')], EARLY);
  insertCryptoRates(db, [price('btc', '3')], LATE);
  // Same asset and same time as the insert before: the later insert must win, so 4 is expected and
  // not 3.
  insertCryptoRates(db, [price('btc', '4')], LATE);
  const prices = () => latestCryptoRates(db, ['eth', 'yok', 'btc']).map((row) => row.priceTry);
  expect(prices()).toEqual(['2', '4']);
  // The bound itself stays: the price of eth from 13:00 goes, that of btc written at exactly 15:00
  // is kept.
  pruneCryptoRates(db, LATE);
  expect(prices()).toEqual(['4']);
});
