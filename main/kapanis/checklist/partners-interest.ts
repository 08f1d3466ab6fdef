/*
 * Words the warning that partners' debts to the company bear interest which the books don't show
 * as income, or gives null when there is nothing to say. It reads the run's partner, current
 * account and income lines, restores income as it stood before closing, and lets partnerInterestOf
 * judge them with the partner ledger and earlier balances. Its answers on what is due, owed and
 * booked choose between silence, a text with the sum and a text without it.
 */
import { dueInterestText, partnerInterestOf } from '#engine/kapanis/items/partners.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { Steps } from '#shared/data/steps.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { PARTNER_ACCOUNTS } from '#shared/vergi/adat/year.ts';
import { withIncomeBeforeClosing } from '#shared/vergi/closed-costs.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { forLinesInSteps, linesWithMovements } from '../../db/stores/analiz/trial-balance-steps.ts';
import { companyTypeOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import { earlierBalances } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYear } from '../../db/stores/vergi/year-ledger.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/**
 * Income lines are loaded into the same list as the partner accounts, because
 * withIncomeBeforeClosing works on that one list.
 */
const INCOME = '6';

/** Interest that partners owe and no account has is hidden profit: the tax's base lacks it (KVK md. 13). */
export function* unbookedPartnerInterest(db: Db, runId: string): Steps<string | null> {
  const run = getAnalysisRun(db, runId);
  const period = run && periodOfStoredRun(db, run);
  // The order matters: the company type is looked up only once a period is known. A missing run, a
  // run without a trial balance and a company type outside the rule all end here, before any lines
  // are read.
  if (!run?.trialBalanceId || !period || outsideCapitalRule('ORTAK_ADATI', companyTypeOfPeriod(db, period)))
    return null;
  // The reader hands over rows through a callback, so the list is complete only after the yield*
  // below has ended.
  const lines: ParsedMizanLine[] = [];
  yield* forLinesInSteps(db, run.trialBalanceId, (rows) => void lines.push(...linesWithMovements(rows)), [
    ...PARTNER_ACCOUNTS,
    ...OTHER_CURRENT_ACCOUNTS,
    INCOME,
  ]);
  const { due, owed, booked } = partnerInterestOf({
    lines: withIncomeBeforeClosing(lines),
    parameters: legalParameterSet(db).set,
    period: { months: period.interimMonths, endDate: period.endDate },
    ledger: yield* partnerYear(db, period),
    earlierBalances: earlierBalances(db, period),
  });
  // Interest booked in doubt still gets a text, since only a plain 'evet' silences it. A due value
  // that is missing, zero or negative gives null. After that, 'kesin' decides whether the sum is
  // named or the reader is told to work it out from daily balances.
  if (owed !== 'evet' || booked === 'evet' || !due.value?.gt(0)) return null;
  // The balance of the last day makes no sum to declare: the debt may have grown by the month.
  return due.status === 'kesin'
    ? `Ortakların borcuna ${dueInterestText(due)}; gelir yazılmayan kısmını örtülü kazanç olarak ekleyin (KVK md. 13).`
    : 'Ortakların borcuna işleyen adat faizinin gelir yazılmayan kısmı örtülü kazançtır (KVK md. 13); günlük bakiyelerden hesaplayıp ekleyin.';
}
