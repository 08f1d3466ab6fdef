import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { TuretmeDugumu, TuretmeTetikleyeni } from '#shared/data/derivation-nodes.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { removableTable } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';

export type DerivationRunStatus = 'suruyor' | 'basarili' | 'basarisiz' | 'uygulanmaz';
export type DerivationQueueStatus = 'bekliyor' | 'islendi' | 'durduruldu';

/** One row for each input that a node met; the same input is derived again in the same row. */
export const derivationRuns = removableTable(
  'derivation_runs',
  {
    id: idColumn(),
    companyId: companyColumn(),
    periodId: text()
      .notNull()
      .references(() => fiscalPeriods.id),
    node: text().$type<TuretmeDugumu>().notNull(),
    inputFingerprint: text().notNull(),
    status: text().$type<DerivationRunStatus>().notNull(),
    reason: text(),
    detailJson: text(),
    trigger: text().$type<TuretmeTetikleyeni>().notNull(),
    startedAt: text().notNull(),
    finishedAt: text(),
    version: integer().notNull().default(1),
    createdAt: text().notNull(),
    createdBy: text(),
    updatedAt: text().notNull(),
    updatedBy: text(),
  },
  (t) => [
    uniqueIndex('derivation_runs_scope_uq').on(t.companyId, t.periodId, t.node, t.inputFingerprint),
    index('derivation_runs_company_period_idx').on(t.companyId, t.periodId, t.node, t.startedAt),
    index('derivation_runs_status_idx').on(t.status),
  ],
);

/** Pending work, so that it outlives the program: one row for each company and period, or whole company. */
export const derivationQueue = removableTable(
  'derivation_queue',
  {
    id: idColumn(),
    companyId: companyColumn(),
    periodId: text().references(() => fiscalPeriods.id),
    /** The period's id, or "*" for every period: SQLite's unique indexes take each empty value as another one. */
    periodKey: text().notNull(),
    turlerJson: text().notNull().default('[]'),
    dugumlerJson: text(),
    zorla: flagColumn().notNull().default(false),
    trigger: text().$type<TuretmeTetikleyeni>().notNull(),
    requestedAt: text().notNull(),
    finishedAt: text(),
    attempts: integer().notNull().default(0),
    lastError: text(),
    ...recordColumns<DerivationQueueStatus>('bekliyor'),
  },
  (t) => [
    uniqueIndex('derivation_queue_scope_uq').on(t.companyId, t.periodKey),
    index('derivation_queue_status_idx').on(t.status, t.requestedAt),
  ],
);
