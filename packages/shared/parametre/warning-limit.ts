import type { Decimal } from '../money/decimal.ts';
import { formatMoney } from '../text/display.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from './versions.ts';

/** A limit beyond which somebody is warned. */
export interface WarningLimit {
  value: Decimal;
  /** A sentence for the warning while the year's own limit isn't known yet: no amount may be reckoned with `value` then. */
  remark: string | null;
}

/** The authority publishes many limits after their year has begun: until then the last known one warns as well. */
export function warningLimit(set: ParameterSet, code: string, day: string): WarningLimit | null {
  const own = parameterDecimal(resolveParameter(set, code, day));
  if (own) return { value: own, remark: null };
  const lastDay = set
    .flatMap(({ code: other, status, validTo }) =>
      other === code && status !== 'PASIF' && validTo && validTo < day ? validTo : [],
    )
    .sort()
    .at(-1);
  const value = lastDay && parameterDecimal(resolveParameter(set, code, lastDay));
  return value
    ? {
        value,
        remark: `${day.slice(0, 4)} sınırı henüz bilinmiyor (${lastDay.slice(0, 4)} sınırı ${formatMoney(value)}): belli olunca yeniden bakın.`,
      }
    : null;
}
