import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { TAX_COVER_WINDOW_DAYS } from '#shared/nakitplan/plan.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { engagementSpans, knownToOwe } from '../../db/stores/takvim/office.ts';
import { type OpenFor, openDeadlines } from '../../db/stores/takvim/open-deadlines.ts';
import {
  companiesByDeadlines,
  listTaxCalendar,
  owesTax,
  type TaxCalendarRow,
  type TaxDeadlineRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';

export interface OwedDeadline {
  row: TaxDeadlineRow;
  /** The ids of all calendar rows that tell of it. */
  rowIds: readonly string[];
  entityId: string;
  /** Whose own fiscal year has moved it; none for one that all share. */
  company: CompanyRow | null;
}

export interface SharedDeadline extends OwedDeadline {
  /** Everybody whom it concerns has filed and paid. */
  isSettled: boolean;
  openFor: OpenFor;
}

type Group = ReturnType<typeof companiesByDeadlines>[number];

const ownerOf = ({ companyIds, years }: Group, companies: readonly CompanyRow[]) =>
  years && companies.find(({ id }) => id === companyIds[0]);

/** Those of a group of companies; `owner` is the one that has days of its own. */
const owedDeadlines = (
  db: Db,
  { deadlines, rowIdsOf }: ReturnType<typeof taxDeadlinesBetween>,
  owner: CompanyRow | undefined,
): OwedDeadline[] => {
  const listed = new Map(owner && listTaxCalendar(db).map(({ id, dueDate }) => [id, dueDate]));
  return deadlines.flatMap((row) => {
    if (owner && !owesTax(db, owner, row)) return [];
    const rowIds = rowIdsOf(row.id);
    return !owner || listed.get(row.id) === row.dueDate
      ? { row, rowIds, entityId: row.id, company: null }
      : { row, rowIds, entityId: `${row.id} ${owner.id}${row.ofShortYear ? ' kısa' : ''}`, company: owner };
  });
};

/** The return of a year that ended with its first days is due in the fourth month after it. */
const LAST_RETURN_MONTHS = 16;

/**
 * Those with deadlines to come: a company that was closed still owes the returns of its last periods, one that has left
 * the office files them elsewhere.
 */
export function owingCompanies(db: Db, companies: readonly CompanyRow[], today: string): CompanyRow[] {
  const since = addMonthsClamped(today, -LAST_RETURN_MONTHS);
  const engagement = engagementSpans(
    db,
    companies.map(({ id }) => id),
  );
  return companies.filter(
    ({ id, status, closedFrom }) =>
      holdsOn({ to: engagement(id).to }, today) &&
      (status === 'aktif' || (status === 'kapali' && (closedFrom ?? '') >= since)),
  );
}

/** The deadlines of several companies, each once; one that a company's own fiscal year has moved stands for that company. */
export function sharedDeadlines(
  db: Db,
  companies: readonly CompanyRow[],
  from: string,
  to: string,
): SharedDeadline[] {
  const companyIds = companies.map(({ id }) => id);
  const owes = knownToOwe(db, companies);
  const told = companiesByDeadlines(db, companyIds, from).flatMap((group) => {
    // One payment may cover the taxes of some days.
    const found = taxDeadlinesBetween(db, addDays(from, -TAX_COVER_WINDOW_DAYS.value), to, group.years);
    const open = openDeadlines(db, found, group.companyIds, owes);
    return owedDeadlines(db, found, ownerOf(group, companies)).flatMap((owed) => {
      const openFor = open.get(owed.row.id);
      return openFor && owed.row.dueDate >= from ? { ...owed, openFor } : [];
    });
  });
  return [...Map.groupBy(told, ({ entityId }) => entityId).values()].flatMap((same) => {
    const [first] = same;
    if (!first) return [];
    const openFor: OpenFor = (sees) => {
      const answers = same.map((one) => one.openFor(sees));
      return answers.find((answer) => answer === 'evet') ?? answers.find((answer) => answer) ?? null;
    };
    return { ...first, openFor, isSettled: !openFor() };
  });
}

/** Those that stand on no day of the calendar, since a company's own fiscal year has moved them. */
export function movedDeadlines(
  db: Db,
  companies: readonly CompanyRow[],
  calendar: readonly TaxCalendarRow[],
): (OwedDeadline & { company: CompanyRow })[] {
  const days = calendar.map(({ dueDate }) => dueDate).sort();
  const [first, last] = [days.at(0), days.at(-1)];
  if (!first || !last) return [];
  // No own year ends longer after the calendar's.
  const to = addMonthsClamped(last, FULL_YEAR_MONTHS);
  const groups = companiesByDeadlines(
    db,
    companies.map(({ id }) => id),
    to,
  );
  return groups.flatMap((group) => {
    const owner = ownerOf(group, companies);
    return owner
      ? owedDeadlines(db, taxDeadlinesBetween(db, first, to, group.years), owner).flatMap((owed) =>
          owed.company ? { ...owed, company: owed.company } : [],
        )
      : [];
  });
}
