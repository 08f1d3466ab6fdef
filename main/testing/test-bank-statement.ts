/*
 * Saves a bank, an account, an uploaded file and a statement in turn, because each later record
 * needs the ids of earlier ones, and then inserts the lines under the statement. The file is only
 * a record with placeholder values.
 */
import { type RepoContext, saveWithHistory } from '../db/history/save.ts';
import { bankAccounts, bankStatements, banks, uploadedFiles } from '../db/schema/index.ts';
import { insertStatementLines } from '../db/stores/nakit/bank-statement-lines.ts';

/** A lira account of the company with one statement for 2025. */
export function addBankStatement(
  repo: RepoContext,
  companyId: string,
  openingMinor: number,
  lines: Parameters<typeof insertStatementLines>[2],
  currency = 'TRY',
): void {
  const bankId = saveWithHistory(banks, { name: 'Banka', shortName: 'Banka' }, repo).id;
  const account = { companyId, bankId, label: 'Vadesiz', currency };
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  const file = {
    purpose: 'ekstre',
    originalName: 'a.csv',
    storageKey: '',
    sha256: '',
    sizeBytes: 1,
    mime: '',
  };
  const fileId = saveWithHistory(uploadedFiles, file, repo).id;
  // Derived so that the statement adds up: an opening of 1000 with lines of 500 and -200 closes at
  // 1300.
  const closingMinor = lines.reduce((sum, { amountMinor }) => sum + amountMinor, openingMinor);
  const statement = {
    companyId,
    bankAccountId,
    fileId,
    format: 'csv' as const,
    sha256: '',
    currency,
    periodStart: '2025-01-01',
    periodEnd: '2025-12-31',
    openingMinor,
    closingMinor,
  };
  insertStatementLines(repo, saveWithHistory(bankStatements, statement, repo).id, lines);
}
