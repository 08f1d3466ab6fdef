// Both sides of a reconciliation as documents: one for each invoice, however many lines it has.

import { numberOf } from '../../../belge/muavin/entry.ts';
import { isPeriodsValuation, namesRevaluation } from '../../../belge/muavin/open-items.ts';
import { namesReversal } from '../../../belge/muavin/reversal.ts';
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { isCarriedBalance } from '../../../text/carried-balance.ts';
import { firmWords } from '../../../text/party-key.ts';
import { ettnKatla, numaraKatla } from '../../efatura/merge.ts';
import type { CounterpartyMovement } from '../../estimates/ba-bs.ts';
import { amountOnAccount, type FaturaSatiri } from '../invoice-list.ts';

export interface LedgerLine extends CounterpartyMovement {
  id: number;
  documentNo: string | null;
}

interface Document {
  belgeNo: string | null;
  /** Folded; empty without one. */
  number: string;
  tarih: string;
  name: string | null;
  /** What two spellings of one firm's name have in common; empty without one. */
  nameKey: string;
  /** Negative for a return. */
  minor: number;
  /** Next to the compared days: an invoice booked in them, or a booking of theirs. Never reported. */
  isNextTo: boolean;
}

export interface Invoice extends Document {
  rowNo: number;
  rows: FaturaSatiri[];
  taxNo: string | null;
  /** Of another list: it only takes its movement. */
  isBeside: boolean;
  /** Booked at the rate of the day on which its goods left. */
  isExport: boolean;
  /** Some of its exported goods may leave after the last day of the books. */
  mayStillLeave?: boolean;
}

/**
 * Purchases that stand in none of the lists: from abroad, with a receipt of which tax was withheld, an insurer's policy, or
 * taxes that a broker has paid at customs.
 */
export type Unlisted = 'ithalat' | 'makbuz' | 'police' | 'gumruk';

/** Bought without VAT of somebody who may sit abroad: nothing but his name could tell, and it doesn't. */
export const MAY_BE_ABROAD = 'kdvsiz';

export interface Movement extends Document {
  /** The counterparty's code, else the account's. */
  party: string;
  entryIds: number[];
  /** Its text says that only the exchange rate has changed. */
  isRevaluation?: boolean;
  /** No document belongs to it. */
  isValuation?: boolean;
  /** Why nobody issued what the lists hold for it. */
  unlisted?: Unlisted | typeof MAY_BE_ABROAD | null;
  /** The bookings of an export that left in parts. */
  parts?: readonly Movement[];
  /** Its sum holds other invoices, too. */
  isShared?: boolean;
}

const NAME_WORDS = 2;

/** Books shorten names from their end; the same name is asked for thousands of times. */
function nameKeys(): (name: string | null) => string {
  const known = new Map<string | null, string>();
  return (name) => {
    const key = known.get(name) ?? firmWords(name).slice(0, NAME_WORDS).join(' ');
    known.set(name, key);
    return key;
  };
}

/** Some lists give an invoice one row for each VAT rate. What was bought is booked as it was invoiced. */
export function* invoicesOf(
  rows: readonly FaturaSatiri[],
  {
    isSales,
    accountPrefix,
    isBeside = false,
    isNextTo = false,
  }: { isSales: boolean; accountPrefix: string; isBeside?: boolean; isNextTo?: boolean },
): Steps<Invoice[]> {
  const keyOf = nameKeys();
  const amountOf = amountOnAccount(accountPrefix, isSales);
  const invoices = new Map<string | number, Invoice>();
  yield* forEachInSteps(rows, (row) => {
    const { rowNo, belgeNo, ettn, tarih, karsiVkn: taxNo, karsiUnvan: name } = row;
    const minor = amountOf(row);
    const number = numaraKatla(belgeNo);
    const identity = ettnKatla(ettn) || (number && `${number}|${tarih}|${taxNo ?? name}`) || rowNo;
    const known = invoices.get(identity);
    if (known) {
      known.minor += minor;
      known.rows.push(row);
    } else
      invoices.set(identity, {
        rowNo,
        rows: [row],
        belgeNo,
        number,
        tarih,
        taxNo,
        name,
        nameKey: keyOf(name),
        minor,
        isBeside,
        isNextTo,
        isExport: isSales && row.satisTuru === 'ihracat',
      });
  });
  return [...invoices.values()];
}

