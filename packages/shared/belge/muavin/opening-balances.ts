// Some programs print what an account was opened with only as its balance, beside no amount.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { ownerOf } from './account-lines.ts';
import { accountOfRow } from './account-rows.ts';
import { letterOfBalance } from './balance-letter.ts';
import { balanceColumn, balanceOf } from './proof.ts';
import type { LedgerLine, RowRules } from './rows.ts';
import { sidedAmount, sideOfWord } from './sided-amount.ts';

/** "Devir", "Önceki dönem bakiyesi", "Geçen yıldan kalan", "Eski borç" */
export const OPENS =
  /\b(devir|devri|devreden|acilis|nakli|nakil)\b|^(?!.*\bvade).*\b(onceki|evvelki|gecen|gecmis|eski|basi|baslangic)\b.*\b(bakiye|donem|ay|yil|borc|alacak|hesap|kalan)/;

const minorOf = (cell: Cell): number => Math.round((readNumber(cell).value?.toNumber() ?? 0) * 100);

/** The columns of debit and of credit balances, which may be one. */
function balanceColumns(rows: readonly Row[], rules: Pick<RowRules, 'headerRow' | 'mapping'>) {
  const one = balanceColumn(rows, rules);
  if (one !== undefined) return { debit: one, credit: one };
  const headings = Array.from(rows[rules.headerRow] ?? [], (heading) => foldText(cellText(heading)));
  const [debit, credit] = [/^borc(lu)? bakiye/, /^alacak(li)? bakiye/].map((side) =>
    headings.findIndex((heading) => side.test(heading)),
  );
  return debit === undefined || credit === undefined || debit < 0 || credit < 0 ? null : { debit, credit };
}

interface Opening {
  at: number;
  balance: number;
  isNamed: boolean;
}

/** The rows, with such a balance written as the amount of its side: its column or letter tells which, or what follows. */
export function* withOpeningBalances(
  rows: readonly Row[],
  { headerRow, mapping, amountSide, printed }: RowRules,
): Steps<readonly Row[]> {
  const { debit, credit, amount, side: sides } = mapping;
  if (
    !balanceColumns(rows, { headerRow, mapping }) ||
    (amount === undefined && (debit === undefined || credit === undefined))
  )
    return rows;
  const netOf = (row: Row) => {
    if (amount === undefined) return minorOf(row[debit ?? -1]) - minorOf(row[credit ?? -1]);
    const { amount: own, side } = sidedAmount(row[amount]);
    const isDebit = (side ?? (sides === undefined ? amountSide : sideOfWord(row[sides]))) !== 'alacak';
    return isDebit ? minorOf(own) : -minorOf(own);
  };
  const write = (row: Cell[], ofCredit: boolean, balance: number) => {
    if (amount === undefined) row[(ofCredit ? credit : debit) ?? -1] = balance;
    else if (sides === undefined) row[amount] = ofCredit === (amountSide === 'alacak') ? balance : -balance;
    else [row[amount], row[sides]] = [balance, ofCredit ? 'A' : 'B'];
  };
  const balanceIn = (row: Row) => printed?.(row).balance ?? null;
  const codeOf = (row: Row) =>
    [mapping.accountCode, mapping.counterpartyCode].map((at) => cellText(row[at ?? -1])).join(' ');
  const written = [...rows];
  let opening: Opening | undefined;
  let hasMoved = false;
  let last: { net: number; balance: number | null } | undefined;
  let code = '';
  const isCredit = (row: Row, follows: (from: number) => boolean, balance: number) => {
    const side = printed?.(row).side;
    return side ? side < 0 : follows(-balance) && !follows(balance);
  };
  const open = (next?: { net: number; balance: number | null }) => {
    if (!opening) return;
    const { at, balance, isNamed } = opening;
    opening = undefined;
    const follows = (from: number) => next !== undefined && Math.abs(from + next.net) === next.balance;
    if (!isNamed && !follows(balance) && !follows(-balance)) return;
    const row = [...(rows[at] ?? [])];
    write(row, isCredit(row, follows, balance), balance / 100);
    written[at] = row;
  };
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    if (at <= headerRow || isEmptyRow(row)) return;
    const own = codeOf(row);
    const isOther = own !== code && own.trim() !== '';
    const net = netOf(row);
    // Most rows are further movements of an account that has begun.
    const balance = balanceIn(row);
    if (isOther || (!net && !balance && accountOfRow(row, mapping))) {
      open();
      hasMoved = false;
      code = own;
    }
    if (net) {
      last = { net, balance };
      open(last);
      hasMoved = true;
    } else if (balance && !opening) {
      const isNamed = row.some((cell) => typeof cell === 'string' && OPENS.test(foldText(cell)));
      if (!hasMoved) opening = { at, balance, isNamed };
      else if (isNamed && balance !== last?.balance) {
        // A list that begins with its newest line ends with its opening.
        opening = { at, balance, isNamed: false };
        open(last);
      }
    }
  });
  open();
  return written;
}

