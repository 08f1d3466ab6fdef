// A till's day is told by its VAT rates under many names. What proves such a column is the total to which they add up.
import { HUNDRED, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { isOfOneRate, rateColumns } from '../../../../sheets/rate-columns.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { kindNamed, numberIn } from '../headings/cells.ts';
import { datedHeadingsOf, holdsVat, matchColumn } from '../headings/layout.ts';
import { isIncome, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { withTillBases } from './till-bases.ts';

const RATE = /(?:% ?(\d{1,2})|\b(\d{1,2}) ?%)(?!\d)/;
const TOTAL =
  /^(?!.*\b(?:kdv(?! dahil)|vergi|kumulatif|birikimli|devreden|iade|gider|alis|alim)\b).*\b(?:toplam|ciro|hasilat|satis)/;
const AMOUNT = /\b(?:satis|matrah|ciro|hasilat|tutar|toplam|brut|net|kisim|departman)/;
const SOLD = /\b(?:satis|toplam)\w*(?: tutari)?$/;

const percentIn = (heading: string): string | undefined => {
  const percent = RATE.exec(heading)?.slice(1).find(Boolean);
  return VAT_RATES.some((rate) => String(rate) === percent) ? percent : undefined;
};

/** The columns of what was sold at each rate, and the total to which they add up. */
function findRateSales(rows: readonly Row[], headerRow: number) {
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const byRate = headings.flatMap((heading, column) => {
    const percent = percentIn(heading);
    const kind = kindNamed(heading.replace(RATE, ' ').trim());
    const isOther = (kind && !SALES_KINDS.includes(kind)) || heading.includes('matrah');
    return percent && !isOther ? [{ column, percent, heading }] : [];
  });
  const days = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const isTotalOf = (some: typeof byRate) => (heading: string, column: number) =>
    TOTAL.test(heading) &&
    !percentIn(heading) &&
    days.some((row) => !numberIn(row, column).isZero()) &&
    days.every((row) =>
      some.reduce((sum, one) => sum.plus(numberIn(row, one.column)), ZERO).eq(numberIn(row, column)),
    );
  // Nobody adds up a till's VAT without what was sold.
  const isAlone = headings.every(
    (heading, column) =>
      !AMOUNT.test(heading) ||
      byRate.some((one) => one.column === column) ||
      isTotalOf(byRate)(heading, column),
  );
  // "%10 KDV" is the tax of it, but "KDV %10 Satış" may be what was sold.
  const sales = [
    byRate.filter(({ heading }) => !isOfOneRate(heading)),
    byRate.filter(({ heading }) => !isOfOneRate(heading) || SOLD.test(heading)),
    isAlone ? byRate : [],
  ].find((some) => some.length > 0 && headings.some(isTotalOf(some)));
  return sales && { sales, total: headings.findIndex(isTotalOf(sales)) };
}

/** Names the sales of each rate, and their total, by the words that the other readers know. */
export function withRateSalesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const found = findRateSales(rows, headerRow);
  if (!found) return sheet;
  const { sales, total } = found;
  const named = sales.reduce(
    (given, { column, percent }) => given.with(column, `%${percent} Satış`),
    Array.from(rows[headerRow] ?? []).with(total, 'Genel Toplam'),
  );
  const renamed = { ...sheet, rows: rows.with(headerRow, named) };
  // Where nothing tells whether the VAT is in them, the total stays what is read.
  return withTillBases(renamed) === renamed ? sheet : renamed;
}

/** Nothing but the rate: "%10", "%10'luk satış" */
const ALONE = /^(?:% ?\d{1,2}|\d{1,2} ?%)(?: l[iu]k(?: satis(?:lar)?)?)?$/;
const TOLD_OTHERWISE = /\b(?:matrah\w*|kdv(?! dahil| haric| ?li)|vergi\w*|fatura\w*)\b/;

/** The columns of what a shop sold at each rate with its VAT: their headings or that of their total say so, or name the rates alone. */
function salesWithVat(headings: Row, below: readonly Row[]) {
  const texts = Array.from(headings, normalizeImportText);
  const rated = texts.flatMap((text, column) =>
    percentIn(text) && holdsAmounts(below, column) ? [column] : [],
  );
  const isOfWhole = headings.some(
    (heading, whole) =>
      holdsVat(heading) &&
      rated.length > 1 &&
      !rated.includes(whole) &&
      below.every((row) =>
        rated.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO).eq(numberIn(row, whole)),
      ),
  );
  const sales = texts.flatMap((text, column) => {
    const percent = percentIn(text);
    const kind = kindNamed(text.replace(RATE, ' ').trim());
    const isSold =
      ALONE.test(text) ||
      ((isOfWhole || holdsVat(headings[column]) || LACKS_VAT.test(text)) &&
        (!kind || SALES_KINDS.includes(kind)));
    return percent && isSold && holdsAmounts(below, column) ? [{ column, percent, text }] : [];
  });
  /** "KDV Toplamı" beside them, which is what their rates make. */
  const isTaxOfAll = (column: number) =>
    sales.length > 1 &&
    below.some((row) => !numberIn(row, column).isZero()) &&
    below.every((row) => {
      const taxes = sales.map((one) => {
        const isBase = LACKS_VAT.test(one.text);
        const amount = numberIn(row, one.column);
        return isBase
          ? amount.times(one.percent).div(HUNDRED)
          : amount.minus(baseOf(row, one.column, one.percent));
      });
      const sum = taxes.reduce((all, tax) => all.plus(tax), ZERO);
      return sum.minus(numberIn(row, column)).abs().times(HUNDRED).lte(sales.length);
    });
  const others = texts.filter(
    (_, column) => !sales.some((one) => one.column === column) && !isTaxOfAll(column),
  );
  // A shop that sells at one of them leaves the others empty.
  const rates = texts.filter((text) => ALONE.test(text) && percentIn(text));
  const arePlain = sales.every(({ text }) => ALONE.test(text));
  return (arePlain && rates.length < 2) || others.some((text) => TOLD_OTHERWISE.test(text)) ? [] : sales;
}

