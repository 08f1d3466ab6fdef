/*
 * Checks the form's pure functions without drawing anything: which input stops a run, how messages
 * disappear during typing, and how a typed place is matched with the reference tables.
 */
import { expect, test } from 'vitest';
import type { TesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import { EMPTY_VALUES, placeSummary, readEligibility, refreshErrors } from './values.ts';

/**
 * Repeats the message of values.ts word for word; a change there must be made here too.
 */
const PAIR = 'Bugünkü değer karşılaştırması için yıllık matrah ve iskonto oranı birlikte yazılmalıdır.';

test.each([
  ['nothing typed', {}, { investment: 'Sabit yatırım tutarını yazın.' }],
  [
    'a base without a rate',
    { investment: '75.000.000', annualTaxableBase: '10.000.000,00' },
    { annualTaxableBase: PAIR },
  ],
  [
    'a good base beside an unreadable rate',
    { investment: '75.000.000', annualTaxableBase: '10.000.000,00', discountRate: 'kırk' },
    { annualTaxableBase: PAIR, discountRate: expect.stringContaining('Oran') },
  ],
])('%s stops the run', (_, typed, errors) => {
  // The whole result is compared, so an extra or missing message fails the case as well.
  expect(readEligibility({ ...EMPTY_VALUES, ...typed })).toEqual({ errors, input: null });
});

test('typing takes back the messages of the marked fields only', () => {
  const shown = { investment: 'Sabit yatırım tutarını yazın.' };
  // A rate without a base also breaks the pair rule, yet that message was not shown before and
  // must not appear now.
  const still = { ...EMPTY_VALUES, discountRate: '40' };
  // `toBe` demands the same object, not an equal copy.
  expect(refreshErrors(shown, still)).toBe(shown);
  expect(refreshErrors(shown, { ...still, investment: '5.000' })).toEqual({});
});

test('the place is recognised however it is written, and beats a region chosen by hand', () => {
  const reference: Pick<TesvikReference, 'provinces' | 'earthquake'> = {
    provinces: [
      { name: 'İstanbul', region: 1, ek5Districts: [], earthquake: false },
      { name: 'Hatay', region: 5, ek5Districts: ['Kumlu'], earthquake: true },
    ],
    earthquake: { lastApplicationDate: '2026-12-31', note: '', expired: true },
  };
  // Omitted arguments count as fields left empty.
  const place = (province: string, district = '', region = '') =>
    placeSummary({ province, district, region }, reference);
  // The table's region 1 wins over the typed '4'.
  expect(place('istanbul', '', '4')).toMatchObject({ region: 1, provinceRecognized: true, ek5Match: null });
  expect(place('HATAY', 'KUMLU')).toMatchObject({ region: 5, ek5Match: true, earthquake: true });
  expect(place('Hatay', 'Defne')).toMatchObject({ ek5Match: false, earthquakeExpired: true });
  // Kumlu is listed under Hatay, but without a recognised province no list is searched, hence null
  // rather than false.
  expect(place('Atlantis', 'Kumlu', '4')).toMatchObject({
    region: 4,
    provinceRecognized: false,
    ek5Match: null,
  });
});
