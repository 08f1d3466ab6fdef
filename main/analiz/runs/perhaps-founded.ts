// Whether a run's ratios may count months in which its company wasn't there yet.
import { FOUNDING_DAY_PLACE } from '#shared/sirket/periods/company-months.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { periodOfStoredRun } from '../context/records.ts';

const CAPITAL = ['50'];
/** Reserves of earlier profits, and what these or their losses left. */
const OF_EARLIER_YEARS = ['54', '57', '58'];
/** Until the year is closed it holds the last one's. */
const RESULT = '59';

/** The first books of a company that has a capital and nothing of earlier years: most of these were founded within them. */
export function perhapsFounded(db: Db, { companyId, trialBalanceId }: AnalysisRunRow): string | null {
  const { mayHaveBegunOn, closesYear } = companyYears(db, companyId);
  const period = periodOfStoredRun(db, { trialBalanceId });
  if (period.startDate !== mayHaveBegunOn || period.interimMonths === 1) return null;
  const earlier = closesYear(period) ? OF_EARLIER_YEARS : [...OF_EARLIER_YEARS, RESULT];
  const holds = (accounts: readonly string[]) => linesOfAccounts(db, trialBalanceId, accounts, 1).length > 0;
  return holds(CAPITAL) && !holds(earlier)
    ? `Mizanda geçmiş yıllardan kalan sonuç ya da yedek yok. Şirket bu dönemde kurulduysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın: gün, devir ve kârlılık oranları ${period.interimMonths} aya göre hesaplandı.`
    : null;
}
