/*
 * Checks which priority a ratio's band leads to and how much it weighs for the whole report, given
 * the company's health score and whether its work runs over several years.
 */
import { expect, test } from 'vitest';
import type { BandCode } from '../../analiz/bands.ts';
import { findRatioDefinition } from '../library/library.ts';
import { ratioGravity } from './ratio-gravity.ts';

// The last flag marks long-term work, which softens DPO but not the current ratio. Scores of 70
// and 69 stand on either side of the limit for a lighter weight, and an unknown score brings no
// relief.
test.each<[string, BandCode, string, number | null, string | undefined, boolean?]>([
  ['ROE', 'KRITIK', '0.2', 90, 'kritik weighs orta'],
  ['ROE', 'KRITIK', '-0.2', 90, 'kritik weighs kritik'],
  ['CARI_ORAN', 'KRITIK', '0.5', 90, 'kritik weighs kritik'],
  ['CARI_ORAN', 'ZAYIF', '1.1', 70, 'yuksek weighs orta'],
  ['CARI_ORAN', 'ZAYIF', '1.1', 69, 'yuksek weighs yuksek'],
  ['CARI_ORAN', 'ZAYIF', '1.1', null, 'yuksek weighs yuksek'],
  ['DPO', 'KRITIK', '1447', 20, 'orta weighs orta', true],
  ['CARI_ORAN', 'KRITIK', '0.5', 20, 'kritik weighs kritik', true],
  ['CARI_ORAN', 'KABUL', '1.6', 20, undefined],
])(
  '%s in the band %s at %s, with a health score of %s: %s',
  (code, band, value, health, told, longTermWork) => {
    const definition = findRatioDefinition(code);
    const gravity =
      definition &&
      ratioGravity({ ...definition, band, value }, { health, longTermWork: longTermWork ?? false });
    expect(gravity ? `${gravity.oncelik} weighs ${gravity.agirlik}` : undefined).toBe(told);
  },
);
