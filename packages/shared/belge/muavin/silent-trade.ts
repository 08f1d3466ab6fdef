// A ledger without words and numbers: what was traded on the day on which its accounts were opened.
import { holdsEquityAndAssets } from '../yevmiye/line-class.ts';

export interface SilentLine {
  rowNo: number;
  accountCode: string;
  /** The counterparty's code, or the account's where it has none. */
  key: string;
  /** Its debit less its credit, in kuruş. */
  netMinor: number;
}

const PARTY = /^[13]20/;
const VAT = /^[13]91/;
/** A year is opened without them. */
const TURNOVER = /^[67]/;
/** What is sold or bought. */
const GOODS = /^([67]|15[0-8]|18|2[568])/;
const HIGHEST_RATE = 20;

/** Whether VAT at a whole rate is what an invoice holds beside its base. */
function isVatOf(vatMinor: number, totalMinor: number): boolean {
  const base = Math.abs(totalMinor) - Math.abs(vatMinor);
  const rate = Math.round((Math.abs(vatMinor) * 100) / base);
  return (
    base > 0 && rate > 0 && rate <= HIGHEST_RATE && Math.round((base * rate) / 100) === Math.abs(vatMinor)
  );
}

/** The lines of vouchers that even out and hold turnover or VAT, where the ledger lists voucher after voucher. */
function ofVouchers(lines: readonly SilentLine[]): SilentLine[] {
  const found: SilentLine[] = [];
  let voucher: SilentLine[] = [];
  let rest = 0;
  for (const line of lines) {
    voucher.push(line);
    rest += line.netMinor;
    if (rest) continue;
    const codes = voucher.map(({ accountCode }) => accountCode);
    if (codes.some((code) => TURNOVER.test(code) || VAT.test(code)) && !holdsEquityAndAssets(codes))
      found.push(...voucher);
    voucher = [];
  }
  return found;
}

/** An invoice's lines, where the ledger lists account after account: its base, its VAT and what is owed for it. */
function* invoicesAmong(lines: readonly SilentLine[]): Generator<SilentLine[]> {
  const open = new Set(lines);
  const ofAmount = Map.groupBy(
    lines.filter(({ accountCode }) => PARTY.test(accountCode)),
    ({ netMinor }) => netMinor,
  );
  const owedFor = (netMinor: number) => ofAmount.get(-netMinor)?.findLast((line) => open.has(line));
  const take = (...invoice: SilentLine[]) => {
    for (const line of invoice) open.delete(line);
    return invoice;
  };
  const goods = lines.filter(({ accountCode }) => GOODS.test(accountCode));
  for (const vat of lines.filter(({ accountCode }) => VAT.test(accountCode))) {
    const base = goods.find(
      (line) =>
        open.has(line) &&
        isVatOf(vat.netMinor, vat.netMinor + line.netMinor) &&
        owedFor(vat.netMinor + line.netMinor),
    );
    const owed = base
      ? owedFor(vat.netMinor + base.netMinor)
      : // The ledger may lack the accounts of goods.
        !goods.length &&
        lines.findLast(
          (line) =>
            open.has(line) &&
            PARTY.test(line.accountCode) &&
            line.netMinor < 0 === vat.netMinor > 0 &&
            isVatOf(vat.netMinor, line.netMinor),
        );
    if (owed) yield take(vat, owed, ...(base ? [base] : []));
  }
  for (const line of goods) {
    const owed = open.has(line) && TURNOVER.test(line.accountCode) && owedFor(line.netMinor);
    if (owed) yield take(line, owed);
  }
}

/** What an account's lines hold beyond the balance that the last year left on it. */
function* beyondBalances(
  lines: readonly SilentLine[],
  lastBalance: (key: string) => number | undefined,
): Generator<SilentLine[]> {
  const unknown: SilentLine[][] = [];
  let goOn = false;
  for (const [key, own] of Map.groupBy(lines, (line) => line.key)) {
    const balance = lastBalance(key);
    if (!balance) {
      if (own.some(({ accountCode }) => PARTY.test(accountCode))) unknown.push(own);
      continue;
    }
    let rest = balance;
    const opened = own.findIndex(({ netMinor }) => {
      rest -= netMinor;
      return rest === 0;
    });
    if (opened < 0) continue;
    goOn = true;
    yield own.slice(opened + 1);
  }
  // Where the others go on under their codes, an account that had none was opened by what moved on it.
  if (goOn) yield* unknown;
}

/** Of a year's first day: the rows that open no account. */
export function tradedSilently(
  lines: readonly SilentLine[],
  lastBalance: (key: string) => number | undefined,
): Set<number> {
  const traded = new Set(ofVouchers(lines));
  const rest = () => lines.filter((line) => !traded.has(line));
  for (const invoice of invoicesAmong(rest())) for (const line of invoice) traded.add(line);
  for (const own of beyondBalances(rest(), lastBalance)) for (const line of own) traded.add(line);
  return new Set(Array.from(traded, ({ rowNo }) => rowNo));
}
