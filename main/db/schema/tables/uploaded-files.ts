import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../columns.ts';
import { removableTable } from '../table.ts';
import { companies } from './sirket/companies.ts';
import { fiscalPeriods } from './sirket/periods.ts';

/** The files that users handed to the program and that it keeps. */
export const uploadedFiles = removableTable(
  'uploaded_files',
  {
    id: idColumn(),
    companyId: text().references(() => companies.id),
    periodId: text().references(() => fiscalPeriods.id),
    /** What the file is for: "belge", "muavin", "ekstre". */
    purpose: text().notNull(),
    originalName: text().notNull(),
    /** The stored file's name. Rows copied to another company share it. */
    storageKey: text().notNull(),
    sha256: text().notNull(),
    sizeBytes: integer().notNull(),
    mime: text().notNull(),
    uploadedBy: text(),
    ...recordColumns(),
  },
  (t) => [
    index('uploaded_files_content_idx').on(t.sha256, t.purpose),
    index('uploaded_files_company_idx').on(t.companyId),
  ],
);
