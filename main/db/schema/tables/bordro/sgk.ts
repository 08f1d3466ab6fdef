// What decides which SGK incentive an employee may use, and what each month recommended and declared.
import { sql } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { Answer, HazardClass } from '#shared/bordro/uygunluk/labels.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';

const companyColumn = () =>
  text()
    .notNull()
    .references(() => companies.id);

export const sgkWorkplaces = table('sgk_workplaces', {
  id: idColumn(),
  companyId: companyColumn(),
  name: text().notNull(),
  registryNo: text(),
  naceCode: text(),
  manufacturing: flagColumn().notNull().default(false),
  hazardClass: text().$type<HazardClass>(),
  establishedOn: text(),
  // Average numbers of insured people, in hundredths, as they stood when the record was saved.
  baselineSixMonthAvgX100: integer(),
  baselinePriorYearAvgX100: integer(),
  /** All of them with the months in which they were entered. Empty: the record's versions tell. */
  averagesJson: text(),
  ...recordColumns(),
});

const workplaceColumn = () =>
  text()
    .notNull()
    .references(() => sgkWorkplaces.id);

export const sgkEmployees = table(
  'sgk_employees',
  {
    id: idColumn(),
    companyId: companyColumn(),
    workplaceId: workplaceColumn(),
    /** An archived employee's is free again: nothing brings him back, and people are hired a second time. */
    code: text().notNull(),
    displayName: text(),
    birthDate: text(),
    hireDate: text(),
    exitDate: text(),
    /** Empty: not entered. */
    disabled: flagColumn(),
    ...recordColumns(),
  },
  (t) => [
    index('sgk_employees_workplace_idx').on(t.workplaceId, t.code),
    uniqueIndex('sgk_employees_code_uq').on(t.workplaceId, t.code).where(sql`status = 'aktif'`),
  ],
);

const employeeColumn = () => text().references(() => sgkEmployees.id);

/** Answers to the catalogue's conditions. */
export const sgkAssessments = table(
  'sgk_assessments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    workplaceId: workplaceColumn(),
    /** Empty for a condition of the workplace. */
    employeeId: employeeColumn(),
    criterionId: text().notNull(),
    /** Empty: it holds for every month. */
    periodKey: text(),
    answer: text().$type<Answer>().notNull(),
    evidenceDoc: text(),
    evidenceDate: text(),
    ...recordColumns(),
  },
  (t) => [index('sgk_assessments_criterion_idx').on(t.workplaceId, t.criterionId, t.employeeId)],
);

/** For how many months an employee may use an incentive. */
export const sgkEntitlements = table('sgk_entitlements', {
  id: idColumn(),
  companyId: companyColumn(),
  employeeId: employeeColumn().notNull(),
  incentiveKey: text().notNull(),
  entitledMonths: integer().notNull(),
  /** Before the months that are saved here. */
  usedBeforeMonths: integer().notNull(),
  basisDoc: text(),
  basisDate: text(),
  ...recordColumns(),
});

/** One employee's evaluated month, and what the declaration then used. Never archived. */
export const sgkUsage = table(
  'sgk_usage',
  {
    id: idColumn(),
    companyId: companyColumn(),
    workplaceId: workplaceColumn(),
    employeeId: employeeColumn().notNull(),
    periodKey: text().notNull(),
    fullMonthWageMinor: minorColumn(),
    days: integer(),
    realizedPekMinor: minorColumn(),
    insuredCount: integer(),
    recommendedKey: text(),
    calculatedSupportMinor: minorColumn(),
    snapshotJson: text().notNull(),
    basisJson: basisColumn(),
    usedKey: text(),
    accruedSupportMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('sgk_usage_month_uq').on(t.employeeId, t.periodKey),
    index('sgk_usage_workplace_idx').on(t.workplaceId, t.periodKey),
    // Holds all that a month needs of the earlier ones, so that their snapshots stay unread.
    index('sgk_usage_declared_idx').on(t.workplaceId, t.employeeId, t.usedKey, t.periodKey),
  ],
);
