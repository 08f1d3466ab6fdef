import { DELIMITERS } from '../../../sheets/csv.ts';
import { readDate } from '../../../sheets/list-cells.ts';
import { normalizeText } from '../../../sheets/sheet.ts';
import { parseNumberTR } from '../../../text/number-cell.ts';
import { namesDate, type StatementColumns, statementColumns } from './columns.ts';
import {
  bareAmount,
  EkstreFormatError,
  type EkstreParseResult,
  ibanEndOf,
  NO_DESCRIPTION,
  type ParsedMovement,
  periodOfMovements,
  readMinor,
  type SkippedRow,
  type StatementReading,
} from './parsed.ts';
import { readAmounts } from './proof.ts';

/** Only quotes around a whole cell protect a delimiter: descriptions hold stray ones. */
function cutterOf(delimiter: string): (line: string) => string[] {
  const cell = new RegExp(`(?: *"((?:[^"]|"")*)" *|([^${delimiter}]*))${delimiter}`, 'gy');
  return (line) =>
    Array.from(`${line}${delimiter}`.matchAll(cell), ([, quoted, plain]) =>
      normalizeText(quoted?.replaceAll('""', '"') ?? plain),
    );
}

const CUTTERS = DELIMITERS.map(cutterOf);

const noHeader = () =>
  new EkstreFormatError(
    'Ekstre başlığı tanınamadı. Beklenen kolonlar: Tarih + Tutar (işaretli) YA DA Tarih + Borç/Alacak (Çıkan/Giren). Açıklama ve Bakiye isteğe bağlıdır.',
  );

/** The heading row tells the delimiter too: the titles above it may hold none. */
function findHeader(lines: readonly string[]) {
  for (const balanceIsEnough of [false, true])
    for (const [index, line] of lines.entries()) {
      if (!namesDate(line)) continue;
      const cut = CUTTERS.reduce((best, other) => (other(line).length > best(line).length ? other : best));
      const headings = cut(line);
      const columns = statementColumns(headings, balanceIsEnough);
      if (columns) return { index, cut, headings, columns };
    }
  throw noHeader();
}

/** What can't be read isn't nothing: a zero beside it must not hide it. */
const isUnreadable = (cell: string | undefined) => Boolean(parseNumberTR(bareAmount(cell ?? '')).error);

/** Each way to read a table of movements; more than one where neither balances nor headings choose. */
export function readEkstreTable(text: string): StatementReading[] {
  const rows = text
    .replace(/^\ufeff/, '')
    .split(/\r\n|\n|\r/)
    .filter((line) => line.trim());
  if (rows.length < 2)
    throw new EkstreFormatError('Ekstre CSV boş görünüyor (en az başlık + 1 hareket satırı gerekir).');
  const { index: header, cut, headings, columns } = findHeader(rows);
  const dated: { rowNo: number; txDate: string; cells: string[] }[] = [];
  const undated: SkippedRow[] = [];
  const others = rows.slice(0, header).flatMap(cut);
  for (const [index, row] of rows.entries()) {
    const cells = index > header ? cut(row) : [];
    if (!cells.some(Boolean)) continue;
    const day = cells[columns.date] ?? '';
    const [rowNo, txDate] = [index + 1, readDate(day)];
    if (txDate) dated.push({ rowNo, txDate, cells });
    else {
      undated.push({ rowNo, message: `Tarih okunamadı: "${day}"` });
      others.push(...cells);
    }
  }
  const accountEnd = ibanEndOf(rows.slice(0, header).join('\n'));
  const table = { headings, columns, rows: dated, others: others.flatMap((cell) => readMinor(cell) ?? []) };
  const readings = readAmounts(table);
  if (!readings.length) throw noHeader();
  return readings.map(({ source, amounts, balances, label, currency }) => {
    const lines: ParsedMovement[] = [];
    const unread: SkippedRow[] = [];
    for (const [index, { rowNo, txDate, cells }] of dated.entries()) {
      const amountMinor = amounts[index];
      const cell = (column: keyof StatementColumns) => cells[columns[column]] ?? '';
      if (amountMinor)
        lines.push({
          rowNo,
          txDate,
          amountMinor,
          description: cell('description') || NO_DESCRIPTION,
          counterparty: cell('counterparty') || null,
          balanceAfterMinor: balances[index] ?? null,
        });
      else if (amountMinor === null || source.some((column) => isUnreadable(cells[column])))
        unread.push({ rowNo, message: 'Tutar okunamadı.' });
    }
    const period = periodOfMovements(lines, 'Ekstrede okunabilir hareket satırı bulunamadı (0 satır).');
    const closingMinor =
      lines.findLast(({ txDate }) => txDate === period.periodEnd)?.balanceAfterMinor ?? null;
    const errors = [...undated, ...unread].sort((a, b) => a.rowNo - b.rowNo);
    const found = { lines, accountEnd, openingMinor: null, closingMinor, ...period, errors };
    return { label, amountCurrency: currency, format: 'CSV', currency: null, ...found };
  });
}

/** The likeliest reading. */
export function parseEkstreCsvText(text: string): EkstreParseResult {
  const [first] = readEkstreTable(text);
  if (!first) throw noHeader();
  return first;
}
