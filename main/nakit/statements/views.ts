/*
 * Turns stored bank statements and their lines into the objects that callers are sent. A line goes
 * through lineDto, which describes the record it is matched with, tells whether the step applied
 * from it still holds, and adds a suggestion while the match is open and no applied step holds.
 * Open records come from the candidates handed in; a record that isn't among them is looked up by
 * table and id. Summaries take a separate path: summariesOf reads names and line counts for a
 * whole list first and returns a function to call for each statement in it.
 */
import type { StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import type { StatementSummary } from '#shared/contracts/nakit/statements.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import {
  candidateKey,
  chequeTitle,
  itemTitle,
  maturityTitle,
  promiseTitle,
  type ReconcileCandidate,
  routeOf,
} from '#shared/nakit/ekstre/matching/candidates.ts';
import { together } from '#shared/nakit/ekstre/matching/paid-beside.ts';
import { openRest, suggestionFor } from '#shared/nakit/ekstre/matching/suggestions.ts';
import { isMatched } from '#shared/nakit/ekstre/vocabulary.ts';
import { chequeMoney } from '#shared/nakit/records/cheques.ts';
import { noteAsCheque } from '#shared/nakit/records/engine-records.ts';
import { cashflowMoney, type MoneyState } from '#shared/nakit/records/statuses.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import {
  bankAccounts,
  cashflowItems,
  cheques,
  collectionPromises,
  payments,
  promissoryNotes,
  uploadedFiles,
} from '../../db/schema/index.ts';
import {
  countStatementLines,
  listBankStatementLines,
  repeatedMovements,
  type StatementLineRow,
} from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import { joinLabels, makeNameLookups } from '../records/name-lookups.ts';
import { type Candidates, titleOfPayment } from './candidates.ts';

/**
 * A missing row counts as not moved. The day is compared when both the caller and the row give
 * one: asked for 2024-03-05, a moved row settled on 2024-03-06 gives false, while one with no
 * settlement date gives true.
 */
const isMoved = <Row extends { settledOn: string | null }>(
  row: Row | undefined,
  moneyOf: (row: Row) => MoneyState,
  day: string | undefined,
): boolean =>
  row !== undefined && moneyOf(row) === 'moved' && (!day || !row.settledOn || row.settledOn === day);

/** Whether the money of a record has moved; with a day, whether it moved then. */
function isSettled(db: Db, table: string, id: string, day?: string): boolean {
  // Payments and promissory notes are judged by status alone, so the day has no effect on them. A
  // table without a case, such as installments or products, counts as not settled.
  switch (table) {
    case 'payments':
      return findById({ db }, payments, id)?.status === 'gecerli';
    case 'cashflow_items':
      return isMoved(findById({ db }, cashflowItems, id), cashflowMoney, day);
    case 'cheques':
      return isMoved(findById({ db }, cheques, id), chequeMoney, day);
    case 'promissory_notes':
      return ['odendi', 'tahsil_edildi'].includes(findById({ db }, promissoryNotes, id)?.status ?? '');
    case 'collection_promises': {
      // Stricter than isMoved about the day: once a day is asked for, a promise without a
      // collection date fails.
      const promise = findById({ db }, collectionPromises, id);
      // A collected promise isn't opened again: whoever has collected the wrong one archives it.
      return (
        promise?.status === 'aktif' &&
        promise.stage === 'tahsil_edildi' &&
        (!day || promise.collectedDate === day)
      );
    }
    default:
      return false;
  }
}

/** No longer so once the payment is reversed, or the item or cheque reopened, though it may be settled anew since. */
export function isAppliedEffective(
  db: Db,
  { appliedAction, appliedRefId, matchedTable, matchedId, txDate }: StatementLineRow,
): boolean {
  if (!appliedAction) return false;
  // A reference is looked up as a payment, and its status decides whatever the date. Without one,
  // the matched record itself must have moved on the line's own date, so a cheque reopened and
  // settled again under another date no longer counts.
  return appliedRefId
    ? isSettled(db, 'payments', appliedRefId)
    : isSettled(db, matchedTable ?? '', matchedId ?? '', txDate);
}

