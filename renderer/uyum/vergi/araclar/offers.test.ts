/*
 * Checks that taking the offer for account 121 replaces the sample's own 121 note with one row for
 * the balance and leaves the 321 note in place.
 */
import { expect, test } from 'vitest';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import { formValues } from '../use-calculation.ts';
import { reeskont } from './valuation.ts';

const NOTHING: VergiOnerileri = {
  run: null,
  reason: null,
  alanlar: [],
  belgeler: [],
  muavinler: [],
  takvim: [],
  oncekiKdv: null,
  ozetEkrani: null,
};

test('the balance of an account takes the place of its notes', () => {
  // The figure is in whole lira, not kuruş: `'900000'` is expected back as `900.000,00`.
  const figure = { value: '900000', unit: 'para', status: 'kesin', sources: [] } as const;
  const alanlar = [{ key: 'h121', label: '121', figure: { ...figure, sources: [] } }];
  const form = formValues('reeskont', {}, reeskont.sample);
  const [offer] = reeskont.offers?.({ ...NOTHING, alanlar }, form) ?? [];
  expect(offer?.take?.(form).satirlar).toMatchObject([
    { hesap: '321', nominalMinor: '320.000,00' },
    { hesap: '121', nominalMinor: '900.000,00' },
  ]);
});
