import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { YmmDocState, YmmFilePhase } from '#shared/uyum/ymm/files.ts';
import { basisColumn, idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';

/** What is being prepared for a sworn adviser about one annual return. */
export const ymmFiles = table(
  'ymm_files',
  {
    id: idColumn(),
    companyId: companyColumn(),
    title: text().notNull(),
    taxKind: text().$type<'KV' | 'GV'>().notNull(),
    year: integer().notNull(),
    /** Only where the fiscal year isn't the calendar's, or to name it. */
    periodId: text().references(() => fiscalPeriods.id),
    phase: text().$type<YmmFilePhase>().notNull(),
    ...recordColumns(),
  },
  (t) => [index('ymm_files_year_idx').on(t.year, t.createdAt)],
);

/** A line of the return: what was declared and which paper proves it. */
export const ymmItems = table(
  'ymm_items',
  {
    id: idColumn(),
    companyId: companyColumn(),
    fileId: text()
      .notNull()
      .references(() => ymmFiles.id),
    kalemId: text().notNull(),
    declaredMinor: minorColumn(),
    docState: text().$type<YmmDocState>().notNull(),
    docRef: text(),
    /** What the check of the return had for the line when the item was saved. */
    basisJson: basisColumn(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('ymm_items_kalem_uq').on(t.fileId, t.kalemId)],
);
