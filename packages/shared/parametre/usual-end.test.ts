/*
 * Checks usualEnd against the seeded values, relabelled as approved built-in ones. The 2028 end
 * can only come from an earlier version still in force, because the longest term reaches just to
 * the end of 2027.
 */
import { expect, test } from 'vitest';
import { SEED_PARAMETERS } from './seeds/index.ts';
import { usualEnd } from './usual-end.ts';

const LEDGER = SEED_PARAMETERS.parametreler.map((item) => ({
  ...item,
  status: 'onayli',
  sourceKind: 'yerlesik',
}));
const typed = { ...LEDGER[0], status: 'onayli', sourceKind: 'duzenlenmis' } as (typeof LEDGER)[number];

test.each([
  ['KIDEM_TAVANI', '2027-01-01', '2027-06-30'],
  ['KIDEM_TAVANI', '2027-07-01', '2027-12-31'],
  ['ASGARI_UCRET_BRUT', '2027-01-01', '2027-12-31'],
  ['ASGARI_UCRET_BRUT', '2026-07-01', '2026-12-31'],
  ['ARGE_INDIRIM_ORANI', '2027-01-01', '2028-12-31'],
  ['YASAL_FAIZ_YILLIK', '2027-01-01', '2027-12-31'],
  ['YI_UFE', '2026-11-01', '2026-11-30'],
  ['KV_ORANI', '2027-01-01', null],
  ['YENI_KOD', '2027-01-01', null],
])('a value of %s typed from %s on ends as those before it did', (code, from, end) => {
  // Typed without an end, this version must not outweigh the delivered ones. It is left out for
  // YENI_KOD, so that code has no history at all.
  const openEnded = { ...typed, code, validFrom: '2026-12-01', validTo: null };
  expect(usualEnd([...LEDGER, ...(code === 'YENI_KOD' ? [] : [openEnded])], code, from)).toBe(end);
});
