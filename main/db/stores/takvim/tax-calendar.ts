import { and, asc, eq, like, max, notLike, or } from 'drizzle-orm';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { BUILT_IN_PREFIX, isBuiltInVersion } from '#shared/parametre/seeds/version.ts';
import {
  isTaxDeadline,
  LONGEST_EXTENSION_DAYS,
  onListedDays,
  repeatedDeadlines,
  withoutRepeats,
} from '#shared/parametre/tax-deadline.ts';
import { type FiscalYears, fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { companyFilter, takvimiSuz } from '#shared/takvim/calendar-filter.ts';
import { closesWithCalendar, onOwnDays, returnsWithoutRow } from '#shared/takvim/own-days.ts';
import { provided } from '../../../runtime/provided.ts';
import type { Db } from '../../connection.ts';
import { newId } from '../../ids.ts';
import { insertRows } from '../../record-table.ts';
import { type TaxCalendarSource, taxCalendar } from '../../schema/index.ts';
import { inList, same, within } from '../conditions.ts';
import { readOnce } from '../known-until-written.ts';
import { type CompanyRow, listCompanies } from '../sirket/companies.ts';
import { foundingDays, withPartsOfYears, withProofsOfAge } from '../sirket/company-profile.ts';
import { listPeriodsOfCompanies } from '../sirket/periods.ts';
import { countRows } from '../totals.ts';
import { toldTaxes } from './told-taxes.ts';

export type TaxCalendarRow = typeof taxCalendar.$inferSelect;

export interface TaxCalendarFilter {
  /** The first and the last due date, both included. */
  from?: string;
  to?: string;
  taxType?: string;
  sources?: readonly TaxCalendarSource[];
}

const calendarOnce = readOnce((db, { from, to, taxType, sources }: TaxCalendarFilter) =>
  db
    .select()
    .from(taxCalendar)
    .where(
      and(
        within(taxCalendar.dueDate, from, to),
        same(taxCalendar.taxType, taxType),
        sources && inList(taxCalendar.source, sources),
      ),
    )
    .orderBy(asc(taxCalendar.dueDate), asc(taxCalendar.taxType), asc(taxCalendar.title), asc(taxCalendar.id))
    .all(),
);

export const listTaxCalendar = (db: Db, filter: TaxCalendarFilter = {}): TaxCalendarRow[] => [
  ...calendarOnce(db, filter),
];

export const getTaxCalendarRow = (db: Db, id: string): TaxCalendarRow | undefined =>
  db.select().from(taxCalendar).where(eq(taxCalendar.id, id)).get();

export interface TaxDeadlineRow extends TaxCalendarRow {
  /** The return of a short fiscal year, which bears the name of the next one and has no row of its own. */
  ofShortYear?: true;
}

/**
 * The deadlines of these days, each once, and the ids of all rows that tell of one. With a company's fiscal years they
 * are that company's.
 */
export function taxDeadlinesBetween(
  db: Db,
  from: string,
  to: string,
  years?: FiscalYears,
): { deadlines: TaxDeadlineRow[]; rowIdsOf(id: string): string[] } {
  const range = { from: addDays(from, -LONGEST_EXTENSION_DAYS), to: addDays(to, LONGEST_EXTENSION_DAYS) };
  const rows = years ? onOwnDays(listTaxCalendar(db), years) : listTaxCalendar(db, range);
  const around = rows.filter(
    (row) => isTaxDeadline(row) && row.dueDate >= range.from && row.dueDate <= range.to,
  );
  const repeats = repeatedDeadlines(around);
  const asked = around.filter(({ dueDate }) => dueDate >= from && dueDate <= to);
  const ofShortYears = years
    ? returnsWithoutRow(rows, years).map(({ row, days, dueDate }) => ({
        ...row,
        dueDate,
        title: `${row.title} · ${days}`,
        ofShortYear: true as const,
      }))
    : [];
  return {
    deadlines: [
      ...withoutRepeats(asked, around, repeats),
      ...ofShortYears.filter(({ dueDate }) => dueDate >= from && dueDate <= to),
    ],
    rowIdsOf: (id) => [id, ...(repeats.get(id) ?? [])],
  };
}

/** Only a book tells who has no business. */
export const rentOwners = provided<{ livesOfRents(db: Db, company: CompanyRow, year: string): boolean }>(
  'kirayla geçinenler',
);

const withTold = (db: Db, company: CompanyRow) => ({
  ...company,
  toldTaxes: () => toldTaxes(db, company),
});

const withRents = (db: Db, company: CompanyRow) => ({
  ...withTold(db, company),
  livesOfRents: (year: string) => rentOwners.get().livesOfRents(db, company, year),
});

/** The filter of a company as its card and its book tell it. */
export const calendarFilter = (db: Db, company: CompanyRow) => companyFilter(withRents(db, company));

/** The same of a client whose taxes the office has recorded, whatever his rents say. */
export const officeFilter = (db: Db, company: CompanyRow) => companyFilter(withTold(db, company));

/** Whether a deadline can be the company's: it owes either corporate or income tax. */
export const owesTax = (db: Db, company: CompanyRow, deadline: TaxCalendarRow): boolean =>
  takvimiSuz([deadline], { dated: withRents(db, company) }).kalan.length > 0;

/** No period ended longer before its deadline. */
const LONGEST_WAIT_MONTHS = 12;

/**
 * Companies that share their deadlines from a day on: those whose year is the calendar's, and each other one by itself,
 * as one that is too new to owe them all, or has ended.
 */
export function companiesByDeadlines(
  db: Db,
  companyIds: readonly string[],
  from: string,
): { companyIds: readonly string[]; years?: FiscalYears }[] {
  const periods = Map.groupBy(
    withPartsOfYears(db, companyIds)(listPeriodsOfCompanies(db, companyIds)),
    ({ companyId }) => companyId,
  );
  const founded = foundingDays(db, companyIds);
  const withProofs = withProofsOfAge(db, companyIds);
  const cards = new Map(listCompanies(db, { companyIds, includeArchived: true }).map((row) => [row.id, row]));
  const oldSince = addMonthsClamped(from, -LONGEST_WAIT_MONTHS);
  const others = companyIds
    .map((companyId) => {
      const own = periods.get(companyId) ?? [];
      return {
        companyIds: [companyId],
        own,
        years: fiscalYears(own, null, founded.get(companyId), withProofs(cards.get(companyId))),
      };
    })
    .filter(
      ({ own, years }) =>
        (years.beganOn ?? '') > oldSince ||
        years.endedOn !== null ||
        years.liquidatedFrom !== null ||
        !own.every((period) => closesWithCalendar(years, period)),
    );
  const apart = new Set(others.flatMap((other) => other.companyIds));
  const usual = companyIds.filter((id) => !apart.has(id));
  return [...(usual.length || !others.length ? [{ companyIds: usual }] : []), ...others];
}

/** Every row by its id, a deadline that the authority moved with its new day. */
export const calendarOnListedDays = (db: Db): ReadonlyMap<string | null, TaxCalendarRow> =>
  new Map(onListedDays(listTaxCalendar(db)).map((row) => [row.id, row]));

/** How many deadlines came with the program. */
export const countBuiltInDeadlines = (db: Db): number =>
  countRows(db, taxCalendar, like(taxCalendar.packageVersion, `${BUILT_IN_PREFIX}%`));

/**
 * The last day of which the built-in calendar or the authority's list tells. The built-in yearly returns, whose label is the
 * year alone, reach beyond it: of the other taxes of their days nothing is known.
 */
export const lastTaxDeadline = (db: Db): string | null =>
  db
    .select({ day: max(taxCalendar.dueDate) })
    .from(taxCalendar)
    .where(
      or(
        eq(taxCalendar.source, 'GIB'),
        and(eq(taxCalendar.source, 'paket'), notLike(taxCalendar.periodLabel, '____')),
      ),
    )
    .get()?.day ?? null;

export type NewTaxCalendarRow = Omit<TaxCalendarRow, 'id'>;

const calendarKey = ({ source, dueDate, taxType, title, periodLabel, note }: NewTaxCalendarRow) =>
  JSON.stringify([source, dueDate, taxType, title, periodLabel, source === 'GIB' ? note : null]);

/** Those of the rows that the calendar doesn't hold yet, each once. */
export function newTaxCalendarRows(db: Db, rows: readonly NewTaxCalendarRow[]): NewTaxCalendarRow[] {
  const fresh = new Map(rows.map((row) => [calendarKey(row), row]));
  for (const held of listTaxCalendar(db)) fresh.delete(calendarKey(held));
  return [...fresh.values()];
}

/** Adds the rows that are new and tells how many they were. */
export function insertTaxCalendarRows(db: Db, rows: readonly NewTaxCalendarRow[]): number {
  const fresh = newTaxCalendarRows(db, rows).map((row) => ({ ...row, id: newId() }));
  insertRows(db, taxCalendar, fresh);
  return fresh.length;
}

/**
 * Adds the program's own deadlines, and corrects in place those that an earlier release dated or worded otherwise:
 * planned payments and an office's work hang on their ids.
 */
export function renewBuiltInCalendar(
  db: Db,
  rows: readonly NewTaxCalendarRow[],
): { added: number; corrected: number } {
  const dutyOf = ({ taxType, title, periodLabel }: NewTaxCalendarRow) =>
    JSON.stringify([taxType, title, periodLabel]);
  const rowOf = (row: NewTaxCalendarRow) => `${calendarKey(row)} ${row.note}`;
  const held = listTaxCalendar(db, { sources: ['paket'] });
  const taken = new Set(held.map(rowOf));
  const own = new Map(
    held.filter(({ packageVersion }) => isBuiltInVersion(packageVersion)).map((row) => [dutyOf(row), row]),
  );
  let corrected = 0;
  for (const row of rows) {
    const old = own.get(dutyOf(row));
    // A parameter package may have brought the very row.
    if (!old || taken.has(rowOf(row))) continue;
    const { dueDate, note } = row;
    db.update(taxCalendar).set({ dueDate, note }).where(eq(taxCalendar.id, old.id)).run();
    corrected++;
  }
  return { added: insertTaxCalendarRows(db, rows), corrected };
}

type ManualRow = Omit<TaxCalendarRow, 'id' | 'source' | 'packageVersion'>;

const sameManualRow = (db: Db, row: ManualRow) =>
  db
    .select({ id: taxCalendar.id })
    .from(taxCalendar)
    .where(
      and(
        eq(taxCalendar.source, 'manuel'),
        eq(taxCalendar.dueDate, row.dueDate),
        eq(taxCalendar.taxType, row.taxType),
        eq(taxCalendar.title, row.title),
        eq(taxCalendar.periodLabel, row.periodLabel),
      ),
    )
    .get();

/** Adds a deadline by a user's hand; `yeni` is false when the same one stood there already. */
export function ekleVadeTakvimiSatiri(db: Db, row: ManualRow): { id: string; yeni: boolean } {
  const known = sameManualRow(db, row);
  if (known) return { ...known, yeni: false };
  const id = newId();
  insertRows(db, taxCalendar, [{ ...row, id, source: 'manuel' }]);
  return { id, yeni: true };
}

/** Corrects a row that a user added; false when there is none, or the same one stands there already. */
export const duzeltVadeTakvimiSatiri = (db: Db, id: string, row: ManualRow): boolean =>
  !sameManualRow(db, row) &&
  db
    .update(taxCalendar)
    .set(row)
    .where(and(eq(taxCalendar.id, id), eq(taxCalendar.source, 'manuel')))
    .run().changes > 0;
