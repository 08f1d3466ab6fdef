// "Tutar" and "Teslimat" make "Toplam" in each row: then that is what was asked for, whatever stands between them.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import type { SheetData } from '../../../../sheets/sheet.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { HOLDS_MEASURES, PAID_BY, PAYS_FOR_IT, ROW_TOTAL } from '../kinds/words.ts';
import { isOfOthers } from '../trades/all-that-came.ts';
import { isProduct } from '../trades/job-money.ts';
import { numberIn } from './cells.ts';
import { datedTable } from './equations.ts';

const ASKED = /^(?:tutar|hakedis|kazanc|kase|(?:aylik|servis|hizmet) (?:ucret|bedel|tutar)i?)$/;
/** "Toplam Hakediş" */
const EARNED = / (?:hakedis|kazanc|kase)i?$/;
/** Taxes, freight, what others keep, and what was owed before or comes back is no part of a price. */
const NO_PART =
  /\b(?:kdv|vergi\w*|otv|oiv|stopaj|tevkifat|matrah|rusum|nakliye\w*|navlun|kargo|tasima|komisyon|kesinti|harc|gider\w*|masraf\w*|borc\w*|bakiye|devir|devreden|onceki|gecen|kalan|oden\w*|tahsil\w*|avans|kapora|pesinat|depozito|teminat|indirim|iskonto|iade|no|adet|aded\w*|miktar|sayi\w*|oran\w*)\b|%/;

/** Who buys at an auction or a wholesale market pays its charges on top of the price. */
const CHARGED_AT_MARKET = /^(?:(?:hal|mezat|belediye) )?(?:rusum|komisyon|hamaliye|pay)(?:u|i)?$/;

/** "Demet", "Fiyat" and "Tutar" beside the market's charge and what both came to: that was paid, and nothing else counts. */
export function withBoughtAtMarket(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const money = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  const [count = -1, unit = -1, price = -1, charge = -1, whole = -1, another] = money;
  const isBought =
    headerRow >= 0 &&
    whole >= 0 &&
    another === undefined &&
    below.length > 1 &&
    CHARGED_AT_MARKET.test(texts[charge] ?? '') &&
    ROW_TOTAL.test(texts[whole] ?? '') &&
    !texts.some((text) => PAYS_FOR_IT.test(text)) &&
    isProduct(below, count, unit, price) &&
    below.every((row) => numberIn(row, price).plus(numberIn(row, charge)).eq(numberIn(row, whole)));
  if (!isBought) return sheet;
  const names = new Map([
    [count, 'Adet'],
    [unit, 'Birim Fiyat'],
    [price, ''],
    [charge, ''],
    [whole, 'Tutar'],
  ]);
  const named = headings.map((heading, column) => names.get(column) ?? heading);
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}

/** The whole is the amount, and its parts are none of their own. */
export function withWholeOfParts(sheet: SheetData): SheetData {
  const table = datedTable(sheet);
  const { headerRow, headings, texts, below } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const asked = texts.findIndex((text) => ASKED.test(text));
  const whole = texts.findIndex((text) => ROW_TOTAL.test(text.replace(EARNED, '')));
  const parts = [...texts.keys()].filter(
    (column) => column > asked && column < whole && textOf(column) && holdsAmounts(below, column),
  );
  const sumIn = (row: (typeof below)[number]) =>
    [asked, ...parts].reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);
  const isWhole =
    headerRow >= 0 &&
    !isOfOthers(table) &&
    asked >= 0 &&
    parts.length > 0 &&
    below.length > 1 &&
    parts.every((part) => ![NO_PART, PAID_BY, HOLDS_MEASURES].some((name) => name.test(textOf(part)))) &&
    parts.every((part) => below.some((row) => numberIn(row, part).gt(0))) &&
    below.every((row) => sumIn(row).eq(numberIn(row, whole)));
  if (!isWhole) return sheet;
  const named = headings.map((heading, column) => {
    if (column === whole) return 'Tutar';
    return column === asked || parts.includes(column) ? '' : heading;
  });
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
