// What an analysis run found for the compliance screens, written once together with the run.
import { text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn } from '../../columns.ts';
import { table } from '../../table.ts';
import { runColumn } from '../analiz/run-results.ts';

export const complianceResults = table(
  'compliance_results',
  {
    id: idColumn(),
    runId: runColumn(),
    code: text().notNull(),
    name: text().notNull(),
    status: text().notNull(),
    resultText: text().notNull(),
    /** The worked figures, line by line. */
    detailJson: text().notNull(),
    basis: text().notNull(),
    action: text().notNull(),
    packVersion: text().notNull(),
    /** Every legal value that the test asked for, found or not. */
    parameterRefsJson: text().notNull(),
  },
  (t) => [uniqueIndex('compliance_results_code_uq').on(t.runId, t.code)],
);

export const taxRiskResults = table(
  'tax_risk_results',
  {
    id: idColumn(),
    runId: runColumn(),
    indicatorCode: text().notNull(),
    level: text().notNull(),
    message: text().notNull(),
    detailJson: text().notNull(),
  },
  (t) => [uniqueIndex('tax_risk_results_code_uq').on(t.runId, t.indicatorCode)],
);
