import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  TgbActivityKind,
  TgbAnswer,
  TgbCostClass,
  TgbEventKind,
  TgbIncomeClass,
  TgbIpStatus,
  TgbIpType,
  TgbKeyKind,
  TgbNature,
  TgbPlace,
  TgbRefereeResult,
  TgbScopeAnswer,
  TgbStage,
  TgbTreatment,
} from '#shared/tesvik/teknokent/records.ts';
import type {
  TgbPeriodicity,
  TgbReportEventKind,
  TgbReportStatus,
} from '#shared/tesvik/teknokent/zone-report.ts';
import type { KurumTuru } from '#shared/vergi/corporation-kinds.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { destekExpenses, destekRevenues } from './project-records.ts';
import { destekProjects, destekWorkplaces } from './projects.ts';

const ownProject = () =>
  text()
    .notNull()
    .references(() => destekProjects.id);

/** A support project that runs in a technology development zone. */
export const tgbRegistrations = table(
  'tgb_registrations',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    workplaceId: text().references(() => destekWorkplaces.id),
    zoneName: text().notNull(),
    managerCompany: text().notNull(),
    managerRef: text(),
    startDate: text(),
    plannedEndDate: text(),
    applicationRef: text(),
    // All that follows is written by events only.
    stage: text().$type<TgbStage>().notNull().default('taslak'),
    applicationDate: text(),
    refereeResult: text().$type<TgbRefereeResult>(),
    refereeDate: text(),
    refereeRef: text(),
    acceptanceRef: text(),
    acceptanceDate: text(),
    extendedEndDate: text(),
    closeDate: text(),
    exitDate: text(),
    exitRef: text(),
    cancelDate: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('tgb_registrations_project_uq').on(t.projectId).where(eq(t.status, 'aktif')),
    index('tgb_registrations_company_idx').on(t.companyId, t.status),
  ],
);

/** Rows are only added. */
export const tgbEvents = table('tgb_events', {
  id: idColumn(),
  companyId: companyColumn(),
  registrationId: text()
    .notNull()
    .references(() => tgbRegistrations.id),
  kind: text().$type<TgbEventKind>().notNull(),
  eventDate: text().notNull(),
  ref: text(),
  refereeResult: text().$type<TgbRefereeResult>(),
  newEndDate: text(),
  ...recordColumns(),
});

/** Products and activities that the acceptance names. */
export const tgbActivities = table('tgb_activities', {
  id: idColumn(),
  companyId: companyColumn(),
  projectId: ownProject(),
  name: text().notNull(),
  kind: text().$type<TgbActivityKind>().notNull().default('urun'),
  basisRef: text(),
  approvedOn: text(),
  validFrom: text(),
  validTo: text(),
  ...recordColumns(),
});

export const tgbIpRights = table('tgb_ip_rights', {
  id: idColumn(),
  companyId: companyColumn(),
  projectId: ownProject(),
  title: text().notNull(),
  rightType: text().$type<TgbIpType>().notNull(),
  ipStatus: text().$type<TgbIpStatus>().notNull(),
  applicationDate: text(),
  applicationNo: text(),
  registrationDate: text(),
  registrationNo: text(),
  notificationDate: text(),
  notificationRef: text(),
  periodFrom: text(),
  periodTo: text(),
  /** The right's income is exempt only in the ratio of its qualified expenses. */
  ratioRequired: flagColumn().notNull().default(true),
  ratioText: text(),
  qualifiedExpenseMinor: minorColumn(),
  totalExpenseMinor: minorColumn(),
  basisRef: text(),
  ...recordColumns(),
});

/** The facts by which a revenue line is judged; the judgement itself is never stored. */
export const tgbRevenueAssessments = table(
  'tgb_revenue_assessments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    revenueId: text()
      .notNull()
      .references(() => destekRevenues.id),
    activityId: text().references(() => tgbActivities.id),
    ipRightId: text().references(() => tgbIpRights.id),
    incomeClass: text().$type<TgbIncomeClass>().notNull().default('belirsiz'),
    place: text().$type<TgbPlace>().notNull().default('belirsiz'),
    nature: text().$type<TgbNature>().notNull().default('belirsiz'),
    approvedScope: text().$type<TgbScopeAnswer>().notNull().default('belirsiz'),
    basisRef: text(),
    relatedPartyPurchase: text().$type<TgbAnswer>().notNull().default('belirsiz'),
    purchasedIp: text().$type<TgbAnswer>().notNull().default('belirsiz'),
    rightsTransfer: text().$type<TgbAnswer>().notNull().default('belirsiz'),
    verificationRef: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('tgb_revenue_assessments_revenue_uq').on(t.revenueId).where(eq(t.status, 'aktif'))],
);

