/*
 * Imports a bank statement from a file directly into the database. The file is parsed first, then
 * the stored file, the statement and its lines are written in one transaction with one shared
 * context, so a failure leaves none of the rows behind.
 */
import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { nowIso } from '#main/db/ids.ts';
import { bankStatements } from '#main/db/schema/index.ts';
import { insertStatementLines } from '#main/db/stores/nakit/bank-statement-lines.ts';
import { TABLE_FILE_KINDS } from '#main/files/lists/read-picked.ts';
import { FILE_RULES, readStatementFile } from '#main/nakit/statements/import.ts';
import { ParseWorkerClient } from '#main/runtime/threads/parse-worker-client.ts';
import type { Core } from '#main/start/core.ts';

/** Stores a statement as if it had always been there: imported by nobody, its lines matched with nothing. */
export async function seedStatement(
  { database, deps }: Core,
  companyId: string,
  bankAccountId: string,
  path: string,
  reason = 'Smoke testi: ekstre kuralları',
): Promise<string> {
  // Parsing is awaited before the transaction opens, because the callback below runs without
  // awaiting anything.
  const file = await readStatementFile(path, new ParseWorkerClient(deps.logger));
  const { buffer, fileName, format, sha256, periodStart, periodEnd, openingMinor, closingMinor, lines } =
    file;
  return withTransaction(database, () => {
    const repo = systemContext(database.db, nowIso());
    // The file goes first, since the statement row refers to its id.
    const { id: fileId } = deps.files.save(repo, {
      companyId,
      buffer,
      originalName: fileName,
      purpose: 'ekstre',
      allowedKinds: TABLE_FILE_KINDS,
      maxBytes: FILE_RULES.maxBytes,
    });
    // The statement must exist before its lines, which are stored under the id returned here. The
    // line count is taken from the same parsed list that is inserted below.
    const { id } = saveWithHistory(
      bankStatements,
      {
        companyId,
        bankAccountId,
        fileId,
        format,
        sha256,
        currency: 'TRY',
        periodStart,
        periodEnd,
        openingMinor,
        closingMinor,
        lineCount: lines.length,
        importedBy: null,
      },
      repo,
      reason,
    );
    insertStatementLines(
      repo,
      id,
      lines.map(({ rowNo, txDate, description, counterparty, amountMinor, balanceAfterMinor }) => ({
        rowNo,
        txDate,
        description,
        counterparty,
        amountMinor,
        balanceAfterMinor,
        matchStatus: 'eslesmedi',
      })),
    );
    return id;
  });
}
