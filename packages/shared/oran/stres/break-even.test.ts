/*
 * Checks that a threshold missing from a sector's bands is taken from the general ones.
 */
import { expect, test } from 'vitest';
import { findRatioDefinition } from '../library/library.ts';
import { targetThresholds } from './break-even.ts';

test('where a sector has no critical band, the general edge holds', () => {
  const general = findRatioDefinition('CARI_ORAN');
  if (!general) throw new Error('CARI_ORAN');
  const bands = general.bands.filter(({ band }) => band !== 'KRITIK');
  const { CARI_KRITIK } = targetThresholds({ CARI_ORAN: { ...general, bands, source: 'Sektör' } });
  expect(CARI_KRITIK?.toNumber()).toBe(targetThresholds({}).CARI_KRITIK?.toNumber());
  // Two nulls would pass the comparison above, because both sides would then be undefined.
  expect(CARI_KRITIK).not.toBeNull();
});
