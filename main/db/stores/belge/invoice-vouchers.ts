// Which movements of customers and suppliers come from invoices: their voucher holds sales, purchases or VAT.
import { sql } from 'drizzle-orm';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { ROUNDED_MINOR, VAT_RATES } from '#shared/sheets/vat-rates.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { journalLines, ledgerBatches, ledgerEntries } from '../../schema/index.ts';

/** The accounts whose movements are read as invoices, with the side on which these stand. */
const INVOICED = { '120': 'debit', '320': 'credit' } as const;
type InvoicedAccount = keyof typeof INVOICED;

const VAT = /^[13]9[12]/;
/** Income tax that a buyer keeps of whoever gives receipts in place of invoices: accountants, landlords, farmers. */
const WITHHELD_TAX = '360';
/** Also other income and assets, which are sold without VAT at times. Exchange differences (646) are no sale. */
const SALES = /^(6[017]|64[0-59]|2[56])/;
/** Stocks, fixed assets, costs and prepaid ones; advances (159, 259, 269) and exchange differences (656) buy nothing. */
const PURCHASES = /^(15[0-8]|[12]8|2[56][0-8]|6[238]|65[0-59]|66|7)/;
const ADVANCES = /^(159|259|269)/;
const PAID_VAT = '191';

interface Line {
  rowNo: number;
  voucher: string;
  code: string;
  debit: number;
  credit: number;
}

/** About as many as are worked through within a frame. */
const LINES_AT_ONCE = 10_000;

/** The vouchers of an uploaded ledger are told by day and document number, those of a journal by type and number. */
function* linesOf(db: Db, batchId: string): Generator<Line[]> {
  const importId = findById({ db }, ledgerBatches, batchId)?.journalImportId;
  const { voucher, lines } = importId
    ? {
        voucher: sql`coalesce(voucher_type, '') || ' ' || coalesce(voucher_no, '')`,
        lines: sql`${journalLines} WHERE import_id = ${importId}`,
      }
    : { voucher: sql`coalesce(document_no, '')`, lines: sql`${ledgerEntries} WHERE batch_id = ${batchId}` };
  const after = (last: number) =>
    db.all<Line>(sql`SELECT row_no AS rowNo, tx_date || ' ' || ${voucher} AS voucher, account_code AS code,
      debit_minor AS debit, credit_minor AS credit
      FROM ${lines} AND row_no > ${last} ORDER BY row_no LIMIT ${LINES_AT_ONCE}`);
  for (let page = after(-1); page.length; page = after(page.at(-1)?.rowNo ?? 0)) yield page;
}

interface Voucher {
  balance: number;
  /** Whether it holds other accounts than customers' or suppliers' own. */
  hasOthers: boolean;
  hasVat: boolean;
  hasWithheldTax: boolean;
  sold: number;
  bought: number;
  /** Advances that its purchases use up. */
  advanced: number;
  /** What it adds to advances: many collect there what an import costs until the goods arrive. */
  filed: number;
  paidVat: number;
  /** All debits but VAT and what customers and suppliers owe. */
  spent: number;
  invoiced: { account: InvoicedAccount; rowNo: number; minor: number }[];
}

const isInvoiced = (account: string): account is InvoicedAccount => account in INVOICED;

/**
 * A bank's fee beside a repayment buys nothing, so purchases make up most of what a supplier is owed. Where the ledger
 * lacks a part of the voucher, nobody can tell.
 */
function isNoInvoice(
  { balance, hasOthers, hasVat, sold, bought }: Voucher,
  line: Voucher['invoiced'][number],
) {
  if (balance || !hasOthers || hasVat) return false;
  return line.account === '120' ? !sold : bought * 2 < line.minor;
}

/**
 * Whoever sells from abroad charges no VAT: he is owed what was bought, or what an advance has left of it, and the buyer
 * reckons any VAT himself. Duties and the levy on imports on credit make the goods dearer, but aren't owed to him.
 */
function isUntaxed(
  { balance, bought, advanced, filed }: Voucher,
  { account, minor }: Voucher['invoiced'][number],
) {
  const goods = bought + Math.max(0, filed - advanced);
  return (
    account === '320' &&
    !balance &&
    [minor, minor + advanced].some((price) => price <= goods && goods < price * 2)
  );
}

