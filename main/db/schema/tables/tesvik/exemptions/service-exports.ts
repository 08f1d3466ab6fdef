/*
 * Keeps a company's service exports, its trade supports with what was used of them, its
 * international projects and its special standings. A usage must name a stored support, while the
 * other records hang on the company directly. An export may also point to the currency sale and
 * the bank through which its money came, so those rows must exist before their ids are written.
 * Judgements and amounts are kept apart: a judgement starts from a default that marks it as open,
 * and an amount not yet known stays null. Each index begins with the company, so a query that
 * leaves the company out gains little from it.
 */
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type {
  BasisKind,
  BenefitPlace,
  CarryDecision,
  CertificateState,
  IhracAnswer,
  IntlProgram,
  IntlRole,
  IntlStatus,
  KdvState,
  NationalStatus,
  ProfileKind,
  ServiceKind,
  TradeRegime,
  TradeScheme,
} from '#shared/tesvik/ihracat/values.ts';
import { idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { banks } from '../../banka/banks.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { projectColumn } from '../projects.ts';
import { ddTransactions } from './fx-conversion.ts';

/**
 * Gives exports and profiles the same column for a yes-or-no judgement. An insert that leaves it
 * out stores 'dogrulanmali', so an unanswered question is never null and can't pass for an answer.
 * For example, an export saved with only its required fields has scopeDecision, foreignCustomer
 * and invoiceToForeign all at 'dogrulanmali'. The type narrows the values for TypeScript only;
 * SQLite sees plain text. A new default here changes every column built by this function, and with
 * them the database schema.
 */
const decisionColumn = () => text().$type<IhracAnswer>().notNull().default('dogrulanmali');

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
    serviceKind: text().$type<ServiceKind>().notNull(),
    /** Whether the law lists the service. */
    scopeDecision: decisionColumn(),
    scopeBasis: text(),
    customerName: text(),
    customerCountry: text(),
    foreignCustomer: decisionColumn(),
    /** Where the service is used. */
    benefitPlace: text().$type<BenefitPlace>().notNull().default('belirsiz'),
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
    kdvState: text().$type<KdvState>().notNull().default('degerlendirilmedi'),
    ...recordColumns(),
  },
  (t) => [index('ihrac_service_exports_company_idx').on(t.companyId, t.taxYear, t.status)],
);

/** What the Ministry of Trade has approved for the company. */
export const ihracTradeSupports = table(
  'ihrac_trade_supports',
  {
    id: idColumn(),
    companyId: companyColumn(),
    label: text().notNull(),
    scheme: text().$type<TradeScheme>().notNull(),
    regime: text().$type<TradeRegime>().notNull(),
    decisionRef: text(),
    startOn: text(),
    endOn: text(),
    limitMinor: minorColumn(),
    limitBasis: text(),
    /** The file that this one continues. */
    previousSupportId: text(),
    carryDecision: text().$type<CarryDecision>().notNull().default('dogrulanmali'),
    carryBasis: text(),
    ...recordColumns(),
  },
  (t) => [index('ihrac_trade_supports_company_idx').on(t.companyId, t.status)],
);

/**
 * What was used of a support, one row for each use. Neither this table nor the support holds a
 * running total, so what is left has to be worked out from the rows: a limitMinor of 100000 with
 * usages of 30000 and 20000 leaves 50000. The support's limit may be null, and then there is
 * nothing to subtract from. The day and the amount are required here, so each row can be placed in
 * time and summed without a check for null.
 */
export const ihracTradeUsages = table(
  'ihrac_trade_usages',
  {
    id: idColumn(),
    companyId: companyColumn(),
    supportId: text()
      .notNull()
      .references(() => ihracTradeSupports.id),
    usedOn: text().notNull(),
    amountMinor: minorColumn().notNull(),
    description: text(),
    documentRef: text(),
    ...recordColumns(),
  },
  (t) => [index('ihrac_trade_usages_company_idx').on(t.companyId, t.status)],
);

/** Takings part in international R&D programmes. */
export const ihracIntlProjects = table(
  'ihrac_intl_projects',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    label: text().notNull(),
    program: text().$type<IntlProgram>().notNull(),
    role: text().$type<IntlRole>().notNull(),
    callRef: text(),
    nationalDeadline: text(),
    internationalDeadline: text(),
    internationalStatus: text().$type<IntlStatus>().notNull(),
    nationalStatus: text().$type<NationalStatus>().notNull(),
    nationalDecisionRef: text(),
    currency: text().notNull().default('EUR'),
    eligibleCostMinor: minorColumn(),
    coFinancingMinor: minorColumn(),
    rate: text(),
    rateOn: text(),
    consortiumNote: text(),
    reportingNote: text(),
    ...recordColumns(),
  },
  (t) => [index('ihrac_intl_projects_company_idx').on(t.companyId, t.status)],
);

/** Standings that only some companies have. */
export const ihracProfiles = table(
  'ihrac_profiles',
  {
    id: idColumn(),
    companyId: companyColumn(),
    kind: text().$type<ProfileKind>().notNull(),
    label: text().notNull(),
    eligibility: decisionColumn(),
    certificate: text().$type<CertificateState>().notNull().default('yok'),
    basisKind: text().$type<BasisKind>().notNull().default('belirsiz'),
    basisRef: text(),
    documentRef: text(),
    countryCount: integer(),
    /** Of a hundred, as decimal text. */
    foreignRelatedRevenuePercent: text(),
    capitalCompany: decisionColumn(),
    relatedNote: text(),
    ...recordColumns(),
  },
  (t) => [index('ihrac_profiles_company_idx').on(t.companyId, t.status)],
);
