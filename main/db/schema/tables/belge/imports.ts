import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { ImportRunStatus, ImportTotalStatus } from '#shared/belge/imports/import-runs.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';
import { companies, companyColumn } from '../sirket/companies.ts';

/** One row for each spreadsheet that the standard import applied. */
export const importRuns = table(
  'import_runs',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** The kind of data, as the import's definition names it. */
    kind: text().notNull(),
    periodKey: text(),
    fileName: text().notNull(),
    fileSha256: text().notNull(),
    currency: text().notNull(),
    rowCount: integer().notNull(),
    acceptedCount: integer().notNull(),
    errorCount: integer().notNull(),
    duplicateCount: integer().notNull(),
    totalMinor: minorColumn(),
    totalStatus: text().$type<ImportTotalStatus>().notNull(),
    declaredTotalMinor: minorColumn(),
    differenceReason: text(),
    appliedAt: text().notNull(),
    summaryJson: text().notNull(),
    ...recordColumns<ImportRunStatus>('uygulandi'),
  },
  (t) => [index('import_runs_company_idx').on(t.companyId, t.kind, t.appliedAt)],
);

/** What identifies each applied row, hashed: the same row isn't imported twice. */
export const importRunKeys = table(
  'import_run_keys',
  {
    id: idColumn(),
    runId: text()
      .notNull()
      .references(() => importRuns.id),
    companyId: companyColumn(),
    kind: text().notNull(),
    keyHash: text().notNull(),
    /** The row's number in its file. */
    rowNo: integer().notNull(),
  },
  (t) => [
    index('import_run_keys_hash_idx').on(t.companyId, t.kind, t.keyHash),
    index('import_run_keys_run_idx').on(t.runId),
  ],
);

/** A wizard that its user left half-way. */
export const wizardDrafts = removableTable(
  'wizard_drafts',
  {
    id: idColumn(),
    userId: text().notNull(),
    wizardKey: text().notNull(),
    companyId: text().references(() => companies.id),
    periodKey: text(),
    step: integer().notNull().default(0),
    payloadJson: text().notNull(),
    ...recordColumns<'etkin' | 'arsiv'>('etkin'),
  },
  (t) => [
    index('wizard_drafts_user_idx').on(t.userId, t.wizardKey, t.status),
    index('wizard_drafts_company_idx').on(t.companyId),
  ],
);
