// Taxes that a company's ledger shows as paid.
import { and, eq, gt, like, or } from 'drizzle-orm';
import { daysBetween } from '#shared/dates/iso-date.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { within } from '../conditions.ts';
import { ledgersOf } from './current-ledger.ts';
import { onDays } from './ledger-entries.ts';

const TAXES = '360%';
/** Where what is overdue waits: it was merely moved there. */
const OVERDUE = ['368%', '438%'];

interface OwedTax {
  dueDate: string;
  /** It is paid from this day on. */
  from: string;
  /** With the most that its slip may add as stamp duties. */
  sums: readonly [least: number, most: number];
}

/** Those of a company's taxes that no ledger shows as paid or offset. */
export function unpaidInLedgers<Tax extends OwedTax>(
  db: Db,
  companyId: string,
  taxes: readonly Tax[],
  /** The others, whose payments are recorded: many a tax is the same each month, and a ledger has their payments, too. */
  settled: readonly OwedTax[],
  until: string,
): Tax[] {
  const all = [...taxes, ...settled];
  const [from = until] = all.map((tax) => tax.from).sort();
  const { txDate, accountCode, debitMinor, creditMinor, batchId } = ledgerEntries;
  const paid = new Set<OwedTax>();
  for (const { batch } of ledgersOf(db, { companyId, accounts: ['360'], from, until, currency: 'TRY' })) {
    const rows = db
      .select({ txDate, debitMinor, creditMinor })
      .from(ledgerEntries)
      .where(
        and(
          eq(batchId, batch.id),
          onDays(batch.id, within(txDate, from, until)),
          or(
            and(like(accountCode, TAXES), gt(debitMinor, 0)),
            and(or(...OVERDUE.map((code) => like(accountCode, code))), gt(creditMinor, 0)),
          ),
        ),
      )
      .all();
    const moved = rows.filter((row) => row.creditMinor > 0);
    const debits = rows.filter(
      (row) =>
        row.debitMinor > 0 &&
        !moved.some((other) => other.txDate === row.txDate && other.creditMinor >= row.debitMinor),
    );
    for (const row of debits.toSorted((a, b) => a.txDate.localeCompare(b.txDate))) {
      const gapTo = ({ dueDate }: OwedTax) => Math.abs(daysBetween(dueDate, row.txDate) ?? 0);
      const [own] = all
        .filter(
          (tax) =>
            !paid.has(tax) &&
            row.txDate >= tax.from &&
            row.debitMinor >= tax.sums[0] &&
            row.debitMinor <= tax.sums[1],
        )
        .toSorted((a, b) => gapTo(a) - gapTo(b));
      if (own) paid.add(own);
    }
  }
  return taxes.filter((tax) => !paid.has(tax));
}
