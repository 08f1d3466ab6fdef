// Which accounts of other receivables and debts are a sister company's, though only its name says so.
import { covers } from '#engine/uyum/thin-cap.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import { sisterFinder } from '#shared/nakit/promises/sister-money.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { activeMarks } from '../../uyum/related-parties/list.ts';

/** A related party that a user marked there counts as well. */
export function groupAccounts(db: Db, trialBalanceId: string, period: FiscalPeriodRow): string[] {
  const lines = linesOfAccounts(db, trialBalanceId, OTHER_CURRENT_ACCOUNTS);
  if (!lines.length) return [];
  const marks = activeMarks(db, period);
  // An archived sister lent and owed, too.
  const sisterCalled = sisterFinder(listCompanies(db, { includeArchived: true }));
  return lines
    .filter(
      ({ accountCode, accountName }) =>
        sisterCalled(period.companyId, accountName) || marks.some((mark) => covers(mark, accountCode)),
    )
    .map(({ accountCode }) => accountCode);
}
