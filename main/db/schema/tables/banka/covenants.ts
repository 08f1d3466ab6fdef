import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { CovenantBasis, CovenantOperator, CovenantResult } from '#shared/banka/kayit/vocabulary.ts';
import { createdColumns, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { analysisRuns } from '../analiz/analysis-runs.ts';
import { companyColumn } from '../sirket/companies.ts';
import { banks } from './banks.ts';

/** Ratios that a company has promised its bank to keep. */
export const covenants = table(
  'covenants',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankId: text().references(() => banks.id),
    name: text().notNull(),
    metricCode: text().notNull(),
    operator: text().$type<CovenantOperator>().notNull(),
    threshold: text().notNull(),
    /** How near the threshold a warning begins, as a fraction of it. */
    warnBufferPct: text(),
    basis: text().$type<CovenantBasis>().notNull().default('raporlanan'),
    ...recordColumns(),
  },
  (t) => [index('covenants_company_idx').on(t.companyId, t.status)],
);

/** How a covenant stood in an analysis run, with the terms that it had then; rows are only ever added. */
export const covenantMeasurements = table(
  'covenant_measurements',
  {
    id: idColumn(),
    covenantId: text()
      .notNull()
      .references(() => covenants.id),
    covenantVersion: integer().notNull(),
    runId: text()
      .notNull()
      .references(() => analysisRuns.id),
    /** Decimal text with six places. */
    value: text(),
    result: text().$type<CovenantResult>().notNull(),
    threshold: text().notNull(),
    warnBufferPct: text(),
    basis: text().$type<CovenantBasis>().notNull(),
    ...createdColumns(),
  },
  (t) => [
    index('covenant_measurements_covenant_idx').on(t.covenantId, t.runId, t.covenantVersion),
    index('covenant_measurements_run_idx').on(t.runId),
  ],
);
