/*
 * Checks how stored values read in a result, by the type known for their code.
 */
import { expect, test } from 'vitest';
import { usedParameterText } from './used-parameter.ts';

// 0.002 becomes a percentage under a rate's code, while 0.25 stays a plain number under a user's.
test.each([
  ['BSMV_KAMBIYO', '0.002', '%0,2'],
  ['TTK376_YARI_ESIK', '1/2', '1/2 (%50)'],
  ['ASGARI_SERMAYE_AS', '250000', '250.000,00 ₺'],
  ['TECIL_48_AZAMI_SURE_AY', '72', '72 ay'],
  ['MTV_ELEKTRIKLI_KW_I', '70:1-3;-:4-4', 'en çok 70 kW: 1–3. satır; üstü: 4. satır'],
  ['VUK_MUK355_TASDIK_RAPORU_CEZASI', '400000|4000000', '400.000 – 4.000.000'],
  ['KULLANICININ_KODU', '0.25', '0,25'],
])('a result tells of %s %s as %s', (code, value, text) => {
  expect(usedParameterText({ code, value })).toBe(text);
});
