import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { settledDeadlines } from '../../db/stores/takvim/filed-taxes.ts';
import {
  companiesByDeadlines,
  getTaxCalendarRow,
  owesTax,
  type TaxDeadlineRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';

export interface SharedDeadline {
  row: TaxDeadlineRow;
  /** Everybody whom it concerns has filed and paid. */
  isSettled: boolean;
  /** The ids of all calendar rows that tell of it. */
  rowIds: readonly string[];
  entityId: string;
  /** Whose own fiscal year has moved it; none for one that all share. */
  company: CompanyRow | null;
}

/** The deadlines of several companies, each once; one that a company's own fiscal year has moved stands for that company. */
export function sharedDeadlines(
  db: Db,
  companies: readonly CompanyRow[],
  from: string,
  to: string,
): SharedDeadline[] {
  const companyIds = companies.map(({ id }) => id);
  const told = companiesByDeadlines(db, companyIds, from).flatMap((group) => {
    const found = taxDeadlinesBetween(db, from, to, group.years);
    const settled = settledDeadlines(db, found, group.companyIds);
    const owner = group.years && companies.find(({ id }) => id === group.companyIds[0]);
    return found.deadlines.flatMap((row): SharedDeadline | [] => {
      if (owner && !owesTax(owner, row)) return [];
      const shared = { row, isSettled: settled.has(row.id), rowIds: found.rowIdsOf(row.id) };
      return !owner || getTaxCalendarRow(db, row.id)?.dueDate === row.dueDate
        ? { ...shared, entityId: row.id, company: null }
        : { ...shared, entityId: `${row.id} ${owner.id}${row.ofShortYear ? ' kısa' : ''}`, company: owner };
    });
  });
  return [...Map.groupBy(told, ({ entityId }) => entityId).values()].flatMap(([first, ...others]) =>
    first ? { ...first, isSettled: [first, ...others].every(({ isSettled }) => isSettled) } : [],
  );
}
