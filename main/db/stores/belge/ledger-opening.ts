// With which balances a fiscal year began, as a ledger from a file tells by its opening voucher.
import { and, asc, eq, max } from 'drizzle-orm';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { Steps } from '#shared/data/steps.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { total } from '../totals.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import { noteLedgers, periodLedgers } from './current-ledger.ts';
import { onDays } from './ledger-entries.ts';

/** Entries are written once with their batch. */
const known = new WeakMap<Db, Map<string, readonly ParsedMizanLine[]>>();

function* openingIn(db: Db, batchId: string, day: string): Steps<readonly ParsedMizanLine[]> {
  const { opening } = yield* carriedVouchersInSteps(db, batchId);
  const { accountCode, accountName, txDate, debitMinor, creditMinor } = ledgerEntries;
  const sums = db
    .select({ accountCode, name: max(accountName), debit: total(debitMinor), credit: total(creditMinor) })
    .from(ledgerEntries)
    .where(and(onDays(batchId, eq(txDate, day)), opening))
    .groupBy(accountCode)
    .orderBy(asc(accountCode))
    .all();
  // A part of the accounts, as a customer's card or a list of suppliers has them, tells nothing of the year.
  const isWhole =
    sums.reduce((sum, { debit, credit }) => sum + debit - credit, 0) === 0 &&
    [/^[12]/, /^5/].every((part) => sums.some(({ accountCode: code }) => part.test(code)));
  return isWhole
    ? sums.map(({ name, debit, credit, ...account }, index) => ({
        ...account,
        rowNo: index + 1,
        accountName: name ?? account.accountCode,
        debitTotal: minorToDecimal(debit),
        creditTotal: minorToDecimal(credit),
        debitBalance: minorToDecimal(Math.max(debit - credit, 0)),
        creditBalance: minorToDecimal(Math.max(credit - debit, 0)),
      }))
    : [];
}

/** None without a voucher that holds all balances. */
export function* ledgerOpeningInSteps(
  db: Db,
  { id, companyId }: Pick<FiscalPeriodRow, 'id' | 'companyId'>,
  day: string,
): Steps<readonly ParsedMizanLine[]> {
  const ofDb = known.get(db) ?? new Map<string, readonly ParsedMizanLine[]>();
  known.set(db, ofDb);
  for (const ledger of periodLedgers(db, companyId, id)) {
    if (ledger.kaynak !== 'excel' || ledger.batch.currency !== 'TRY') continue;
    const key = `${ledger.batch.id} ${day}`;
    const lines = ofDb.get(key) ?? (yield* openingIn(db, ledger.batch.id, day));
    ofDb.set(key, lines);
    if (!lines.length) continue;
    noteLedgers({ partiler: [ledger] });
    return lines;
  }
  return [];
}
