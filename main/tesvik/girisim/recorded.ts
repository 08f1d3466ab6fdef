import type { Decimal } from '#shared/money/decimal.ts';
import { ZERO } from '#shared/money/decimal.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { isTaxedByPartners, MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
import { computeVcObligation } from '#shared/tesvik/girisim/obligation.ts';
import type { VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listGirisVcObligations } from '../../db/stores/tesvik/girisim/records.ts';
import { obligationInput } from './inputs.ts';

/** Art. 3/14 of law 5746 binds those who pay corporate tax. */
export const owesInvestment = (db: Db, companyId: string): boolean =>
  listCompanies(db, { companyIds: [companyId], includeArchived: true }).some(
    ({ companyType }) => !MERKEZ_GV_SIRKET_TURLERI.includes(companyType),
  );

/** Whether the company's partners declare its income and owe what follows from it, each for the own share. */
export const isOwedByPartners = (db: Db, companyId: string): boolean =>
  listCompanies(db, { companyIds: [companyId], includeArchived: true }).some(({ companyType }) =>
    isTaxedByPartners(companyType),
  );

/** A year's recorded duties under one law. */
export const dutiesOfYear = (
  db: Db,
  companyId: string,
  { regime, incomeYear }: { regime: VcRegime; incomeYear: number },
) =>
  listGirisVcObligations(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    (duty) => duty.regime === regime && duty.incomeYear === incomeYear,
  );

interface Moment {
  set: ParameterSet;
  today: string;
}

/**
 * How much of a year's duty to invest somebody has recorded; its own screen follows that. None where a record doesn't tell:
 * the screen asks for its amount.
 */
export function recordedDuty(
  db: Db,
  companyId: string,
  year: { regime: VcRegime; incomeYear: number },
  { set, today }: Moment,
): Decimal | null {
  return dutiesOfYear(db, companyId, year).reduce<Decimal | null>((sum, record) => {
    // A duty that was typed stands for the benefit beside it.
    const typed = record.sourceAmountMinor === null ? record.requiredManualMinor : null;
    const input = { ...obligationInput(record, []), requiredManualMinor: typed };
    const { required } = computeVcObligation(input, set, today);
    return sum && required.value ? sum.plus(required.value) : null;
  }, ZERO);
}

/** From which benefit the recorded duty of a year was computed; none where nobody wrote it, or typed the duty itself. */
export function recordedSourceMinor(
  db: Db,
  companyId: string,
  year: { regime: VcRegime; incomeYear: number },
): number | null {
  const sources = dutiesOfYear(db, companyId, year).flatMap((duty) =>
    duty.requiredManualMinor === null ? (duty.sourceAmountMinor ?? []) : [],
  );
  return sources.length ? sources.reduce((sum, minor) => sum + minor, 0) : null;
}
