/*
 * Holds an accounting office's work for its clients as a tree of tables. The client row is the
 * root: obligations, work items, document requests and contracts refer to it, filings to a work
 * item, fees to a contract and payments to a fee. Parents therefore have to be written before
 * their children. Each row also names its company directly, which must be the one its parent
 * belongs to.
 */
import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  ClientApproval,
  DocChannel,
  DocState,
  FeeCycle,
  FilingState,
  WorkStage,
} from '#shared/takvim/ofis/vocabulary.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { users } from '../users/users.ts';
import { taxCalendar } from './tax-calendar.ts';

/**
 * Nullable, so a role can stay unassigned.
 */
const userColumn = () => text().references(() => users.id);
/**
 * The reference is a callback, so it can name a table that is declared further down.
 */
const clientColumn = () =>
  text()
    .notNull()
    .references(() => ofisClients.id);

/** A company as the client of an accounting office. */
export const ofisClients = table(
  'ofis_clients',
  {
    id: idColumn(),
    companyId: companyColumn(),
    responsibleUserId: userColumn(),
    reviewerUserId: userColumn(),
    serviceScope: text(),
    startedOn: text(),
    endedOn: text(),
    contactName: text(),
    approvalRequired: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('ofis_clients_company_uq').on(t.companyId)],
);

/**
 * The tax type is plain text without a reference; it meets a work item's own only by equal
 * spelling.
 */
export const ofisObligations = table('ofis_obligations', {
  id: idColumn(),
  companyId: companyColumn(),
  clientId: clientColumn(),
  taxType: text().notNull(),
  ...recordColumns(),
});

/**
 * A calendar entry gives a client at most one item, whatever its status. SQLite treats nulls as
 * distinct in a unique index, so two items without a calendarId can stand side by side for one
 * client.
 */
export const ofisWorkItems = table(
  'ofis_work_items',
  {
    id: idColumn(),
    companyId: companyColumn(),
    clientId: clientColumn(),
    calendarId: text().references(() => taxCalendar.id),
    taxType: text(),
    title: text().notNull(),
    periodLabel: text(),
    dueDate: text().notNull(),
    dueSource: text().$type<'vade-takvimi' | 'manuel'>().notNull(),
    dueBasis: text(),
    assigneeUserId: userColumn(),
    reviewerUserId: userColumn(),
    stage: text().$type<WorkStage>().notNull(),
    checkedOn: text(),
    /** The first day of its present completed spell. */
    completedOn: text(),
    clientApproval: text().$type<ClientApproval>().notNull(),
    approvedOn: text(),
    approvalRef: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('ofis_work_items_calendar_uq').on(t.clientId, t.calendarId),
    index('ofis_work_items_stage_idx').on(t.companyId, t.status, t.stage),
  ],
);

/**
 * No index limits a work item to one filing. A null amount means none was recorded, which differs
 * from zero.
 */
export const ofisFilings = table('ofis_filings', {
  id: idColumn(),
  companyId: companyColumn(),
  workItemId: text()
    .notNull()
    .references(() => ofisWorkItems.id),
  state: text().$type<FilingState>().notNull(),
  sentOn: text(),
  officialRef: text(),
  accrualMinor: minorColumn(),
  paidOn: text(),
  paidMinor: minorColumn(),
  evidenceRef: text(),
  ...recordColumns(),
});

/**
 * Without a work item, the request hangs on the client alone.
 */
export const ofisDocRequests = table('ofis_doc_requests', {
  id: idColumn(),
  companyId: companyColumn(),
  clientId: clientColumn(),
  workItemId: text().references(() => ofisWorkItems.id),
  periodLabel: text(),
  title: text().notNull(),
  detail: text(),
  state: text().$type<DocState>().notNull(),
  neededBy: text(),
  requestedOn: text(),
  requestedChannel: text().$type<DocChannel>(),
  receivedOn: text(),
  ...recordColumns(),
});

/**
 * The fee may be empty here, while each ofisFees row must state its own amount.
 */
export const ofisContracts = table('ofis_contracts', {
  id: idColumn(),
  companyId: companyColumn(),
  clientId: clientColumn(),
  title: text().notNull(),
  startsOn: text().notNull(),
  endsOn: text(),
  feeMinor: minorColumn(),
  cycle: text().$type<FeeCycle>().notNull(),
  scopeNote: text(),
  ...recordColumns(),
});

/**
 * Stores no paid total; that comes from the payments: 1000 due with 400 and 350 paid leaves 250.
 */
export const ofisFees = table('ofis_fees', {
  id: idColumn(),
  companyId: companyColumn(),
  contractId: text()
    .notNull()
    .references(() => ofisContracts.id),
  periodLabel: text(),
  label: text().notNull(),
  amountMinor: minorColumn().notNull(),
  dueOn: text().notNull(),
  invoiceRef: text(),
  ...recordColumns(),
});

/**
 * Several rows may share a fee, so it can be paid in parts.
 */
export const ofisFeePayments = table('ofis_fee_payments', {
  id: idColumn(),
  companyId: companyColumn(),
  feeId: text()
    .notNull()
    .references(() => ofisFees.id),
  amountMinor: minorColumn().notNull(),
  paidOn: text().notNull(),
  methodRef: text(),
  ...recordColumns(),
});
