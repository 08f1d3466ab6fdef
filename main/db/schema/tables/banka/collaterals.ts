/*
 * Keeps what secures a company's credit: collaterals, the insurance policies on them, and
 * suretyships awaiting their return. A suretyship must name its product, whereas a collateral's
 * link to one is optional. A policy has no product of its own and reaches one through its
 * collateral; both links may be null, so inner joins along that path drop the unlinked policies.
 */
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type {
  CollateralStatus,
  CollateralType,
  GuaranteeStatus,
  PublicPrivate,
} from '#shared/banka/kayit/vocabulary.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { banks } from './banks.ts';
import { products } from './products.ts';

/**
 * A collateral can name its bank by bankId or by bankNameText, and both may be empty, so an inner
 * join to banks loses rows. Each row has its own currency: sum amountMinor only within one
 * currency, and leave appraisalMinor out.
 */
export const collaterals = table(
  'collaterals',
  {
    id: idColumn(),
    companyId: companyColumn(),
    collateralType: text().$type<CollateralType>().notNull(),
    bankId: text().references(() => banks.id),
    /** For a bank that has no record. */
    bankNameText: text(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    documentNo: text(),
    counterparty: text(),
    publicPrivate: text().$type<PublicPrivate>(),
    startDate: text(),
    maturityDate: text(),
    /** Of a mortgage, like the two that follow; never part of the nominal amount. */
    appraisalMinor: minorColumn(),
    mortgageDegree: integer(),
    propertyDesc: text(),
    linkedProductId: text().references(() => products.id),
    ...recordColumns<CollateralStatus>(),
  },
  (t) => [index('collaterals_company_idx').on(t.companyId, t.status)],
);

/**
 * The index takes company and status first, then endDate, so it can find one company's policies
 * that end by a given day. Dates are compared as text, which works only when written year first
 * with padded months and days: '2025-03-09' sorts before '2025-03-10'.
 */
export const insurances = table(
  'insurances',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: text().references(() => banks.id),
    insurer: text().notNull(),
    policyNo: text().notNull(),
    insuredMinor: minorColumn().notNull(),
    premiumMinor: minorColumn().notNull(),
    currency: text().notNull(),
    startDate: text().notNull(),
    endDate: text().notNull(),
    linkedCollateralId: text().references(() => collaterals.id),
    ...recordColumns(),
  },
  (t) => [index('insurances_company_idx').on(t.companyId, t.status, t.endDate)],
);

/** Suretyships given for a credit, followed until their document is returned. */
export const guaranteeReturns = table(
  'guarantee_returns',
  {
    id: idColumn(),
    companyId: companyColumn(),
    productId: text()
      .notNull()
      .references(() => products.id),
    guarantor: text().notNull(),
    beneficiary: text(),
    amountMinor: minorColumn(),
    currency: text().notNull(),
    reviewDate: text(),
    documentRef: text(),
    ...recordColumns<GuaranteeStatus>('iade_bekliyor'),
  },
  (t) => [index('guarantee_returns_company_idx').on(t.companyId, t.status)],
);
