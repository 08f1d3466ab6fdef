// Where money counts once it has come, a column that nobody read may tell which of it hasn't.
import { isTicked, normalizeImportText, readDate } from '../../../sheets/list-cells.ts';
import { rowState } from '../../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import type { BookImportMapping } from './columns.ts';
import type { ImportedEntry } from './parse-rows.ts';

/** Days on which something else happened or is to happen. */
const OTHER_DAY =
  /\b(?:vade\w*|son|dogum|baslangic|baslama|bitis|sozlesme|giris|cikis|teslim|randevu|kontrol|seans|muayene|belge|fatura|makbuz|fis|siparis|kayit|duzenlen?me|uyelik|tahliye|gelecek|sonraki|ay|donem)\b/;
const OF_PAYMENT =
  /\b(?:od(?:e|u)\w*|tahsil\w*|yat(?:ti|an|iril)\w*|geldi\w*|gelen|alindi\w*|para\w*|dekont\w*|havale\w*|eft|banka\w*|hesa[bp]\w*|durum\w*)\b/;

/** The column by whose empty cells some of the fees, rents or dues that count as received may still be owed. */
export function unreadPayments(
  rows: readonly Row[],
  headerRow: number,
  { collected, collectedOn, ...mapping }: BookImportMapping,
  received: readonly ImportedEntry[],
): { heading: string; amountMinor: number } | null {
  if (collected !== undefined || collectedOn !== undefined) return null;
  const used = Object.values(mapping);
  const cellIn = (column: number, { rowNo }: ImportedEntry): Cell => rows[rowNo - 1]?.[column] ?? null;
  const tellsPayment = (cell: Cell) =>
    isTicked(cell) || ['done', 'waiting'].includes(rowState(cell) ?? '') || normalizeImportText(cell) === 'x';
  const column = (rows[headerRow] ?? []).findIndex((heading, at) => {
    const text = normalizeImportText(heading);
    const filled = received
      .map((entry) => cellIn(at, entry))
      .filter((cell) => cellText(cell).replace(/^-$/, ''));
    return (
      text &&
      !used.includes(at) &&
      filled.length > 0 &&
      filled.length < received.length &&
      ((!OTHER_DAY.test(text) && filled.every(readDate)) ||
        (OF_PAYMENT.test(text) && filled.every(tellsPayment)))
    );
  });
  const open = received.filter((entry) => !cellText(cellIn(column, entry)).replace(/^-$/, ''));
  return column < 0
    ? null
    : {
        heading: cellText(rows[headerRow]?.[column]),
        amountMinor: open.reduce((sum, { amountMinor }) => sum + amountMinor, 0),
      };
}