interface PrintedBalance {
  balance: number | null;
  /** Debit or credit, where something tells it. */
  side: 1 | -1 | null;
}

/** Both sides added up so far tell the balance, too. */
function netOfSums(headings: Row, mapping: RowRules['mapping']): ((row: Row) => PrintedBalance) | null {
  const used = Object.values(mapping);
  const columnOf = (side: RegExp) =>
    headings.findIndex((heading, column) => {
      const words = foldText(cellText(heading));
      return !used.includes(column) && side.test(words) && /toplam|kumulatif/.test(words);
    });
  const [debit, credit] = [columnOf(/borc/), columnOf(/alacak/)];
  if (debit < 0 || credit < 0) return null;
  return (row) => {
    if (!readNumber(row[debit]).value && !readNumber(row[credit]).value) return { balance: null, side: null };
    const net = minorOf(row[debit]) - minorOf(row[credit]);
    return { balance: Math.abs(net), side: net ? (net > 0 ? 1 : -1) : null };
  };
}

/** Several proofs ask each row of a long ledger. */
function onceForEach(read: (row: Row) => PrintedBalance): (row: Row) => PrintedBalance {
  const known = new WeakMap<Row, PrintedBalance>();
  return (row) => {
    const found = known.get(row) ?? read(row);
    known.set(row, found);
    return found;
  };
}

/** "610,00 A", "-610,00", or in a column of its own. */
export function printedBalances(
  rows: readonly Row[],
  rules: Pick<RowRules, 'headerRow' | 'mapping'>,
): ((row: Row) => PrintedBalance) | null {
  const columns = balanceColumns(rows, rules);
  if (!columns) return netOfSums(rows[rules.headerRow] ?? [], rules.mapping);
  const letters = letterOfBalance(rows, rules.headerRow, columns.debit, Object.values(rules.mapping));
  return onceForEach((row) => {
    const [ofDebit, ofCredit] = [balanceOf(row[columns.debit]), balanceOf(row[columns.credit])];
    if (columns.debit !== columns.credit)
      return { balance: ofDebit || (ofCredit ?? ofDebit), side: ofDebit ? 1 : ofCredit ? -1 : null };
    const printed = cellText(row[columns.debit]);
    const side = sidedAmount(printed).side ?? (letters === undefined ? null : sideOfWord(row[letters]));
    if (side) return { balance: ofDebit, side: side === 'alacak' ? -1 : 1 };
    return { balance: ofDebit, side: /^\W*-|-$/.test(printed) ? -1 : null };
  });
}

interface Step extends PrintedBalance {
  line: LedgerLine;
  net: number;
}

interface OpeningProof {
  opening: number;
  /** How many of the account's printed balances follow from it, less how many don't. */
  proven: number;
  count: number;
  /** Of them those that are printed, not a zero that was left blank. */
  printed: number;
}

