/*
 * Pins the size of the screen and parameter lists and the exact Turkish wording of the M-score
 * zones.
 */
import { expect, test } from 'vitest';
import { BENEISH_ZONE_TEXT, beneishZoneText } from '../oran/beneish-zones.ts';
import { COMPLIANCE_PARAM_CODES } from '../parametre/codes.ts';
import { OZET_SCREENS, SUMMARY_SCREENS } from './screens.ts';

test('a summary leads to views of screens', () => {
  // Adding or removing a screen must change this number too.
  expect(SUMMARY_SCREENS).toHaveLength(32);
  expect(OZET_SCREENS.sektor).toMatchObject({ path: '/analiz/oranlar', search: { gorunum: 'sektor' } });
});

test('the compliance tests read each parameter once', () => {
  expect(COMPLIANCE_PARAM_CODES).toHaveLength(24);
  expect(COMPLIANCE_PARAM_CODES.at(-8)).toBe('ASGARI_SERMAYE_AS');
});

test('the zones of the M-score are written the Turkish way', () => {
  expect(BENEISH_ZONE_TEXT).toBe('M > −1,78: yüksek · −2,22 < M ≤ −1,78: sınırda · M ≤ −2,22: düşük');
  // Custom thresholds show that the text follows its input. The labels need Turkish lower case:
  // "ILIMLI" must become "ılımlı" with a dotless ı, which default lowercasing would turn into
  // "ilimli".
  const zones = { YUKSEK: { label: 'İNCELE' }, SINIRDA: { label: 'ILIMLI' }, DUSUK: { label: 'Az' } };
  expect(beneishZoneText({ thresholds: { high: '-1.5', low: '-2.5' }, zones })).toBe(
    'M > −1,5: incele · −2,5 < M ≤ −1,5: ılımlı · M ≤ −2,5: az',
  );
});
