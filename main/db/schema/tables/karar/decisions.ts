import { index, text } from 'drizzle-orm/sqlite-core';
import type { DecisionTool } from '#shared/contracts/karar/trials.ts';
import { basisColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { analysisRuns } from '../analiz/analysis-runs.ts';
import { products } from '../banka/products.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Decisions that were tried out in figures: a loan, its early settlement, a sale on credit. */
export const decisionTrials = table(
  'decision_trials',
  {
    id: idColumn(),
    companyId: companyColumn(),
    tool: text().$type<DecisionTool>().notNull(),
    title: text().notNull(),
    /** The loan that would be settled early. */
    productId: text().references(() => products.id),
    inputsJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    /** The last day of the bank's quote. */
    validUntil: text(),
    ...recordColumns(),
  },
  (t) => [index('decision_trials_company_idx').on(t.companyId, t.status, t.tool)],
);

/** Forecasts of the coming years. */
export const forecastScenarios = table(
  'forecast_scenarios',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** Empty when the starting figures were typed in. */
    baseRunId: text().references(() => analysisRuns.id),
    name: text().notNull(),
    assumptionsJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    ...recordColumns(),
  },
  (t) => [index('forecast_scenarios_company_idx').on(t.companyId, t.status)],
);
