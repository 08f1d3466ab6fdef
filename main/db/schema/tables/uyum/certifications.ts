import { index, integer, text } from 'drizzle-orm/sqlite-core';
import { basisColumn, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';

/** Whether a tax return has to be certified by a sworn accountant (Tebliğ 49), as it stood when it was asked. */
export const tasdikEvaluations = table(
  'tasdik_evaluations',
  {
    id: idColumn(),
    /** Empty for a quick check without a company. */
    companyId: text().references(() => companies.id),
    periodId: text().references(() => fiscalPeriods.id),
    /** The year whose thresholds apply. */
    taxYear: integer().notNull(),
    taxType: text().$type<'KV' | 'GV'>().notNull(),
    source: text().$type<'pdf' | 'yuklenen' | 'elle'>().notNull(),
    taxpayerName: text(),
    taxNo: text(),
    /** As it is written on the return. */
    declarationPeriod: text(),
    /** The day for which the thresholds were read. */
    asOf: text().notNull(),
    inputsJson: text().notNull(),
    thresholdsJson: text().notNull(),
    resultJson: text().notNull(),
    basisJson: basisColumn(),
    /** What the reading of the PDF left open. */
    readingJson: text(),
    tasdikZorunlu: flagColumn().notNull().default(false),
    zorunluSayisi: integer().notNull().default(0),
    declarationDueDate: text(),
    reportDueDate: text(),
    pdfFileName: text(),
    pdfSha256: text(),
    /** The file may be gone while the evaluation stays. */
    uploadedFileId: text(),
    unverified: flagColumn().notNull().default(false),
    /** The year had no threshold of its own yet; the latest one was taken. */
    provisional: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [
    index('tasdik_evaluations_company_status_idx').on(t.companyId, t.status),
    index('tasdik_evaluations_period_idx').on(t.periodId),
    index('tasdik_evaluations_year_type_idx').on(t.taxYear, t.taxType),
    index('tasdik_evaluations_due_idx').on(t.reportDueDate),
  ],
);
