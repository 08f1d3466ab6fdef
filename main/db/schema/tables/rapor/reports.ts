import { eq } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { ReportSchedule } from '#shared/rapor/schedule.ts';
import type { SHARE_CHANNELS, SHARE_RESULTS } from '#shared/rapor/sharing/channels.ts';
import { createdColumns, flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companies } from '../sirket/companies.ts';
import { fiscalPeriods } from '../sirket/periods.ts';
import { users } from '../users/users.ts';

/** How the reports of one code, or all of them, are laid out. */
export const reportTemplates = table(
  'report_templates',
  {
    id: idColumn(),
    name: text().notNull(),
    moduleId: text().notNull(),
    reportCode: text().notNull(),
    layoutJson: text().notNull(),
    isDefault: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('report_templates_default_uq').on(t.reportCode).where(eq(t.isDefault, true))],
);

/** Reports that are produced by themselves. */
export const scheduledReports = table('scheduled_reports', {
  id: idColumn(),
  name: text().notNull(),
  reportCode: text().notNull(),
  moduleId: text().notNull(),
  format: text().$type<ReportFormat>().notNull(),
  schedule: text().$type<ReportSchedule>().notNull(),
  /** The weekday from Monday, or the day of the month; a day beyond its end means its last. */
  dayOf: integer().notNull().default(1),
  /** Local time, "08:30". */
  timeOfDay: text().notNull(),
  filtersJson: text().notNull(),
  companyId: text().references(() => companies.id),
  templateId: text(),
  outputFolder: text().notNull(),
  emailTo: text(),
  /** What came due before doesn't count: its timing was changed then, or it was taken up again. */
  countsFrom: text(),
  lastRunAt: text(),
  lastResult: text().$type<'basarili' | 'hata' | 'kismen'>(),
  lastMessage: text(),
  ...recordColumns<'aktif' | 'kapali' | 'arsiv'>(),
});

/** Report files that were saved. */
export const generatedReports = table(
  'generated_reports',
  {
    id: idColumn(),
    moduleId: text().notNull(),
    reportCode: text().notNull(),
    title: text().notNull(),
    companyId: text().references(() => companies.id),
    /** Every company of which it tells anything. */
    companyIdsJson: text().notNull().default('[]'),
    /** What its reader must have beside its own module; a file of an earlier build doesn't tell. */
    needsJson: text(),
    periodId: text().references(() => fiscalPeriods.id),
    filtersJson: text().notNull(),
    format: text().$type<ReportFormat>().notNull(),
    filePath: text().notNull(),
    fileName: text().notNull(),
    sizeBytes: integer().notNull(),
    sha256: text().notNull(),
    templateId: text(),
    scheduledReportId: text().references(() => scheduledReports.id),
    /** The analysis on which it rests; a later domain's record, so without a reference. */
    runId: text(),
    /** Further analyses and the ledgers of which it tells. */
    booksJson: text().notNull().default('[]'),
    ...recordColumns(),
  },
  (t) => [
    index('generated_reports_created_idx').on(t.createdAt, t.id),
    index('generated_reports_path_idx').on(t.filePath),
  ],
);

export type ShareChannel = (typeof SHARE_CHANNELS)[number];
export type ShareResult = (typeof SHARE_RESULTS)[number];

/** What left the program, how and to whom; rows are only ever added. */
export const shareLog = table(
  'share_log',
  {
    id: idColumn(),
    userId: text().references(() => users.id),
    generatedReportId: text().references(() => generatedReports.id),
    companyId: text().references(() => companies.id),
    fileName: text(),
    sha256: text(),
    channel: text().$type<ShareChannel>().notNull(),
    recipientSummary: text(),
    result: text().$type<ShareResult>().notNull(),
    errorText: text(),
    status: text().$type<'aktif' | 'arsiv'>().notNull().default('aktif'),
    ...createdColumns(),
  },
  (t) => [index('share_log_created_idx').on(t.createdAt, t.id)],
);
