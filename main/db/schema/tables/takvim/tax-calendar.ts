import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn } from '../../columns.ts';
import { table } from '../../table.ts';

/** From the tax authority's calendar, a parameter package or the built-in set, or a user. */
export type TaxCalendarSource = 'GIB' | 'paket' | 'manuel';

/** Tax deadlines, the same for every company. */
export const taxCalendar = table(
  'tax_calendar',
  {
    id: idColumn(),
    dueDate: text().notNull(),
    title: text().notNull(),
    taxType: text().notNull(),
    /** An empty text for a row without a period, so that equal rows clash. */
    periodLabel: text().notNull().default(''),
    source: text().$type<TaxCalendarSource>().notNull(),
    packageVersion: text(),
    basis: text(),
    note: text(),
    fetchedAt: text(),
  },
  (t) => [
    // Obligations of the tax authority's list may differ in their description alone.
    uniqueIndex('tax_calendar_row_uq').on(t.source, t.dueDate, t.taxType, t.title, t.periodLabel, t.note),
    index('tax_calendar_due_idx').on(t.dueDate, t.taxType, t.title),
  ],
);
