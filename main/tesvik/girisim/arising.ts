// Duties to invest that deductions and exemptions bring about and that nobody has recorded yet.
import type { Steps } from '#shared/data/steps.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { type ArisingDuty, arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listArgeIndPeriods } from '../../db/stores/tesvik/arge/records.ts';
import { listTgbCalculations } from '../../db/stores/tesvik/teknokent/records.ts';
import { deductedYears } from '../arge/deducted.ts';
import { buildIstisna, dutyYear, exemptionDuty } from '../teknokent/exemption.ts';
import { recordedDuty, recordedSourceMinor } from './recorded.ts';

export interface UnrecordedDuty extends ArisingDuty {
  companyId: string;
  /** The record with whose result the duty arose. */
  entityTable: 'arge_ind_periods' | 'tgb_calculations';
  entityId: string;
  /** "2025 Ar-Ge indirimi" */
  benefit: string;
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

export function* unrecordedDuties(
  db: Db,
  companyIds: readonly string[] | null | undefined,
  { set, today }: { set: ParameterSet; today: string },
): Steps<UnrecordedDuty[]> {
  const active = { companyIds: companyIds ?? null, statuses: ['aktif'] as const };
  const duties = deductedYears(db, active).flatMap(
    ({ companyId, year, yearEnd, usedMinor, periodId }): UnrecordedDuty[] => {
      if (!owesInvestment(db, companyId)) return [];
      const benefit = researchBenefit(year, yearEnd, usedMinor);
      const duty = arisingDuty(benefit, set, today, recordedDuty(db, companyId, benefit, { set, today }));
      const source = { entityTable: 'arge_ind_periods', entityId: periodId } as const;
      return duty ? [{ ...duty, ...source, companyId, benefit: `${year} Ar-Ge indirimi` }] : [];
    },
  );
  // Nobody finalises an exemption: it stands once its year is over.
  const exemptYears = new Set<string>();
  for (const file of listTgbCalculations(db, active)) {
    const year = file.periodTo < today ? dutyYear(db, file) : null;
    const key = `${file.companyId} ${year}`;
    // Of two files for one year the first listed counts.
    if (year === null || exemptYears.has(key)) continue;
    exemptYears.add(key);
    const { exemption } = yield* buildIstisna(db, file);
    const duty = exemptionDuty(db, file, exemption.exemptIncome.value, today);
    if (!duty) continue;
    const { deadline, text, incomeYear } = duty;
    duties.push({
      deadline,
      text,
      companyId: file.companyId,
      entityTable: 'tgb_calculations',
      entityId: file.id,
      benefit: `${incomeYear} teknokent istisnası`,
    });
  }
  return duties;
}

/** Recorded duties that ask for more than the year's deduction, as it was finalised since, brings about. */
export function overstatedDuties(
  db: Db,
  companyIds: readonly string[] | null | undefined,
): { companyId: string; text: string }[] {
  const active = { companyIds: companyIds ?? null, statuses: ['aktif'] as const };
  const open = new Set(
    listArgeIndPeriods(db, active).flatMap(({ periodKind, finalizedAt, companyId, fiscalYear }) =>
      periodKind === 'yillik' && !finalizedAt ? `${companyId} ${fiscalYear}` : [],
    ),
  );
  return deductedYears(db, active).flatMap(({ companyId, year, yearEnd, usedMinor }) => {
    const benefit = researchBenefit(year, yearEnd, usedMinor);
    const recorded = recordedSourceMinor(db, companyId, benefit);
    if (open.has(`${companyId} ${year}`) || recorded === null || recorded <= usedMinor) return [];
    return {
      companyId,
      text: `${benefit.label} kesinleşen hesapta ${formatMoneyMinor(usedMinor)}, yükümlülük kaydında ${formatMoneyMinor(recorded)}; kayıt gereğinden fazla yatırım istiyor. Beyannamedeki tutara göre düzeltin.`,
    };
  });
}
