// The VAT beside amounts may be in them or on top: their own figures prove whose it is, and where it is.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, synonymLookup } from '../headings/cells.ts';
import { datedHeadingsOf, holdsVat, layoutOf, sideOfVat } from '../headings/layout.ts';
import { sumIn, TOLERATED, withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, VAT_REMARK } from '../kinds/vat-remarks.ts';
import { PAID_BY, PAID_OR_SOLD, TURNOVER } from '../kinds/words.ts';
import { TOTAL } from './till-bases.ts';
import { PAID } from './vat-of-rates.ts';

interface Taxed {
  tax: Decimal;
  whole: Decimal;
}

/** Whether each VAT is a rate's share of its amount only once it is taken out of it. */
const isWithin = (taxed: readonly Taxed[]): boolean =>
  taxed.length > 0 &&
  taxed.every(({ tax, whole }) => isVatInLira(tax, whole.minus(tax))) &&
  !taxed.every(({ tax, whole }) => isVatInLira(tax, whole));

const taxedIn = (rows: readonly Row[], vat: number, wholeOf: (row: Row) => Decimal): Taxed[] =>
  rows.flatMap((row) => {
    const tax = numberIn(row, vat);
    return tax.isZero() ? [] : [{ tax, whole: wholeOf(row) }];
  });

/** Whether a folded noun names sales, or a cost; null where it tells neither. */
export const isSold = (noun: string): boolean | null => {
  const kind = kindNamed(noun);
  if (kind) return SALES_KINDS.includes(kind);
  if (TURNOVER.test(noun)) return true;
  const isCost = /^komisyon/.test(noun) || isOrdinaryCost(noun) || synonymLookup(CATEGORY_SYNONYMS, noun);
  return isCost ? false : null;
};

const OWN_VAT = /^(.+) kdv(?:si)?(?: tutari?)?$/;
const withoutAmount = (text: string) => text.replace(/ (?:tutar|bedel)i?$/, '');

interface Owned {
  vat: number;
  column: number;
  /** Null where the heading doesn't tell it. */
  isIncome: boolean | null;
  /** Whether the amount has its VAT in it; else it comes on top. */
  isWhole: boolean;
}

const BASE = / matrah[ıi]$/i;

/** "Komisyon Matrahı" is the commission itself where "Komisyon KDV" is its VAT. */
export function withCostBasesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const named = headings.map((heading = null, column) => {
    const name = cellText(heading).replace(BASE, '');
    const noun = normalizeImportText(name);
    const vat = headings.findIndex((other) => OWN_VAT.exec(normalizeImportText(other))?.[1] === noun);
    const taxed = taxedIn(below, vat, (row) => numberIn(row, column));
    const isBase = taxed.length > 0 && taxed.every(({ tax, whole }) => isVatInLira(tax, whole));
    return name !== cellText(heading) && isSold(noun) === false && !kindNamed(noun) && isBase
      ? name
      : heading;
  });
  return named.every((heading, column) => heading === headings[column])
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, named) };
}

/** What an amount comes to with its VAT. */
const wholeIn = (row: Row, { vat, column, isWhole }: Owned): Decimal =>
  isWhole ? numberIn(row, column) : numberIn(row, column).plus(numberIn(row, vat));

/** The column that tells what is left of the sales after all that was kept of them. */
const leftOver = (headings: Row, below: readonly Row[], owned: readonly Owned[]): number =>
  headings.findIndex(
    (_, paid) =>
      holdsAmounts(below, paid) &&
      !owned.some(({ vat, column }) => vat === paid || column === paid) &&
      below.every((row) =>
        owned
          .reduce(
            (rest, one) => (one.isIncome ? rest.plus(wholeIn(row, one)) : rest.minus(wholeIn(row, one))),
            ZERO,
          )
          .eq(numberIn(row, paid)),
      ),
  );

/**
 * Where a list has sales and costs, "Komisyon KDV" is the VAT of the costs in "Komisyon", which may have it in them. So is "KDV"
 * beside each of several amounts.
 */
