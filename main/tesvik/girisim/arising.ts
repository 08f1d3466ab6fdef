// Duties to invest that finalised deductions bring about and that nobody has recorded yet.
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { type ArisingDuty, arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import type { VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listGirisVcObligations } from '../../db/stores/tesvik/girisim/records.ts';
import { deductedYears } from '../arge/deducted.ts';

export interface UnrecordedDuty extends ArisingDuty {
  companyId: string;
  incomeYear: number;
  /** The period with whose result the duty arose. */
  periodId: string;
}

/** Art. 3/14 of law 5746 binds those who pay corporate tax. */
export const owesInvestment = (db: Db, companyId: string): boolean =>
  listCompanies(db, { companyIds: [companyId], includeArchived: true }).some(
    ({ companyType }) => !MERKEZ_GV_SIRKET_TURLERI.includes(companyType),
  );

export const researchBenefit = (incomeYear: number, yearEnd: string, amountMinor: number) =>
  ({
    regime: 'arge_5746',
    label: `${incomeYear} Ar-Ge ve tasarım indirimi`,
    incomeYear,
    yearEnd,
    amountMinor,
  }) as const;

/** Once somebody has recorded the duty, its own screen follows it. */
export const hasRecordedDuty = (db: Db, companyId: string, regime: VcRegime, incomeYear: number): boolean =>
  listGirisVcObligations(db, { companyIds: [companyId], statuses: ['aktif'] }).some(
    (duty) => duty.regime === regime && duty.incomeYear === incomeYear,
  );

export function unrecordedDuties(
  db: Db,
  companyIds: readonly string[] | null | undefined,
  { set, today }: { set: ParameterSet; today: string },
): UnrecordedDuty[] {
  const active = { companyIds: companyIds ?? null, statuses: ['aktif'] as const };
  const recorded = new Set(
    listGirisVcObligations(db, active).flatMap(({ regime, companyId, incomeYear }) =>
      regime === 'arge_5746' ? `${companyId} ${incomeYear}` : [],
    ),
  );
  return deductedYears(db, active).flatMap(({ companyId, year, yearEnd, usedMinor, periodId }) => {
    if (recorded.has(`${companyId} ${year}`) || !owesInvestment(db, companyId)) return [];
    const duty = arisingDuty(researchBenefit(year, yearEnd, usedMinor), set, today);
    return duty ? { ...duty, companyId, incomeYear: year, periodId } : [];
  });
}
