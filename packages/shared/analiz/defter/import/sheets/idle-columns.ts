// Columns beside a list's money that hold none: they prove and disprove nothing, so no reader gets to see them.
import { HUNDRED } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { INCOME_TAX, OF_STAMP } from '../payroll/words.ts';

/** No tax says that nothing is taxed, nothing left to pay that all was paid, and nothing paid that all is owed. */
const TELLS_BY_ZERO =
  /\b(?:kdv|vergi|stopaj|tevkifat|otv|oiv|kalan|bakiye|borc|alacak|oden|tahsil|alinan|gelen|yatan|acik|devir)/;
/** "%1" and "%10 Satış" of a shop that sells at %20 alone say what the rates beside them are. */
const OF_RATE = /^% ?\d{1,2}\b(?! ?kdv)/;
/** A payroll's "GV" and "DV", too. */
const TELLS = [TELLS_BY_ZERO, INCOME_TAX, OF_STAMP, OF_RATE];
/** Where a platform has kept nothing, its payout is the sale once more. */
const KEPT = /\b(?:komisyon|kesinti|hizmet bedel|kargo kesinti)/;
const PAYOUT = /^(?:net|hak ?edis|odenecek|hesaba (?:gecen|yatan)|ele gecen)\b/;
const RATE = /\b(?:oran|yuzde)|%/;
const MOST_PERCENT = 100;
const KURUS = 0.01;

/** Empties columns of zeros, and rates that the amounts beside them prove: 1.000,00 at 19 makes 190,00. */
export function withoutIdleColumns(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  if (headerRow < 0) return sheet;
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const money = headings.flatMap((text, column) => {
    const cells = below.flatMap((row) =>
      cellText(row[column]) ? [readNumber(row[column] ?? null).value] : [],
    );
    return text &&
      !TELLS.some((name) => name.test(text)) &&
      cells.length &&
      cells.every((value) => value !== null)
      ? [column]
      : [];
  });
  const isRate = (column: number) => {
    const rated = below.filter((row) => !numberIn(row, column).isZero());
    const isOf = (row: Row, whole: number, part: number) =>
      numberIn(row, whole)
        .times(numberIn(row, column))
        .div(HUNDRED)
        .abs()
        .minus(numberIn(row, part).abs())
        .abs()
        .lte(KURUS);
    return (
      RATE.test(headings[column] ?? '') &&
      rated.length > 0 &&
      rated.every((row) => numberIn(row, column).abs().lt(MOST_PERCENT)) &&
      money.some((whole) =>
        money.some(
          (part) =>
            new Set([column, whole, part]).size === 3 &&
            rated.every((row) => !numberIn(row, part).isZero() && isOf(row, whole, part)),
        ),
      )
    );
  };
  const idle = new Set(
    money.filter((column) => below.every((row) => numberIn(row, column).isZero()) || isRate(column)),
  );
  const isNone = (column: number) => below.every((row) => numberIn(row, column).isZero());
  const isSame = (one: number, other: number) =>
    below.every((row) => numberIn(row, one).eq(numberIn(row, other)));
  if (headings.some((text, column) => KEPT.test(text) && isNone(column)))
    for (const payout of money.filter((column) => PAYOUT.test(headings[column] ?? '')))
      if (money.some((column) => column !== payout && !idle.has(column) && isSame(column, payout)))
        idle.add(payout);
  if (!idle.size) return sheet;
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at > headerRow ? row.map((cell, column) => (idle.has(column) ? null : cell)) : row,
    ),
  };
}
