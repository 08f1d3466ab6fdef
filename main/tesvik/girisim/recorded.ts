import type { Decimal } from '#shared/money/decimal.ts';
import { ZERO } from '#shared/money/decimal.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { MERKEZ_GV_SIRKET_TURLERI } from '#shared/sirket/companies/company-types.ts';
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
  { regime, incomeYear }: { regime: VcRegime; incomeYear: number },
  { set, today }: Moment,
): Decimal | null {
  const records = listGirisVcObligations(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    (duty) => duty.regime === regime && duty.incomeYear === incomeYear,
  );
  return records.reduce<Decimal | null>((sum, record) => {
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
  { regime, incomeYear }: { regime: VcRegime; incomeYear: number },
): number | null {
  const sources = listGirisVcObligations(db, { companyIds: [companyId], statuses: ['aktif'] }).flatMap(
    (duty) =>
      duty.regime === regime && duty.incomeYear === incomeYear && duty.requiredManualMinor === null
        ? (duty.sourceAmountMinor ?? [])
        : [],
  );
  return sources.length ? sources.reduce((sum, minor) => sum + minor, 0) : null;
}