function provenBy(opening: number, steps: readonly Step[]): OpeningProof {
  let [balance, proven, count, shown] = [opening, 0, 0, 0];
  for (const step of steps) {
    const next = balance + step.net;
    // A balance of zero may be left blank.
    const printed = step.balance ?? (next === 0 ? 0 : null);
    if (printed === null) balance = next;
    // A line that leaves the balance as it was is no movement.
    else if (Math.abs(next) === printed || Math.abs(balance) !== printed) {
      count++;
      const proof = Math.abs(next) === printed ? 1 : -1;
      proven += proof;
      if (step.balance !== null) shown += proof;
      balance = next < 0 ? -printed : printed;
    }
  }
  return { opening, proven, count, printed: shown };
}

const OWN_SIDE: readonly (readonly [RegExp, 1 | -1])[] = [
  [/^[12]/, 1],
  [/^[345]/, -1],
];

/** What an account had before its first movement: the balance beside that less its amount. */
function openingOf(steps: readonly Step[]): OpeningProof {
  const at = steps.findIndex(({ balance }) => balance !== null);
  const first = steps[at];
  const none = { opening: 0, proven: 0, count: 0, printed: 0 };
  if (!first) return none;
  const moved = steps.slice(0, at + 1).reduce((sum, { net }) => sum + net, 0);
  const own = first.side ?? OWN_SIDE.find(([code]) => code.test(first.line.accountCode))?.[1];
  const sides = own ? [own, -own] : moved < 0 ? [-1, 1] : [1, -1];
  const openings = [0, ...sides.map((side) => side * (first.balance ?? 0) - moved)];
  const [best = none] = openings
    .map((opening) => provenBy(opening, steps))
    .sort((a, b) => b.printed - a.printed);
  return best;
}

/**
 * What accounts had before their first movement, where no row says so and the balances beside the movements go on from it:
 * each stands before the line with which its account begins.
 */
export function* unprintedOpenings(
  lines: readonly LedgerLine[],
  printed: (line: LedgerLine) => PrintedBalance,
  opens: Pick<LedgerLine, 'rowNo' | 'txDate'>,
  known: ReadonlySet<LedgerLine>,
): Steps<ReadonlyMap<LedgerLine, LedgerLine>> {
  const accounts = new Map<string, Step[]>();
  yield* forEachInSteps(lines, (line) => {
    const key = ownerOf(line);
    const step = { line, net: Number(line.debitMinor - line.creditMinor), ...printed(line) };
    const steps = accounts.get(key);
    if (steps) steps.push(step);
    else accounts.set(key, [step]);
  });
  const found = new Map<LedgerLine, LedgerLine>();
  let [further, odd] = [0, 0];
  yield* forEachInSteps(accounts.values(), (steps) => {
    const [first, last] = [steps[0], steps.at(-1)];
    if (!first || !last) return;
    const isReversed = first.line.txDate > last.line.txDate;
    const { opening, proven, count } = openingOf(isReversed ? steps.toReversed() : steps);
    const isProven = proven > count / 2;
    if (steps.length > 1) {
      // Several movements that come to the only balance below them prove it as well.
      further += Math.max(opening ? proven - 1 : proven, 0);
      odd += isProven ? 0 : 1;
    }
    if (!opening || !isProven || steps.some((step) => known.has(step.line))) return;
    const { line } = isReversed ? last : first;
    const minor = BigInt(opening);
    found.set(line, {
      ...line,
      ...opens,
      debitMinor: minor > 0n ? minor : 0n,
      creditMinor: minor < 0n ? -minor : 0n,
      documentNo: null,
      description: 'Devreden bakiye',
    });
  });
  // Beside single movements another figure may stand: what is left of each invoice, or the balance of all accounts.
  return further > odd || (lines.length === 1 && isLeftOver(lines[0], printed)) ? found : new Map();
}

/** Beside a single amount a smaller figure may be what is open of it. */
function isLeftOver(line: LedgerLine | undefined, printed: (line: LedgerLine) => PrintedBalance): boolean {
  if (!line) return false;
  const { balance } = printed(line);
  const size = Math.abs(Number(line.debitMinor - line.creditMinor));
  return balance !== null && (balance > size || (balance === 0 && line.creditMinor > 0n));
}