type Described = Pick<
  NonNullable<StatementLine['matched']>,
  'title' | 'dueDate' | 'amountMinor' | 'currency'
>;

/**
 * Keeps a line readable when its match points to a record that can't be found: matchedOf shows
 * this title with the state 'yok' instead of dropping the match.
 */
const GONE: Described = { title: 'Kayıt bulunamadı', dueDate: null, amountMinor: null, currency: null };

/**
 * Gives undefined both for an id without a row and for a table without a case; matchedOf treats
 * the two alike.
 */
function describeClosedRecord(
  { db, names, promises }: Candidates,
  table: string,
  id: string,
): Described | undefined {
  switch (table) {
    case 'collection_promises': {
      // What was collected, and when, goes before what was promised: a promise of 1,000 collected
      // at 800 is described with 800. Each falls back by itself, so a collected amount may stand
      // beside the promised date.
      const row = promises.get(id);
      return (
        row && {
          title: promiseTitle(row.counterparty),
          dueDate: row.collectedDate ?? row.promisedDate,
          amountMinor: bigIntToMinor(row.collectedMinor ?? row.amountMinor),
          currency: row.currency,
        }
      );
    }
    case 'installments': {
      const row = names.installment(id);
      // The currency is the product's and stays null if the product isn't found. The title uses ||
      // so that an empty joined label, too, gives way to 'Taksit'.
      return (
        row && {
          title: joinLabels(names.productLabel(row.productId), names.installmentLabel(id)) || 'Taksit',
          dueDate: row.dueDate,
          amountMinor: row.totalMinor,
          currency: names.product(row.productId)?.currency ?? null,
        }
      );
    }
    case 'products': {
      const row = names.product(id);
      // A current risk of zero is kept; the used amount steps in just when the risk is null or
      // undefined.
      return (
        row && {
          title: maturityTitle(names.productLabel(id)),
          dueDate: row.maturityDate,
          amountMinor: row.currentRiskMinor ?? row.usedAmountMinor,
          currency: row.currency,
        }
      );
    }
    case 'payments': {
      const row = findById({ db }, payments, id);
      // The due date of a payment is the day it was paid. The spread brings the row's other
      // columns along, here and in the cases below, so matchedOf has to set its own id, kind and
      // version after spreading the record.
      return row && { ...row, title: titleOfPayment(row, names), dueDate: row.paidDate };
    }
    case 'cheques': {
      const row = findById({ db }, cheques, id);
      return row && { ...row, title: chequeTitle(row) };
    }
    case 'cashflow_items': {
      const row = findById({ db }, cashflowItems, id);
      return row && { ...row, title: itemTitle(row) };
    }
    case 'promissory_notes': {
      const row = findById({ db }, promissoryNotes, id);
      return row && { ...row, title: chequeTitle(noteAsCheque(row)) };
    }
    default:
      return undefined;
  }
}

/** The record with which a line is matched, while it is open. */
export const openRecordOf = (
  { matchedTable, matchedId }: StatementLineRow,
  { byKey }: Candidates,
): ReconcileCandidate | undefined =>
  matchedTable && matchedId ? byKey.get(candidateKey(matchedTable, matchedId)) : undefined;

function matchedOf(line: StatementLineRow, candidates: Candidates): StatementLine['matched'] {
  const { matchedTable: table, matchedId: id } = line;
  if (!table || !id) return null;
  const open = openRecordOf(line, candidates);
  // An open record is answered at once, without asking isSettled: its money counts as not
  // recorded.
  if (open) return { ...open, state: 'acik', recorded: false, route: routeOf(table, open.kind, open.title) };
  const closed = describeClosedRecord(candidates, table, id);
  const record = closed ?? GONE;
  const route = routeOf(table, null, record.title);
  // No day is passed, since here it matters whether the money has moved at all, not whether it did
  // so on the line's date. A matched installment or product gives false, as isSettled has no case
  // for those tables.
  const recorded = isSettled(candidates.db, table, id);
  return {
    ...record,
    table,
    id,
    kind: null,
    version: null,
    state: closed ? 'kapali' : 'yok',
    recorded,
    route,
  };
}

