/*
 * Stores the statements of a run in two stages. `writeSourcesAhead` gives each line its id and
 * writes the accounts behind it, and `insertStatement` later stores the statement and its lines
 * under those same ids. Amounts arrive as decimal text and are stored in minor units.
 */
import type { StatementRecord, StatementRecordLine } from '#engine/analiz/records/statements.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Db } from '../../db/connection.ts';
import { newId } from '../../db/ids.ts';
import { insertRows } from '../../db/record-table.ts';
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { financialStatementLines, financialStatements } from '../../db/schema/index.ts';
import { lineSourceWriter } from '../../db/stores/analiz/run-results.ts';

/** A statement whose lines have their ids, under which their sources are written already. */
export interface SourcedStatement extends Omit<StatementRecord, 'lines'> {
  /**
   * The sources are dropped from the type because they are no longer needed once written; the id
   * is what links them to the line.
   */
  lines: (Omit<StatementRecordLine, 'sources'> & { id: string })[];
}

/**
 * Null stays null, so a missing amount is not stored as zero. '900' becomes 90000.
 */
const minorOf = (amount: string | null) => (amount === null ? null : decimalToMinor(D(amount)));

/** Tens of thousands of accounts may stand behind the lines: they come before the run. */
export async function writeSourcesAhead(
  rows: RowsAhead,
  statements: readonly StatementRecord[],
): Promise<SourcedStatement[]> {
  const sources: { statementLineId: string; lineId: string; amount: string }[] = [];
  const sourced = statements.map((statement) => ({
    ...statement,
    lines: statement.lines.map(({ sources: own, ...line }) => {
      // Only lines with sources take their id from the rows written ahead; the others have nothing
      // there that refers to them.
      const id = own.length ? rows.newId() : newId();
      for (const source of own) sources.push({ ...source, statementLineId: id });
      return { ...line, id };
    }),
  }));
  const write = lineSourceWriter(rows.handle.db);
  await rows.write(sources, ({ statementLineId, lineId, amount }) =>
    write(statementLineId, lineId, decimalToMinor(D(amount))),
  );
  return sourced;
}

export function insertStatement(db: Db, runId: string, statement: SourcedStatement): void {
  const statementId = newId();
  const { type, totalAssets, totalLiabEquity, hasSyntheticPnl } = statement;
  const totals = { totalAssetsMinor: minorOf(totalAssets), totalLiabEquityMinor: minorOf(totalLiabEquity) };
  insertRows(db, financialStatements, [{ id: statementId, runId, type, hasSyntheticPnl, ...totals }]);
  // `line` still holds the id given in `writeSourcesAhead`. A new id here would cut the line off
  // from its sources.
  insertRows(
    db,
    financialStatementLines,
    statement.lines.map(({ parentKey, amount, figure, ...line }) => ({
      ...line,
      statementId,
      parentCode: parentKey,
      amountMinor: minorOf(amount),
      figureJson: JSON.stringify(figure),
    })),
  );
}
