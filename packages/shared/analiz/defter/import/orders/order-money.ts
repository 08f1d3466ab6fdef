// Figures tell what a platform or a bank has kept and paid out, whatever they call it: each sale less its charges is what came.
import { type Decimal, roundTo, ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { SPENDING_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, synonymLookup } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY } from '../kinds/words.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';
import { FEE } from './even-payouts.ts';
import { LEFT, OF_AMOUNT } from './kept-back.ts';
import { ORDER_NO } from './sold-orders.ts';
import { FEE_KEPT, WAS_KEPT } from './taken-off.ts';

const NUMBERED = /\bno$|\b(?:numara|adet|adedi|sayi|kod|oran|desi|referans|batch|terminal)/;
/** Taxes, discounts and what came back are no charge, and a profit is less than what was paid out. */
const OTHERS =
  /\b(?:vergi|stopaj|tevkifat|kupon|indirim|iskonto|iade|puan|hediye|kazanc|maliyet|gelis|kari?\b)/;
const VAT = /\bkdv\b/;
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
  /\b(?:ortak|usta|kalfa|personel|eleman|sofor|hekim|doktor|klinik|hasta|avukat|muvekkil|egitmen|ogretmen|\w*sahib\w*|mustahsil|uretici|ciftci|satici|tedarikci|taseron|kira\w*|aidat|maas|soyad\w*|sgk|(?<!\bkatki )pay(?:i|im)?)\b/;
const LARGEST_SHARE = 0.4;
/** What a bank or a platform calls its fee. */
const CHARGED = /\b(?:komisyon|kesinti|masraf)|^(?:hizmet|islem|servis) (?:bedel|ucret)i$/;

const isKnown = (text: string): boolean =>
  FEE.test(text) ||
  /\b(?:ucret|bedel)i?$/.test(text) ||
  isOrdinaryCost(text) ||
  synonymLookup(CATEGORY_SYNONYMS, text) !== null ||
  SPENDING_KINDS.some((kind) => kind === kindNamed(text));

/** "Banka" before what it paid out is its charge, and "Kesilen" no invoice. */
const mayBeKept = (text: string): boolean => PAID_BY.test(text) || WAS_KEPT.test(text);

/** "Sana Kalan" is what is left for the seller. */
const isOfAmount = (text: string): boolean => OF_AMOUNT.test(text.replace(/ kalan$|\bkdv\b/g, ''));

interface OrderMoney {
  whole: number;
  paid: number;
  charges: readonly number[];
  /** The VAT of the charges, which is deducted. */
  vats: readonly number[];
}

/** Which column is what, where the rows prove it. */
function orderMoneyIn(texts: readonly string[], below: readonly Row[]): OrderMoney | null {
  const textOf = (column: number) => texts[column] ?? '';
  const [whole = -1, ...others] = [...texts.keys()].filter(
    (column) => textOf(column) && !NUMBERED.test(textOf(column)) && holdsAmounts(below, column),
  );
  const sold = below.filter((row) => numberIn(row, whole).gt(ZERO));
  const sumIn = (column: number) => sold.reduce((sum, row) => sum.plus(numberIn(row, column)), ZERO);
  const [paid = -1, ...parts] = others.toSorted((a, b) => sumIn(b).comparedTo(sumIn(a)));
  const missing = (row: Row) => numberIn(row, whole).minus(numberIn(row, paid));
  const isMade = (row: Row) =>
    missing(row).gte(ZERO) && (!parts.length || missing(row).minus(sumOf(row, parts)).abs().lte(ROUNDED));
  const all = sumIn(whole);
  if (
    sold.length < LEAST_SOLD ||
    !sold.every(isMade) ||
    !sumIn(paid).times(2).gt(all) ||
    others.some((column) => OTHERS.test(textOf(column))) ||
    (parts.length ? parts : others).some((column) => isOfAmount(textOf(column)))
  )
    return null;
  const vats = parts.filter((column) => VAT.test(textOf(column)));
  const charges = parts.filter((column) => !vats.includes(column));
  const isOfCharges = (row: Row) =>
    isVatInLira(sumOf(row, vats), sumOf(row, charges)) ||
    charges.some((charge) => isVatInLira(sumOf(row, vats), numberIn(row, charge)));
  if (vats.length && !sold.every(isOfCharges)) return null;
  const share = roundTo(all.minus(sumIn(paid)).div(all), SHARE_PLACES);
  const isShare = (row: Row, of: Decimal | number) =>
    numberIn(row, whole).times(of).minus(missing(row)).abs().lte(ROUNDED);
  const isOneShare =
    charges.length === 1 && share.lte(LARGEST_SHARE) && sold.every((row) => isShare(row, share));
  const isTax = WITHHELD_SHARES.some((tax) => sold.every((row) => isShare(row, Number(tax))));
  const isCharged = charges.some((column) => CHARGED.test(textOf(column)) || WAS_KEPT.test(textOf(column)));
  const isOfOthers = texts.some((text) => SHARED_WITH.test(text) && !FEE_KEPT.test(text));
  const isOrdered = texts.some((text) => [ORDER_NO, ORDERED].some((name) => name.test(text)));
  // Nor has a deposit any VAT.
  const areUneven =
    vats.length > 0 || sold.filter((row) => !missing(row).mod(ROUND_SUM).isZero()).length * 2 > sold.length;
  return areUneven && (isOrdered || (!isOfOthers && !isTax && (isOneShare || isCharged)))
    ? { whole, paid, charges, vats }
    : null;
}

/** Gives what was kept and paid out of each sale the names by which every reader knows them. */
export function withOrderMoneyNamed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below } = datedTable(sheet);
  const money = headerRow < 0 || isSaidOf(sheet) ? null : orderMoneyIn(texts, below);
  if (!money) return sheet;
  const { whole, paid, charges, vats } = money;
  const [vat = -1] = vats;
  // Of a fee called otherwise nobody would look for its VAT.
  const isNamed =
    (!vats.length && charges.length < 2) || charges.some((column) => /\bkomisyon/.test(texts[column] ?? ''));
  const fee = isNamed
    ? -1
    : (charges.find((column) => [CHARGED, WAS_KEPT].some((name) => name.test(texts[column] ?? ''))) ?? -1);
  const named = headings.map((heading, column) => {
    const text = texts[column] ?? '';
    if (column === whole && ORDERED.test(text)) return 'Satış Tutarı';
    if (column === paid && !charges.length) return 'Eline Geçen';
    if (column === paid) return LEFT.test(text) && !vats.length ? heading : 'Net Tutar';
    if (column === vat) return 'Komisyon KDV';
    if (vats.includes(column)) return null;
    if (column === fee) return 'Komisyon';
    if (!charges.includes(column) || (isKnown(text) && !mayBeKept(text))) return heading;
    return kindNamed(text) ? 'Platform komisyonu' : `${cellText(heading)} komisyonu`;
  });
  const summed = (row: Row): Row =>
    row.map((cell, column) => {
      if (!vats.includes(column)) return cell;
      return column === vat ? sumOf(row, vats).toNumber() : null;
    });
  const isBelow = new Set(below);
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at === headerRow) return named;
      return vats.length > 1 && isBelow.has(row) ? summed(row) : row;
    }),
  };
}