/** Debts and income grow on the credit side; customers, stocks and costs on the debit side. */
const isCreditedByInvoices = (accountPrefix: string) => /^(3|4|60|64|67)/.test(accountPrefix);

/** Without the bookings that others took back under the same number, and without these. */
export function* withoutTakenBack<Line extends LedgerLine>(
  lines: readonly Line[],
  invoicesOn: 'debit' | 'credit',
): Steps<readonly Line[]> {
  const minorOf = ({ debitMinor, creditMinor }: Line) =>
    invoicesOn === 'debit' ? debitMinor - creditMinor : creditMinor - debitMinor;
  const keyOf = (line: Line) =>
    [numaraKatla(numberOf(line)), line.counterpartyCode ?? line.accountCode, Math.abs(minorOf(line))].join(
      '|',
    );
  const reversals = new Map<string, Line[]>();
  yield* forEachInSteps(lines, (line) => {
    if (minorOf(line) >= 0 || !namesReversal(line.description) || !numberOf(line)) return;
    const key = keyOf(line);
    reversals.set(key, [...(reversals.get(key) ?? []), line]);
  });
  if (!reversals.size) return lines;
  const gone = new Set<Line>();
  yield* forEachInSteps(lines, (line) => {
    const reversal = minorOf(line) > 0 && reversals.get(keyOf(line))?.pop();
    if (reversal) gone.add(line).add(reversal);
  });
  return lines.filter((line) => !gone.has(line));
}

/** Those on the other side than invoices' are negative: payments, and the returns among them. */
export function* movementsOf<Line extends LedgerLine>(
  lines: readonly Line[],
  accountPrefix: string,
  {
    isNextTo = false,
    unlistedOf,
  }: { isNextTo?: boolean; unlistedOf?: ((line: Line) => Movement['unlisted']) | undefined } = {},
): Steps<Movement[]> {
  const sign = isCreditedByInvoices(accountPrefix) ? -1 : 1;
  const keyOf = nameKeys();
  const movements: Movement[] = [];
  // One table of a whole year's movements would hold the thread each time it outgrows itself.
  const byDay = new Map<string, Map<string, Movement>>();
  const add = (line: Line, minor: number) => {
    const { id, txDate: tarih } = line;
    const belgeNo = numberOf(line);
    const number = numaraKatla(belgeNo);
    const party = line.counterpartyCode ?? line.accountCode;
    // An invoice that is paid at once has both sides in one voucher; they must not cancel out.
    const identity = `${number ? `${number}|${tarih}|${party}` : id}|${minor > 0}`;
    const ofDay = byDay.get(tarih) ?? new Map<string, Movement>();
    byDay.set(tarih, ofDay);
    const known = ofDay.get(identity);
    if (known) {
      known.minor += minor;
      known.entryIds.push(id);
      known.isRevaluation &&= namesRevaluation(line.description);
      known.isValuation &&= isPeriodsValuation(line);
      known.unlisted &&= unlistedOf?.(line) ?? null;
      return;
    }
    const name = line.counterpartyName ?? line.accountName;
    const nameKey = keyOf(name);
    const isRevaluation = namesRevaluation(line.description);
    const document = { belgeNo, number, tarih, name, nameKey, minor, isNextTo };
    const isValuation = isRevaluation && isPeriodsValuation(line);
    const movement = {
      ...document,
      party,
      entryIds: [id],
      isRevaluation,
      isValuation,
      unlisted: unlistedOf?.(line) ?? null,
    };
    ofDay.set(identity, movement);
    movements.push(movement);
  };
  const standing = yield* withoutTakenBack(lines, sign > 0 ? 'debit' : 'credit');
  yield* forEachInSteps(standing, (line) => {
    if (isCarriedBalance(line.description)) return;
    if (line.debitMinor) add(line, sign * line.debitMinor);
    if (line.creditMinor) add(line, -sign * line.creditMinor);
  });
  return movements;
}
