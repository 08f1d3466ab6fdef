import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import type { Decimal } from '../../../money/decimal.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { readAccountRow } from './account-rows.ts';
import { withOpeningBalances, withPlainCredits } from './balances.ts';
import {
  detectMizanHeader,
  MIZAN_COLUMNS,
  type MizanColumn,
  type MizanColumns,
  type MizanHeader,
} from './header.ts';
import { isParentOf } from './leaf-selection.ts';
import { detectProgram } from './program.ts';
import { totalsOf } from './totals.ts';

/** No sheet has the headings of a trial balance. */
export class MizanFormatError extends Error {
  override name = 'MizanFormatError';

  constructor() {
    super(
      'Mizan başlık satırı bulunamadı. Dosyada "Hesap Kodu" ile "Borç/Alacak" (veya "Borç Bakiyesi/Alacak Bakiyesi") kolonları olan bir sayfa bulunmalıdır.',
    );
  }
}

/** Merged headings cover at most this many columns. */
const WIDEST_HEADING = 4;

/** Headings that are repeated on each printed page say nothing of where the amounts stand. */
const isFilled = (key: MizanColumn, cell: Cell) =>
  key === 'name' || key === 'side' ? cellText(cell) !== '' : /\d/.test(cellText(cell));

/** A merged heading covers several columns, of which reports fill one: the first that holds anything. */
function filledColumns(headings: Row, body: readonly Row[], found: MizanColumns): MizanColumns {
  const taken = new Set(Object.values(found));
  const filledColumn = (key: MizanColumn, column: number) => {
    const heading = cellText(headings[column]);
    const covered = [column];
    for (let next = column + 1; covered.length < WIDEST_HEADING && !taken.has(next); next++) {
      const text = cellText(headings[next]);
      if (text && text !== heading) break;
      covered.push(next);
    }
    if (covered.length === 1) return column;
    return (
      covered.find((index) =>
        body.some((row) => isFilled(key, row[index]) && cellText(row[index]) !== cellText(headings[index])),
      ) ?? column
    );
  };
  const columns: MizanColumns = {};
  for (const key of MIZAN_COLUMNS) {
    const column = found[key];
    if (column !== undefined) columns[key] = filledColumn(key, column);
  }
  return columns;
}

const SIDE_CELL = /^\(?([ab]|borc|alacak)\)?$/;

/** "Bakiye" merged over the amount and its side, or over the balances of both sides. */
function withSecondBalance(headings: Row, body: readonly Row[], columns: MizanColumns): MizanColumns {
  const { debitBalance, creditBalance, side } = columns;
  if (debitBalance === undefined || creditBalance !== undefined || side !== undefined) return columns;
  const next = debitBalance + 1;
  const isCovered = ['', cellText(headings[debitBalance])].includes(cellText(headings[next]));
  if (!isCovered || Object.values(columns).includes(next)) return columns;
  if (body.some((row) => SIDE_CELL.test(foldChars(cellText(row[next]))))) return { ...columns, side: next };
  return body.some((row) => parseAmount(row[next])) ? { ...columns, creditBalance: next } : columns;
}

type RowNote = ParsedMizan['skippedRows'][number];

/** The rows "1" and "10" above 100 repeat the accounts of their class and group. */
function withoutGroupTotals(lines: readonly ParsedMizanLine[], skippedRows: RowNote[]): ParsedMizanLine[] {
  const groups = new Set<string>();
  for (const { accountCode } of lines)
    if (/^\d{3}/.test(accountCode)) groups.add(accountCode.slice(0, 1)).add(accountCode.slice(0, 2));
  return lines.filter(({ accountCode, rowNo }) => {
    if (!groups.has(accountCode)) return true;
    skippedRows.push({ rowNo, reason: 'Hesap sınıfı ya da grubu toplamı.', total: true });
    return false;
  });
}

function readSheet(sheet: SheetData, header: MizanHeader, kaynakProgram: string | null): ParsedMizan {
  const body = sheet.rows.slice(header.rowNo);
  const headings = sheet.rows[header.rowNo - 1] ?? [];
  const columns = withSecondBalance(headings, body, filledColumns(headings, body, header.columns));
  const accounts: ParsedMizanLine[] = [];
  const skippedRows: RowNote[] = [];
  const parseErrors: ParsedMizan['parseErrors'] = [];
  const openings = new Map<number, Decimal>();
  let lastWithoutAmounts: ParsedMizanLine | undefined;
  for (const [index, cells] of body.entries()) {
    const rowNo = header.rowNo + index + 1;
    const row = readAccountRow(cells, rowNo, columns);
    if (row.kind === 'atlandi') skippedRows.push({ rowNo, reason: row.reason });
    if (row.kind === 'okunamadi') parseErrors.push({ rowNo, message: row.message });
    if (row.kind !== 'hesap') continue;
    if (lastWithoutAmounts && isParentOf(lastWithoutAmounts.accountCode, row.line.accountCode)) {
      accounts.pop();
      skippedRows.push({ rowNo: lastWithoutAmounts.rowNo, reason: 'Tutarı olmayan üst hesap başlığı.' });
    }
    accounts.push(row.line);
    if (!row.opening.isZero()) openings.set(rowNo, row.opening);
    lastWithoutAmounts = row.hasAmounts ? undefined : row.line;
  }
  const lines = withPlainCredits(withOpeningBalances(withoutGroupTotals(accounts, skippedRows), openings));
  return {
    lines,
    ...totalsOf(lines),
    kaynakProgram,
    skippedRows: skippedRows.sort((a, b) => a.rowNo - b.rowNo),
    parseErrors,
    sheetName: sheet.name,
    headerRowNo: header.rowNo,
    columns,
  };
}

/** Reads the first sheet that has the headings of a trial balance. */
export function parseMizanMatrix(
  sheets: readonly SheetData[],
  options: { detectProgram: boolean },
): ParsedMizan {
  for (const sheet of sheets) {
    const header = detectMizanHeader(sheet.rows);
    if (!header) continue;
    return readSheet(sheet, header, options.detectProgram ? detectProgram(sheet, header.rowNo) : null);
  }
  throw new MizanFormatError();
}
