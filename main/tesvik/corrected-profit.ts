// Earnings that somebody typed of a period, as far as its books were corrected since.
import { getTableName } from 'drizzle-orm';
import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Db } from '../db/connection.ts';
import { latestRunRef, latestRunRefOn } from '../db/stores/analiz/analysis-runs.ts';
import { lastWrittenAt } from '../db/stores/history.ts';
import { findPeriodOfDays } from '../db/stores/sirket/periods.ts';
import { profitOf } from '../vergi/girdiler/analysis.ts';

interface TypedEarnings {
  id: string;
  companyId: string;
  startDate: string;
  endDate: string;
  typed: number | null;
}

export interface CorrectedProfit {
  /** Of the books when the earnings were typed, and today's. */
  profits: readonly [then: Decimal, today: Decimal];
  /** An amount as the correction leaves it. */
  moved(minor: number): number;
}

/** None while the books of these days say what they said, or say by now what was typed. */
export function correctedProfit(
  db: Db,
  table: SQLiteTable,
  { id, companyId, typed, ...days }: TypedEarnings,
): CorrectedProfit | null {
  const books = typed !== null && findPeriodOfDays(db, companyId, days);
  const typedAt = books && lastWrittenAt(db, getTableName(table), id);
  const run = typedAt && latestRunRefOn(db, companyId, books.id, typedAt);
  const latest = run && latestRunRef(db, companyId, books.id);
  if (!latest || latest.id === run.id) return null;
  const [then, today] = [profitOf(db, run.id)?.value, profitOf(db, latest.id)?.value];
  if (!then || !today || then.eq(today)) return null;
  const [before, now] = [decimalToMinor(then), decimalToMinor(today)];
  // Whoever knew better than the books has typed what they say by now.
  if (Math.abs(typed - now) < Math.abs(typed - before)) return null;
  return { profits: [then, today], moved: (minor) => minor + now - before };
}
