import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import {
  type CompanyStatus,
  type CompanyType,
  type GroupRole,
  NEW_COMPANY,
  type SectorScale,
} from '#shared/sirket/companies/company-types.ts';
import { closedFromColumn, idColumn, recordColumns } from '../../columns.ts';
import { removableTable } from '../../table.ts';

export const companies = removableTable(
  'companies',
  {
    id: idColumn(),
    code: text().notNull(),
    name: text().notNull(),
    taxNo: text(),
    naceCode: text(),
    naceSource: text(),
    naceSourceDetail: text(),
    naceSourceFileId: text(),
    naceClassification: text(),
    naceConfirmedAt: text(),
    naceConfirmedBy: text(),
    sectorScale: text().$type<SectorScale>(),
    companyType: text().$type<CompanyType>().notNull().default(NEW_COMPANY.companyType),
    /** The first day of the type, and which one held before it; none when it always did. */
    companyTypeSince: text(),
    companyTypeBefore: text().$type<CompanyType>(),
    companyTypesEarlier: text(),
    groupRole: text().$type<GroupRole>().notNull().default(NEW_COMPANY.groupRole),
    defaultCurrency: text().notNull().default(NEW_COMPANY.defaultCurrency),
    sortOrder: integer().notNull().default(NEW_COMPANY.sortOrder),
    brandColor: text(),
    bookType: text().notNull().default('bilanco'),
    /** The first day for which the kind of books holds; none when it always did. */
    bookTypeSince: text(),
    bookTypeBefore: text(),
    bookTypesEarlier: text(),
    taxOffice: text(),
    address: text(),
    district: text(),
    city: text(),
    postalCode: text(),
    phone: text(),
    email: text(),
    website: text(),
    contactPerson: text(),
    tradeRegistryNo: text(),
    mersisNo: text(),
    ...closedFromColumn(),
    ...recordColumns<CompanyStatus>(),
  },
  (t) => [uniqueIndex('companies_code_uq').on(t.code), index('companies_status_idx').on(t.status)],
);

/** The company to which a record belongs. */
export const companyColumn = () =>
  text()
    .notNull()
    .references(() => companies.id);
