// Each progress bill of a building site tells all that was done so far, what earlier bills had of it, and what is left for this one.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { isUndone } from '../rows/row-meaning.ts';

/** Not a meter's reading, nor what somebody still owed. */
const BILLED_BEFORE =
  /^(?:(?:bir )?(?:onceki|evvelki|gecen|eski)|daha once(?:ki)?)\b(?!.*\b(?:endeks|sayac|okuma|km|bakiye|borc\w*|devir|aidat\w*|kalan|odeme\w*|odenen|tahsil\w*|yil\w*)\b)/;
const SO_FAR = /\b(?:toplam|kumulatif|birikimli|genel)/;
const LEFT_OF_IT = /^(?:net|odenecek|odenen|hesab\w*|kalan)\b/;
const OF_THIS = /^bu\b/;
const TAX = /^(?:kdv|stopaj)\b/;
const OF_WORK = /\b(?:hak ?edis|imalat|metraj)/;

/** What earlier bills had is none of this one's money, whatever its tax may be a share of. */
export function withBillOfMonthNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const before = texts.findIndex((text) => BILLED_BEFORE.test(text));
  if (before < 0) return sheet;
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  const taxes = texts.flatMap((text, column) =>
    TAX.test(text) && holdsAmounts(below, column) ? [column] : [],
  );
  const money = texts.flatMap((text, column) =>
    text && column !== before && !taxes.includes(column) && holdsAmounts(below, column) ? [column] : [],
  );
  const isTaxed = (column: number) =>
    taxes.some(
      (tax) =>
        below.some((row) => numberIn(row, tax).gt(0)) &&
        below.every(
          (row) => numberIn(row, tax).isZero() || isVatInLira(numberIn(row, tax), numberIn(row, column)),
        ),
    );
  const isOfWork = (column: number) => OF_WORK.test(texts[column] ?? '');
  const proven = money.flatMap((whole) =>
    money
      .filter(
        (own) =>
          own !== whole &&
          !LEFT_OF_IT.test(texts[own] ?? '') &&
          (isTaxed(own) || [before, whole, own].some(isOfWork)) &&
          below.some((row) => numberIn(row, own).gt(0)) &&
          below.every((row) => numberIn(row, before).plus(numberIn(row, own)).eq(numberIn(row, whole))),
      )
      .map((own) => ({ whole, own })),
  );
  // Of a first bill, which is all that was done, both are the same.
  const found = proven.find(({ whole }) => SO_FAR.test(texts[whole] ?? '')) ?? proven[0];
  // Without what was done so far its tax proves which one it is.
  const own = found?.own ?? money.find((column) => OF_THIS.test(texts[column] ?? '') && isTaxed(column));
  if (own === undefined) return sheet;
  const named = found ? headings.with(found.whole, 'Kümülatif toplam') : headings;
  return { ...sheet, rows: rows.with(headerRow, named.with(own, 'Matrah')) };
}
