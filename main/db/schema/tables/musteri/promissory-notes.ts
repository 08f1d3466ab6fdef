import { ne } from 'drizzle-orm';
import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { SenetDurumu } from '#shared/musteri/senet/notes.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { customers } from './customers.ts';

/** Promissory notes that the company received or issued. */
export const promissoryNotes = table(
  'promissory_notes',
  {
    id: idColumn(),
    companyId: companyColumn(),
    direction: text().$type<'alacak' | 'borc'>().notNull(),
    noteNo: text().notNull(),
    /** Who drew a received note, or who is paid by an issued one. */
    counterparty: text().notNull(),
    customerId: text().references(() => customers.id),
    issueDate: text().notNull(),
    dueDate: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    /** The day on which the note came into its present status. */
    statusDate: text(),
    /** In the portfolio, archived, or what became of it. */
    ...recordColumns<SenetDurumu>('portfoyde'),
  },
  (t) => [
    index('promissory_notes_company_status_idx').on(t.companyId, t.status),
    index('promissory_notes_due_idx').on(t.companyId, t.dueDate),
    index('promissory_notes_customer_idx').on(t.customerId),
    uniqueIndex('promissory_notes_active_no_uq')
      .on(t.companyId, t.direction, t.noteNo, t.counterparty)
      .where(ne(t.status, 'arsiv')),
  ],
);
