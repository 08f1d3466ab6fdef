import {
  and,
  asc,
  between,
  count,
  eq,
  gt,
  gte,
  isNotNull,
  isNull,
  lte,
  ne,
  notBetween,
  notExists,
  sql,
} from 'drizzle-orm';
import { addDays } from '#shared/dates/iso-date.ts';
import type { BankMovement } from '#shared/nakit/daily/moved-money.ts';
import type { UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { MANUAL_MATCH_WINDOW_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { isMatched, type MatchStatus } from '#shared/nakit/ekstre/vocabulary.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../connection.ts';
import type { NewRecord, RepoContext } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { createRows } from '../../record-table.ts';
import { bankAccounts, bankStatementLines, bankStatements, payments, products } from '../../schema/index.ts';
import { inList, ofCompanies } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import { type BankStatementRow, isActiveStatement } from './bank-statements.ts';

export type StatementLineRow = typeof bankStatementLines.$inferSelect;

/** The lines of a new statement, which have no history until one of them changes. */
export const insertStatementLines = (
  { db, now, userId }: RepoContext,
  statementId: string,
  lines: readonly Omit<NewRecord<typeof bankStatementLines>, 'statementId' | 'status'>[],
): StatementLineRow[] =>
  createRows(
    db,
    bankStatementLines,
    lines.map((line) => ({
      ...line,
      id: newId(),
      statementId,
      createdAt: now,
      createdBy: userId,
      updatedAt: now,
      updatedBy: userId,
    })),
  );

/** About as many as are read and worked through within two frames. */
const LINES_AT_ONCE = 500;

/** The movements of a statement in the order of its file, in portions. */
export function* statementLinePortions(db: Db, statement: string): Generator<StatementLineRow[]> {
  const { statementId, rowNo, id } = bankStatementLines;
  let last: StatementLineRow | undefined;
  do {
    const lines = db
      .select()
      .from(bankStatementLines)
      .where(and(eq(statementId, statement), last && sql`(${rowNo}, ${id}) > (${last.rowNo}, ${last.id})`))
      .orderBy(asc(rowNo), asc(id))
      .limit(LINES_AT_ONCE)
      .all();
    last = lines[LINES_AT_ONCE - 1];
    yield lines;
  } while (last);
}

/** All of them, in the order of the file. */
export const listBankStatementLines = (db: Db, statementId: string): StatementLineRow[] =>
  [...statementLinePortions(db, statementId)].flat();

/** The first and the last day on which money moved. */
export const daysOfStatement = (db: Db, statementId: string): { from: string | null; to: string | null } =>
  onlyRow(
    db
      .select({
        from: sql<string | null>`min(${bankStatementLines.txDate})`,
        to: sql<string | null>`max(${bankStatementLines.txDate})`,
      })
      .from(bankStatementLines)
      .where(eq(bankStatementLines.statementId, statementId))
      .get(),
  );

/** How many movements the statement that entered a balance holds of a day; none when no statement did. */
export const movementsOn = (db: Db, statement: { id: string } | { balanceId: string }, day: string): number =>
  onlyRow(
    db
      .select({ lines: count() })
      .from(bankStatements)
      .innerJoin(bankStatementLines, eq(bankStatementLines.statementId, bankStatements.id))
      .where(
        and(
          'id' in statement
            ? eq(bankStatements.id, statement.id)
            : eq(bankStatements.balanceId, statement.balanceId),
          eq(bankStatementLines.txDate, day),
        ),
      )
      .get(),
  ).lines;

export interface StatementLineCounts {
  total: number;
  unmatched: number;
  otomatik: number;
  manuel: number;
  /** Marked as having no counterpart. */
  noMatch: number;
}

const COUNTER_OF = {
  eslesmedi: 'unmatched',
  otomatik: 'otomatik',
  manuel: 'manuel',
  yok: 'noMatch',
} as const satisfies Record<MatchStatus, keyof StatementLineCounts>;

export function countStatementLines(
  db: Db,
  statementIds: readonly string[],
): Map<string, StatementLineCounts> {
  const counts = new Map(
    statementIds.map((id): [string, StatementLineCounts] => [
      id,
      { total: 0, unmatched: 0, otomatik: 0, manuel: 0, noMatch: 0 },
    ]),
  );
  if (!counts.size) return counts;
  const { statementId, matchStatus } = bankStatementLines;
  const groups = db
    .select({ statementId, matchStatus, lines: count() })
    .from(bankStatementLines)
    .where(inList(statementId, statementIds))
    .groupBy(statementId, matchStatus)
    .all();
  for (const { statementId, matchStatus, lines } of groups) {
    const ofStatement = counts.get(statementId);
    if (!ofStatement) continue;
    ofStatement.total += lines;
    ofStatement[COUNTER_OF[matchStatus]] += lines;
  }
  return counts;
}

/**
 * Leaves out what paid a product before the day of its current risk: that holds it already. A company card is one product with
 * a new risk each month.
 */
const paysCurrentRisk = (db: Db) =>
  notExists(
    db
      .select({ id: products.id })
      .from(products)
      .where(
        and(
          eq(products.id, bankStatementLines.matchedId),
          isNotNull(products.currentRiskMinor),
          gt(products.riskDate, bankStatementLines.txDate),
        ),
      ),
  );

/**
 * What lines hold already, as table and id with a colon between, each with the statement of its line; one line may be left
 * out. A line from which a payment was booked holds that payment: what is still open of its record can be matched again.
 */
export function heldTargets(
  db: Db,
  exceptLineId?: string | null,
  /** Without the lines that settled their record. */
  unappliedOnly = false,
): Map<string, string> {
  const { id, matchStatus, matchedTable, matchedId, appliedAction, appliedRefId, statementId } =
    bankStatementLines;
  const lines = db
    .select({
      statementId,
      target: sql<string>`${matchedTable} || ':' || ${matchedId}`,
      paymentId: payments.id,
    })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .leftJoin(payments, and(eq(payments.id, appliedRefId), eq(payments.status, 'gecerli')))
    .where(
      and(
        isActiveStatement,
        inList(matchStatus, ['otomatik', 'manuel']),
        isNotNull(matchedTable),
        isNotNull(matchedId),
        exceptLineId ? ne(id, exceptLineId) : undefined,
        unappliedOnly ? and(isNull(appliedAction), paysCurrentRisk(db)) : undefined,
      ),
    )
    .all();
  return new Map(
    lines.map((line) => [line.paymentId ? `payments:${line.paymentId}` : line.target, line.statementId]),
  );
}

export const listMatchedTargets = (...asked: Parameters<typeof heldTargets>): Set<string> =>
  new Set(heldTargets(...asked).keys());

export const movementKey = ({ txDate, amountMinor }: Pick<StatementLineRow, 'txDate' | 'amountMinor'>) =>
  `${txDate}:${amountMinor}`;

/**
 * Those of an account's movements that a line of another statement stands for and that were dealt with there: statements may
 * overlap. `lines` are a new statement's, or all of the named one.
 */
export function repeatedMovements<
  Line extends Pick<StatementLineRow, 'txDate' | 'amountMinor'> & { matchStatus?: MatchStatus },
>(db: Db, { bankAccountId, id }: { bankAccountId: string; id?: string }, lines: readonly Line[]): Set<Line> {
  const { statementId, txDate, amountMinor, matchStatus } = bankStatementLines;
  const days = lines.map((line) => line.txDate).sort();
  const elsewhere = db
    .select({ txDate, amountMinor, times: count() })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .where(
      and(
        eq(bankStatements.bankAccountId, bankAccountId),
        isActiveStatement,
        ne(matchStatus, 'eslesmedi'),
        between(txDate, days[0] ?? '', days.at(-1) ?? ''),
        id ? ne(statementId, id) : undefined,
      ),
    )
    .groupBy(statementId, txDate, amountMinor)
    .all();
  const left = new Map<string, number>();
  for (const movement of elsewhere) {
    const key = movementKey(movement);
    left.set(key, Math.max(left.get(key) ?? 0, movement.times));
  }
  const isOpen = (line: Line) => (line.matchStatus ?? 'eslesmedi') === 'eslesmedi';
  const takesOne = (line: Line) => {
    const times = left.get(movementKey(line)) ?? 0;
    left.set(movementKey(line), times - 1);
    return times > 0;
  };
  for (const line of lines) if (!isOpen(line)) takesOne(line);
  return new Set(lines.filter((line) => isOpen(line) && takesOne(line)));
}

/** Lines of several statements with each movement once: statements may overlap. Those that were dealt with are left out. */
function standingOnce<
  Line extends Pick<StatementLineRow, 'statementId' | 'txDate' | 'amountMinor'> & { bankAccountId: string },
>(lines: readonly Line[], isDealtWith: (line: Line) => boolean = () => false): Line[] {
  const ofOneMovement = Map.groupBy(lines, (line) => `${line.bankAccountId}:${movementKey(line)}`);
  return [...ofOneMovement.values()].flatMap((same) => {
    const copies = [...Map.groupBy(same, ({ statementId }) => statementId).values()].map((all) => ({
      all,
      open: all.filter((line) => !isDealtWith(line)),
    }));
    const times = Math.max(...copies.map(({ all }) => all.length));
    const dealtWith = Math.max(...copies.map(({ all, open }) => all.length - open.length));
    const fullest = copies.reduce((a, b) => (b.open.length > a.open.length ? b : a));
    return fullest.open.slice(0, times - dealtWith);
  });
}

/** The movements of the company's other accounts in a currency, of some amounts and within some days. */
export const movementsElsewhere = (
  db: Db,
  { companyId, bankAccountId, currency }: Pick<BankStatementRow, 'companyId' | 'bankAccountId' | 'currency'>,
  { from, to, amounts }: { from: string; to: string; amounts: readonly number[] },
) => {
  const { statementId, txDate, amountMinor, description, counterparty } = bankStatementLines;
  return db
    .select({ txDate, amountMinor, description, counterparty, bankAccountId: bankStatements.bankAccountId })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .where(
      and(
        eq(bankStatements.companyId, companyId),
        ne(bankStatements.bankAccountId, bankAccountId),
        eq(bankStatements.currency, currency),
        isActiveStatement,
        lte(bankStatements.periodStart, to),
        gte(bankStatements.periodEnd, from),
        between(txDate, from, to),
        inList(amountMinor, amounts),
      ),
    )
    .all();
};

/** What moved on the accounts of some companies from the day on. */
export const movementsSince = (db: Db, companyIds: readonly string[] | undefined, from: string) => {
  const { id, statementId, txDate, amountMinor, description, counterparty } = bankStatementLines;
  const { companyId, bankAccountId, currency } = bankStatements;
  const lines = db
    .select({
      id,
      statementId,
      companyId,
      bankAccountId,
      currency,
      txDate,
      amountMinor,
      description,
      counterparty,
      accountLabel: bankAccounts.label,
    })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .innerJoin(bankAccounts, eq(bankAccounts.id, bankAccountId))
    .where(
      and(
        isActiveStatement,
        ofCompanies(companyId, companyIds),
        gte(bankStatements.periodEnd, from),
        gte(txDate, from),
      ),
    )
    .all();
  return standingOnce(lines);
};

/** What left them. */
export const paidOutSince = (...asked: Parameters<typeof movementsSince>) =>
  movementsSince(...asked).filter(({ amountMinor }) => amountMinor < 0);

/** What moved on accounts from the day on, and no record explains. */
export const unexplainedMovements = (
  db: Db,
  companyIds: readonly string[] | undefined,
  from: string,
): UnexplainedMovement[] => {
  const { id, statementId, txDate, amountMinor, description, counterparty, matchStatus } = bankStatementLines;
  const lines = db
    .select({
      id,
      statementId,
      matchStatus,
      bankAccountId: bankAccounts.id,
      accountLabel: bankAccounts.label,
      txDate,
      amountMinor,
      companyId: bankStatements.companyId,
      bankId: bankAccounts.bankId,
      currency: bankStatements.currency,
      text: sql<string>`${description} || ' ' || coalesce(${counterparty}, '')`,
    })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .innerJoin(bankAccounts, eq(bankAccounts.id, bankStatements.bankAccountId))
    .where(
      and(
        isActiveStatement,
        ofCompanies(bankStatements.companyId, companyIds),
        gte(bankStatements.periodEnd, from),
        gte(txDate, from),
      ),
    )
    .all();
  return standingOnce(lines, isMatched).map((line) => ({ ...line, standsAlone: line.matchStatus === 'yok' }));
};

/** Lines of statements in use that stand for a record. */
const ofMatched = (companyIds: readonly string[] | undefined) =>
  and(
    isActiveStatement,
    ofCompanies(bankStatements.companyId, companyIds),
    inList(bankStatementLines.matchStatus, ['otomatik', 'manuel']),
  );

/** The movement with which each payment, cheque, note and item is matched, by the record's id. */
export function movedByBank(
  db: Db,
  { companyIds, from }: { companyIds: readonly string[] | undefined; from: string },
): Map<string, BankMovement> {
  const {
    statementId,
    matchedId,
    matchStatus,
    appliedAction,
    appliedRefId,
    amountMinor,
    txDate,
    description,
  } = bankStatementLines;
  // What falls due on the first days was often paid before them.
  const paidFrom = addDays(from, -MANUAL_MATCH_WINDOW_DAYS.value);
  const lines = db
    .select({
      recordId: sql<string>`coalesce(${appliedRefId}, ${matchedId}, '')`,
      matchStatus,
      text: description,
      amountMinor,
      appliedAction,
      date: txDate,
      bankAccountId: bankAccounts.id,
      bankId: bankAccounts.bankId,
    })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .innerJoin(bankAccounts, eq(bankAccounts.id, bankStatements.bankAccountId))
    .where(and(ofMatched(companyIds), gte(bankStatements.periodEnd, paidFrom)))
    // Of a record that was opened again and paid anew, the last one is its money.
    .orderBy(txDate)
    .all();
  return new Map(
    lines.map(({ recordId, appliedAction, matchStatus: status, text, ...line }) => [
      recordId,
      {
        ...line,
        amountMinor: BigInt(Math.abs(line.amountMinor)),
        applied: appliedAction !== null,
        ...(status === 'otomatik' && { text }),
      },
    ]),
  );
}

export interface UnappliedMatch {
  statementId: string;
  companyId: string;
  bankAccountId: string;
  accountLabel: string;
  recordId: string;
  date: string;
  amountMinor: number;
  /** The record was settled from it once: open, it was opened again. */
  wasApplied: boolean;
}

/** The movements that a record explains, while nobody has settled the record with them or that was undone since. */
export function unappliedMatches(db: Db, companyIds: readonly string[] | undefined): UnappliedMatch[] {
  const { statementId, matchedId, appliedAction, appliedRefId, txDate, amountMinor } = bankStatementLines;
  return db
    .select({
      statementId: bankStatements.id,
      companyId: bankStatements.companyId,
      bankAccountId: bankAccounts.id,
      accountLabel: bankAccounts.label,
      recordId: sql<string>`coalesce(${matchedId}, '')`,
      date: txDate,
      amountMinor,
      appliedAction,
    })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .innerJoin(bankAccounts, eq(bankAccounts.id, bankStatements.bankAccountId))
    .leftJoin(payments, and(eq(payments.id, appliedRefId), eq(payments.status, 'gecerli')))
    .where(and(ofMatched(companyIds), isNull(payments.id), paysCurrentRisk(db)))
    .all()
    .map(({ appliedAction, ...match }) => ({ ...match, wasApplied: appliedAction !== null }));
}

/** What came into and left an account, both dates included, without the days that are left out. */
export function ekstreSatirToplami(
  db: Db,
  bankAccountId: string,
  { baslangic, bitis }: { baslangic: string; bitis: string },
  leftOut: readonly Days[] = [],
) {
  const { amountMinor, txDate, statementId } = bankStatementLines;
  const ofStatements = db
    .select({ txDate, amountMinor, times: count().as('times') })
    .from(bankStatements)
    .innerJoin(bankStatementLines, eq(statementId, bankStatements.id))
    .where(
      and(
        eq(bankStatements.bankAccountId, bankAccountId),
        isActiveStatement,
        eq(bankStatementLines.status, 'aktif'),
        between(txDate, baslangic, bitis),
        ...leftOut.map(({ startDate, endDate }) => notBetween(txDate, startDate, endDate)),
      ),
    )
    .groupBy(txDate, amountMinor, statementId)
    .as('of_statements');
  // Statements that overlap hold the same movements: each counts as often as one of them holds it.
  const once = db
    .select({ amount: ofStatements.amountMinor, times: sql<number>`max(${ofStatements.times})`.as('most') })
    .from(ofStatements)
    .groupBy(ofStatements.txDate, ofStatements.amountMinor)
    .as('once');
  return onlyRow(
    db
      .select({
        girisMinor: total(sql`max(${once.amount}, 0) * ${once.times}`),
        cikisMinor: total(sql`max(-${once.amount}, 0) * ${once.times}`),
        satir: total(sql`${once.times}`),
      })
      .from(once)
      .get(),
  );
}
