import { DELIMITERS } from '../../../sheets/csv.ts';
import { readDate } from '../../../sheets/list-cells.ts';
import { normalizeText } from '../../../sheets/sheet.ts';
import { parseNumberTR } from '../../../text/number-cell.ts';
import { isMoneyOut, namesDate, type StatementColumns, statementColumns } from './columns.ts';
import {
  bareAmount,
  EkstreFormatError,
  type EkstreParseResult,
  ibanEndOf,
  moneyOut,
  NO_DESCRIPTION,
  type ParsedMovement,
  periodOfMovements,
  readMinor,
  type SkippedRow,
} from './parsed.ts';

/** Only quotes around a whole cell protect a delimiter: descriptions hold stray ones. */
function cutterOf(delimiter: string): (line: string) => string[] {
  const cell = new RegExp(`(?: *"((?:[^"]|"")*)" *|([^${delimiter}]*))${delimiter}`, 'gy');
  return (line) =>
    Array.from(`${line}${delimiter}`.matchAll(cell), ([, quoted, plain]) =>
      normalizeText(quoted?.replaceAll('""', '"') ?? plain),
    );
}

const CUTTERS = DELIMITERS.map(cutterOf);

/** The heading row tells the delimiter too: the titles above it may hold none. */
function findHeader(lines: readonly string[]) {
  for (const [index, line] of lines.entries()) {
    if (!namesDate(line)) continue;
    const cut = CUTTERS.reduce((best, other) => (other(line).length > best(line).length ? other : best));
    const columns = statementColumns(cut(line));
    if (columns) return { index, cut, columns };
  }
  throw new EkstreFormatError(
    'Ekstre başlığı tanınamadı. Beklenen kolonlar: Tarih + Tutar (işaretli) YA DA Tarih + Borç/Alacak (Çıkan/Giren). Açıklama ve Bakiye isteğe bağlıdır.',
  );
}

function amountOf(cell: (column: keyof StatementColumns) => string): number | null {
  if (cell('amount')) {
    const amount = readMinor(cell('amount'));
    return amount !== null && isMoneyOut(cell('side')) ? moneyOut(amount) : amount;
  }
  const [debit, credit] = [readMinor(cell('debit')), readMinor(cell('credit'))];
  if (debit) return moneyOut(debit);
  if (credit) return Math.abs(credit);
  // The zero of one column must not hide the other's unreadable amount.
  const unreadable = (['debit', 'credit'] as const).some(
    (column) => parseNumberTR(bareAmount(cell(column))).error,
  );
  return unreadable ? null : (debit ?? credit);
}

export function parseEkstreCsvText(text: string): EkstreParseResult {
  const rows = text
    .replace(/^\ufeff/, '')
    .split(/\r\n|\n|\r/)
    .filter((line) => line.trim());
  if (rows.length < 2)
    throw new EkstreFormatError('Ekstre CSV boş görünüyor (en az başlık + 1 hareket satırı gerekir).');
  const { index: header, cut, columns } = findHeader(rows);
  const lines: ParsedMovement[] = [];
  const errors: SkippedRow[] = [];
  for (const [index, row] of rows.entries()) {
    const cells = index > header ? cut(row) : [];
    if (!cells.some(Boolean)) continue;
    const cell = (column: keyof StatementColumns) => cells[columns[column]] ?? '';
    const [rowNo, txDate, amountMinor] = [index + 1, readDate(cell('date')), amountOf(cell)];
    if (!txDate) errors.push({ rowNo, message: `Tarih okunamadı: "${cell('date')}"` });
    else if (amountMinor === null) errors.push({ rowNo, message: 'Tutar okunamadı.' });
    else if (amountMinor)
      lines.push({
        rowNo,
        txDate,
        amountMinor,
        description: cell('description') || NO_DESCRIPTION,
        counterparty: cell('counterparty') || null,
        balanceAfterMinor: readMinor(cell('balance')),
      });
  }
  const period = periodOfMovements(lines, 'Ekstrede okunabilir hareket satırı bulunamadı (0 satır).');
  const closingMinor = lines.findLast(({ txDate }) => txDate === period.periodEnd)?.balanceAfterMinor ?? null;
  const accountEnd = ibanEndOf(rows.slice(0, header).join('\n'));
  const balances = { openingMinor: null, closingMinor };
  return { format: 'CSV', lines, currency: null, accountEnd, ...balances, ...period, errors };
}
