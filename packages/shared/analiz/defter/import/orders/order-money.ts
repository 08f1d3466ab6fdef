// Figures tell what a platform has kept and paid out, whatever it calls them: of numbered orders, or where it is one share of all.
import { roundTo, ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, synonymLookup } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY } from '../kinds/words.ts';
import { FEE } from './even-payouts.ts';
import { LEFT, OF_AMOUNT } from './kept-back.ts';
import { ORDER_NO } from './sold-orders.ts';
import { FEE_KEPT, WAS_KEPT } from './taken-off.ts';

const NUMBERED = /\bno$|\b(?:numara|adet|adedi|sayi|kod|oran|desi)/;
/** Taxes, discounts and what came back are no charge, and a profit is less than what was paid out. */
const OTHERS =
  /\b(?:kdv|vergi|stopaj|tevkifat|kupon|indirim|iskonto|iade|puan|hediye|kazanc|maliyet|gelis|kari?\b)/;
/** 12,45 of 500,00 are 2,49 %. */
const SHARE_PLACES = 4;
const LEAST_SOLD = 3;
/** Each amount is rounded for itself. */
const ROUNDED = 0.02;
/** A customer pays a deposit in round sums, a platform keeps a share. */
const ROUND_SUM = 5;

const ORDERED = /^(?:siparis|sepet|paket) toplam/;

/** Whose work or goods they are gets a share, too. */
const SHARED_WITH =
  /\b(?:ortak|usta|kalfa|personel|eleman|sofor|hekim|doktor|klinik|hasta|avukat|muvekkil|egitmen|ogretmen|\w*sahib\w*|mustahsil|uretici|ciftci|satici|tedarikci|taseron|kira\w*|aidat|pay(?:i|im)?)\b/;
const LARGEST_SHARE = 0.4;

const isKnown = (text: string): boolean =>
  FEE.test(text) ||
  /\b(?:ucret|bedel)i?$/.test(text) ||
  isOrdinaryCost(text) ||
  synonymLookup(CATEGORY_SYNONYMS, text) !== null ||
  kindNamed(text) !== null;

/** "Banka" before what it paid out is its charge, and "Kesilen" no invoice. */
const mayBeKept = (text: string): boolean => PAID_BY.test(text) || WAS_KEPT.test(text);

/** "Sana Kalan" is what is left for the seller. */
const isOfAmount = (text: string): boolean => OF_AMOUNT.test(text.replace(/ kalan$/, ''));

/** Gives what was kept and paid out of each order the names by which every reader knows them. */
export function withOrderMoneyNamed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  if (headerRow < 0 || isSaidOf(sheet)) return sheet;
  const [whole = -1, ...others] = [...texts.keys()].filter(
    (column) => texts[column] && !NUMBERED.test(texts[column] ?? '') && holdsAmounts(below, column),
  );
  const sold = below.filter((row) => numberIn(row, whole).gt(ZERO));
  const sumIn = (column: number) => sold.reduce((sum, row) => sum.plus(numberIn(row, column)), ZERO);
  const [paid = -1, ...parts] = others.toSorted((a, b) => sumIn(b).comparedTo(sumIn(a)));
  const missing = (row: Row) => numberIn(row, whole).minus(numberIn(row, paid));
  const isMade = (row: Row) =>
    missing(row).gt(ZERO) && (!parts.length || missing(row).minus(sumOf(row, parts)).abs().lte(ROUNDED));
  const all = sumIn(whole);
  const share = all.isZero() ? ZERO : roundTo(all.minus(sumIn(paid)).div(all), SHARE_PLACES);
  const isOneShare =
    parts.length === 1 &&
    share.lte(LARGEST_SHARE) &&
    !texts.some((text) => SHARED_WITH.test(text) && !FEE_KEPT.test(text)) &&
    sold.every((row) => numberIn(row, whole).times(share).minus(missing(row)).abs().lte(ROUNDED));
  const isPaidOut =
    (isOneShare || texts.some((text) => [ORDER_NO, ORDERED].some((name) => name.test(text)))) &&
    sold.length >= LEAST_SOLD &&
    !others.some((column) => OTHERS.test(texts[column] ?? '') || isOfAmount(texts[column] ?? '')) &&
    sumIn(paid).times(2).gt(all) &&
    sold.every(isMade) &&
    sold.filter((row) => !missing(row).mod(ROUND_SUM).isZero()).length * 2 > sold.length;
  if (!isPaidOut) return sheet;
  const named = headings.map((heading, column) => {
    const text = texts[column] ?? '';
    if (column === whole && ORDERED.test(text)) return 'Satış Tutarı';
    if (column === paid && !parts.length) return 'Eline Geçen';
    if (column === paid) return LEFT.test(text) ? heading : 'Hesaba Geçen';
    if (!parts.includes(column) || (isKnown(text) && !mayBeKept(text))) return heading;
    return kindNamed(text) ? 'Platform komisyonu' : `${cellText(heading)} komisyonu`;
  });
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
