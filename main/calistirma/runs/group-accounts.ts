// Which accounts of other receivables and debts are a sister company's, though only its name says so.
import type { KnownAccount } from '#engine/analiz/cash-flow/current-accounts.ts';
import { covers } from '#engine/uyum/thin-cap.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import { sisterFinder } from '#shared/nakit/promises/sister-money.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { marksOf } from '../../db/stores/uyum/related-parties.ts';

/** Whoever marked an account as a related party's, or took the mark back, has decided it. */
export function groupAccounts(db: Db, trialBalanceId: string, period: FiscalPeriodRow): KnownAccount[] {
  const lines = linesOfAccounts(db, trialBalanceId, OTHER_CURRENT_ACCOUNTS);
  if (!lines.length) return [];
  const decided = marksOf(db, period);
  // An archived sister lent and owed, too.
  const sisterCalled = sisterFinder(listCompanies(db, { includeArchived: true }));
  return lines.flatMap(({ accountCode, accountName }) => {
    const marks = decided.filter((mark) => covers(mark, accountCode));
    const active = marks.filter(({ status }) => status === 'aktif');
    if (marks.length ? !active.length : !sisterCalled(period.companyId, accountName)) return [];
    const isPartners = active.some(({ relation }) => relation === 'ortak');
    return { accountCode, isPartners };
  });
}
