/*
 * Checks the refund deadline warning before, on and after the last day, for monthly and yearly
 * periods.
 */
import { expect, test } from 'vitest';
import type { KdvIadeTuru } from './refund-kinds.ts';
import { iadeSuresiUyarisi } from './refund-term.ts';

// A null expects silence: the first case is still over 90 days away, the last predates 2019, from
// when the term applies.
test.each<[KdvIadeTuru, donem: string, today: string, says: string | null]>([
  ['ihracat', '2024-05', '2026-06-30', null],
  ['ihracat', '2024-05', '2026-12-31', 'sonra iade hakkı kalmaz'],
  ['hizmetIhracati', '2024-05', '2027-01-01', 'artık iade edilmez'],
  ['indirimliOran', '2025', '2027-01-01', 'en geç 31.12.2026'],
  ['indirimliOran', '2025', '2027-06-30', 'rapor en geç 30.06.2027'],
  ['ihracat', '2018-12', '2027-01-01', null],
])('%s of %s on %s: %s', (tur, donem, today, says) => {
  const warning = iadeSuresiUyarisi({ tur, donem }, today);
  if (says) expect(warning).toContain(says);
  else expect(warning).toBeNull();
});
