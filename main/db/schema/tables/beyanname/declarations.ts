import { sql } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import type { DeclarationSource, DeclarationStatus } from '#shared/beyanname/records/statuses.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';
import { uploadedFiles } from '../uploaded-files.ts';
import { taxCalculations } from '../vergi/tax-calculations.ts';

export const declarations = table(
  'declarations',
  {
    id: idColumn(),
    companyId: companyColumn(),
    /** Only of a declaration that can be matched to a fiscal period. */
    periodId: text().references(() => fiscalPeriods.id),
    kind: text().$type<DeclarationKind>().notNull(),
    /** The declared period: "2025-03", "2025-Q1" or "2025". */
    periodLabel: text().notNull(),
    source: text().$type<DeclarationSource>().notNull(),
    fileId: text().references(() => uploadedFiles.id),
    sha256: text(),
    sourceLabel: text(),
    taxCalculationId: text().references(() => taxCalculations.id),
    /** The filed record that this correction replaced. */
    replacesId: text(),
    filedAt: text(),
    /** Kuruş by field; a field that could not be read is absent, never 0. */
    totalsJson: text().notNull().default('{}'),
    detailJson: text(),
    /** What an estimate was computed from. */
    derivedFromJson: text(),
    ...recordColumns<DeclarationStatus>('taslak'),
  },
  (t) => [
    index('declarations_company_idx').on(t.companyId, t.kind, t.periodLabel),
    index('declarations_period_idx').on(t.companyId, t.periodId, t.status),
    index('declarations_file_idx').on(t.fileId),
    uniqueIndex('declarations_current_uq')
      // Two fiscal years that begin in one calendar year bear the same name: a liquidation's, and the one before it.
      .on(t.companyId, t.kind, t.periodLabel, sql`coalesce(${t.periodId}, '')`, t.status)
      // Several taxes are declared under "Diğer", told apart by their notes.
      .where(sql`${t.status} IN ('taslak', 'verildi') AND ${t.kind} <> 'diger'`),
  ],
);

/** Never changed in place: a save cancels the old lines and adds new ones. */
export const declarationLines = table(
  'declaration_lines',
  {
    id: idColumn(),
    declarationId: text()
      .notNull()
      .references(() => declarations.id),
    rowNo: integer().notNull(),
    /** A field, an account or a kind of rate. */
    code: text().notNull(),
    description: text().notNull(),
    amountMinor: minorColumn().notNull().default(0),
    ...recordColumns<'aktif' | 'iptal'>(),
  },
  (t) => [index('declaration_lines_decl_idx').on(t.declarationId, t.status, t.rowNo)],
);
