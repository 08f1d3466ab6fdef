// Some programs print what an account was opened with only as its balance, beside no amount.
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { readNumber } from '../../sheets/list-cells.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { accountOfRow } from './account-rows.ts';
import { balanceColumn, balanceOf } from './proof.ts';
import type { RowRules } from './rows.ts';

const OPENS =
  /\b(devir|devri|devreden|acilis|nakli|nakil)\b|\b(onceki|evvelki|gecen|gecmis|basi|baslangic)\b.*\b(bakiye|donem|ay|yil)/;

const minorOf = (cell: Cell): number => Math.round((readNumber(cell).value?.toNumber() ?? 0) * 100);

/** The rows, with such a balance written as the amount of its side: what follows, or its letter, tells which. */
export function* withOpeningBalances(
  rows: readonly Row[],
  { headerRow, mapping }: Pick<RowRules, 'headerRow' | 'mapping'>,
): Steps<readonly Row[]> {
  const { debit, credit } = mapping;
  const column = balanceColumn(rows, { headerRow, mapping });
  if (debit === undefined || credit === undefined || column === undefined) return rows;
  const codeOf = (row: Row) =>
    [mapping.accountCode, mapping.counterpartyCode].map((at) => cellText(row[at ?? -1])).join(' ');
  const written = [...rows];
  let opening: { at: number; balance: number } | undefined;
  let hasMoved = false;
  let code = '';
  const open = (next?: { net: number; balance: number | null }) => {
    if (!opening) return;
    const { at, balance } = opening;
    opening = undefined;
    const row = [...(rows[at] ?? [])];
    const printed = cellText(row[column]);
    const follows = (from: number) => next !== undefined && Math.abs(from + next.net) === next.balance;
    const isCredit =
      /\d ?\(?A\)?$/i.test(printed) ||
      (!/\d ?\(?B\)?$/i.test(printed) && (/^\W*-/.test(printed) || (follows(-balance) && !follows(balance))));
    row[isCredit ? credit : debit] = balance / 100;
    written[at] = row;
  };
  yield* forEachInSteps(rows.entries(), ([at, row]) => {
    if (at <= headerRow || isEmptyRow(row)) return;
    const balance = balanceOf(row[column]);
    const net = minorOf(row[debit]) - minorOf(row[credit]);
    const isOther = codeOf(row) !== code && codeOf(row).trim() !== '';
    if (isOther || (!net && balance === null && accountOfRow(row, mapping))) {
      open();
      hasMoved = false;
      code = codeOf(row);
    }
    if (minorOf(row[debit]) || minorOf(row[credit])) {
      open({ net, balance });
      hasMoved = true;
    } else if (
      balance &&
      !hasMoved &&
      !opening &&
      row.some((cell) => typeof cell === 'string' && OPENS.test(foldText(cell)))
    )
      opening = { at, balance };
  });
  open();
  return written;
}
