import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { AmountScale, TrialBalanceSource, TrialBalanceStatus } from '#shared/analiz/trial-balance.ts';
import type { MizanKind } from '#shared/belge/taninma/detected-kind.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { declarations } from '../beyanname/declarations.ts';
import { companyPeriodColumns } from '../sirket/periods.ts';
import { uploadedFiles } from '../uploaded-files.ts';

/** What the file was recognised as, or the summary of a single-entry book. */
export type DetectedKind = MizanKind | 'DEFTER_OZETI';

export const trialBalances = table(
  'trial_balances',
  {
    id: idColumn(),
    ...companyPeriodColumns(),
    fileId: text().references(() => uploadedFiles.id),
    sourceType: text().$type<TrialBalanceSource>().notNull(),
    /** The accounting program whose layout the file has. */
    sourceProgram: text(),
    detectedKind: text().$type<DetectedKind>().notNull(),
    currency: text().notNull().default('TRY'),
    /** The amounts are stored already multiplied by it. */
    scale: text().$type<AmountScale>().notNull().default('1'),
    rowCount: integer().notNull(),
    totalDebitMinor: minorColumn().notNull(),
    totalCreditMinor: minorColumn().notNull(),
    headerMetaJson: text(),
    sourceInfoJson: text(),
    /** A declaration's column of the previous period. */
    previousLinesJson: text(),
    /** Names the file and what was read from it; shown to users. */
    sourceLabel: text(),
    declarationId: text().references(() => declarations.id),
    ...recordColumns<TrialBalanceStatus>('taslak'),
  },
  (t) => [
    index('trial_balances_company_period_idx').on(t.companyId, t.periodId),
    index('trial_balances_company_status_idx').on(t.companyId, t.status),
    // The drafts of all companies.
    index('trial_balances_status_idx').on(t.status, t.companyId, t.periodId, t.createdAt),
    index('trial_balances_file_idx').on(t.fileId),
    index('trial_balances_declaration_idx').on(t.declarationId),
  ],
);

/** Read from the file, typed in, read and then changed, or the automatic line that closes the income accounts. */
export type TrialBalanceLineOrigin = 'dosya' | 'elle' | 'duzenlendi' | 'dengeleme';

export const trialBalanceLines = table(
  'trial_balance_lines',
  {
    id: idColumn(),
    trialBalanceId: text()
      .notNull()
      .references(() => trialBalances.id),
    rowNo: integer().notNull(),
    accountCode: text().notNull(),
    accountName: text().notNull(),
    debitTotalMinor: minorColumn().notNull().default(0),
    creditTotalMinor: minorColumn().notNull().default(0),
    debitBalanceMinor: minorColumn().notNull().default(0),
    creditBalanceMinor: minorColumn().notNull().default(0),
    origin: text().$type<TrialBalanceLineOrigin>().notNull().default('dosya'),
    ...recordColumns<'aktif' | 'iptal'>(),
  },
  (t) => [
    index('trial_balance_lines_row_idx').on(t.trialBalanceId, t.rowNo, t.id),
    // After every write all periods are asked whether their lines have changed.
    index('trial_balance_lines_changed_idx').on(t.trialBalanceId, t.status, t.updatedAt),
  ],
);