/** An amount without the VAT that it has in it. */
const baseOf = (row: Row, column: number, percent: string) =>
  toMoney(numberIn(row, column).times(HUNDRED).div(HUNDRED.plus(percent)));

const LACKS_VAT = /\bkdv ?(?:haric|siz)\b/;

/** Takes the VAT out of what was sold at each rate, or reckons it where it isn't in there, unless another column has it. */
export function withRateSalesTaxed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1);
  const sales = headerRow < 0 ? [] : salesWithVat(headings, below);
  if (!sales.length) return sheet;
  const total = headings.findIndex(
    (heading, column) =>
      TOTAL.test(normalizeImportText(heading)) && !sales.some((one) => one.column === column),
  );
  const named = sales.reduce(
    (given, { column, percent, text }) =>
      ALONE.test(text) ? given : given.with(column, `%${percent} Satış`),
    total < 0 ? headings : headings.with(total, 'Genel Toplam'),
  );
  return withColumns(
    { ...sheet, rows: rows.with(headerRow, named) },
    headerRow,
    sales.flatMap(({ column, percent, text }) => {
      const isBase = LACKS_VAT.test(text);
      const netOf = (row: Row) => (isBase ? numberIn(row, column) : baseOf(row, column, percent));
      const vatOf = (row: Row) =>
        isBase ? toMoney(netOf(row).times(percent).div(HUNDRED)) : numberIn(row, column).minus(netOf(row));
      return [
        { heading: `Matrah %${percent}`, cellOf: (row: Row) => netOf(row).toNumber() },
        { heading: `KDV %${percent}`, cellOf: (row: Row) => vatOf(row).toNumber() },
      ];
    }),
  );
}

/** Parts the VAT of each rate from what was sold and from what was bought, where a list has both with it. */
export function withRateSidesTaxed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1);
  const ofRates = headings.flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const percent = percentIn(text);
    const kind = kindNamed(text.replace(RATE, ' ').trim());
    return percent && kind && holdsVat(heading) && holdsAmounts(below, column)
      ? [{ column, percent, isSold: SALES_KINDS.includes(kind) }]
      : [];
  });
  if (headerRow < 0 || new Set(ofRates.map(({ isSold }) => isSold)).size < 2) return sheet;
  const named = headings.map((heading, column) =>
    ofRates.some((one) => one.column === column) ? '' : heading,
  );
  return withColumns(
    { ...sheet, rows: rows.with(headerRow, named) },
    headerRow,
    ofRates.flatMap(({ column, percent, isSold }) => {
      const side = isSold ? 'Satış' : 'Alış';
      return [
        {
          heading: `${side} Matrah %${percent}`,
          cellOf: (row: Row) => baseOf(row, column, percent).toNumber(),
        },
        {
          heading: `${side} KDV %${percent}`,
          cellOf: (row: Row) =>
            numberIn(row, column)
              .minus(baseOf(row, column, percent))
              .toNumber(),
        },
      ];
    }),
  );
}

/** "Matrah %10" without any VAT beside it tells that, too: it is the rate's share of what it is reckoned from. */
export function withVatOfBases(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const known = rateColumns(headings);
  const isTold = headings.some((heading) =>
    /\b(?:kdv|vergi|stopaj|toplam)/.test(normalizeImportText(heading)),
  );
  return headerRow < 0 || isTold
    ? sheet
    : withColumns(
        sheet,
        headerRow,
        known.map(({ column, rate }) => ({
          heading: `KDV %${rate.times(HUNDRED)}`,
          cellOf: (row: Row) => toMoney(numberIn(row, column).times(rate)).toNumber(),
        })),
      );
}

/** The columns of sales that name nothing but their rates, and out of which the VAT was taken though no column has it. */
export const salesOfRatesAlone = (rows: readonly Row[], headerRow: number): string[] =>
  (rows[headerRow] ?? []).flatMap((heading, column, headings) => {
    const text = normalizeImportText(heading);
    const base = headings.indexOf(`Matrah %${percentIn(text)}`);
    // What was added stands behind the list's own columns.
    const isTold = headings
      .slice(0, base)
      .some((own) => matchColumn(normalizeImportText(own), true) === 'vat');
    return ALONE.test(text) && base >= 0 && !isTold && holdsAmounts(rows.slice(headerRow + 1), column)
      ? [cellText(heading)]
      : [];
  });

/** The headings of sales that were parted by their VAT rates in a list that tells no VAT. */
export const salesOfRates = (rows: readonly Row[], headerRow: number): string[] =>
  (
    findRateSales(rows, headerRow)?.sales ??
    kindColumns(rows, headerRow).filter(
      (one) => isIncome(one) && percentIn(normalizeImportText(one.heading)) !== undefined,
    )
  ).map(({ column }) => cellText(rows[headerRow]?.[column]));
