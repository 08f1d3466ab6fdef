// What supports are used for, and which saved calculations a changed support concerns.
import { eq } from 'drizzle-orm';
import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  AllocationMode,
  AllocationSourceKind,
  ImpactAction,
} from '#shared/tesvik/destek/support-records.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { calcSnapshots } from '../karar/calculations.ts';
import { companyColumn } from '../sirket/companies.ts';
import { destekSupports } from './projects.ts';

const supportColumn = () =>
  text()
    .notNull()
    .references(() => destekSupports.id);

/** The share that a support takes of an expense, an asset, staff time or a revenue. */
export const destekAllocations = table(
  'destek_allocations',
  {
    id: idColumn(),
    companyId: companyColumn(),
    supportId: supportColumn(),
    sourceKind: text().$type<AllocationSourceKind>().notNull(),
    /** A row of the table to which the kind belongs. */
    sourceId: text().notNull(),
    mode: text().$type<AllocationMode>().notNull(),
    amountMinor: minorColumn(),
    percent: text(),
    /** What the entry came to; empty when the source has no amount. */
    resolvedMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [
    index('destek_allocations_company_idx').on(
      t.companyId,
      t.sourceKind,
      t.sourceId,
      t.status,
      t.supportId,
      t.resolvedMinor,
    ),
    index('destek_allocations_source_idx').on(t.sourceId, t.status),
    index('destek_allocations_support_idx').on(t.supportId, t.status, t.resolvedMinor),
  ],
);

/** A saved calculation that a changed support concerns; open until somebody has dealt with it. */
export const destekImpacts = table(
  'destek_impacts',
  {
    id: idColumn(),
    companyId: companyColumn(),
    supportId: supportColumn(),
    calculationId: text()
      .notNull()
      .references(() => calcSnapshots.id),
    calcKind: text().notNull(),
    asOf: text().notNull(),
    action: text().$type<ImpactAction>().notNull(),
    message: text().notNull(),
    ...recordColumns<'aktif' | 'cozuldu'>('aktif'),
  },
  (t) => [
    uniqueIndex('destek_impacts_open_uq').on(t.supportId, t.calculationId).where(eq(t.status, 'aktif')),
    index('destek_impacts_company_idx').on(t.companyId, t.asOf, t.id),
  ],
);
