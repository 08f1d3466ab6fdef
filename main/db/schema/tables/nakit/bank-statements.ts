import { desc } from 'drizzle-orm';
import { index, integer, text } from 'drizzle-orm/sqlite-core';
import type { CashFlowClassCode } from '#shared/analiz/tablolar/cash-flow-classes.ts';
import type { MatchStatus, StatementFormat } from '#shared/nakit/ekstre/vocabulary.ts';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { bankAccounts } from '../banka/banks.ts';
import { companyColumn } from '../sirket/companies.ts';
import { uploadedFiles } from '../uploaded-files.ts';
import { users } from '../users/users.ts';
import { accountBalances } from './account-balances.ts';

export const bankStatements = table(
  'bank_statements',
  {
    id: idColumn(),
    companyId: companyColumn(),
    bankAccountId: text()
      .notNull()
      .references(() => bankAccounts.id),
    fileId: text()
      .notNull()
      .references(() => uploadedFiles.id),
    format: text().$type<StatementFormat>().notNull(),
    /** Tells a file that was imported before. */
    sha256: text().notNull(),
    currency: text().notNull(),
    /** The earliest and the latest movement. */
    periodStart: text(),
    periodEnd: text(),
    openingMinor: minorColumn(),
    closingMinor: minorColumn(),
    /** The first day for which the file says that it was made. */
    openingDate: text(),
    /** The day of the closing balance, where the file states it; else it is that of the latest movement. */
    closingDate: text(),
    lineCount: integer().notNull().default(0),
    importedBy: text().references(() => users.id),
    /** The balance that was entered from the statement's closing balance. */
    balanceId: text().references(() => accountBalances.id),
    ...recordColumns(),
  },
  (t) => [
    index('bank_statements_company_idx').on(t.companyId, desc(t.periodEnd)),
    index('bank_statements_account_idx').on(t.bankAccountId, t.status, t.periodStart),
    index('bank_statements_status_idx').on(t.status),
    index('bank_statements_sha_idx').on(t.sha256),
  ],
);

/** The movements of a statement. */
export const bankStatementLines = table(
  'bank_statement_lines',
  {
    id: idColumn(),
    statementId: text()
      .notNull()
      .references(() => bankStatements.id),
    /** The movement's place in its file. */
    rowNo: integer().notNull(),
    txDate: text().notNull(),
    description: text().notNull(),
    counterparty: text(),
    /** Money in is positive, money out negative. */
    amountMinor: minorColumn().notNull(),
    balanceAfterMinor: minorColumn(),
    matchStatus: text().$type<MatchStatus>().notNull().default('eslesmedi'),
    /** The record with which the line is matched. */
    matchedTable: text(),
    matchedId: text(),
    matchNote: text(),
    /** What was done to the matched record because of the movement. */
    appliedAction: text(),
    appliedRefId: text(),
    appliedAt: text(),
    /** The user's correction of the line's cash-flow class. */
    flowClass: text().$type<CashFlowClassCode>(),
    ...recordColumns(),
  },
  (t) => [
    index('bank_statement_lines_statement_idx').on(t.statementId, t.matchStatus),
    index('bank_statement_lines_matched_idx').on(t.matchedId),
    index('bank_statement_lines_row_idx').on(t.statementId, t.rowNo),
  ],
);
