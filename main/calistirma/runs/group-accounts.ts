// Which accounts of other receivables and debts are a sister company's, though only its name says so.
import type { KnownAccount } from '#engine/analiz/cash-flow/current-accounts.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { knownPartyFinder } from '../../db/stores/uyum/related-parties.ts';

/**
 * Keeps, of the trial balance's lines on these accounts, those whose code and name the finder
 * recognises for the period. Without such lines the finder is not even built. `analizGirdiIzi` and
 * `prepareAnalysis` both call this, so fingerprint and analysis see the same accounts.
 */
export function groupAccounts(db: Db, trialBalanceId: string, period: FiscalPeriodRow): KnownAccount[] {
  const lines = linesOfAccounts(db, trialBalanceId, OTHER_CURRENT_ACCOUNTS);
  if (!lines.length) return [];
  const knownParty = knownPartyFinder(db, period);
  return lines.flatMap(({ accountCode, accountName }) => {
    const known = knownParty(accountCode, accountName);
    return known ? { accountCode, ...known } : [];
  });
}
