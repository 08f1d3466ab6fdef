// Some programs print what an account was opened with only as its balance, beside no amount.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { accountOfRow } from './account-rows.ts';
import { sideOfWord } from './layout.ts';
import { balanceColumn, balanceOf } from './proof.ts';
import type { RowRules } from './rows.ts';

const OPENS =
  /\b(devir|devri|devreden|acilis|nakli|nakil)\b|\b(onceki|evvelki|gecen|gecmis|basi|baslangic)\b.*\b(bakiye|donem|ay|yil)/;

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
  { headerRow, mapping, amountSide }: RowRules,
): Steps<readonly Row[]> {
  const { debit, credit, amount, side } = mapping;
  const columns = balanceColumns(rows, { headerRow, mapping });
  if (!columns || (amount === undefined && (debit === undefined || credit === undefined))) return rows;
  const netOf = (row: Row) => {
    if (amount === undefined) return minorOf(row[debit ?? -1]) - minorOf(row[credit ?? -1]);
    const isDebit = (side === undefined ? amountSide : sideOfWord(row[side])) !== 'alacak';
    return isDebit ? minorOf(row[amount]) : -minorOf(row[amount]);
  };
  const write = (row: Cell[], ofCredit: boolean, balance: number) => {
    if (amount === undefined) row[(ofCredit ? credit : debit) ?? -1] = balance;
    else if (side === undefined) row[amount] = ofCredit === (amountSide === 'alacak') ? balance : -balance;
    else [row[amount], row[side]] = [balance, ofCredit ? 'A' : 'B'];
  };
  const balanceIn = (row: Row) => balanceOf(row[columns.debit]) || balanceOf(row[columns.credit]);
  const codeOf = (row: Row) =>
    [mapping.accountCode, mapping.counterpartyCode].map((at) => cellText(row[at ?? -1])).join(' ');
  const written = [...rows];
  let opening: Opening | undefined;
  let hasMoved = false;
  let last: { net: number; balance: number | null } | undefined;
  let code = '';
  const isCredit = (row: Row, follows: (from: number) => boolean, balance: number) => {
    if (columns.debit !== columns.credit) return !balanceOf(row[columns.debit]);
    const printed = cellText(row[columns.debit]);
    if (/\d ?\(?[BA]\)?$/i.test(printed)) return /A\)?$/i.test(printed);
    return /^\W*-/.test(printed) || (follows(-balance) && !follows(balance));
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
