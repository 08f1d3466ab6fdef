// An invoice's VAT is reckoned on its goods less their discount and with their excise duty (KDVK md. 24 and 25): that is what they cost.
import { ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { layoutOf } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { isDiscount } from '../orders/discounts.ts';

const EXCISE = /^otv\b(?!.*\boran)(?: tutari?)?$/;
const BASE = /^(?:kdv |toplam )*matrahi?$/;
const ROUNDED = 0.03;

/** Where the VAT of each row proves it, that base is the amount, and its parts count for nothing more. */
export function withExciseInBase(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const excise = texts.findIndex((text) => EXCISE.test(text));
  if (headerRow < 0 || excise < 0 || isSaidOf(sheet)) return sheet;
  const { vat = -1 } = layoutOf(headings, headerRow).mapping;
  const base = texts.findIndex((text) => BASE.test(text));
  const discount = headings.findIndex((heading) => isDiscount(heading));
  const goods = layoutOf(headings.with(base < 0 ? excise : base, null), headerRow).mapping.amount ?? -1;
  const baseOf = (row: Row) =>
    numberIn(row, goods).minus(numberIn(row, discount).abs()).plus(numberIn(row, excise));
  const isProven = (row: Row) =>
    isVatInLira(numberIn(row, vat), baseOf(row)) &&
    (base < 0 || numberIn(row, base).minus(baseOf(row)).abs().lte(ROUNDED));
  const dutiable = below.filter((row) => numberIn(row, excise).gt(ZERO));
  if (vat < 0 || goods < 0 || !dutiable.length || !below.every(isProven)) return sheet;
  const kept = base < 0 ? goods : base;
  const parts = [goods, discount, excise].filter((column) => column >= 0 && column !== kept);
  const isBelow = new Set(below);
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at < headerRow || !row.some(cellText)) return row;
      return row.map((cell, column) => {
        if (parts.includes(column)) return null;
        if (column !== kept) return cell;
        return at === headerRow ? 'Matrah' : isBelow.has(row) ? baseOf(row).toNumber() : cell;
      });
    }),
  };
}
