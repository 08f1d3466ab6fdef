import { desc } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { HesapKind } from '#shared/karar/hesap/kinds.ts';
import { basisColumn, createdColumns, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';

/** Saved results of the finance and investment calculators. */
export const calculations = table(
  'calculations',
  {
    id: idColumn(),
    /** Empty when it was calculated for no company. */
    companyId: text().references(() => companies.id),
    kind: text().$type<HesapKind>().notNull(),
    title: text().notNull(),
    inputJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    /** Where the figures of the result come from. */
    sourcesJson: text().notNull().default('[]'),
    pinned: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [index('calculations_company_idx').on(t.companyId, t.status, t.kind)],
);

/** What a calculation said at a time, and by which rules; rows are only ever added. */
export const calcSnapshots = table(
  'calc_snapshots',
  {
    id: idColumn(),
    /** The record whose result it keeps. */
    sourceTable: text().notNull(),
    sourceId: text().notNull(),
    /** 1, 2, 3 and so on for each record. */
    revision: integer().notNull(),
    /** The snapshot that it replaces. */
    supersedesId: text(),
    companyId: text().references(() => companies.id),
    calcKind: text().notNull(),
    asOf: text().notNull(),
    engineVersion: text().notNull(),
    inputJson: text().notNull(),
    documentLinksJson: text().notNull().default('[]'),
    parameterRefsJson: text().notNull().default('[]'),
    resultHash: text().notNull(),
    resultJson: text().notNull(),
    /** What changed since the revision before. */
    diffJson: text(),
    reason: text().notNull(),
    ...createdColumns(),
  },
  (t) => [
    uniqueIndex('calc_snapshots_revision_uq').on(t.sourceTable, t.sourceId, t.revision),
    index('calc_snapshots_company_idx').on(t.companyId, desc(t.createdAt)),
  ],
);
