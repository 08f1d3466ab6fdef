import { and, eq, gte } from 'drizzle-orm';
import { DECLARATION_KIND_LABELS } from '#shared/beyanname/kinds.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../connection.ts';
import { declarations } from '../../schema/index.ts';
import { ofCompanies } from '../conditions.ts';
import { type DeclarationRow, getDeclaration } from './declarations.ts';

export interface AddedTax extends Pick<DeclarationRow, 'companyId' | 'kind'> {
  /** The return's. */
  title: string;
  /** The day after its period, before which it wasn't due. */
  dueFrom: string;
  filedAt: string;
  minor: number;
}

/** The return that was in force when a day began. */
function inForceBefore(db: Db, row: DeclarationRow, day: string): DeclarationRow | undefined {
  const passed = new Set([row.id]);
  let before = getDeclaration(db, row.replacesId ?? '');
  while (before && !passed.has(before.id) && (before.status === 'arsiv' || (before.filedAt ?? '') >= day)) {
    passed.add(before.id);
    before = getDeclaration(db, before.replacesId ?? '');
  }
  return before && !passed.has(before.id) ? before : undefined;
}

/** The returns that a return has corrected, the last one first. */
export function correctedReturns(db: Db, id: string): DeclarationRow[] {
  const passed = new Set([id]);
  const corrected: DeclarationRow[] = [];
  let before = getDeclaration(db, getDeclaration(db, id)?.replacesId ?? '');
  while (before && !passed.has(before.id)) {
    passed.add(before.id);
    if (before.status !== 'arsiv') corrected.push(before);
    before = getDeclaration(db, before.replacesId ?? '');
  }
  return corrected;
}

/** What the returns asked for that a return has corrected. */
export const taxBeforeCorrections = (db: Db, id: string): number[] =>
  correctedReturns(db, id)
    .map((before) => storedTotals(before).odenecekMinor ?? 0)
    .filter((minor) => minor > 0);

/** By the id of each return that was filed since a day: what it asks for beyond the one that it corrects. */
export function taxAddedSince(
  db: Db,
  companyIds: readonly string[],
  day: string,
): ReadonlyMap<string, AddedTax> {
  const filed = db
    .select()
    .from(declarations)
    .where(
      and(
        ofCompanies(declarations.companyId, companyIds),
        eq(declarations.status, 'verildi'),
        gte(declarations.filedAt, day),
      ),
    )
    .all();
  return new Map(
    filed.flatMap((row) => {
      const before = inForceBefore(db, row, day);
      const [asked, was] = [row, before].map((one) => one && storedTotals(one).odenecekMinor);
      const minor = (asked ?? 0) - (was ?? 0);
      const { companyId, kind, periodLabel, filedAt } = row;
      const lastMonth = monthsOfPeriod(periodLabel).at(-1);
      if (!filedAt || !lastMonth || minor <= 0) return [];
      const dueFrom = addDays(monthEnd(lastMonth), 1);
      const title = `${periodLabel} dönemi ${DECLARATION_KIND_LABELS[kind]} beyannamesi`;
      return [[row.id, { companyId, kind, title, dueFrom, filedAt, minor }] as const];
    }),
  );
}
