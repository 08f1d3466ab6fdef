// What a bank or a marketplace paid out is the sale less what it kept. Most rows show that; the others follow them.
import { type Decimal, HUNDRED, roundTo, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { isBeforeInvoice, isReturnPaper } from '../../../../sheets/paper-names.ts';
import { STATE_HEADING } from '../../../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { lowersNoProfit } from '../../fines.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid, withoutUncounted } from '../headings/said-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { TAX_OF_INCOME } from '../kinds/words.ts';
import { isOfOwnSales } from '../remarks/told/commissions.ts';
import { withoutIdleColumns } from '../sheets/idle-columns.ts';
import { LEFT } from './kept-back.ts';
import { isOrderList } from './order-prices.ts';

/** "Hesaba Geçen", "Üye İşyeri Tutarı", "Satıcı Hakediş" */
const PAID_OUT = /^(?:uye ?is ?yeri|magaza|satici)\w* (?:tutar|hakedis)|^yatan\b/;
/** What is left of the sales where the fees have a minus; else they are added to it. */
const SUMMED = /^(?:genel )?toplam(?: tutar)?$/;
export const FEE =
  /\b(?:komisyon|kesinti|ceza|kargo|reklam|bsmv)|\b(?:hizmet|islem|satis|platform|servis)\w* (?:bedel|ucret)/;
const RETURNED = /\biade/;
const NUMBERED = /\bno$|\b(?:numara|adet|adedi|sayi|kod|oran)/;
/** Each amount is rounded for itself. */
const ROUNDED = 0.02;

interface Payouts {
  whole: number;
  paid: number;
  parts: readonly number[];
  /** Whether what was kept stands there with a minus. */
  isKeptBelowZero: boolean;
}

/** What a row's payout lacks to be the sale less its parts. */
function missingIn(row: Row, { whole, paid, parts, isKeptBelowZero }: Payouts): Decimal {
  const kept = isKeptBelowZero ? sumOf(row, parts).neg() : sumOf(row, parts);
  return numberIn(row, whole).minus(kept).minus(numberIn(row, paid));
}

const moneyIn = (texts: readonly string[], below: readonly Row[]): number[] =>
  [...texts.keys()].filter(
    (column) => texts[column] && !NUMBERED.test(texts[column] ?? '') && holdsAmounts(below, column),
  );

