import { findFirstMatch, lineInput, sortRules } from '#shared/nakit/ekstre/rules/rules.ts';
import { isMatched } from '#shared/nakit/ekstre/vocabulary.ts';
import { classifyLine, type LineClassification } from '#shared/nakit/flow-class.ts';
import type { MatchedInfo } from '#shared/nakit/flow-class-evidence.ts';
import { noteAsCheque } from '#shared/nakit/records/engine-records.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { cashflowItems, cheques, payments, promissoryNotes } from '../../db/schema/index.ts';
import { listBankStatementLines, type StatementLineRow } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { joinLabels } from '../records/name-lookups.ts';
import { buildMuavinIndex } from './ledger-index.ts';
import { loadActiveStatementRules } from './rule-list.ts';

export interface ClassifiedLine {
  line: StatementLineRow;
  classification: LineClassification;
}

function matchedInfo(db: Db, line: StatementLineRow): MatchedInfo | null {
  const { matchedTable: table, matchedId: id } = line;
  if (!isMatched(line) || !table || !id) return null;
  const cheque = table === 'cheques' && findById({ db }, cheques, id);
  if (cheque)
    return {
      table,
      kind: cheque.direction,
      source: null,
      title: joinLabels(cheque.chequeNo, cheque.counterparty),
    };
  const note = table === 'promissory_notes' && findById({ db }, promissoryNotes, id);
  if (note)
    return {
      table: 'cheques',
      kind: noteAsCheque(note).direction,
      source: null,
      title: joinLabels(note.noteNo, note.counterparty),
    };
  const payment = table === 'payments' && findById({ db }, payments, id);
  if (payment)
    return {
      table: payment.installmentId ? 'installments' : 'products',
      kind: null,
      source: null,
      title: null,
    };
  const item = table === 'cashflow_items' ? findById({ db }, cashflowItems, id) : undefined;
  return { table, kind: item?.kind ?? null, source: item?.source ?? null, title: item?.title ?? null };
}

/** Some lines of a statement. Classes are never stored, so a new rule, ledger or match tells at once. */
export function classifyLines(
  db: Db,
  statement: BankStatementRow,
  lines: readonly StatementLineRow[],
  logger?: Logger,
): ClassifiedLine[] {
  const ledger = buildMuavinIndex(db, statement, lines);
  const rules = sortRules(loadActiveStatementRules(db, statement.companyId, logger));
  return lines.map((line) => ({
    line,
    classification: classifyLine({
      amountMinor: line.amountMinor,
      description: line.description,
      counterparty: line.counterparty,
      override: line.flowClass,
      muavin: ledger.find(line),
      matched: matchedInfo(db, line),
      userRule: rules.length ? findFirstMatch(rules, lineInput(line, statement)) : null,
    }),
  }));
}

export const classifyStatement = (db: Db, statement: BankStatementRow, logger?: Logger): ClassifiedLine[] =>
  classifyLines(db, statement, listBankStatementLines(db, statement.id), logger);
