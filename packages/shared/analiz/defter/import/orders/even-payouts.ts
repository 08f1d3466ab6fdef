// What a bank or a marketplace paid out is the sale less what it kept. Most rows show that; the others follow them.
import type { Decimal } from '../../../../money/decimal.ts';
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { LEFT } from './kept-back.ts';

/** "Hesaba Geçen", "Üye İşyeri Tutarı", "Satıcı Hakediş" */
const PAID_OUT = /^(?:uye ?is ?yeri|magaza|satici)\w* (?:tutar|hakedis)/;
const FEE =
  /\b(?:komisyon|kesinti|ceza|kargo|reklam|bsmv)|\b(?:hizmet|islem|satis|platform|servis)\w* (?:bedel|ucret)/;
const RETURNED = /\biade/;
const NUMBERED = /\bno$|\b(?:numara|adet|adedi|sayi|kod)/;
/** Each amount is rounded for itself. */
const ROUNDED = 0.02;

interface Payouts {
  whole: number;
  paid: number;
  parts: readonly number[];
  /** Whether what was kept stands there with a minus. */
  isKeptBelowZero: boolean;
}

const sumOf = (row: Row, columns: readonly number[]): Decimal =>
  columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/** What a row's payout lacks to be the sale less its parts. */
function missingIn(row: Row, { whole, paid, parts, isKeptBelowZero }: Payouts): Decimal {
  const kept = isKeptBelowZero ? sumOf(row, parts).neg() : sumOf(row, parts);
  return numberIn(row, whole).minus(kept).minus(numberIn(row, paid));
}

function payoutsIn(texts: readonly string[], below: readonly Row[]): Payouts | undefined {
  const money = [...texts.keys()].filter(
    (column) => texts[column] && !NUMBERED.test(texts[column] ?? '') && holdsAmounts(below, column),
  );
  const [whole = -1] = money;
  const paidOut = money.filter((column) => [LEFT, PAID_OUT].some((one) => one.test(texts[column] ?? '')));
  return paidOut
    .flatMap((paid) => {
      const parts = money.filter((column) => column !== whole && column !== paid);
      return [false, true].map((isKeptBelowZero) => ({ whole, paid, parts, isKeptBelowZero }));
    })
    .find((payouts) => {
      const sold = below.filter((row) => !numberIn(row, whole).isZero());
      const even = sold.filter((row) => missingIn(row, payouts).abs().lte(ROUNDED));
      return (
        payouts.paid !== whole &&
        payouts.parts.some((part) => FEE.test(texts[part] ?? '')) &&
        below.some((row) => sumOf(row, payouts.parts).comparedTo(0) === (payouts.isKeptBelowZero ? -1 : 1)) &&
        even.length * 2 > sold.length
      );
    });
}

/**
 * A kuruş of rounding unsettles no reader then, a row that has only a payout below zero is what was kept of the others, and
 * what was kept has no minus.
 */
export function withPayoutsEven(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const isOfTotal = (row: Row) => row.some(namesTotal);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !isOfTotal(row));
  const payouts = headerRow < 0 ? undefined : payoutsIn(texts, below);
  if (!payouts) return sheet;
  const { whole, paid, parts, isKeptBelowZero } = payouts;
  const fee = parts.findLast((part) => FEE.test(texts[part] ?? '')) ?? -1;
  const even = (row: Row): Row => {
    const missing = missingIn(row, payouts);
    const isFeeAlone =
      numberIn(row, paid).lt(0) &&
      [whole, ...parts].every((column) => numberIn(row, column).isZero()) &&
      !row.some((cell) => RETURNED.test(normalizeImportText(cell)));
    return row.map((cell, column) => {
      if (column === fee && isFeeAlone) return numberIn(row, paid).neg().toNumber();
      if (column === paid && !missing.isZero() && missing.abs().lte(ROUNDED))
        return numberIn(row, paid).plus(missing).toNumber();
      return isKeptBelowZero && parts.includes(column) && cellText(cell)
        ? numberIn(row, column).neg().toNumber()
        : cell;
    });
  };
  const headings = Array.from(rows[headerRow] ?? []);
  const named = PAID_OUT.test(texts[paid] ?? '') ? headings.with(paid, 'Hesaba Geçen') : headings;
  return {
    ...sheet,
    rows: rows.map((row, at) => (at > headerRow && !isOfTotal(row) ? even(row) : row)).with(headerRow, named),
  };
}
