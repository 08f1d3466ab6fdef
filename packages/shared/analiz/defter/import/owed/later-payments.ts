// Who lives of fees writes down what came of an older fee without that fee: it is income of its day (GVK md. 67), and its VAT was
// that of the fee.
import { HUNDRED, ONE } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';

const FEE = /^(?:\w+ )?(?:ucret|tutar|bedel)i?$/;
const PAID = /^(?:odenen|odeme|alinan|gelen|yatan|tahsilat|tahsil edilen)(?: (?:tutar|para|miktar)i?)?$/;
const REST = /^(?:kalan|bakiye|borc)\b/;
/** "(KDV %20 dahil)", "(%20 KDV dahil)" */
const RATE_WITHIN = /\(?\s*(?:%\s?(\d{1,2})\s+)?kdv(?:\s+%\s?(\d{1,2}))?\s+dah[iİ]l\s*\)?/iu;

/** Heads what was paid, some of it with a VAT that the fee of another month had: a space that no user types ends it. */
export const PAID_WITH_OLDER_VAT = 'Tahsil edilen\u00a0';

/** Reads what came of an older fee as income without a further VAT, and what is left of that fee as no new one. */
export function withLaterPayments(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], cellText);
  const texts = headings.map((heading) => normalizeImportText(heading.replace(RATE_WITHIN, ' ')));
  const [fee = -1, paid = -1, rest = -1] = [FEE, PAID, REST].map((name) =>
    texts.findIndex((text) => name.test(text)),
  );
  const [, before, behind] = RATE_WITHIN.exec(headings[fee] ?? '') ?? [];
  const rate = Number(before ?? behind ?? 0);
  const isTaxed = texts.some((text) =>
    ['vat', 'vatRate', 'withholding'].includes(matchColumn(text, true) ?? ''),
  );
  if (headerRow < 0 || fee < 0 || paid < 0 || rest < 0 || isTaxed) return sheet;
  const isDay = (row: Row, at: number) =>
    at > headerRow && row.some((cell) => readDate(cell ?? null)) && !row.some(namesTotal);
  const isLater = (row: Row) => numberIn(row, fee).isZero() && numberIn(row, paid).gt(0);
  const days = rows.filter(isDay);
  const fees = days.filter((row) => !numberIn(row, fee).isZero());
  const isProven = fees.every((row) => numberIn(row, fee).eq(numberIn(row, paid).plus(numberIn(row, rest))));
  if (!fees.length || !isProven || !days.some(isLater)) return sheet;
  const vat = ONE.plus(HUNDRED.pow(-1).times(rate));
  const read = (row: Row, at: number): Row => {
    if (!isDay(row, at) || !isLater(row)) return row;
    const came = numberIn(row, paid).div(vat).toDecimalPlaces(2).toNumber();
    return Array.from(row, (cell, column): Cell => {
      if (column === rest) return 0;
      return column === fee || column === paid ? came : cell;
    });
  };
  const told = { ...sheet, rows: rows.map(read) };
  if (!rate) return told;
  const later = new Set(told.rows.filter((row, at) => row !== rows[at]));
  const named = headings
    .with(fee, (headings[fee] ?? '').replace(RATE_WITHIN, '(KDV dahil)'))
    .with(paid, PAID_WITH_OLDER_VAT);
  return withColumns({ ...told, rows: told.rows.with(headerRow, named) }, headerRow, [
    { heading: 'KDV Oranı', cellOf: (row) => (later.has(row) ? 0 : rate) },
  ]);
}
