/*
 * Gives each line of a bank statement its flow class by gathering the evidence and leaving the
 * decision to classifyLine. The evidence is the user's own choice, the ledger entry, the matched
 * record, the account holder, transfers between own accounts and the user's rules. Lines are
 * worked through in batches of neighbouring days, since the ledger index and the transfers are
 * read per batch. The generators yield between portions, so a caller can do other work before
 * going on, and the classes come back as the return value.
 */
import { bearsInterest } from '#shared/banka/kredi/product.ts';
import type { StoredStatementRule } from '#shared/contracts/nakit/statement-rules.ts';
import type { Steps } from '#shared/data/steps.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { findFirstMatch, lineInput, sortRules } from '#shared/nakit/ekstre/rules/rules.ts';
import { isMatched } from '#shared/nakit/ekstre/vocabulary.ts';
import { classifyLine, type LineClassification } from '#shared/nakit/flow-class.ts';
import type { MatchedInfo } from '#shared/nakit/flow-class-evidence.ts';
import { noteAsCheque } from '#shared/nakit/records/engine-records.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import {
  cashflowItems,
  cheques,
  kosSupportLines,
  payments,
  products,
  promissoryNotes,
} from '../../db/schema/index.ts';
import { type StatementLineRow, statementLinePortions } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { joinLabels } from '../records/name-lookups.ts';
import { holderReader } from './holders.ts';
import { buildMuavinIndex, ledgersOfStatement } from './ledger-index.ts';
import { ownMoneyReader, ownTransfers } from './own-transfers.ts';
import { loadActiveStatementRules } from './rule-list.ts';

export interface ClassifiedLine {
  line: StatementLineRow;
  classification: LineClassification;
}

/** Of the institution's file for whose payment an item of the cash plan stands. */
function supportOf(db: Db, linkedTable: string | null, linkedId: string | null): MatchedInfo['ofSupport'] {
  if (linkedTable === 'tkd_payments') return 'hibe';
  const line =
    linkedTable === 'kos_support_lines' && linkedId ? findById({ db }, kosSupportLines, linkedId) : null;
  if (!line) return null;
  // A line that returns another takes its kind from the line it returns, so a repayment is judged
  // by the support that was paid: geri_odemeli makes it borc, any other kind hibe.
  const paid = line.returnsLineId ? findById({ db }, kosSupportLines, line.returnsLineId) : line;
  return paid?.supportKind === 'geri_odemeli' ? 'borc' : 'hibe';
}

/**
 * Describes the record that a line is matched to in the terms classifyLine knows. Tables are tried
 * one after the other, and some are reported under another name: a promissory note as a cheque, a
 * payment as its installment or product. A matched record that is no longer found can still reach
 * the last return, which keeps the table and leaves the details null.
 */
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
  const payment = table === 'payments' ? findById({ db }, payments, id) : undefined;
  if (payment?.installmentId) return { table: 'installments', kind: null, source: null, title: null };
  // A payment without an installment is judged by its product, just like a line matched to the
  // product directly, where `id` is already the product's. A product that bears no interest is
  // marked gayrinakdi.
  if (payment || table === 'products') {
    const product = findById({ db }, products, payment ? payment.productId : id);
    const kind = product && !bearsInterest(product) ? 'gayrinakdi' : null;
    return { table: 'products', kind, source: null, title: null };
  }
  // Money matched to a promise has no cash item to read here, so it is described as a manual
  // collection item would be.
  if (table === 'collection_promises')
    return { table: 'cashflow_items', kind: 'tahsilat', source: 'manuel', title: 'Tahsilat sözü' };
  const item = table === 'cashflow_items' ? findById({ db }, cashflowItems, id) : undefined;
  return {
    table,
    kind: item?.kind ?? null,
    source: item?.source ?? null,
    title: item?.title ?? null,
    counterparty: item?.counterparty ?? null,
    ofSupport: item ? supportOf(db, item.linkedTable, item.linkedId) : null,
  };
}

const LINES_AT_ONCE = 500;
const DAYS_AT_ONCE = 31;

/** Lines of neighbouring days: of a long ledger only these days are read at once. */
function* neighbours(lines: readonly StatementLineRow[]): Generator<StatementLineRow[]> {
  let near: StatementLineRow[] = [];
  let until = '';
  // toSorted leaves the caller's array in its own order. The batches depend on the dates
  // ascending, as `until` is reckoned from the first line of each.
  for (const line of lines.toSorted((a, b) => compareKeys(a.txDate, b.txDate))) {
    // A batch that starts on 1 March takes lines up to and including 1 April; one of 2 April
    // starts the next. The 501st line starts a new batch too, even within the same day. The inner
    // check keeps the first line from yielding an empty batch.
    if (near.length === LINES_AT_ONCE || line.txDate > until) {
      if (near.length) yield near;
      // A new array and not an emptied one, because the consumer may still hold the batch it was
      // given.
      near = [];
      until = addDays(line.txDate, DAYS_AT_ONCE);
    }
    near.push(line);
  }
  if (near.length) yield near;
}

/** The rules that classify now, in the order of their precedence. */
export const rulesInForce = (db: Db, companyId: string, logger?: Logger): StoredStatementRule[] =>
  sortRules(loadActiveStatementRules(db, companyId, logger));

/** Some lines of a statement. Classes are never stored, so a new rule, ledger or match tells at once. */
export function* classifyLines(
  db: Db,
  statement: BankStatementRow,
  lines: readonly StatementLineRow[],
  rules: readonly StoredStatementRule[],
): Steps<ClassifiedLine[]> {
  const ledgers = yield* ledgersOfStatement(db, statement);
  const classified = new Map<string, ClassifiedLine>();
  const saysOwnMoney = ownMoneyReader(db, statement.companyId);
  // Declared outside the loop and filled on first use: the reader is built at most once for all
  // batches, and not at all if classifyLine never asks for a holder.
  let holderIn: ReturnType<typeof holderReader> | undefined;
  for (const near of neighbours(lines)) {
    const ledger = buildMuavinIndex(db, ledgers, statement, near);
    const transfers = ownTransfers(db, statement, near);
    for (const line of near)
      classified.set(line.id, {
        line,
        classification: classifyLine({
          amountMinor: line.amountMinor,
          description: line.description,
          counterparty: line.counterparty,
          override: line.flowClass,
          muavin: ledger.find(line),
          matched: matchedInfo(db, line),
          findHolder: () => {
            holderIn ??= holderReader(db, statement.companyId, line.txDate);
            return holderIn(`${line.description} ${line.counterparty ?? ''}`);
          },
          ownTransfer: transfers.has(line),
          saysOwnMoney: saysOwnMoney(line),
          userRule: rules.length ? findFirstMatch(rules, lineInput(line, statement)) : null,
        }),
      });
    // Pauses after a whole batch, so that its ledger index and transfers are used up before other
    // work gets its turn.
    yield;
  }
  // The batches ran in order of date; going through `lines` again gives the result in the order
  // that the caller passed.
  return lines.flatMap(({ id }) => classified.get(id) ?? []);
}

export function* classifyStatement(
  db: Db,
  statement: BankStatementRow,
  logger?: Logger,
): Steps<ClassifiedLine[]> {
  // All portions are collected before classifying, because batches by date need every line of the
  // statement for sorting. The rules are loaded after that, so a rule changed during the reading
  // still counts.
  const lines: StatementLineRow[] = [];
  for (const portion of statementLinePortions(db, statement.id)) {
    lines.push(...portion);
    yield;
  }
  return yield* classifyLines(db, statement, lines, rulesInForce(db, statement.companyId, logger));
}