export function withOwnVatsNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const nouns = headings.map((heading) => withoutAmount(nounOf(heading)).replace(/^brut /, ''));
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const all = headings.flatMap((heading, vat): Owned[] => {
    const text = normalizeImportText(heading);
    const [, owner] = OWN_VAT.exec(text) ?? [];
    const column = owner ? nouns.indexOf(withoutAmount(owner)) : text === 'kdv' ? vat - 1 : -1;
    const isIncome = column < 0 ? null : isSold(nouns[column] ?? '');
    const taxed = taxedIn(below, vat, (row) => numberIn(row, column));
    const isWhole = isWithin(taxed);
    const isProven =
      isWhole || (taxed.length > 0 && taxed.every(({ tax, whole }) => isVatInLira(tax, whole)));
    return column >= 0 && isProven ? [{ vat, column, isIncome, isWhole }] : [];
  });
  // What is taken off the sales until the last column is left is a cost, whatever its name.
  const isTold = leftOver(headings, below, all) >= 0;
  const known = all.filter(({ isIncome }) => isTold || isIncome !== null);
  const hasSeveralCosts =
    known.some(({ isIncome }) => isIncome) && known.filter(({ isIncome }) => !isIncome).length > 1;
  const owned = known.filter(
    ({ vat, isWhole }) => hasSeveralCosts || (isWhole && normalizeImportText(headings[vat]) !== 'kdv'),
  );
  const costs = owned.filter(({ isIncome }) => !isIncome);
  // "Alış KDV" says itself whose it is.
  if (costs.every(({ vat }) => sideOfVat(headings[vat])) || !nouns.some(isSold)) return sheet;
  const paid = hasSeveralCosts ? leftOver(headings, below, owned) : -1;
  const named = owned.reduce<Row>(
    (row, { vat, isIncome }) => row.with(vat, isIncome ? 'Gelir KDV' : 'Gider KDV'),
    costs.reduce<Row>(
      (row, { column }) => row.with(column, cellText(headings[column]).replace(VAT_REMARK, ' ').trim()),
      headings,
    ),
  );
  const netIn = (row: Row): Row =>
    costs.reduce(
      (net, { vat, column, isWhole }) =>
        !isWhole || numberIn(row, vat).isZero() || numberIn(row, column).isZero()
          ? net
          : net.with(column, numberIn(row, column).minus(numberIn(row, vat)).toNumber()),
      row,
    );
  const withoutPaid = (row: Row): Row => (paid < 0 || paid >= row.length ? row : row.with(paid, null));
  return {
    ...sheet,
    rows: rows.map((row, at) => (at < headerRow ? row : withoutPaid(at === headerRow ? named : netIn(row)))),
  };
}

/** Takes the VAT out of sales that say to have it in them, where nothing tells that of what a platform kept of them. */
export function withSalesBesideChargesNet(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const vats = headings.flatMap((heading, column) =>
    /\bkdv\b/.test(nounOf(heading)) && holdsAmounts(below, column) ? [column] : [],
  );
  const sides = headings.map((heading) => isSold(withoutAmount(nounOf(heading)).replace(/^brut /, '')));
  const isAmount = (column: number) => !vats.includes(column) && holdsAmounts(below, column);
  const [sale = -1, another] = [...sides.keys()].filter((column) => sides[column] && isAmount(column));
  const charges = [...sides.keys()].filter((column) => sides[column] === false && isAmount(column));
  const [vat = -1, ofAnother] = vats;
  const isNamed = sale >= 0 && another === undefined && vat >= 0 && ofAnother === undefined;
  if (headerRow < 0 || !isNamed || !charges.length || !holdsVat(headings[sale])) return sheet;
  if (!isWithin(taxedIn(below, vat, (row) => numberIn(row, sale)))) return sheet;
  const paid = headings.findIndex(
    (_, column) =>
      column !== sale &&
      isAmount(column) &&
      below.every((row) =>
        charges
          .reduce((rest, charge) => rest.minus(numberIn(row, charge)), numberIn(row, sale))
          .eq(numberIn(row, column)),
      ),
  );
  const plain = [sale, ...charges].reduce<Row>(
    (row, column) => row.with(column, cellText(headings[column]).replace(VAT_REMARK, ' ').trim()),
    headings.with(vat, 'Gelir KDV'),
  );
  const netIn = (row: Row): Row =>
    numberIn(row, sale).isZero()
      ? row
      : row.with(sale, numberIn(row, sale).minus(numberIn(row, vat)).toNumber());
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at < headerRow) return row;
      const own = at === headerRow ? plain : netIn(row);
      return paid < 0 || paid >= own.length ? own : own.with(paid, null);
    }),
  };
}

