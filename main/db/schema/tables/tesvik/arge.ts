import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  ArgeCenterKind,
  ArgeDeductionKind,
  ArgeFilePhase,
  ArgeMergerKind,
  ArgePeriodKind,
  ArgeSeparation,
} from '#shared/tesvik/arge/records.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { destekWorkplaces } from './projects.ts';

export const argeIndCenters = table(
  'arge_ind_centers',
  {
    id: idColumn(),
    companyId: companyColumn(),
    workplaceId: text().references(() => destekWorkplaces.id),
    centerKind: text().$type<ArgeCenterKind>().notNull(),
    name: text().notNull(),
    filePhase: text().$type<ArgeFilePhase>().notNull().default('hazirlaniyor'),
    applicationDate: text(),
    applicationRef: text(),
    certificateRef: text(),
    certificateDate: text(),
    organizationNote: text(),
    physicalSeparation: text().$type<ArgeSeparation>().notNull().default('belirsiz'),
    functionalSeparation: text().$type<ArgeSeparation>().notNull().default('belirsiz'),
    sectorLabel: text(),
    /** The legal parameter that says how many staff the centre needs, read on the date of its regulation. */
    staffParamCode: text(),
    regulationDate: text(),
    /** The staff roles that count, with commas between them; empty when nothing is to be compared. */
    minimumRoles: text(),
    activityReportDueOn: text(),
    lastActivityReportOn: text(),
    lastAuditOn: text(),
    renewalDueOn: text(),
    suspendedOn: text(),
    cancelledOn: text(),
    ...recordColumns(),
  },
  (t) => [
    index('arge_ind_centers_company_idx').on(t.companyId, t.status),
    uniqueIndex('arge_ind_centers_name_uq')
      .on(t.companyId, t.centerKind, t.name)
      .where(eq(t.status, 'aktif')),
  ],
);

/** The years and quarters for which the R&D or design deduction is worked out. */
export const argeIndPeriods = table(
  'arge_ind_periods',
  {
    id: idColumn(),
    companyId: companyColumn(),
    deductionKind: text().$type<ArgeDeductionKind>().notNull(),
    fiscalYear: integer().notNull(),
    periodKind: text().$type<ArgePeriodKind>().notNull().default('yillik'),
    periodFrom: text().notNull(),
    periodTo: text().notNull(),
    /** Why an annual period is not the whole calendar year. */
    partialReason: text(),
    /** Earnings before the deduction; empty until entered. */
    profitMinor: minorColumn(),
    /** The corporate tax input from which the earnings are derived instead. */
    taxInputJson: text(),
    /** Empty when nobody knows what was carried in, 0 when nothing was. */
    carryInManualMinor: minorColumn(),
    /** For a year before the one that the program knows. */
    priorSpendManualMinor: minorColumn(),
    newCenter: flagColumn().notNull().default(false),
    mergerKind: text().$type<ArgeMergerKind>().notNull().default('yok'),
    /** The source by which a new centre, a merger or a transfer was dealt with. */
    specialCaseBasis: text(),
    finalizedAt: text(),
    /** The calculation as it was finalised; it never changes afterwards. */
    resultJson: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('arge_ind_periods_key_uq')
      .on(t.companyId, t.deductionKind, t.fiscalYear, t.periodKind, t.periodFrom, t.periodTo)
      .where(eq(t.status, 'aktif')),
    index('arge_ind_periods_company_idx').on(t.companyId, t.status),
  ],
);
