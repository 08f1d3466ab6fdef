// From an investment's spendings to the tax that they save.
import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { IncomeTracking } from '#shared/tesvik/yatirim/katki/terms.ts';
import type { ContributionSource, SpendingKind } from '#shared/tesvik/yatirim/records.ts';
import type { KatkiKullanimi } from '#shared/vergi/tesvik/use-capping.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { certificateColumn } from './incentives.ts';

export const incentiveSpendings = table(
  'incentive_spendings',
  {
    id: idColumn(),
    companyId: companyColumn(),
    certificateId: certificateColumn(),
    spentOn: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull().default('TRY'),
    kind: text().$type<SpendingKind>().notNull(),
    description: text(),
    /** The supports that count the spending, with commas between them. */
    tags: text().notNull().default(''),
    ...recordColumns(),
  },
  (t) => [index('incentive_spendings_certificate_idx').on(t.certificateId, t.spentOn)],
);

const sourceColumn = () => text().$type<ContributionSource>().notNull();

/** The contribution that was used through the reduced rate. The records of a year add up to its last period. */
export const contributionUses = table(
  'contribution_uses',
  {
    id: idColumn(),
    companyId: companyColumn(),
    certificateId: certificateColumn(),
    /** A year, or a quarter such as "2026-Q2". */
    period: text().notNull(),
    source: sourceColumn(),
    /** As it was typed: from the start of the year to the end of the period. */
    cumulativeBaseMinor: minorColumn().notNull(),
    /** What the record adds to the year's earlier ones, as does the use. */
    taxableBaseMinor: minorColumn().notNull(),
    /** Of the typed base, what comes from production and exports; none where nobody has said. */
    productionBaseMinor: minorColumn(),
    exportBaseMinor: minorColumn(),
    /** Of what the record adds, the earnings that got the reduced rate. */
    reducedBaseMinor: minorColumn(),
    usedContributionMinor: minorColumn().notNull(),
    corporateRate: text().notNull(),
    discountRate: text().notNull(),
    cappedBy: text().$type<KatkiKullanimi['sinir']>(),
    ...recordColumns<'aktif' | 'iptal'>(),
  },
  (t) => [
    index('contribution_uses_company_idx').on(t.companyId, t.period),
    index('contribution_uses_certificate_idx').on(t.certificateId, t.period),
  ],
);

/** A company's earnings since the start of the year: the certificates can't claim more of them. */
export const contributionPeriodEarnings = table(
  'contribution_period_earnings',
  {
    id: idColumn(),
    companyId: companyColumn(),
    period: text().notNull(),
    source: sourceColumn(),
    /** Negative for a loss. */
    amountMinor: minorColumn().notNull(),
    basis: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('contribution_period_earnings_uq')
      .on(t.companyId, t.period, t.source)
      .where(eq(t.status, 'aktif')),
  ],
);

/** What the reduced rate needs to know of a certificate and the certificate doesn't say. */
export const kvCertificateTerms = table(
  'kv_certificate_terms',
  {
    id: idColumn(),
    companyId: companyColumn(),
    certificateId: certificateColumn(),
    investmentStartDate: text(),
    partialOperationDate: text(),
    fullOperationDate: text(),
    /** The year in which the right could first be used. */
    firstPeriodYear: integer(),
    transferDate: text(),
    /** The share of the contribution that other income may use, as a certificate of an old decree has it. */
    otherIncomeShare: text(),
    investmentKind: text(),
    /** Whether the investment's earnings are told apart from the others. */
    incomeTracking: text().$type<IncomeTracking>().notNull().default('ayri'),
    /** The user's choice against the regime that follows from the dates. */
    regimeOverride: text().$type<'yeni' | 'eski'>(),
    /** Whether the tax not collected lowers the minimum corporate tax. */
    asgariOverride: text().$type<'dusulmez' | 'dusulur'>(),
    overrideReason: text(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('kv_certificate_terms_uq').on(t.certificateId).where(eq(t.status, 'aktif'))],
);
