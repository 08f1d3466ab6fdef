import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { NaceEdition } from '#shared/sirket/companies/nace.ts';
import type { InvestmentKind } from '#shared/tesvik/veri/investment-kinds.ts';
import type { TechnologyClass } from '#shared/tesvik/veri/technology-classes.ts';
import type { CertificateRegime } from '#shared/tesvik/yatirim/records.ts';
import type { CertificateStatus } from '#shared/vergi/tesvik/certificates.ts';
import type { TesvikProgrami } from '#shared/vergi/tesvik-input.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Investment incentive certificates. Rates are fractions as text. */
export const incentiveCertificates = table(
  'incentive_certificates',
  {
    id: idColumn(),
    companyId: companyColumn(),
    certificateNo: text().notNull(),
    decisionRef: text(),
    subject: text(),
    /** 1 to 6. */
    region: integer(),
    investmentMinor: minorColumn().notNull(),
    currency: text().notNull().default('TRY'),
    /** The share of the investment that the state bears by forgone tax. */
    contributionRate: text().notNull(),
    discountRate: text().notNull(),
    startDate: text(),
    endDate: text(),
    regime: text().$type<CertificateRegime>().notNull(),
    applicationDate: text(),
    issueDate: text(),
    revisionDate: text(),
    completionVisaDate: text(),
    /** Used before the program kept the ledger. */
    usedContributionMinor: minorColumn().notNull().default(0),
    /** What that left of a completed investment's contribution, with the revaluation of that year. */
    leftContributionMinor: minorColumn(),
    leftContributionYear: integer(),
    ...recordColumns<CertificateStatus>(),
  },
  (t) => [index('incentive_certificates_company_idx').on(t.companyId, t.status)],
);

export const certificateColumn = () =>
  text()
    .notNull()
    .references(() => incentiveCertificates.id);

/** What an investment could get, judged before its certificate is applied for. */
export const incentiveAssessments = table(
  'incentive_assessments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** Once there is one. */
    certificateId: text().references(() => incentiveCertificates.id),
    title: text().notNull(),
    province: text(),
    district: text(),
    industrialZone: flagColumn().notNull().default(false),
    /** A district that may get the support of the region below it. */
    ek5District: flagColumn().notNull().default(false),
    earthquakeZone: flagColumn().notNull().default(false),
    /** Stands in for the province's region when no province is chosen. */
    manualRegion: integer(),
    subject: text(),
    investmentKind: text().$type<InvestmentKind>().notNull().default('komple_yeni'),
    investmentMinor: minorColumn(),
    naceCode: text(),
    naceClassification: text().$type<NaceEdition>().notNull().default('nace_rev2_1'),
    /** Compared with the activity certificate: nothing is found eligible by an unverified code. */
    naceVerified: flagColumn().notNull().default(false),
    naceVerificationNote: text(),
    priorityClause: text(),
    declaredTechnology: text().$type<TechnologyClass>().notNull().default('diger'),
    scale: text().$type<'mikro' | 'kucuk' | 'orta' | 'buyuk'>(),
    /** None compares all programmes. */
    targetProgram: text().$type<TesvikProgrami>(),
    priorityTopicDeclared: flagColumn().notNull().default(false),
    localTopicDeclared: flagColumn().notNull().default(false),
    usedAssets: flagColumn().notNull().default(false),
    electricity: flagColumn().notNull().default(false),
    financeInsurance: flagColumn().notNull().default(false),
    buildOperateModel: flagColumn().notNull().default(false),
    preApplicationSpending: flagColumn().notNull().default(false),
    specialConditions: text(),
    applicationDate: text(),
    /** The number that E-TUYS gave the application. */
    applicationRef: text(),
    ...recordColumns(),
  },
  (t) => [
    index('incentive_assessments_company_status_idx').on(t.companyId, t.status),
    index('incentive_assessments_certificate_idx').on(t.certificateId),
  ],
);
