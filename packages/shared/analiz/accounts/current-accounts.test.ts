/*
 * Pins how lenderOf reads an account's name under 136 and 336, where the code alone doesn't settle
 * the owner.
 */
import { expect, test } from 'vitest';
import { lenderOf } from './current-accounts.ts';

// A legal form after “Ortaklar” makes it a firm's name, but “Ortak ABC Holding A.Ş.” stays a
// partner.
test.each([
  ['136.01', 'Ortaklar cari', 'partners'],
  ['136.01', 'Ortak ABC Holding A.Ş.', 'partners'],
  ['336.01', 'Ortağa borç', 'partners'],
  ['336.01', 'Grup şirketi borçları', 'borrowed'],
  ['136.01', 'Yıldız Grup', 'lent'],
  ['136.01', 'Ortaköy Belediyesi', undefined],
  ['136.01', 'Ortak Atmaca', 'partners'],
  ['136.01', 'Ortaklar Gıda Ltd.', undefined],
  ['136.01', 'Kâr payları', undefined],
  ['336.01', 'Ortak alan giderleri', undefined],
  ['336.01', 'Grup Sağlık Sigortası', undefined],
  ['336.01', 'Hastane iştirak payı', undefined],
])('%s “%s” belongs to %s', (code, name, lender) => {
  expect(lenderOf(code, name)).toBe(lender);
});
