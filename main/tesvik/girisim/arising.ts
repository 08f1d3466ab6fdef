// Duties to invest that deductions and exemptions bring about and that nobody has recorded yet.
import type { Steps } from '#shared/data/steps.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { type ArisingDuty, arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import type { VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listArgeIndPeriods } from '../../db/stores/tesvik/arge/records.ts';
import { deductedYears } from '../arge/deducted.ts';
import { exemptionDuty, exemptYears } from '../teknokent/exemption/year-duty.ts';
import { owesInvestment, recordedDuty, recordedSourceMinor } from './recorded.ts';

export interface UnrecordedDuty extends ArisingDuty {
  companyId: string;
  /** The record with whose result the duty arose. */
  entityTable: 'arge_ind_periods' | 'tgb_calculations';
  /**
   * The period's id for a research deduction, but the file's id for a technopark exemption, even
   * though the table named is tgb_calculations.
   */
  entityId: string;
  /** "2025 Ar-Ge indirimi" */
  benefit: string;
}

/**
 * Used both to find duties nobody recorded and to find overstated ones, so the two look up the
 * record by the same regime, year and label.
 */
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
  // An undefined company list becomes null here, so the two mean the same to the queries below.
  const active = { companyIds: companyIds ?? null, statuses: ['aktif'] as const };
  const duties = deductedYears(db, active).flatMap(
    ({ companyId, year, yearEnd, usedMinor, periodId }): UnrecordedDuty[] => {
      // Asked before anything is calculated: a company that owes no investment gets no duty,
      // whatever it deducted.
      if (!owesInvestment(db, companyId)) return [];
      const benefit = researchBenefit(year, yearEnd, usedMinor);
      // What is already recorded goes into the calculation; when nothing is left to report, the
      // result is empty and the year is skipped.
      const duty = arisingDuty(benefit, set, today, recordedDuty(db, companyId, benefit, { set, today }));
      const source = { entityTable: 'arge_ind_periods', entityId: periodId } as const;
      return duty ? [{ ...duty, ...source, companyId, benefit: `${year} Ar-Ge indirimi` }] : [];
    },
  );
  // Exemptions are added to the same list after the deductions, in the same shape, so callers
  // needn't tell the two sources apart except by entityTable.
  for (const year of yield* exemptYears(db, active.companyIds, today)) {
    const duty = exemptionDuty(db, year, today);
    const source = { entityTable: 'tgb_calculations', entityId: year.fileId } as const;
    const benefit = `${year.incomeYear} teknokent istisnası`;
    if (duty) duties.push({ ...duty, ...source, companyId: year.companyId, benefit });
  }
  return duties;
}

/** Recorded duties that ask for more than the year's deduction or exemption, as it is today, brings about. */
export function* overstatedDuties(
  db: Db,
  companyIds: readonly string[] | null | undefined,
  today: string,
): Steps<{ companyId: string; text: string }[]> {
  const active = { companyIds: companyIds ?? null, statuses: ['aktif'] as const };
  // Gives an empty list or a single entry, either of which flatMap takes.
  const overstated = (
    companyId: string,
    benefit: { regime: VcRegime; label: string; incomeYear: number; amountMinor: number },
  ) => {
    const recorded = recordedSourceMinor(db, companyId, benefit);
    // Null means that no duty is recorded, which is the concern of unrecordedDuties. An equal
    // amount is in order: a record of 500000 against a benefit of 400000 is reported, one of
    // 400000 is not.
    if (recorded === null || recorded <= benefit.amountMinor) return [];
    // The order matters, as the text names today's amount first and the recorded one second.
    const [now, before] = [benefit.amountMinor, recorded].map((minor) => formatMoneyMinor(minor));
    return {
      companyId,
      text: `${benefit.label} şimdiki hesapta ${now}, yükümlülük kaydında ${before}; kayıt gereğinden fazla yatırım istiyor. Beyannamedeki tutara göre düzeltin.`,
    };
  };
  // Company and year of yearly periods not yet finalised. Their deduction can still change, so a
  // record isn't held against it. The key has to be built just as in the lookup below.
  const open = new Set(
    listArgeIndPeriods(db, active).flatMap(({ periodKind, finalizedAt, companyId, fiscalYear }) =>
      periodKind === 'yillik' && !finalizedAt ? `${companyId} ${fiscalYear}` : [],
    ),
  );
  // An exemption without a figure, or with one marked 'kismi', is passed over: an incomplete
  // amount would make a correct record look too high.
  return [
    ...deductedYears(db, active).flatMap(({ companyId, year, yearEnd, usedMinor }) =>
      open.has(`${companyId} ${year}`)
        ? []
        : overstated(companyId, researchBenefit(year, yearEnd, usedMinor)),
    ),
    ...(yield* exemptYears(db, active.companyIds, today)).flatMap(({ companyId, incomeYear, exempt }) =>
      exempt.value && exempt.status !== 'kismi'
        ? overstated(companyId, {
            regime: 'tgb_4691',
            label: `${incomeYear} teknokent istisnası`,
            incomeYear,
            amountMinor: decimalToMinor(exempt.value),
          })
        : [],
    ),
  ];
}