/** What may follow for the matched record; a movement that is booked already isn't booked again. */
export function suggestionOf(line: StatementLineRow, record: ReconcileCandidate, candidates: Candidates) {
  // The last argument is a function, so advancedOn runs only if openRest calls it.
  const rest = openRest(line, record, candidates.isPaidByCard(line, record), () =>
    candidates.advancedOn(line, record),
  );
  const suggestion = suggestionFor(line, record, candidates.today, rest);
  // A booked payment is looked for just when the suggestion could be run; a disabled suggestion
  // keeps its own reason. Once one is found, besideOf isn't asked.
  const booked = suggestion.enabled && candidates.bookingOf(line, record);
  const beside = booked ? [] : candidates.besideOf(line, record);
  // What stands beside the record changes the title alone; whether the suggestion can be run stays
  // as it was.
  if (beside.length) return { ...suggestion, title: `${suggestion.title} (${together(beside)})` };
  if (!booked) return suggestion;
  // The title is kept but the suggestion is switched off. The reason gives the booked payment's
  // date and amount, so that the user can find it and match the line to it by hand.
  const amount = formatMoneyMinor(booked.amountMinor, booked.currency);
  return {
    ...suggestion,
    enabled: false,
    disabledReason: `Bu kaydın ${formatDateTR(booked.paidDate)} tarihli ${amount} ödemesi zaten kayıtlı. Satırı “Elle eşleştir” ile o ödemeye eşleştirin; hareket ayrı bir ödemeyse onu Günlük Finans ekranından girin.`,
  };
}

export function lineDto(line: StatementLineRow, candidates: Candidates): StatementLine {
  const { appliedAction: action, appliedAt, appliedRefId: refId } = line;
  const effective = isAppliedEffective(candidates.db, line);
  // A step that no longer holds lets the line be suggested again as soon as its record is open.
  // The step still appears under applied, with effective set to false.
  const open = isMatched(line) && !effective && openRecordOf(line, candidates);
  return {
    ...line,
    matched: matchedOf(line, candidates),
    applied: action ? { action, at: appliedAt ?? line.updatedAt, refId, effective } : null,
    suggestion: open ? suggestionOf(line, open, candidates) : null,
  };
}

/** Gives the summaries of the statements; what they share is read once. */
export function summariesOf(db: Db, statements: readonly BankStatementRow[]) {
  const names = makeNameLookups(db);
  const counts = countStatementLines(
    db,
    statements.map(({ id }) => id),
  );
  // Call this only for statements from the list given to summariesOf: one without an entry in the
  // counts is shown with zeros.
  return function summaryDto(statement: BankStatementRow): StatementSummary {
    const account = findById({ db }, bankAccounts, statement.bankAccountId);
    const own = counts.get(statement.id) ?? { unmatched: 0, otomatik: 0, manuel: 0, noMatch: 0 };
    // The lines are loaded just when some are unmatched. Repeated movements are then moved out of
    // that count: 10 unmatched lines, 3 of them repeated, become unmatched 7 and elsewhere 3.
    const elsewhere = own.unmatched
      ? repeatedMovements(db, statement, listBankStatementLines(db, statement.id)).size
      : 0;
    return {
      ...statement,
      accountLabel: account?.label ?? 'Banka hesabı',
      bankName: names.bankName(account?.bankId ?? null),
      fileName: findById({ db }, uploadedFiles, statement.fileId)?.originalName ?? 'Ekstre',
      counts: { ...own, unmatched: own.unmatched - elsewhere, elsewhere },
      balanceApplied: statement.balanceId !== null,
      status: statement.status === 'arsiv' ? 'arsiv' : 'aktif',
      importedAt: statement.createdAt,
      importedByName: names.userName(statement.importedBy),
    };
  };
}

/**
 * For a single statement. For a list, call summariesOf once, or the names and counts are read anew
 * for each.
 */
export const statementSummary = (db: Db, statement: BankStatementRow): StatementSummary =>
  summariesOf(db, [statement])(statement);
