import { and, between, desc, eq, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type LetterDirection, reconciliationLetters } from '../../schema/index.ts';
import { onlyActive, startsWith } from '../conditions.ts';
import { onlyRow } from '../totals.ts';

export type ReconciliationLetterRow = typeof reconciliationLetters.$inferSelect;

interface LetterFilter {
  companyId: string;
  /** Those that tell of one of its days: a year and its quarters have letters in common. */
  period?: { startDate: string; endDate: string } | undefined;
  includeArchived?: boolean;
}

/** The highest number first. */
export const listReconciliationLetters = (
  db: Db,
  { companyId, period, includeArchived }: LetterFilter,
): ReconciliationLetterRow[] =>
  db
    .select()
    .from(reconciliationLetters)
    .where(
      and(
        eq(reconciliationLetters.companyId, companyId),
        period && between(reconciliationLetters.asOfDate, period.startDate, period.endDate),
        onlyActive(reconciliationLetters.status, includeArchived),
      ),
    )
    .orderBy(desc(reconciliationLetters.letterNo), desc(reconciliationLetters.id))
    .all();

/** What a letter is about: there is one active letter for it. */
export interface LetterScope {
  companyId: string;
  direction: LetterDirection;
  counterpartyKey: string;
  asOfDate: string;
  currency: string;
}

export const findActiveLetterForScope = (
  db: Db,
  { companyId, direction, counterpartyKey, asOfDate, currency }: LetterScope,
): ReconciliationLetterRow | undefined =>
  db
    .select()
    .from(reconciliationLetters)
    .where(
      and(
        eq(reconciliationLetters.companyId, companyId),
        eq(reconciliationLetters.direction, direction),
        eq(reconciliationLetters.counterpartyKey, counterpartyKey),
        eq(reconciliationLetters.asOfDate, asOfDate),
        eq(reconciliationLetters.currency, currency),
        onlyActive(reconciliationLetters.status),
      ),
    )
    .get();

/** Follows the company's last letter of the year ("MM-2026-0001"). Archived letters count: no number is given twice. */
export function nextLetterSequence(db: Db, companyId: string, year: number): number {
  const { letterNo } = reconciliationLetters;
  const prefix = `MM-${year}-`;
  const sequence = sql`substr(${letterNo}, ${prefix.length + 1})`;
  const { last } = onlyRow(
    db
      .select({ last: sql<number>`coalesce(max(CAST(${sequence} AS INTEGER)), 0)` })
      .from(reconciliationLetters)
      .where(
        and(
          eq(reconciliationLetters.companyId, companyId),
          startsWith(letterNo, prefix),
          sql`${sequence} NOT GLOB '*[^0-9]*'`,
        ),
      )
      .get(),
  );
  return last + 1;
}