/** Where a cost belongs; the key is there only for a shared one. */
const treatmentColumns = () => ({
  costClass: text().$type<TgbCostClass>().notNull(),
  treatment: text().$type<TgbTreatment>().notNull(),
  keyKind: text().$type<TgbKeyKind>(),
  keyNumerator: text(),
  keyDenominator: text(),
  keyRationale: text(),
});

export const tgbExpenseAttributions = table(
  'tgb_expense_attributions',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    expenseId: text()
      .notNull()
      .references(() => destekExpenses.id),
    ...treatmentColumns(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('tgb_expense_attributions_expense_uq').on(t.expenseId).where(eq(t.status, 'aktif'))],
);

/** The worksheets of the income exemption, one for each period. */
export const tgbCalculations = table(
  'tgb_calculations',
  {
    id: idColumn(),
    companyId: companyColumn(),
    title: text().notNull(),
    periodFrom: text().notNull(),
    periodTo: text().notNull(),
    corporateType: text().$type<KurumTuru>().notNull().default('genel'),
    bookProfitMinor: minorColumn(),
    kkegMinor: minorColumn(),
    pastLossesMinor: minorColumn(),
    /** Other exemptions that the base of the minimum corporate tax leaves in, and those that it leaves out. */
    otherNonDeductibleMinor: minorColumn(),
    otherDeductibleMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('tgb_calculations_company_idx').on(t.companyId, t.status, t.periodTo)],
);

/** Costs of the whole company that no project has booked. */
export const tgbPoolLines = table('tgb_pool_lines', {
  id: idColumn(),
  companyId: companyColumn(),
  calculationId: text()
    .notNull()
    .references(() => tgbCalculations.id),
  description: text().notNull(),
  /** Empty while it isn't known. */
  amountMinor: minorColumn(),
  documentNo: text(),
  ...treatmentColumns(),
  ...recordColumns(),
});

/** What the zones' manager companies ask for; shared by all companies. */
export const tgbReportTemplates = table(
  'tgb_report_templates',
  {
    id: idColumn(),
    zoneName: text().notNull(),
    name: text().notNull(),
    versionLabel: text().notNull(),
    sourceRef: text(),
    validFrom: text(),
    validTo: text(),
    periodicity: text().$type<TgbPeriodicity>().notNull(),
    /** Of the month that follows the period. */
    dueDay: integer(),
    description: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('tgb_report_templates_name_uq')
      .on(t.zoneName, t.name, t.versionLabel)
      .where(eq(t.status, 'aktif')),
  ],
);

export const tgbReports = table(
  'tgb_reports',
  {
    id: idColumn(),
    companyId: companyColumn(),
    templateId: text()
      .notNull()
      .references(() => tgbReportTemplates.id),
    periodFrom: text().notNull(),
    periodTo: text().notNull(),
    dueDate: text(),
    reportStatus: text().$type<TgbReportStatus>().notNull().default('hazirlaniyor'),
    draftJson: text(),
    basisJson: basisColumn(),
    /** SHA-256 of `draftJson`, by which a draft is told from a later one. */
    draftHash: text(),
    draftAt: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('tgb_reports_period_uq')
      .on(t.companyId, t.templateId, t.periodFrom, t.periodTo)
      .where(eq(t.status, 'aktif')),
  ],
);

/** What happened on the manager company's portal. Rows are only added. */
export const tgbReportEvents = table('tgb_report_events', {
  id: idColumn(),
  companyId: companyColumn(),
  reportId: text()
    .notNull()
    .references(() => tgbReports.id),
  kind: text().$type<TgbReportEventKind>().notNull(),
  eventDate: text().notNull(),
  portalRef: text(),
  docRef: text(),
  ...recordColumns(),
});
