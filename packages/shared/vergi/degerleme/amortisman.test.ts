/*
 * Checks that a change in the list of useful lives reaches only assets bought from its first day
 * on.
 */
import { expect, test } from 'vitest';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import { fiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { inLira } from '../hesap/inputs.ts';
import { hesaplaAmortisman } from './amortisman.ts';
import { amortismanInputSchema } from './inputs.ts';

test('an asset keeps the useful life of the day on which it was bought', () => {
  // Ten years hold from 2026 in place of the list's five.
  const longer = { code: 'VUK_FAYDALI_OMUR_3_1', value: '10', validFrom: '2026-01-01', basis: 'Deneme' };
  const defter = [...DEFAULT_LEGAL_PARAMETERS, { ...longer, status: 'ONAYLI' as const }];
  // The ledger begins after the first of them.
  const varliklar = ['2022-03-01', '2024-03-01', '2026-03-01'].map((iktisapTarihi) => ({
    ad: 'Masa',
    listeSira: '3.1' as const,
    maliyetMinor: 100_000_00,
    iktisapTarihi,
  }));
  // All three cost 100,000 lira: the first two give 100,000 ÷ 5 = 20,000 for 2026, the one bought
  // that year 100,000 ÷ 10 = 10,000.
  const girdi = inLira(amortismanInputSchema.parse({ yil: 2026, varliklar }));
  const { tablolar } = hesaplaAmortisman(girdi, { defter }, fiscalYears([]));
  expect(tablolar[0]?.rows.map(({ amortisman }) => amortisman)).toEqual(['20000.00', '20000.00', '10000.00']);
});
