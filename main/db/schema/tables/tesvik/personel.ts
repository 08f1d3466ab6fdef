// The people of the R&D personnel incentives, what they did day by day, and the incentives worked out for them.
import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { FigureStatus } from '#shared/money/figure.ts';
import type {
  ArgeApproval,
  ArgeEducation,
  ArgePathway,
  ArgeRole,
  ArgeTimeCategory,
} from '#shared/tesvik/personel/records.ts';
import { basisColumn, flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { sgkEmployees } from '../bordro/sgk.ts';
import { companyColumn } from '../sirket/companies.ts';
import { destekTimeEntries } from './project-records.ts';
import { destekProjects, destekWorkplaces, projectColumn } from './projects.ts';

const workplaceColumn = () => text().references(() => destekWorkplaces.id);

export const argePersonnel = table(
  'arge_personnel',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** Under this code the project's time ledger knows the person. */
    personRef: text().notNull(),
    displayName: text(),
    pathway: text().$type<ArgePathway>().notNull(),
    workplaceId: workplaceColumn(),
    sgkEmployeeId: text().references(() => sgkEmployees.id),
    hireDate: text(),
    exitDate: text(),
    dailyNormalMinutes: integer(),
    /** Whether the Ministry counts the person as IT staff; empty when nobody has recorded it. */
    informatics: flagColumn(),
    /** The first day on which it does; empty when it always has. */
    informaticsFrom: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('arge_personnel_ref_uq').on(t.companyId, t.personRef).where(eq(t.status, 'aktif'))],
);

const personColumn = () =>
  text()
    .notNull()
    .references(() => argePersonnel.id);

export const argeStatusPeriods = table(
  'arge_status_periods',
  {
    id: idColumn(),
    companyId: companyColumn(),
    personnelId: personColumn(),
    validFrom: text().notNull(),
    validTo: text(),
    role: text().$type<ArgeRole>().notNull(),
    roleDocRef: text(),
    roleDocDate: text(),
    educationLevel: text().$type<ArgeEducation>(),
    diplomaField: text(),
    /** Whether the diploma is of a field to be supported; empty when nobody has recorded it. */
    programAreaOk: flagColumn(),
    programAreaName: text(),
    programAreaValidFrom: text(),
    programAreaValidTo: text(),
    /** When the person's own hours were others then. */
    dailyNormalMinutes: integer(),
    ...recordColumns(),
  },
  (t) => [index('arge_status_periods_person_idx').on(t.personnelId, t.validFrom)],
);

export const argeAssignments = table(
  'arge_assignments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    personnelId: personColumn(),
    projectId: text()
      .notNull()
      .references(() => destekProjects.id),
    task: text(),
    validFrom: text(),
    validTo: text(),
    ...recordColumns(),
  },
  (t) => [index('arge_assignments_person_idx').on(t.personnelId, t.validFrom)],
);

export const argeDayRecords = table(
  'arge_day_records',
  {
    id: idColumn(),
    companyId: companyColumn(),
    personnelId: personColumn(),
    workDate: text().notNull(),
    category: text().$type<ArgeTimeCategory>().notNull(),
    minutes: integer().notNull(),
    projectId: projectColumn(),
    workplaceId: workplaceColumn(),
    /** The same minutes in the project's time ledger, from which grants take their shares. */
    timeEntryId: text().references(() => destekTimeEntries.id),
    approvalState: text().$type<ArgeApproval>(),
    approvalRef: text(),
    approvalDate: text(),
    evidenceRef: text(),
    ...recordColumns(),
  },
  (t) => [
    index('arge_day_records_person_idx').on(t.personnelId, t.workDate, t.createdAt),
    index('arge_day_records_company_idx').on(t.companyId, t.workDate),
  ],
);

/** A wage incentive as it was worked out; nobody changes it afterwards. */
export const argeIncentiveRuns = table(
  'arge_incentive_runs',
  {
    id: idColumn(),
    companyId: companyColumn(),
    personnelId: personColumn(),
    periodKey: text().notNull(),
    pathway: text().$type<ArgePathway>().notNull(),
    grossMinor: minorColumn().notNull(),
    coveredWageMinor: minorColumn(),
    cappedWageMinor: minorColumn(),
    taxBasisMinor: minorColumn(),
    withholdingMinor: minorColumn(),
    sgkSupportMinor: minorColumn(),
    resultStatus: text().$type<FigureStatus>().notNull(),
    snapshotJson: text().notNull(),
    basisJson: basisColumn(),
    ...recordColumns(),
  },
  (t) => [index('arge_incentive_runs_company_idx').on(t.companyId, t.periodKey, t.createdAt)],
);