/**
 * More VAT than any rate gives of what was spent, apart from goods that bore none, is that of an import: a broker has paid it
 * at customs, with the duties.
 */
const isPaidAtCustoms = ({ balance, paidVat, spent }: Voucher, goods = 0) =>
  !balance && paidVat * 100 > (spent - goods) * Math.max(...VAT_RATES) + ROUNDED_MINOR * 100;

export interface InvoicedRows {
  withoutInvoice: ReadonlySet<number>;
  untaxed: ReadonlySet<number>;
  withheld: ReadonlySet<number>;
  /** Taxes of an import that a broker has paid. */
  customs: ReadonlySet<number>;
  /** The same in one voucher with the goods, if it is a broker's: a part of several suppliers' invoices looks alike. */
  customsOfBroker: ReadonlySet<number>;
}

/** Entries are written once with their batch, so what was found out about it holds. */
const known = new WeakMap<Db, Map<string, InvoicedRows>>();

/**
 * The rows of an upload that stand where invoices do and come from none (repayments, revaluations, transfers), the
 * purchases on which nobody charged VAT, and those of which tax was withheld that takes as much as any VAT adds.
 */
export function* invoicedRows(db: Db, batchId: string): Steps<InvoicedRows> {
  const ofDb = known.get(db) ?? new Map<string, InvoicedRows>();
  known.set(db, ofDb);
  const before = ofDb.get(batchId);
  if (before) return before;
  const vouchers = new Map<string, Voucher>();
  for (const page of linesOf(db, batchId)) {
    for (const { rowNo, voucher: key, code, debit, credit } of page) {
      const account = code.slice(0, 3);
      let voucher = vouchers.get(key);
      if (!voucher) {
        voucher = {
          balance: 0,
          hasOthers: false,
          hasVat: false,
          hasWithheldTax: false,
          sold: 0,
          bought: 0,
          advanced: 0,
          filed: 0,
          paidVat: 0,
          spent: 0,
          invoiced: [],
        };
        vouchers.set(key, voucher);
      }
      voucher.balance += debit - credit;
      if (isInvoiced(account)) {
        const minor = INVOICED[account] === 'debit' ? debit : credit;
        if (minor > 0) voucher.invoiced.push({ account, rowNo, minor });
        continue;
      }
      voucher.hasOthers = true;
      if (VAT.test(account)) voucher.hasVat = true;
      if (account === WITHHELD_TAX && credit > debit) voucher.hasWithheldTax = true;
      if (SALES.test(account)) voucher.sold += credit;
      if (PURCHASES.test(account)) voucher.bought += debit;
      if (ADVANCES.test(account)) {
        voucher.advanced += credit;
        voucher.filed += debit;
      }
      if (account === PAID_VAT) voucher.paidVat += debit;
      else if (!VAT.test(account)) voucher.spent += debit;
    }
    yield;
  }
  const withoutInvoice = new Set<number>();
  const untaxed = new Set<number>();
  const withheld = new Set<number>();
  const customs = new Set<number>();
  const customsOfBroker = new Set<number>();
  yield* forEachInSteps(vouchers.values(), (voucher) => {
    const goods = voucher.invoiced.reduce(
      (sum, line) => sum + (isUntaxed(voucher, line) ? line.minor : 0),
      voucher.advanced,
    );
    for (const line of voucher.invoiced)
      if (isNoInvoice(voucher, line)) withoutInvoice.add(line.rowNo);
      else if (isUntaxed(voucher, line)) {
        untaxed.add(line.rowNo);
        // On one day's lines without numbers the tax may be another supplier's.
        if (voucher.hasWithheldTax && voucher.invoiced.length === 1) withheld.add(line.rowNo);
      } else if (line.account === '320' && isPaidAtCustoms(voucher, goods))
        (isPaidAtCustoms(voucher) ? customs : customsOfBroker).add(line.rowNo);
  });
  const rows = { withoutInvoice, untaxed, withheld, customs, customsOfBroker };
  ofDb.set(batchId, rows);
  return rows;
}