function payoutsIn(texts: readonly string[], below: readonly Row[]): Payouts | undefined {
  const money = moneyIn(texts, below);
  const [whole = -1] = money;
  const isNamed = (column: number, ...names: readonly RegExp[]) =>
    names.some((one) => one.test(texts[column] ?? ''));
  const isTakenOff = (column: number) =>
    isNamed(column, FEE) && below.every((row) => numberIn(row, column).times(numberIn(row, whole)).lte(0));
  return money
    .filter((column) => isNamed(column, LEFT, PAID_OUT, SUMMED))
    .flatMap((paid) => {
      const parts = money.filter((column) => column !== whole && column !== paid);
      const signs = isNamed(paid, SUMMED) ? (parts.some(isTakenOff) ? [true] : []) : [false, true];
      return signs.map((isKeptBelowZero) => ({ whole, paid, parts, isKeptBelowZero }));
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

/** Shares as lists print them: 12,45 of 500,00 are 2,49 %. */
const SHARE_PLACES = 4;
/** Fewer sales come to one share by chance. */
const LEAST_SOLD = 3;
/** Who eats or sleeps there pays the service on top. */
const OF_GUESTS = /^(?:adisyon|masa|kuver|garson|oda|misafir|konuk)\b/;

/** Where no column tells what was paid out, a fee that is one share of each sale was kept of it: nobody sells so. */
function sharesKeptIn(texts: readonly string[], below: readonly Row[]): Payouts | undefined {
  const [whole = -1, ...parts] = moneyIn(texts, below);
  const sold = below.filter((row) => !numberIn(row, whole).isZero());
  const isShare = (fee: number, less: readonly number[]) => {
    const baseIn = (row: Row) => numberIn(row, whole).minus(sumOf(row, less));
    const sum = (valueIn: (row: Row) => Decimal) => sold.reduce((all, row) => all.plus(valueIn(row)), ZERO);
    const base = sum(baseIn);
    if (base.isZero()) return false;
    const share = roundTo(sum((row) => numberIn(row, fee)).div(base), SHARE_PLACES);
    return (
      !share.isZero() &&
      sold.every((row) => numberIn(row, fee).minus(baseIn(row).times(share)).abs().lte(ROUNDED))
    );
  };
  const discounts = parts.filter((part) => LET_OFF.test(texts[part] ?? ''));
  const name = texts.some((text) => OF_GUESTS.test(text)) ? /\bkomisyon/ : FEE;
  const isKept = (fee: number) =>
    name.test(texts[fee] ?? '') && [discounts, []].some((less) => isShare(fee, less));
  return new Set(sold.map((row) => String(numberIn(row, whole)))).size >= LEAST_SOLD && parts.some(isKept)
    ? {
        whole,
        paid: -1,
        parts,
        isKeptBelowZero: below.some((row) =>
          parts.some((part) => isKept(part) && numberIn(row, part).lt(0) && numberIn(row, whole).gt(0)),
        ),
      }
    : undefined;
}

/** "Transfer" and "Para Çekme" hand on what was earned; a fee for that is one. */
const HANDED_ON = /\b(?:transfer|havale|eft|aktar|odeme|para cek)/;

const TYPE = /\b(?:tip|tipi|tur|turu)$/;

/** A contract's penalty is a cost (GVK md. 41/6), a plain "Ceza" the state's. */
const PENALTY = 'Platform Cezası';

/** A row's cells as what they say of it: what has fees and a payout was sold and paid, whatever it is called. */
function typeRead(cell: Cell, isAlone: boolean): Cell {
  const text = typeof cell === 'string' ? normalizeImportText(cell) : '';
  if (isAlone && lowersNoProfit(cell)) return PENALTY;
  if (isAlone) return HANDED_ON.test(text) && !FEE.test(text) ? 'Ödeme' : cell;
  if (/^siparis/.test(text) && isBeforeInvoice(cell)) return 'Satış';
  return /^para iade/.test(text) ? 'İade' : cell;
}

/** The row with a payout that is its sale less what was kept, and without minus signs but those of goods that came back. */
function evenRow(row: Row, payouts: Payouts, texts: readonly string[]): Row {
  const { whole, paid, parts, isKeptBelowZero } = payouts;
  const fee = parts.findLast((part) => FEE.test(texts[part] ?? '')) ?? -1;
  const missing = missingIn(row, payouts);
  const isAlone =
    numberIn(row, paid).lt(0) && [whole, ...parts].every((column) => numberIn(row, column).isZero());
  const read = row.map((cell) => typeRead(cell, isAlone));
  const isFee = isAlone && !read.some((cell) => cell === 'Ödeme' || RETURNED.test(normalizeImportText(cell)));
  const isBack =
    numberIn(row, whole).gt(0) &&
    read.some((cell, column) => isReturnPaper(cell) && !STATE_HEADING.test(texts[column] ?? ''));
  return read.map((cell, column) => {
    // Beside "Satış" and "İade" a plain "Reklam Bedeli" tells no kind.
    if (isFee && TYPE.test(texts[column] ?? '') && cellText(cell) && !kindNamed(cell))
      return `${cellText(cell)} gideri`;
    if (column === fee && isFee) return numberIn(row, paid).neg().toNumber();
    if (![whole, paid, ...parts].includes(column) || !cellText(cell)) return cell;
    const value = numberIn(row, column);
    const isRounded = column === paid && !missing.isZero() && missing.abs().lte(ROUNDED);
    const isTurned = isBack !== (isKeptBelowZero && parts.includes(column));
    if (!isRounded && !isTurned) return cell;
    const even = isRounded ? value.plus(missing) : value;
    return (isTurned ? even.neg() : even).toNumber();
  });
}

/**
 * A kuruş of rounding unsettles no reader then, a row that has only a payout below zero is what was kept of the others, and
 * what was kept has no minus.
 */
export function withPayoutsEven(sheet: SheetData): SheetData {
  const table = datedTable(sheet);
  const payouts = table.headerRow < 0 ? undefined : payoutsIn(table.texts, table.below);
  return payouts ? evenSheet(sheet, table, payouts) : sheet;
}

function evenSheet(sheet: SheetData, table: ReturnType<typeof datedTable>, payouts: Payouts): SheetData {
  const { rows } = sheet;
  const { headerRow, headings: given, texts } = table;
  const { whole, paid, parts } = payouts;
  const headings = given.map((heading, column) => {
    const text = texts[column] ?? '';
    if (column === whole) return text === 'brut' ? 'Brüt Tutar' : heading;
    if (column === paid) return LEFT.test(text) ? heading : 'Hesaba Geçen';
    // What a seller's coupon took off was never sold.
    if (parts.includes(column) && /^(?:satici )?kupon(?:u)?(?: tutari)?$/.test(text)) return 'Kupon İndirimi';
    return parts.includes(column) && lowersNoProfit(heading) ? PENALTY : heading;
  });
  return {
    ...sheet,
    rows: rows
      .map((row, at) => (at > headerRow && !row.some(namesTotal) ? evenRow(row, payouts, texts) : row))
      .with(headerRow, headings),
  };
}

/** What was withheld is the seller's own tax: "E-Ticaret Stopaj Kesintisi". */
const OWN_TAX = /\bstopaj\w*(?: (?:kesinti|tutar)\w*)?$/;
const LET_OFF =
  /^(?:(?:toplam|satis|satici|kampanya|kupon|sepet) )*(?:indirim|iskonto)(?:i|su|ler|lar)?(?: tutari?)?$/;
/** VAT and returns have readers of their own. */
const NO_CHARGE = /\b(?:stopaj|vergi|tevkifat|kdv|indirim|iskonto|iade|pay[i]?$)/;
/** Beside a sure charge what was taken off as well is one, too: "FBA ücretleri", "Diğer". */
const CHARGED_BESIDE = /\b(?:ucret|bedel)\w*$|^diger\b/;
/** "Kesinti" alone may be a tax, and is so beside a commission. */
const OPEN = /^(?!.*\b(?:komisyon|reklam|kargo|hizmet|islem|platform|servis)).*\bkesinti/;

/** Such a list is read alike in months without any. */
const OF_TAX = /\b(?:kdv|tevkifat)/;

/** Platforms withhold a hundredth of what their sellers earn (GVK md. 94/1-19), of agents and landlords a fifth is withheld. */
const isTaxOfSeller = (tax: Decimal, sale: Decimal): boolean =>
  tax.abs().lte(sale.abs().div(HUNDRED).plus(ROUNDED));

/** Who sends parcels has sold goods. */
const isOrderTold = (texts: readonly string[]): boolean =>
  texts.some((text) => /^(?:siparis|kargo|kurye)\b/.test(text));

/** Where nothing was kept yet, what was paid out is the sale once more. */
function withWholePayout(sheet: SheetData): SheetData {
  const { headerRow, texts, below } = datedTable(sheet);
  const isEmpty = (column: number) => below.every((row) => numberIn(row, column).isZero());
  const [whole = -1, paid = -1, another] = moneyIn(texts, below).filter((column) => !isEmpty(column));
  const fees = [...texts.keys()].filter(
    (column) => column > whole && column < paid && FEE.test(texts[column] ?? '') && isEmpty(column),
  );
  const isWhole =
    headerRow >= 0 &&
    another === undefined &&
    below.length > 1 &&
    fees.length > 0 &&
    [LEFT, PAID_OUT].some((name) => name.test(texts[paid] ?? '')) &&
    below.every((row) => numberIn(row, whole).eq(numberIn(row, paid)));
  const idle = [...fees, paid].map((column) => ({ column, side: 'sayilmaz' as const }));
  return isWhole ? withoutUncounted(sheet, placedIn(sheet.rows, idle)) : sheet;
}

/** What the figures prove of a platform's columns stands above their names, as if its user had said it. */
export function withPayoutsTold(own: SheetData): SheetData {
  if (isSaidOf(own)) return own;
  const given = withWholePayout(own);
  const sheet = withoutIdleColumns(given);
  const table = datedTable(sheet);
  const { headerRow, headings, texts, below } = table;
  const payouts = headerRow < 0 ? undefined : (payoutsIn(texts, below) ?? sharesKeptIn(texts, below));
  if (!payouts) return given;
  const { whole, paid } = payouts;
  // A landlord's rents have readers of their own.
  if (/\bkira/.test(texts[whole] ?? '')) return given;
  const [tax] = payouts.parts.filter((part) => OWN_TAX.test(texts[part] ?? ''));
  const rates = texts.flatMap((text, column) => (/\boran/.test(text) ? [column] : []));
  const discounts = payouts.parts.filter((part) => LET_OFF.test(texts[part] ?? ''));
  const parts = payouts.parts.filter((part) => part !== tax && !discounts.includes(part));
  const isOwn =
    isOfOwnSales(sheet.rows, headerRow) ||
    (tax !== undefined && below.every((row) => isTaxOfSeller(numberIn(row, tax), numberIn(row, whole))));
  const charges = parts.map((part) => texts[part] ?? '');
  // Of orders no more than a hundredth is withheld.
  const isSurelyKept =
    isOrderTold(texts) &&
    parts.some((part) => below.every((row) => !isTaxOfSeller(numberIn(row, part), numberIn(row, whole))));
  const isOpen = !isSurelyKept && charges.some((text) => OPEN.test(text));
  const areCharges =
    charges.every((text) => [FEE, CHARGED_BESIDE].some((one) => one.test(text)) && !NO_CHARGE.test(text)) &&
    !(
      isOpen &&
      ((charges.length === 1 && tax === undefined) || charges.some((text) => /\bkomisyon/.test(text)))
    );
  if (!isOwn || !areCharges || texts.some((text) => OF_TAX.test(text))) return given;
  const even = evenSheet(sheet, table, payouts);
  // Who is paid by orders sells goods; of others the list's kind tells what was sold.
  const isOfGoods = isOrderList(headings) || /\b(?:satis|siparis)/.test(texts[whole] ?? '');
  const named = Array.from(even.rows[headerRow] ?? [], (heading, column) => {
    if (column === whole) return isOfGoods ? 'Satış Tutarı' : 'Ciro';
    return column === tax ? TAX_OF_INCOME : heading;
  });
  // An order comes back at the price that was paid for it.
  const rows = even.rows
    .map((row, at) =>
      discounts.length && at > headerRow && numberIn(row, whole).lt(0)
        ? row.map((cell, column) => {
            if (column === whole) return numberIn(row, whole).minus(sumOf(row, discounts)).toNumber();
            return discounts.includes(column) ? null : cell;
          })
        : row,
    )
    .with(headerRow, named);
  return withColumnsSaid(
    { ...even, rows },
    placedIn(rows, [
      { column: whole, side: 'gelir' },
      ...parts.map((column) => ({ column, side: 'gider' as const })),
      ...[paid, ...rates].map((column) => ({ column, side: 'sayilmaz' as const })),
    ]),
  );
}
