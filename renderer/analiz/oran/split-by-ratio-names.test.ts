/*
 * Checks that the longest ratio name wins, that punctuation in a name is matched literally, and
 * that the joined parts give back the text unchanged.
 */
import { expect, test } from 'vitest';
import { splitByRatioNames } from './split-by-ratio-names.ts';

/**
 * 've' has two letters, so the first case must leave it plain.
 */
const RATIOS = [
  { code: 'KISA', name: 've' },
  { code: 'NAKIT', name: 'Nakit' },
  { code: 'NAKIT_ORANI', name: 'Nakit Oranı' },
  { code: 'ROA', name: 'Kârlılık (R.O.A)' },
];

test.each([
  ['Nakit Oranının ve Nakit', '[NAKIT_ORANI]nın ve [NAKIT]'],
  ['Kârlılık (R.O.A), Kârlılık RxOxA', '[ROA], Kârlılık RxOxA'],
  ['nakit oranı', 'nakit oranı'],
])('the ratios in "%s"', (text, marked) => {
  const parts = splitByRatioNames(text, RATIOS);
  expect(parts.map((part) => (part.code ? `[${part.code}]` : part.text)).join('')).toBe(marked);
  expect(parts.map((part) => part.text).join('')).toBe(text);
});
