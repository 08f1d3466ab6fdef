// Where money counts once it has come, a column that nobody read may tell which of it hasn't.
import { isTicked, normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { rowState } from '../../../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';

/** Days on which something else happened or is to happen. */
const OTHER_DAY =
  /\b(?:vade\w*|son|dogum|baslangic|baslama|bitis|sozlesme|giris|cikis|teslim|randevu|kontrol|seans|muayene|belge|fatura|makbuz|fis|siparis|kayit|duzenlen?me|uyelik|tahliye|gelecek|sonraki|ay|donem)\b/;
const OF_PAYMENT =
  /\b(?:od(?:e|u)\w*|tahsil\w*|yat(?:ti|an|iril)\w*|geldi\w*|gelen|gecti\w*|girdi\w*|alindi\w*|para\w*|dekont\w*|havale\w*|eft|banka\w*|hesa[bp]\w*|durum\w*)\b/;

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
  const isEmptyIn = (column: number) => (entry: ImportedEntry) =>
    !cellText(cellIn(column, entry)).replace(/^-$/, '');
  const headings = rows[headerRow] ?? [];
  /** "Nakit" is ticked where "Banka" isn't: the money came in another way. */
  const cameOtherwise = (column: number) => {
    const [open, filled] = [
      received.filter(isEmptyIn(column)),
      received.filter((one) => !isEmptyIn(column)(one)),
    ];
    const others = [...headings.keys()].filter(
      (other) => other !== column && !used.includes(other) && filled.every(isEmptyIn(other)),
    );
    return open.every((entry) => others.some((other) => tellsPayment(cellIn(other, entry))));
  };
  const column = headings.findIndex((heading, at) => {
    const text = normalizeImportText(heading);
    const filled = received.filter((entry) => !isEmptyIn(at)(entry)).map((entry) => cellIn(at, entry));
    return (
      OF_PAYMENT.test(text) &&
      !used.includes(at) &&
      filled.length > 0 &&
      filled.length < received.length &&
      ((!OTHER_DAY.test(text) && filled.every(readDate)) || filled.every(tellsPayment)) &&
      !cameOtherwise(at)
    );
  });
  const open = received.filter(isEmptyIn(column));
  return column < 0
    ? null
    : {
        heading: cellText(headings[column]),
        amountMinor: open.reduce((sum, { amountMinor }) => sum + amountMinor, 0),
      };
}

const LEFT = /^(?:kalan|(?:kalan |guncel )?borcu?)(?: (?:tutar|borc|alacak|para)[ui]?)?$/;
/** A debt says so itself; "Kalan" may be what is in the till. */
const DEBT = /\bborc/;
/** Or how many sessions. */
const LEAST_MONEY = 100;

/** The column by which some of what counts as received may still be owed, though its figures prove nothing. */
export function unreadDebts(
  rows: readonly Row[],
  headerRow: number,
  { collected, ...mapping }: BookImportMapping,
  entries: readonly ImportedEntry[],
): { heading: string; amountMinor: number } | null {
  const headings = rows[headerRow] ?? [];
  const column = headings.findIndex((heading) => LEFT.test(normalizeImportText(heading)));
  // Where dues and a late charge were owed, a reader has proven what came and calls both a debt.
  const isProven = headings.indexOf(headings[column] ?? null, column + 1) > column;
  const isUsed = isProven || Object.values(mapping).includes(column);
  // What costs or a tax left of a fee is no debt.
  const isLowered = entries.some(({ kind, withholdingMinor }) => kind !== 'gelir' || withholdingMinor > 0);
  if (column < 0 || collected !== undefined || isUsed || isLowered) return null;
  const left = entries.map(({ rowNo }) =>
    numberIn(rows[rowNo - 1] ?? [], column)
      .times(100)
      .toNumber(),
  );
  // Whatever was there before, a balance grows by each amount.
  const isBalance =
    entries.length > 1 &&
    entries.every(
      ({ amountMinor, vatMinor }, at) =>
        at === 0 || (left[at] ?? 0) - (left[at - 1] ?? 0) === amountMinor + vatMinor,
    );
  const isDebt = DEBT.test(normalizeImportText(headings[column]));
  return left.some((minor) => minor >= LEAST_MONEY * 100) && (isDebt || !isBalance)
    ? { heading: cellText(headings[column]), amountMinor: left.reduce((all, minor) => all + minor, 0) }
    : null;
}
