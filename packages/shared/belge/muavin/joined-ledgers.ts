// Many programs write each account's movements, or each month's, on a sheet of its own.
import { isOfMonth, type SheetPart, withJoinedSheet } from '../../sheets/best-sheet.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { accountAbove, beginsWithCode } from './account-rows.ts';
import { detectLedgerLayout, LEDGER_SAMPLE_ROWS } from './layout.ts';
import { CARRIED_FORWARD, dayOfLine } from './rows.ts';

const isCarried = (cell: Cell) => typeof cell === 'string' && CARRIED_FORWARD.test(foldText(cell));

/** The workbook with one more sheet for all of its ledger, unless a later part begins with the balances of an earlier. */
export function withJoinedLedgers(sheets: readonly SheetData[]): readonly SheetData[] {
  if (sheets.length < 2) return sheets;
  const seen = new Set<string>();
  const namesAccount = new Map<string, boolean>();
  const isPart = (part: SheetPart) => {
    const mapping = detectLedgerLayout(part.rows)?.mapping ?? {};
    const above = accountAbove(part.rows.slice(0, LEDGER_SAMPLE_ROWS), mapping);
    const column = mapping.accountCode ?? mapping.counterpartyCode ?? -1;
    namesAccount.set(part.name, column >= 0 || above !== undefined);
    const onSheet = above?.accountCode ?? above?.counterpartyCode ?? (isOfMonth(part) ? '' : part.name);
    const accountOf = (row: Row) => cellText(row[column]) || onSheet;
    const below = part.rows.slice(part.headerRow + 1);
    const isRepeated = below.some(
      (row) => seen.has(accountOf(row)) && dayOfLine(row[mapping.date ?? -1]) && row.some(isCarried),
    );
    for (const row of below) seen.add(accountOf(row));
    return !isRepeated && (namesAccount.get(part.name) || beginsWithCode(part.name) || isOfMonth(part));
  };
  return withJoinedSheet(sheets, detectLedgerLayout, isPart, (part, isFirst) => [
    // Some name the account only on the tab.
    ...(namesAccount.get(part.name) || !beginsWithCode(part.name) ? [] : [[`Hesap Kodu: ${part.name}`]]),
    ...(isFirst ? [] : part.rows.slice(0, part.headerRow)),
  ]);
}
