import type { Decimal } from '../../money/decimal.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from '../../parametre/versions.ts';
import { DAMGA_KODLARI } from '../parameter-codes.ts';

/**
 * The highest duty on one paper of the last year that is known, while the date's own isn't entered yet. It only rises
 * (488 sayılı Kanun md. 14/1), so it also holds for a duty that it doesn't lower.
 */
export function lastKnownCap(set: ParameterSet, date: string, duty: Decimal | null): Decimal | null {
  const code = DAMGA_KODLARI.azamiTutar;
  if (!duty || resolveParameter(set, code, date)) return null;
  const known = set
    .filter((version) => version.code === code && version.status !== 'PASIF' && version.validFrom <= date)
    .sort((a, b) => (a.validFrom < b.validFrom ? 1 : -1));
  const cap = parameterDecimal(known[0]);
  return cap?.greaterThanOrEqualTo(duty) ? cap : null;
}
