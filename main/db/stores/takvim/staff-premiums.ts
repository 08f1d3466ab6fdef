// Whether a company has staff, as the premiums tell that it pays for them.
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { paidInLedgers } from '../belge/taxes-paid.ts';
import { listCashflowItems } from '../nakit/cashflow-items.ts';
import { premiumsSent } from './moved-taxes.ts';
import { paysOwnPremium } from './paid/payments/deadline-words.ts';
import { premiumsInLedger } from './paid/state/in-ledger.ts';

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);

/**
 * Whether premiums for staff were paid, or planned, around the month of a return that is due on a day. The last ones may be
 * those of two months before: a statement is often loaded weeks after its payments.
 */
export function paysForStaff(db: Db, companyId: string, dueDate: string): boolean {
  const due = monthOf(dueDate);
  const [from, to] = [`${addMonths(due, -2)}-01`, `${addMonths(due, 1)}-07`];
  const planned = listCashflowItems(db, {
    companyIds: [companyId],
    kind: 'odeme',
    statuses: ['bekliyor', 'gerceklesti'],
    from,
    to,
  });
  return (
    planned.some(
      ({ title }) => taxesNamedIn(title).has(PREMIUM) && !paysOwnPremium(normalizeForSearch(title)),
    ) ||
    premiumsSent(db, [companyId], from).some((item) => from <= item.dueDate && item.dueDate <= to) ||
    premiumsInLedger(companyId, paidInLedgers(db, companyId, from, to).paid).length > 0
  );
}
