import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type {
  BadgePhase,
  DealInstrument,
  DealKind,
  DealPhase,
  DeductionRoute,
  InvestorTaxpayer,
  SharePhase,
} from '#shared/tesvik/girisim/deal-values.ts';
import type { Eligibility, VcInstrument, VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import { idColumn, minorColumn, recordColumns } from '../../../columns.ts';
import { table } from '../../../table.ts';
import { companyColumn } from '../../sirket/companies.ts';
import { projectColumn } from '../projects.ts';

/** Money that a startup gets, or that the company puts into one. */
export const girisDeals = table(
  'giris_deals',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    dealKind: text().$type<DealKind>().notNull(),
    label: text().notNull(),
    counterparty: text(),
    phase: text().$type<DealPhase>().notNull(),
    callRef: text(),
    instrument: text().$type<DealInstrument>().notNull().default('belirsiz'),
    sharePercent: text(),
    convertibleTerms: text(),
    closingDocs: text(),
    agreementOn: text(),
    committedMinor: minorColumn(),
    paidMinor: minorColumn(),
    deductionRoute: text().$type<DeductionRoute>().notNull().default('yok'),
    investorTaxpayer: text().$type<InvestorTaxpayer>().notNull().default('belirsiz'),
    /** Earnings before the deduction; negative for a loss. */
    investorProfitMinor: minorColumn(),
    investorEquityMinor: minorColumn(),
    capitalPaidMinor: minorColumn(),
    /** Chooses the legal values and the year whose cap the deal shares. */
    capitalPaidOn: text(),
    /** What the startup has spent of the capital. */
    projectUsedMinor: minorColumn(),
    exitedOn: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_deals_company_idx').on(t.companyId, t.status)],
);

/** Applications for the technology-startup badge. */
export const girisBadges = table(
  'giris_badges',
  {
    id: idColumn(),
    companyId: companyColumn(),
    name: text().notNull(),
    phase: text().$type<BadgePhase>().notNull(),
    badgeRef: text(),
    applicationOn: text(),
    issuedOn: text(),
    /** As the certificate says; it beats what the legal duration gives. */
    validTo: text(),
    renewalDueOn: text(),
    decisionOn: text(),
    cancelledOn: text(),
    criteriaChangedOn: text(),
    ownershipChangedOn: text(),
    /** In points of a hundred. */
    ownershipChangePercent: text(),
    changeNotifiedOn: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_badges_company_idx').on(t.companyId, t.status)],
);

/** Shares that a startup gives to its employees. */
export const girisShares = table(
  'giris_shares',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** A staff code; nothing that names the person. */
    personRef: text().notNull(),
    phase: text().$type<SharePhase>().notNull(),
    grantedOn: text(),
    acquiredOn: text(),
    soldOn: text(),
    shares: text(),
    acquisitionValueMinor: minorColumn(),
    valuationBasis: text(),
    saleProceedsMinor: minorColumn(),
    annualWageMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('giris_shares_company_idx').on(t.companyId, t.status)],
);

/** What a year's exemption or deduction obliges the company to invest in venture capital. */
export const girisVcObligations = table(
  'giris_vc_obligations',
  {
    id: idColumn(),
    companyId: companyColumn(),
    regime: text().$type<VcRegime>().notNull(),
    label: text().notNull(),
    incomeYear: integer().notNull(),
    declarationYear: integer(),
    /** The year in which the fund account arises; it chooses the legal values. */
    fundYear: integer().notNull(),
    sourceAmountMinor: minorColumn(),
    investDeadline: text(),
    requiredManualMinor: minorColumn(),
    requiredManualBasis: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_vc_obligations_company_idx').on(t.companyId, t.status)],
);

export const girisVcInvestments = table(
  'giris_vc_investments',
  {
    id: idColumn(),
    companyId: companyColumn(),
    obligationId: text()
      .notNull()
      .references(() => girisVcObligations.id),
    label: text().notNull(),
    instrument: text().$type<VcInstrument>().notNull(),
    eligibility: text().$type<Eligibility>().notNull().default('dogrulanmali'),
    counterparty: text(),
    commitmentMinor: minorColumn(),
    paidMinor: minorColumn(),
    paidOn: text(),
    marketValueMinor: minorColumn(),
    /** The part of the payment that its document lets count. */
    fulfilledMinor: minorColumn(),
    fulfilledBasis: text(),
    evidenceRef: text(),
    ...recordColumns(),
  },
  (t) => [index('giris_vc_investments_company_idx').on(t.companyId, t.status)],
);
