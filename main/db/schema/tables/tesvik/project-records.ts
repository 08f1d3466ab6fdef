// What happens on a support project: its packages, the time spent, its expenses and its revenues.
import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { ExpenseKind, RevenueKind } from '#shared/tesvik/destek/projects.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { destekParties, destekProjects, destekWorkplaces } from './projects.ts';

/**
 * Work packages, time entries, expenses and revenues all hang on a project through this required
 * column, and also store the company so that lists can be read by either. Time entries and
 * expenses may name a work package and a party, revenues only a party. The reference proves that
 * the project exists, not that it belongs to the row's company, so the writer has to keep the two
 * in agreement.
 */
const ownProject = () =>
  text()
    .notNull()
    .references(() => destekProjects.id);
const partyColumn = () => text().references(() => destekParties.id);

/**
 * The unique index covers only rows whose status is 'aktif': a second active package with the code
 * "A1" in one project is refused, but the code is free again once the first has left that status,
 * and another project may use it at any time. The plain index beside it also serves rows of other
 * statuses.
 */
export const destekWorkPackages = table(
  'destek_work_packages',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    code: text().notNull(),
    title: text().notNull(),
    startDate: text(),
    endDate: text(),
    budgetMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('destek_work_packages_code_uq').on(t.projectId, t.code).where(eq(t.status, 'aktif')),
    index('destek_work_packages_project_idx').on(t.projectId, t.code),
  ],
);

/**
 * Null means that the entry belongs to the project as a whole. The reference doesn't check that
 * the package is one of the same project.
 */
const packageColumn = () => text().references(() => destekWorkPackages.id);

/**
 * The id at the end of the list indexes gives entries of one day a fixed order. SQLite can answer
 * the sums of cost and minutes from the last index without reading the table; a further summed
 * column would lose that unless it is added there.
 */
export const destekTimeEntries = table(
  'destek_time_entries',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    workPackageId: packageColumn(),
    workplaceId: text().references(() => destekWorkplaces.id),
    partyId: partyColumn(),
    /** The staff code of who worked. */
    personRef: text().notNull(),
    roleText: text(),
    workDate: text().notNull(),
    minutes: integer().notNull(),
    costMinor: minorColumn(),
    description: text(),
    ...recordColumns(),
  },
  (t) => [
    index('destek_time_entries_project_idx').on(t.projectId, t.workDate, t.id),
    index('destek_time_entries_company_idx').on(t.companyId, t.workDate, t.id),
    // Holds all that a project's totals need.
    index('destek_time_entries_sum_idx').on(t.projectId, t.status, t.costMinor, t.minutes),
  ],
);

/**
 * The sum index lets a project's total for one status come from the index alone. In the kind index
 * the date stands last, so one kind can be searched by a range of dates.
 */
export const destekExpenses = table(
  'destek_expenses',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    workPackageId: packageColumn(),
    partyId: partyColumn(),
    kind: text().$type<ExpenseKind>().notNull(),
    expenseDate: text().notNull(),
    description: text().notNull(),
    amountMinor: minorColumn(),
    documentNo: text(),
    category: text(),
    ...recordColumns(),
  },
  (t) => [
    index('destek_expenses_project_idx').on(t.projectId, t.expenseDate, t.id),
    index('destek_expenses_company_idx').on(t.companyId, t.expenseDate, t.id),
    index('destek_expenses_sum_idx').on(t.projectId, t.status, t.amountMinor),
    index('destek_expenses_kind_idx').on(t.companyId, t.kind, t.expenseDate),
  ],
);

/**
 * Revenues have no index that holds the amount, so a project's total reads the rows themselves.
 * Each revenue can have one active row in `tgbRevenueAssessments`.
 */
export const destekRevenues = table(
  'destek_revenues',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: ownProject(),
    partyId: partyColumn(),
    kind: text().$type<RevenueKind>().notNull(),
    revenueDate: text().notNull(),
    description: text().notNull(),
    amountMinor: minorColumn(),
    documentNo: text(),
    ...recordColumns(),
  },
  (t) => [
    index('destek_revenues_project_idx').on(t.projectId, t.revenueDate, t.id),
    index('destek_revenues_company_idx').on(t.companyId, t.revenueDate, t.id),
  ],
);
