// What happens to an incentive certificate from its application to its completion.
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { MachineOrigin, PaidIn } from '#shared/tesvik/yatirim/records.ts';
import type { LifecycleEventKind } from '#shared/tesvik/yatirim/yasam/event-kinds.ts';
import type { SupportLinkKind } from '#shared/tesvik/yatirim/yasam/link-kinds.ts';
import type { SupportType } from '#shared/tesvik/yatirim/yasam/support-types.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { incentiveSpendings } from './contribution.ts';
import { certificateColumn } from './incentives.ts';

const cancellable = () => recordColumns<'aktif' | 'iptal'>();

export const incentiveEvents = table(
  'incentive_events',
  {
    id: idColumn(),
    companyId: companyColumn(),
    certificateId: certificateColumn(),
    kind: text().$type<LifecycleEventKind>().notNull(),
    eventDate: text().notNull(),
    officialRef: text(),
    officialDate: text(),
    /** An official event with the number and the date of its approval. */
    officialConfirmed: flagColumn().notNull().default(false),
    /** The item of the E-TUYS list that the user has ready. */
    itemCode: text(),
    counterparty: text(),
    amountMinor: minorColumn(),
    detail: text(),
    ...cancellable(),
  },
  (t) => [index('incentive_events_certificate_idx').on(t.certificateId, t.eventDate)],
);

export const incentiveMachines = table('incentive_machines', {
  id: idColumn(),
  companyId: companyColumn(),
  certificateId: certificateColumn(),
  origin: text().$type<MachineOrigin>().notNull(),
  description: text().notNull(),
  /** The customs tariff number. */
  gtip: text(),
  quantity: integer(),
  amountMinor: minorColumn().notNull(),
  currency: text().notNull().default('TRY'),
  /** The lira value of an amount in another currency. */
  amountTryMinor: minorColumn(),
  invoiceNo: text(),
  invoiceDate: text(),
  paymentDate: text(),
  paidMinor: minorColumn(),
  paidIn: text().$type<PaidIn>(),
  spendingId: text().references(() => incentiveSpendings.id),
  ...cancellable(),
});

export const incentiveEmploymentChecks = table('incentive_employment_checks', {
  id: idColumn(),
  companyId: companyColumn(),
  certificateId: certificateColumn(),
  asOfDate: text().notNull(),
  committedCount: integer().notNull(),
  actualCount: integer(),
  /** Where the count was read. */
  sourceNote: text(),
  ...cancellable(),
});

/** A support under a certificate, from its estimate to its collection. */
export const incentiveSupports = table('incentive_supports', {
  id: idColumn(),
  companyId: companyColumn(),
  certificateId: certificateColumn(),
  supportType: text().$type<SupportType>().notNull(),
  basisNote: text(),
  periodStart: text(),
  periodEnd: text(),
  limitMinor: minorColumn(),
  limitNote: text(),
  eligibleBaseMinor: minorColumn(),
  /** The condition under which other supports may count the same spendings. */
  combineNote: text(),
  estimatedMinor: minorColumn(),
  approvedMinor: minorColumn(),
  approvalRef: text(),
  approvalDate: text(),
  earnedMinor: minorColumn(),
  usedMinor: minorColumn(),
  collectedMinor: minorColumn(),
  ...cancellable(),
});

/** Records of other modules in which a support shows. */
export const incentiveSupportLinks = table('incentive_support_links', {
  id: idColumn(),
  companyId: companyColumn(),
  supportId: text()
    .notNull()
    .references(() => incentiveSupports.id),
  kind: text().$type<SupportLinkKind>().notNull(),
  /** Both none when the record is named by its label only. */
  refTable: text(),
  refId: text(),
  refLabel: text().notNull(),
  amountMinor: minorColumn(),
  ...cancellable(),
});