const VAT_ALONE = /^(?:(?:hesaplanan|toplam) )?(?:% ?\d{1,2} )?kdv(?: tutari?)?(?: ?% ?\d{1,2})?$/;
const TAKEN = / (?:satis|ciro|hasilat|tahsilat)(?:i|su|lar|lari)?$/;
/** How many there were, or which one it is. */
export const COUNTED = /\b(?:no|numara\w*|sira|ade[td]\w*|sayi\w*|kisi|m2)\b/;
const HIGHEST_SHARE = Math.max(...VAT_RATES) / (100 + Math.max(...VAT_RATES));

/**
 * What customers paid in cash and by card has its VAT in it, unless that is a rate's share of it: a list that tells nothing else
 * of its sales lacks only what they come to.
 */
export function withTakingsSummed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1);
  const money = headings.flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const noun = withoutAmount(nounOf(heading));
    const isMoney = text && holdsAmounts(below, column) && !COUNTED.test(text);
    return isMoney ? [{ column, text, noun, way: noun.replace(TAKEN, '') }] : [];
  });
  const ways = money.filter(({ way }) => PAID_OR_SOLD.test(way));
  const taxes = money.filter(({ text }) => VAT_ALONE.test(text));
  const dated = below.filter((row) => !row.some(namesTotal));
  const [total] = money.filter(
    (one) => TOTAL.test(one.noun) && dated.every((row) => sumIn(row, [one])?.eq(sumIn(row, ways) ?? ZERO)),
  );
  const others = money.filter((one) => one !== total && !ways.includes(one) && !taxes.includes(one));
  const isOfTakings = ways.length > 1 && ways.some(({ way }) => PAID_BY.test(way)) && taxes.length > 0;
  if (headerRow < 0 || !isOfTakings || others.some(({ noun }) => isSold(noun) !== false)) return sheet;
  const taxed = dated.flatMap((row) => {
    const [tax, whole] = [sumIn(row, taxes), sumIn(row, ways)];
    return tax?.gt(0) && whole ? [{ tax, whole }] : [];
  });
  const isOnTop =
    (!isWithin(taxed) && taxed.every(({ tax, whole }) => isVatInLira(tax, whole))) ||
    taxed.some(({ tax, whole }) => tax.gt(whole.times(HIGHEST_SHARE).plus(TOLERATED)));
  if (isOnTop || (total && !others.length)) return sheet;
  // Beside costs "Nakit Satış" would be a sale of its own, and no part of the total.
  const named = ways.reduce<Row>((row, { column, way }) => row.with(column, way), headings);
  return withColumns(
    { ...sheet, rows: rows.with(headerRow, named) },
    headerRow,
    total ? [] : [{ heading: 'Toplam', cellOf: (row) => sumIn(row, ways)?.toNumber() }],
  );
}

/** "Alınan Para" is what a job came to with its VAT where that is in it, or another column and its VAT add up to it. */
export function withPaidWholeNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const { amount, vat = -1, expenseAmount } = layoutOf(headings, headerRow).mapping;
  if (vat < 0 || expenseAmount !== undefined) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const whole = headings.findIndex((heading, paid) => {
    const text = normalizeImportText(heading);
    // "Alınan" alone may be what was bought.
    if (paid !== amount && !(PAID.test(text) && isSold(text) === false)) return false;
    const filled = below.filter((row) => !numberIn(row, paid).isZero());
    const isBase = (column: number) =>
      column !== paid &&
      column !== vat &&
      filled.every((row) => numberIn(row, column).plus(numberIn(row, vat)).eq(numberIn(row, paid))) &&
      taxedIn(filled, vat, (row) => numberIn(row, column)).every(({ tax, whole }) => isVatInLira(tax, whole));
    const isWithVat = PAID.test(text) && isWithin(taxedIn(filled, vat, (row) => numberIn(row, paid)));
    return (
      filled.some((row) => numberIn(row, vat).gt(0)) &&
      (isWithVat || headings.some((one, column) => cellText(one) && isBase(column)))
    );
  });
  return whole < 0 ? sheet : { ...sheet, rows: rows.with(headerRow, headings.with(whole, 'Toplam')) };
}
