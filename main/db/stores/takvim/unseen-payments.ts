// Taxes that somebody has marked as paid, though the loaded statements of that day show no payment: his word holds, and is told so.
import { addDays } from '#shared/dates/iso-date.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import type { Db } from '../../connection.ts';
import { listBankAccounts } from '../banka/banks.ts';
import { movedByBank } from '../nakit/bank-statement-lines.ts';
import type { Deadline } from './asked-deadlines.ts';
import { type TaxRecords, taxRecords } from './filed-taxes.ts';
import { loadedStatements } from './loaded-statements.ts';

interface Marked {
  /** The record of the cash plan, which somebody may have matched with its movement. */
  id?: string;
  companyId: string;
  deadline: Deadline;
  on: string;
  minor: number;
}

/**
 * Whether the statements of all accounts from which a company may have paid hold the day, and nothing in them has paid the tax or
 * may have done so, whatever the records say.
 */
export function unseenPayments(
  db: Db,
  deadlines: readonly Deadline[],
  companyIds: readonly string[],
): (marked: Marked) => boolean {
  const [first = ''] = deadlines.map(({ dueDate }) => dueDate).sort();
  let accounts: ReturnType<typeof listBankAccounts> | undefined;
  let statements: ReturnType<typeof loadedStatements> | undefined;
  let matched: ReturnType<typeof movedByBank> | undefined;
  let byBank: TaxRecords | undefined;
  return ({ id: recordId = '', companyId, deadline, on, minor }) => {
    accounts ??= listBankAccounts(db, { companyIds: [...companyIds] });
    const own = accounts.filter((one) => one.companyId === companyId && one.currency === 'TRY');
    if (!own.length) return false;
    statements ??= loadedStatements(db, companyIds, first.slice(0, 'yyyy'.length));
    if (!own.every(({ id }) => statements?.isLoaded(id, on))) return false;
    matched ??= movedByBank(db, { companyIds, from: addDays(first, -UNPAID_TAX_TOLD_DAYS.value) });
    if (matched.has(recordId)) return false;
    byBank ??= taxRecords(db, deadlines, companyIds, { isByBankAlone: true });
    if (byBank.stateOf(companyId, deadline).payments.length) return false;
    const perhaps = byBank.perhapsPaidBy(companyId, deadline);
    return perhaps.reduce((sum, { amountMinor }) => sum + amountMinor, 0) < minor;
  };
}
