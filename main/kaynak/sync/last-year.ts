// The end of the year before, for books whose own opening voucher isn't made yet.
import { setImmediate } from 'node:timers/promises';
import { DIRECT, postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { LastYear } from '#shared/analiz/accounts/carried.ts';
import { withPauses } from '#shared/data/steps.ts';
import type { Db } from '../../db/connection.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { forLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { lacksOpening } from '../../db/stores/belge/journal-opening.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

/** None where last year's books aren't there as a whole. */
export async function lastYearOf(
  db: Db,
  { companyId, ...period }: Pick<FiscalPeriodRow, 'companyId' | 'startDate' | 'endDate'>,
): Promise<LastYear | null> {
  const before = companyYears(db, companyId).openingOf(period);
  const mizan = before && guncelMizan(db, companyId, before.id);
  // A trial balance that stops short of its year would give wrong closing figures, so ISO dates
  // are compared as text: one held up to 2024-09-30 for a year ending 2024-12-31 is refused. One
  // for which lacksOpening holds is refused too.
  if (!mizan || heldPeriod(db, mizan.id).endDate < before.endDate || lacksOpening(db, mizan)) return null;
  const balances: LastYear['balances'] = [];
  const lines = forLinesInSteps(db, mizan.id, (rows) => {
    for (const row of rows) {
      // Signed net: 900 debit against 200 credit gives 700, the reverse gives -700. Accounts that
      // net to 0 are dropped below, as they carry nothing over.
      const net = row.debitBalanceMinor - row.creditBalanceMinor;
      const accountName = row.accountName.replace(DIRECT, '');
      if (net) balances.push({ accountCode: postedCode(row), accountName, net, isConcluded: true });
    }
  });
  // The callback above fills balances while these steps run, so the list may be looked at only
  // after this await. The pauses let other work of the process in between.
  await withPauses(lines, setImmediate);
  return balances.length ? { label: before.label, balances } : null;
}
