import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { ScenarioKind, YatirimKind } from '#shared/karar/yatirim/kinds.ts';
import { basisColumn, createdColumns, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';
import { decisionTrials } from './decisions.ts';

/** Saved investment appraisals and valuations; each save is a new version of its case. */
export const investmentCases = table(
  'investment_cases',
  {
    id: idColumn(),
    /** Empty for a case that belongs to no company, such as the valuation of a listed one. */
    companyId: text().references(() => companies.id),
    kind: text().$type<YatirimKind>().notNull(),
    title: text().notNull(),
    currency: text().notNull(),
    inputJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    scenarioJson: text(),
    sensitivityJson: text(),
    /** The suggestions that were taken into the input. */
    sourcesJson: text(),
    engineVersion: text().notNull(),
    /** The trial of the earlier investment check from which it was first saved. */
    sourceTrialId: text().references(() => decisionTrials.id),
    ...recordColumns(),
  },
  (t) => [index('investment_cases_company_idx').on(t.companyId, t.status, t.kind)],
);

/** The flows of every version of a feasibility case; rows are only ever added. */
export const investmentCashflows = table(
  'investment_cashflows',
  {
    id: idColumn(),
    caseId: text()
      .notNull()
      .references(() => investmentCases.id),
    caseVersion: integer().notNull(),
    scenario: text().$type<ScenarioKind>().notNull(),
    period: integer().notNull(),
    /** "net", or one of the items that it is made of. */
    amountKind: text().notNull(),
    amountMinor: minorColumn().notNull(),
    currency: text().notNull(),
    ...createdColumns(),
  },
  (t) => [index('investment_cashflows_case_idx').on(t.caseId, t.caseVersion)],
);
