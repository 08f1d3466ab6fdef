import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { banks } from '../../banka/banks.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { projectColumn } from '../projects.ts';
import { ddTransactions } from './fx-conversion.ts';

const decisionColumn = () =>
  text().$type<'evet' | 'hayir' | 'dogrulanmali'>().notNull().default('dogrulanmali');

/** Services invoiced abroad, part of whose earnings may be deducted. */
export const ihracServiceExports = table(
  'ihrac_service_exports',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    label: text().notNull(),
    /** The year by whose legal parameters the deduction is worked out. */
    taxYear: integer().notNull(),
    invoiceOn: text(),
    invoiceNo: text(),
    serviceKind: text().notNull(),
    /** Whether the law lists the service. */
    scopeDecision: decisionColumn(),
    scopeBasis: text(),
    customerName: text(),
    customerCountry: text(),
    foreignCustomer: decisionColumn(),
    /** Where the service is used. */
    benefitPlace: text().notNull().default('belirsiz'),
    invoiceToForeign: decisionColumn(),
    currency: text().notNull().default('TRY'),
    amountMinor: minorColumn(),
    amountTlMinor: minorColumn(),
    earningMinor: minorColumn(),
    earningBasis: text(),
    /** What was brought into the country. */
    transferredMinor: minorColumn(),
    transferredOn: text(),
    /** The day on which the year's return is due. */
    transferDeadline: text(),
    /** The sale of the same receipt's currency. */
    ddTransactionId: text().references(() => ddTransactions.id),
    bankId: text().references(() => banks.id),
    kdvState: text().notNull().default('degerlendirilmedi'),
    ...recordColumns(),
  },
  (t) => [index('ihrac_service_exports_company_idx').on(t.companyId, t.taxYear, t.status)],
);
