import { index, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { users } from '../users/users.ts';
import { bankColumn } from './banks.ts';

/** Talks with a bank about a limit, a loan or its renewal. */
export const bankProcesses = table(
  'bank_processes',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: bankColumn(),
    subject: text().notNull(),
    stage: text(),
    ownerUserId: text().references(() => users.id),
    requestedLimitMinor: minorColumn(),
    currency: text(),
    nextAction: text(),
    nextActionDate: text(),
    outcome: text().notNull().default('bekliyor'),
    outcomeDate: text(),
    outcomeReason: text(),
    ...recordColumns<'aktif' | 'kapali' | 'arsiv'>(),
  },
  (t) => [index('bank_processes_company_idx').on(t.companyId, t.status)],
);

export const bankProcessNotes = table(
  'bank_process_notes',
  {
    id: idColumn(),
    processId: text()
      .notNull()
      .references(() => bankProcesses.id),
    at: text().notNull(),
    kind: text().$type<'gorusme' | 'teklif' | 'evrak' | 'not'>().notNull(),
    text: text().notNull(),
    ...recordColumns(),
  },
  (t) => [index('bank_process_notes_process_idx').on(t.processId, t.status)],
);
