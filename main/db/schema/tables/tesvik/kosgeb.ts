// A company's KOSGEB files with the credits and the support lines of each.
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { SupportKind } from '#shared/tesvik/destek/catalogue.ts';
import type { BankStatus } from '#shared/tesvik/destek/program/credit.ts';
import type { KosStage, KosSubprogram, KosSupportState } from '#shared/tesvik/kosgeb/codes.ts';
import type { KosTrainingLevel } from '#shared/tesvik/kosgeb/training-levels.ts';
import type { EnterpriseScale } from '#shared/tesvik/veri/assessment-choices.ts';
import { flagColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { cashflowItems } from '../nakit/cashflow-items.ts';
import { companyColumn } from '../sirket/companies.ts';
import { catalogueColumns } from './programs.ts';
import { destekSupports } from './projects.ts';

/** An application with what it declares; a fact that is not declared stays empty. */
export const kosFiles = table(
  'kos_files',
  {
    id: idColumn(),
    companyId: companyColumn(),
    title: text().notNull(),
    ...catalogueColumns(),
    subprogram: text().$type<KosSubprogram>().notNull(),
    stage: text().$type<KosStage>().notNull().default('basvuru'),
    appliedOn: text(),
    decisionOn: text(),
    /** With it the file's amounts are firm. */
    decisionRef: text(),
    endsOn: text(),
    foundedOn: text(),
    kobiClass: text().$type<EnterpriseScale>(),
    /** Of this application; else the company's own counts. */
    naceCode: text(),
    naceVerified: flagColumn(),
    partnershipPercent: text(),
    trainingLevel: text().$type<KosTrainingLevel>(),
    entrepreneurWomanOrYoung: flagColumn(),
    technoBadge: flagColumn(),
    fastGrowth: flagColumn(),
    equityPositive: flagColumn(),
    profitAnyPositive: flagColumn(),
    kosgebRecordActive: flagColumn(),
    industryRegistry: flagColumn(),
    assessmentReportDone: flagColumn(),
    jurorScore: integer(),
    /** Further facts by name, as JSON. */
    extraFacts: text(),
    ...recordColumns(),
  },
  (t) => [index('kos_files_company_idx').on(t.companyId, t.status)],
);

const fileColumn = () =>
  text()
    .notNull()
    .references(() => kosFiles.id);

/** What KOSGEB accepts is no credit before the bank has allocated it, so both amounts stand apart. */
export const kosCredits = table(
  'kos_credits',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    bankName: text().notNull(),
    kosgebBasisMinor: minorColumn(),
    requestedMinor: minorColumn(),
    bankAllocatedMinor: minorColumn(),
    bankStatus: text().$type<BankStatus>().notNull().default('bekliyor'),
    termMonths: integer(),
    firstUseOn: text(),
    guaranteeNote: text(),
    ...recordColumns(),
  },
  (t) => [index('kos_credits_company_idx').on(t.companyId, t.status)],
);

export const kosSupportLines = table(
  'kos_support_lines',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: fileColumn(),
    creditId: text().references(() => kosCredits.id),
    supportKind: text().$type<SupportKind>().notNull().default('geri_odemesiz'),
    element: text().notNull(),
    state: text().$type<KosSupportState>().notNull().default('beklenen'),
    baseMinor: minorColumn(),
    /** From the board's decision or the payment approval; never computed. */
    officialAmountMinor: minorColumn(),
    scoreText: text(),
    paidMinor: minorColumn(),
    paidOn: text(),
    dueOn: text(),
    reference: text(),
    /** The paid line of the same file whose money it gives back; such a line is no support. */
    returnsLineId: text(),
    /** Its item of the cash plan. */
    cashflowItemId: text().references(() => cashflowItems.id),
    /** Its general support record. */
    supportId: text().references(() => destekSupports.id),
    ...recordColumns(),
  },
  (t) => [index('kos_support_lines_company_idx').on(t.companyId, t.status)],
);
