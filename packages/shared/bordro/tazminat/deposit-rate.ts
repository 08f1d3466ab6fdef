import { addDays } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import type { InterestInput } from './interest.ts';
import type { LaborClaimsInput } from './labor-claims.ts';

const FULL_YEAR = 12;

type Claims = Pick<
  LaborClaimsInput,
  'overtimeHours' | 'extraHours' | 'nightExcessHours' | 'weeklyRestDays' | 'holidayDays'
> & { severance: { hireDate: string; exitDate: string } | null };

/** Wages and severance pay bear the deposit rate; notice and leave pay don't, nor is there severance pay before a full year. */
export function needsDepositRate(kind: InterestInput['kind'], { severance, ...claims }: Claims): boolean {
  if (kind !== 'kanuni') return kind === 'mevduat';
  const { overtimeHours, extraHours, nightExcessHours, weeklyRestDays, holidayDays } = claims;
  return (
    [overtimeHours, extraHours, nightExcessHours, weeklyRestDays, holidayDays].some((count) => count > 0) ||
    (!!severance?.hireDate &&
      !!severance.exitDate &&
      addMonthsClamped(severance.hireDate, FULL_YEAR) <= addDays(severance.exitDate, 1))
  );
}
