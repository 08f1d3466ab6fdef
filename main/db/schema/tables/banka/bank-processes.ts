/*
 * Stores the course of negotiations with banks: the process itself, the notes taken along the way,
 * and the renewals that may lead to one. A note must name its process, while a renewal can stand
 * without a process or a bank. The renewal's source is a table name and an id held as plain text,
 * with no foreign key, so the database doesn't notice when that pair points to nothing.
 */
import { index, text } from 'drizzle-orm/sqlite-core';
import type { ClosableStatus, RenewalStatus } from '#shared/banka/kayit/vocabulary.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { users } from '../users/users.ts';
import { bankColumn, banks } from './banks.ts';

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
    ...recordColumns<ClosableStatus>(),
  },
  (t) => [index('bank_processes_company_idx').on(t.companyId, t.status)],
);

/**
 * A note holds neither company nor bank, so a query by company has to join through processId. The
 * type on kind binds only the TypeScript code. The index finds one process's notes by status but
 * doesn't order them by time.
 */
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

/** Dates by which a limit or a loan has to be renewed. */
export const renewals = table(
  'renewals',
  {
    id: idColumn(),
    companyId: companyColumn(),
    title: text().notNull(),
    bankId: text().references(() => banks.id),
    ownerUserId: text().references(() => users.id),
    renewalDate: text().notNull(),
    processId: text().references(() => bankProcesses.id),
    /** The record for which it was raised. */
    sourceTable: text(),
    sourceId: text(),
    ...recordColumns<RenewalStatus>('bekliyor'),
  },
  (t) => [index('renewals_company_idx').on(t.companyId, t.status, t.renewalDate)],
);
