// Payments that a ledger takes from a bank account, though its statements of those days show none.
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import type { UnseenPayment } from '#shared/takvim/vergi/missing-statement.ts';
import type { Db } from '../../../../connection.ts';
import { listBankAccounts } from '../../../banka/banks.ts';
import { ledgerCodeOn } from '../../../banka/ledger-codes.ts';
import { type LedgerDebit, paidFromBanks } from '../../../belge/taxes-paid.ts';
import { movementsSince } from '../../../nakit/bank-statement-lines.ts';
import { loadedStatements } from '../../loaded-statements.ts';
import { DAYS_BOOKED_LATER } from '../../moved-taxes.ts';

const isNear = (one: string, other: string) =>
  Math.abs(daysBetween(one, other) ?? Infinity) <= DAYS_BOOKED_LATER;

/** What a company's ledgers and its banks tell of the same accounts, read once somebody asks. */
function readBooks(db: Db, companyId: string, from: string) {
  const accounts = listBankAccounts(db, { companyIds: [companyId] }).filter(
    ({ currency }) => currency === 'TRY',
  );
  const lines = movementsSince(db, [companyId], from).flatMap(({ bankAccountId, txDate, amountMinor }) =>
    amountMinor < 0 ? { bankAccountId, on: txDate, minor: -amountMinor } : [],
  );
  const ofLedger = accounts.length ? paidFromBanks(db, companyId, from) : [];
  const { isLoaded } = loadedStatements(db, [companyId], from);
  const codes = new Set(ofLedger.map(({ accountCode }) => accountCode));
  return {
    lines,
    /** Whether any account's statements show a day, or those of all these. */
    isLoadedOn: (day: string, all?: typeof accounts) =>
      all ? all.every(({ id }) => isLoaded(id, day)) : accounts.some(({ id }) => isLoaded(id, day)),
    /** The accounts that a ledger's code stands for: as somebody has told, or as other payments prove; else the only one. */
    accountsOf(code: string, day: string) {
      const told = accounts.filter((account) => ledgerCodeOn(account, day) === code);
      if (told.length) return told;
      const own = ofLedger.filter(({ accountCode }) => accountCode === code);
      const proven = accounts.filter(({ id }) =>
        lines.some(
          (line) =>
            line.bankAccountId === id &&
            own.some(({ minor, on }) => minor === line.minor && isNear(on, line.on)),
        ),
      );
      return proven.length || accounts.length > 1 || codes.size > 1 ? proven : accounts;
    },
  };
}

/** Whether a bank shows it on these days: alone, as what the voucher paid, together with others of its day, or in parts. */
function isSeen(
  debit: LedgerDebit,
  voucherMinor: number,
  ofDay: readonly LedgerDebit[],
  lines: readonly { on: string; minor: number }[],
): boolean {
  const sumsWith = selectionsBySum(
    ofDay.flatMap((other) => (other === debit ? [] : { amountMinor: BigInt(other.minor) })),
  );
  const sums = new Set([voucherMinor, ...[...sumsWith.keys()].map((sum) => Number(sum) + debit.minor)]);
  return [...Map.groupBy(lines, ({ on }) => on).values()].some((some) => {
    const parts = selectionsBySum(some.map(({ minor }) => ({ amountMinor: BigInt(minor) })));
    return (
      some.some(({ minor }) => sums.has(minor)) ||
      [debit.minor, voucherMinor].some((minor) => parts.has(BigInt(minor)))
    );
  });
}

/** Null where a bank shows the payment or can't tell, or where it left none. */
export function unseenInBank(
  db: Db,
  companyId: string,
  debits: readonly LedgerDebit[],
): (id: string) => UnseenPayment | null {
  const [first = ''] = debits.map(({ on }) => on).sort();
  let books: ReturnType<typeof readBooks> | undefined;
  return (id) => {
    const debit = debits.find((one) => one.id === id);
    if (!debit) return null;
    books ??= readBooks(db, companyId, `${monthOf(first)}-01`);
    const { accountsOf, lines, isLoadedOn } = books;
    const { on, minor } = debit;
    const money = isLoadedOn(on) ? debit.money() : null;
    if (!money?.accountCode.startsWith('102')) return null;
    const { accountCode: ledgerCode } = money;
    const accounts = accountsOf(ledgerCode, on);
    const from = debit.isNotedAtEnd() ? `${monthOf(on)}-01` : addDays(on, -DAYS_BOOKED_LATER);
    const days = [addDays(from, DAYS_BOOKED_LATER), on];
    if (!accounts.length || !days.every((day) => isLoadedOn(day, accounts))) return null;
    // It may as well have left another account.
    const around = lines.filter((line) => from <= line.on && line.on <= addDays(on, DAYS_BOOKED_LATER));
    const ofDay = debits.filter((other) => other.on === on);
    return isSeen(debit, money.minor, ofDay, around)
      ? null
      : { on, minor, ledgerCode, accounts: accounts.map(({ label }) => label) };
  };
}
