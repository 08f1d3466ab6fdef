// What a till or a list of sales tells of each VAT rate.
import { D, type Decimal, HUNDRED, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { rateColumns } from '../../../sheets/rate-columns.ts';
import type { Row, SheetData } from '../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, isTillList, layoutOf } from './layout.ts';
import { numberIn, PAID_OR_SOLD, sumIn, withColumns } from './wide-columns.ts';

const EXEMPT = /^(?:kdv ?siz|istisna)\w*(?: (?:tutar|satis|matrah|toplam)\w*)?$/;

/** What is sold without VAT stands beside the bases of the rates; where it is their sum, it is none of them. */
export function withExemptBase(sheet: SheetData): SheetData {
  // Used both to find the heading row and to sum the bases below it.
  const basesIn = (row: Row) => rateColumns(row).filter(({ what }) => what === 'base');
  const headerRow = sheet.rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => basesIn(row).length);
  const headings = sheet.rows[headerRow] ?? [];
  const bases = basesIn(headings);
  const exempt = headings.findIndex((cell) => EXEMPT.test(normalizeImportText(cell)));
  // Empty cells count as zero on both sides, so a blank row agrees with the sum and can't by
  // itself make the column an exempt one.
  const isSum = (row: Row) => (sumIn(row, bases) ?? ZERO).eq(numberIn(row[exempt]) ?? ZERO);
  // With bases of 100 and 200, a column that has 300 is their total, and stays so while every row
  // agrees; a single row with 50 makes it a base of its own. A list that already has a base at
  // rate zero is left alone.
  if (exempt < 0 || bases.some(({ rate }) => rate.isZero()) || sheet.rows.slice(headerRow + 1).every(isSum))
    return sheet;
  // Only the heading changes, on copies of the row and the list; the amounts below stay in place.
  return { ...sheet, rows: sheet.rows.with(headerRow, headings.with(exempt, 'Matrah %0')) };
}

const TILL_SALES = /^(?:satis|toplam|ciro|hasilat|tutar|kisim|kdv ?li satis)\w*(?: tutari)?$/;

/** A till's report has the sales of each VAT rate with their VAT, some programs' without: the VAT beside them tells. */
export function withTillBases(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const known = rateColumns(rows[headerRow] ?? []);
  // “satis %10” gives the rate 0.1 with “satis” left to test, and a bare “%10” passes too. A
  // heading such as “kdv %10” leaves “kdv”, which isn't a sale.
  const sales = headings.flatMap((heading, column) => {
    const [, percent] = /% ?(\d{1,2})\b/.exec(heading) ?? [];
    const what = heading.replace(/% ?\d{1,2}\b/, '').trim();
    return percent && (!what || TILL_SALES.test(what))
      ? [{ column, percent, rate: D(percent).div(HUNDRED) }]
      : [];
  });
  if (headerRow < 0 || !sales.length || known.some(({ what }) => what === 'base')) return sheet;
  const { vat = -1 } = layoutOf(rows[headerRow] ?? [], headerRow).mapping;
  const below = rows.slice(headerRow + 1);
  // Adds up how far the printed VAT is from what the sales would give under one reading of them.
  // Rows without a printed VAT tell nothing and are passed over.
  const missed = (shareOf: (rate: Decimal) => Decimal) =>
    below.reduce((sum, row) => {
      const printed = known.length ? sumIn(row, known) : numberIn(row[vat]);
      const expected = sales.reduce(
        (all, { column, rate }) => all.plus((numberIn(row[column]) ?? ZERO).times(shareOf(rate))),
        ZERO,
      );
      return printed ? sum.plus(expected.minus(printed).abs()) : sum;
    }, ZERO);
  const hasVat = known.length > 0 || vat >= 0;
  // What customers paid has the VAT in it.
  const ways = headings.flatMap((heading, column) => (PAID_OR_SOLD.test(heading) ? [{ column }] : []));
  // At least two ways of paying are needed, and their sum must equal the sales in every row.
  const isPaid =
    ways.length > 1 && below.every((row) => (sumIn(row, ways) ?? ZERO).eq(sumIn(row, sales) ?? ZERO));
  if (!hasVat && !isPaid && !isTillList(headings)) return sheet;
  // 1100 at 10% with a printed VAT of 100: taken as net it would be 110, which misses by 10; taken
  // with VAT inside it is 100, which misses by 0. A tie goes to VAT inside.
  const isNet = hasVat && missed((rate) => rate).lt(missed((rate) => rate.div(ONE.plus(rate))));
  return withColumns(
    sheet,
    headerRow,
    sales.flatMap(({ column, percent, rate }) => {
      const own = known.find((one) => one.rate.eq(rate));
      // A VAT printed for the same rate is subtracted as it stands, so that base and VAT add up to
      // the printed amount; without one, 1100 at 10% is divided by 1.1 to 1000.
      const baseOf = (row: Row) => {
        const [amount, ofAmount] = [numberIn(row[column]), own && numberIn(row[own.column])];
        if (!amount || isNet) return amount;
        return ofAmount ? amount.minus(ofAmount) : toMoney(amount.div(ONE.plus(rate)));
      };
      // Where VAT is inside, it is the remainder after the rounded base, not a rounding of its
      // own, so the two still make up the sale.
      const vatOf = (row: Row) =>
        isNet
          ? toMoney((numberIn(row[column]) ?? ZERO).times(rate))
          : numberIn(row[column])?.minus(baseOf(row) ?? ZERO);
      return [
        { heading: `Matrah %${percent}`, cellOf: (row: Row) => baseOf(row)?.toNumber() },
        ...(own ? [] : [{ heading: `KDV %${percent}`, cellOf: (row: Row) => vatOf(row)?.toNumber() }]),
      ];
    }),
  );
}
