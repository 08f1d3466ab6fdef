// Payments that count as made though the bank has sent their money back.
import { and, between, eq, gte, lte, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/sqlite-core';
import { returnsOf } from '#shared/nakit/daily/came-back.ts';
import { namerOf } from '#shared/nakit/daily/debt-names.ts';
import { STATEMENT_MAX_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import type { Db } from '../../connection.ts';
import { bankStatementLines, bankStatements } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { getCompany } from '../sirket/companies.ts';
import { unexplainedMovements } from './bank-statement-lines.ts';
import type { CashflowItemRow } from './cashflow-items.ts';

/**
 * The query reads both tables twice, once for the payment and once for the money coming back, and
 * needs second names for that. Both lines may well lie in the same statement.
 */
const [laterStatements, back] = [alias(bankStatements, 'later'), alias(bankStatementLines, 'back')];

/** The movements that paid these items, where as much came to the same account soon after. */
function perhapsReturned(db: Db, itemIds: readonly string[]) {
  const { matchedId, matchStatus, amountMinor, txDate, statementId } = bankStatementLines;
  // SQLite counts the days, across the end of a month too: with a tolerance of 3, 2025-03-30 would
  // give 2025-04-02.
  const lastDay = sql`date(${txDate}, ${`+${STATEMENT_MAX_TOLERANCE_DAYS.value} days`})`;
  // Only a first sieve: a payment of -150000 qualifies if an unmatched line of 150000 follows on
  // the account by the last day. Several such lines, or overlapping statements, would repeat the
  // payment, hence the distinct rows.
  return (
    db
      .selectDistinct({
        itemId: matchedId,
        companyId: bankStatements.companyId,
        bankAccountId: bankStatements.bankAccountId,
        date: txDate,
        amountMinor,
        status: bankStatements.status,
        laterStatus: laterStatements.status,
      })
      .from(bankStatementLines)
      .innerJoin(bankStatements, eq(bankStatements.id, statementId))
      .innerJoin(
        laterStatements,
        and(
          eq(laterStatements.bankAccountId, bankStatements.bankAccountId),
          gte(laterStatements.periodEnd, txDate),
          lte(laterStatements.periodStart, lastDay),
        ),
      )
      .innerJoin(
        back,
        and(
          eq(back.statementId, laterStatements.id),
          eq(back.matchStatus, 'eslesmedi'),
          eq(back.amountMinor, sql`-${amountMinor}`),
          between(back.txDate, txDate, lastDay),
        ),
      )
      .where(and(inList(matchedId, itemIds), inList(matchStatus, ['otomatik', 'manuel'])))
      .all()
      // Asked there, the statements' own index would lead through all of them.
      .filter(({ status, laterStatus }) => status === 'aktif' && laterStatus === 'aktif')
  );
}

/** The day on which the money of each came back. */
export function returnedPayments(db: Db, items: readonly CashflowItemRow[]): ReadonlyMap<string, string> {
  // An item that is still open hasn't been paid, so nothing of it can come back.
  const made = new Map(items.filter((item) => !isOpenCashflowItem(item)).map((item) => [item.id, item]));
  // Without settled items the database isn't asked at all.
  const sent = (made.size ? perhapsReturned(db, [...made.keys()]) : []).flatMap((line) => {
    const item = made.get(line.itemId ?? '');
    const sender = getCompany(db, line.companyId)?.name;
    return item ? { ...line, item, title: item.title, sender, amountMinor: BigInt(line.amountMinor) } : [];
  });
  // Days written year first sort as text, so the first is the earliest payment, and no movement
  // before it can be a return.
  const [first] = sent.map(({ date }) => date).sort();
  if (!first) return new Map();
  const movements = unexplainedMovements(db, [...new Set(sent.map(({ companyId }) => companyId))], first);
  // The same amount alone proves little, so the pairing also gets a test of whether the movement
  // names the item's counterparty or title. Of the pairs found, an item settled on 2025-03-10 with
  // money back on 2025-03-12 is kept; had it been settled again on 2025-03-15, it would be
  // dropped.
  const returned = returnsOf(sent, movements, ({ item }, movement) =>
    namerOf({ bankId: null, counterparty: item.counterparty, title: item.title })(movement, true),
  );
  // What was opened again and settled since was paid anew.
  return new Map(
    [...returned].flatMap(([{ item }, { txDate }]) =>
      (item.settledOn ?? '') <= txDate ? [[item.id, txDate] as const] : [],
    ),
  );
}
