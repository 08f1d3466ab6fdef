// What qualifies a centre, a project and an expense for the R&D or design deduction.
import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  ArgeActivityKind,
  ArgeBasis,
  ArgeDeductionKind,
  ArgeEducationLevel,
  ArgeEventKind,
  ArgeExpenseClass,
  ArgeGrantEffect,
  ArgeGrantEligibility,
  ArgeIndicatorUnit,
  ArgeNotification,
  ArgeOutcome,
  ArgePath,
  ArgeSide,
  ArgeStaffRole,
} from '#shared/tesvik/arge/records.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { argeIndCenters } from './arge.ts';
import { destekExpenses } from './project-records.ts';
import { destekParties, destekProjects } from './projects.ts';
import { destekAllocations } from './support-uses.ts';

/**
 * Optional by itself: the staff and event tables add notNull(), while argeIndProjectLinks leaves
 * it empty for a project with no centre. It is a function because notNull() changes the builder it
 * is called on, so one shared builder would make the centre required for project links too.
 */
const centerColumn = () => text().references(() => argeIndCenters.id);
/**
 * Required, unlike the centre. No delete action is given, so where SQLite enforces foreign keys, a
 * project can't be deleted while a link or an order still points to it.
 */
const ownProject = () =>
  text()
    .notNull()
    .references(() => destekProjects.id);
/**
 * An order uses it twice, for the orderer and for the performer. Either may stay empty, so an
 * order can be stored before both parties are known.
 */
const partyColumn = () => text().references(() => destekParties.id);

/** Those who count towards a centre's least number of staff, by their code only. */
export const argeIndCenterStaff = table('arge_ind_center_staff', {
  id: idColumn(),
  companyId: companyColumn(),
  centerId: centerColumn().notNull(),
  personRef: text().notNull(),
  staffRole: text().$type<ArgeStaffRole>().notNull(),
  education: text().$type<ArgeEducationLevel>().notNull().default('belirsiz'),
  /** Full-time equivalent between 0 and 1; empty is not zero. */
  fte: text(),
  validFrom: text(),
  validTo: text(),
  ...recordColumns(),
});

/**
 * What happened to a centre, and what is due from it. An event counts as completed unless the
 * insert says otherwise: a row with just a kind, a date and a summary is stored as done, without a
 * due date. An open duty therefore has to be written with completed set to false. The same kind
 * may occur again, even on the same day, since no unique index forbids it.
 */
export const argeIndCenterEvents = table('arge_ind_center_events', {
  id: idColumn(),
  companyId: companyColumn(),
  centerId: centerColumn().notNull(),
  eventKind: text().$type<ArgeEventKind>().notNull(),
  eventDate: text().notNull(),
  dueDate: text(),
  reference: text(),
  summary: text().notNull(),
  completed: flagColumn().notNull().default(true),
  ...recordColumns(),
});

/** By which right, and into which column, a project's expenses are deducted. */
export const argeIndProjectLinks = table(
  'arge_ind_project_links',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    centerId: centerColumn(),
    beneficiaryPath: text().$type<ArgePath>().notNull(),
    activityKind: text().$type<ArgeActivityKind>().notNull(),
    outcome: text().$type<ArgeOutcome>().notNull().default('devam'),
    outcomeDate: text(),
    orderBased: flagColumn().notNull().default(false),
    transferredOn: text(),
    transferNote: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('arge_ind_project_links_project_uq').on(t.projectId).where(eq(t.status, 'aktif'))],
);

/**
 * Work on a project that one party orders and another performs. A project may have several orders,
 * while it has at most one active row in argeIndProjectLinks, whose orderBased flag is a column of
 * its own that an insert here doesn't touch. The sides and the notification start as 'belirsiz',
 * but a share that nobody entered is null. The shares are stored as given, 60 and 40 or 60 alone,
 * so readers must expect an empty one.
 */
export const argeIndOrders = table('arge_ind_orders', {
  id: idColumn(),
  companyId: companyColumn(),
  projectId: ownProject(),
  ordererPartyId: partyColumn(),
  performerPartyId: partyColumn(),
  contractRef: text(),
  contractDate: text(),
  ordererSide: text().$type<ArgeSide>().notNull().default('belirsiz'),
  performerSide: text().$type<ArgeSide>().notNull().default('belirsiz'),
  ordererSharePercent: text(),
  performerSharePercent: text(),
  shareBasis: text(),
  notification: text().$type<ArgeNotification>().notNull().default('belirsiz'),
  notificationDate: text(),
  notificationRef: text(),
  ...recordColumns(),
});

/**
 * How an expense is treated, with the deduction and the grant judged apart, each with its own
 * reason. The unique index covers active rows only: older classifications may stay under another
 * status, but a second active one for the same expense fails. To reclassify, take the old row out
 * of 'aktif' first and then insert the new one, in one transaction. An upsert on expenseId must
 * repeat the index's condition, or SQLite doesn't match it.
 */
export const argeIndExpenseClasses = table(
  'arge_ind_expense_classes',
  {
    id: idColumn(),
    companyId: companyColumn(),
    expenseId: text()
      .notNull()
      .references(() => destekExpenses.id),
    expenseClass: text().$type<ArgeExpenseClass>().notNull(),
    deductionBasis: text().$type<ArgeBasis>().notNull().default('belirsiz'),
    deductionReason: text(),
    grantEligibility: text().$type<ArgeGrantEligibility>().notNull().default('belirsiz'),
    grantReason: text(),
    projectSharePercent: text(),
    /** Of an asset, for the period. */
    depreciationMinor: minorColumn(),
    capitalized: flagColumn().notNull().default(false),
    capitalizedOn: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('arge_ind_expense_classes_expense_uq').on(t.expenseId).where(eq(t.status, 'aktif'))],
);

/** Whether a grant leaves the deduction base, decided for each share that it takes of an expense. */
export const argeIndGrantEffects = table(
  'arge_ind_grant_effects',
  {
    id: idColumn(),
    companyId: companyColumn(),
    allocationId: text()
      .notNull()
      .references(() => destekAllocations.id),
    effect: text().$type<ArgeGrantEffect>().notNull().default('dogrulanmali'),
    basisRef: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('arge_ind_grant_effects_allocation_uq').on(t.allocationId).where(eq(t.status, 'aktif')),
  ],
);

/** The yearly figures on whose rise the added deduction depends. */
export const argeIndIndicators = table(
  'arge_ind_indicators',
  {
    id: idColumn(),
    companyId: companyColumn(),
    deductionKind: text().$type<ArgeDeductionKind>().notNull(),
    fiscalYear: integer().notNull(),
    code: text().notNull(),
    label: text().notNull(),
    unit: text().$type<ArgeIndicatorUnit>().notNull().default('oran'),
    previousValue: text(),
    currentValue: text(),
    sourceNote: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('arge_ind_indicators_code_uq')
      .on(t.companyId, t.deductionKind, t.fiscalYear, t.code)
      .where(eq(t.status, 'aktif')),
    index('arge_ind_indicators_company_idx').on(t.companyId, t.status),
  ],
);
