import { index, text } from 'drizzle-orm/sqlite-core';
import type { PartyRole, ProjectPhase, WorkplaceKind } from '#shared/tesvik/destek/projects.ts';
import type {
  AmountState,
  BenefitKind,
  ContractPhase,
  SupportDecision,
} from '#shared/tesvik/destek/support-records.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { incentiveCertificates } from './incentives.ts';
import { catalogueColumns } from './programs.ts';

/** Branches, technopark units and centres at which supported work is done. */
export const destekWorkplaces = table(
  'destek_workplaces',
  {
    id: idColumn(),
    companyId: companyColumn(),
    name: text().notNull(),
    kind: text().$type<WorkplaceKind>().notNull(),
    /** The technopark or industrial zone. */
    zoneName: text(),
    documentRef: text(),
    documentDate: text(),
    validFrom: text(),
    validTo: text(),
    ...recordColumns(),
  },
  (t) => [index('destek_workplaces_company_idx').on(t.companyId, t.status)],
);

/** The projects at which all records of supports meet. */
export const destekProjects = table(
  'destek_projects',
  {
    id: idColumn(),
    companyId: companyColumn(),
    workplaceId: text().references(() => destekWorkplaces.id),
    certificateId: text().references(() => incentiveCertificates.id),
    ...catalogueColumns(),
    code: text().notNull(),
    title: text().notNull(),
    phase: text().$type<ProjectPhase>().notNull().default('taslak'),
    startDate: text(),
    endDate: text(),
    approvalRef: text(),
    approvalDate: text(),
    zoneName: text(),
    documentRef: text(),
    budgetMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('destek_projects_company_idx').on(t.companyId, t.status, t.code)],
);

/** The support project of a record that can do without one. */
export const projectColumn = () => text().references(() => destekProjects.id);

/** Those who carry out a project. */
export const destekParties = table('destek_parties', {
  id: idColumn(),
  companyId: companyColumn(),
  projectId: text()
    .notNull()
    .references(() => destekProjects.id),
  name: text().notNull(),
  role: text().$type<PartyRole>().notNull(),
  /** The company itself. */
  isOwn: flagColumn().notNull().default(false),
  ...recordColumns(),
});

/** What a company gets, or has applied for: each record is one benefit of one kind. */
export const destekSupports = table(
  'destek_supports',
  {
    id: idColumn(),
    companyId: companyColumn(),
    projectId: projectColumn(),
    partyId: text().references(() => destekParties.id),
    ...catalogueColumns(),
    title: text().notNull(),
    benefitKind: text().$type<BenefitKind>().notNull(),
    decision: text().$type<SupportDecision>().notNull().default('basvuru'),
    amountState: text().$type<AmountState>().notNull().default('bilinmiyor'),
    amountMinor: minorColumn(),
    taxEffectMinor: minorColumn(),
    contractPhase: text().$type<ContractPhase>().notNull().default('yok'),
    decisionDate: text(),
    decisionRef: text(),
    periodFrom: text(),
    periodTo: text(),
    ...recordColumns(),
  },
  (t) => [index('destek_supports_company_idx').on(t.companyId, t.status)],
);
