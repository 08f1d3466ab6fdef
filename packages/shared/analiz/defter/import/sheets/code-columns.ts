// Whole numbers beside a list's money that are nobody's: barcodes, approvals, a cashier's number.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { relationsIn } from '../headings/relations.ts';

const CODE =
  /\b(?:barkod\w*|barcode|provizyon\w*|otorizasyon\w*|batch|id|sku|asin|gtin|ean|ref|referans\w*|rrn|beden|(?:kargo|gonderi) takip)$/;
/** A lawyer's fees and a café's wages may be called so, too, but not beside what a bank has kept of each sale. */
const MAYBE_CODE = /^(?:takip|kasiyer)$/;
const KEPT = /\b(?:komisyon|kesinti)/;
const NUMBERED = /\b(?:no|nosu|numara\w*|kodu?|id)$/;

/** Calls columns of codes so. */
export function withCodesNumbered(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  if (headerRow < 0) return sheet;
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const numbers = texts.flatMap((text, column) => {
    const cells = below.flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
    return text && cells.length && cells.every((cell) => readNumber(cell).value) ? [column] : [];
  });
  const whole = numbers.filter((column) =>
    below.every((row) => numberIn(row, column).isInteger() && !numberIn(row, column).isNegative()),
  );
  const named = whole.filter((column) => CODE.test(texts[column] ?? ''));
  const others = numbers.filter((column) => !named.includes(column) && !NUMBERED.test(texts[column] ?? ''));
  const maybe = whole.filter((column) => MAYBE_CODE.test(texts[column] ?? ''));
  const isKept = (column: number) => KEPT.test(texts[column] ?? '');
  const payout = (maybe.length ? relationsIn({ below, money: others }) : [])
    .map((sides) => sides.flat())
    .find((columns) => columns.some(isKept));
  const codes = new Set([...named, ...(payout ? maybe.filter((column) => !payout.includes(column)) : [])]);
  // A list's only numbers are its money.
  if (!codes.size || numbers.every((column) => codes.has(column))) return sheet;
  return {
    ...sheet,
    rows: rows.with(
      headerRow,
      headings.map((cell, column) => (codes.has(column) ? `${cellText(cell)} No` : cell)),
    ),
  };
}
