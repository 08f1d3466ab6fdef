// What a till or a list of sales tells of each VAT rate.
import { D, type Decimal, HUNDRED, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, isVatOnTop } from '../../../../sheets/vat-rates.ts';
import {
  BOOK_IMPORT_DETECTION,
  datedHeadingsOf,
  detectBookImportLayout,
  isTillList,
  layoutOf,
} from '../headings/layout.ts';
import { numberIn, sumIn, withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_OR_SOLD } from '../kinds/words.ts';

/** "KDV 0 Satış", "Kitap (%0)", "Gübre KDV’siz", "İstisna"; "%10" has a nought, too. */
const EXEMPT =
  /\b(?:kdv ?siz|vergisiz|istisna\w*|muaf\w*|muafiyet\w*)\b|(?<!\d)0 ?%|% ?0(?!\d)|\bkdv (?:orani )?0(?!\d)|(?<!\d)0 kdv\b/;
const TELLS_WHY = /\b(?:kod\w*|neden\w*|sebe[bp]\w*|madde\w*|oran\w*|no|numara\w*|aciklama\w*|tarih\w*)\b/;
export const TOTAL =
  /^(?:(?:genel|gunluk|satir|kdv dahil|fatura|belge) )*(?:toplam|ciro|hasilat)\w*(?: (?:tutar|satis|hasilat|ciro)\w*)?(?: kdv dahil)?$/;

interface Column {
  column: number;
}
const wholeOf = (row: Row, some: readonly Column[]) => sumIn(row, some) ?? ZERO;

/**
 * The columns of what is sold without VAT beside its bases, as their headings say, unless the total of each row has none of it.
 * What is the sum of the bases isn't either.
 */
function exemptBeside(
  headings: Row,
  below: readonly Row[],
  bases: readonly Column[],
  known: readonly Column[],
) {
  const isSum = (column: number) => below.every((row) => wholeOf(row, bases).eq(wholeOf(row, [{ column }])));
  const others = headings.flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    const isOther = text && !known.some((one) => one.column === column);
    return isOther && holdsAmounts(below, column) && !isSum(column) ? [{ column, text }] : [];
  });
  const named = others.filter(({ text }) => EXEMPT.test(text) && !TELLS_WHY.test(text));
  const totals = others.filter(({ text }) => TOTAL.test(text));
  const isTold = (some: readonly Column[]) =>
    totals.some(({ column }) =>
      below.every((row) => wholeOf(row, [...known, ...some]).eq(wholeOf(row, [{ column }]))),
    );
  const isProven = isTold(named);
  return { exempt: isTold([]) ? [] : named, isProven };
}

const EXEMPT_BASE = 'Matrah %0';
const named = (headings: Row, some: readonly Column[], name: string) =>
  some.reduce((row, { column }) => row.with(column, name), headings);

/** Names what is sold without VAT beside the bases of the rates as they are. */
export function withExemptBase(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => rateColumns(row).length);
  const headings = Array.from(rows[headerRow] ?? []);
  const known = rateColumns(headings);
  const bases = known.filter(({ what }) => what === 'base');
  if (headerRow < 0 || bases.some(({ rate }) => rate.isZero())) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const { exempt } = exemptBeside(headings, below, bases, known);
  // Without bases the total has it.
  const name = bases.length ? EXEMPT_BASE : 'KDV’siz Satış';
  return exempt.length ? { ...sheet, rows: rows.with(headerRow, named(headings, exempt, name)) } : sheet;
}

/** The same beside a single base, whose VAT or total proves that it hasn't got it in it: together they are what was sold. */
export function withExemptSum(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const { amount, vat, expenseAmount } = mapping;
  const headings = Array.from(rows[headerRow] ?? []);
  if (amount === undefined || vat === undefined || expenseAmount !== undefined) return sheet;
  if (rateColumns(headings).length) return sheet;
  const [base, tax] = [{ column: amount }, { column: vat }];
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const { exempt, isProven } = exemptBeside(headings, below, [base], [base, tax]);
  const isApart = (row: Row) =>
    wholeOf(row, exempt).isZero() ||
    wholeOf(row, [base]).isZero() ||
    (wholeOf(row, [tax]).gt(0) && isVatInLira(wholeOf(row, [tax]), wholeOf(row, [base])));
  if (!exempt.length || !(isProven || below.every(isApart))) return sheet;
  const renamed = named(headings, exempt, EXEMPT_BASE).with(amount, 'Vergili matrah');
  return withColumns({ ...sheet, rows: rows.with(headerRow, renamed) }, headerRow, [
    { heading: 'Matrah', cellOf: (row) => sumIn(row, [base, ...exempt])?.toNumber() },
  ]);
}

const TILL_SALES = /^(?:satis|toplam|ciro|hasilat|tutar|kisim|kdv ?li satis)\w*(?: tutari)?$/;

/** A till's report has the sales of each VAT rate with their VAT, some programs' without: the VAT beside them tells. */
export function withTillBases(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const known = rateColumns(rows[headerRow] ?? []);
  const sales = headings.flatMap((heading, column) => {
    const [, percent] = /% ?(\d{1,2})\b/.exec(heading) ?? [];
    const what = heading.replace(/% ?\d{1,2}\b/, '').trim();
    return percent && (!what || TILL_SALES.test(what))
      ? [{ column, percent, rate: D(percent).div(HUNDRED) }]
      : [];
  });
  const isTaxed = sales.some(({ rate }) => !rate.isZero());
  if (headerRow < 0 || !isTaxed || known.some(({ what }) => what === 'base')) return sheet;
  const { vat = -1 } = layoutOf(rows[headerRow] ?? [], headerRow).mapping;
  const below = rows.slice(headerRow + 1);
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
  const isPaid =
    ways.length > 1 && below.every((row) => (sumIn(row, ways) ?? ZERO).eq(sumIn(row, sales) ?? ZERO));
  if (!hasVat && !isPaid && !isTillList(headings)) return sheet;
  const isNet = hasVat && missed((rate) => rate).lt(missed((rate) => rate.div(ONE.plus(rate))));
  return withColumns(
    sheet,
    headerRow,
    sales.flatMap(({ column, percent, rate }) => {
      const own = known.find((one) => one.rate.eq(rate));
      const baseOf = (row: Row) => {
        const [amount, ofAmount] = [numberIn(row[column]), own && numberIn(row[own.column])];
        if (!amount || isNet) return amount;
        return ofAmount ? amount.minus(ofAmount) : toMoney(amount.div(ONE.plus(rate)));
      };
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

const TILL_AMOUNT =
  /^(?:gunluk )?(?:(?:satis|hasilat|ciro)\w* )?tutar(?:i|lari)?$|^net (?:satis|hasilat|ciro)\w*$/;
const NET_OR_LESS = /^net /;

/**
 * "Satış Tutarı" of a till is what customers paid, too. A day's sales have several rates, so the VAT beside them seldom
 * proves it: only where it is a rate's share of them, or comes on top in another column, it isn't in them.
 */
export function withTillTotalNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  if (headerRow < 0 || !isTillList(headings) || rateColumns(rows[headerRow] ?? []).length) return sheet;
  const { vat = -1, vatRate } = layoutOf(rows[headerRow] ?? [], headerRow).mapping;
  const [total = -1, another] = headings.flatMap((text, column) => (TILL_AMOUNT.test(text) ? [column] : []));
  const taxed = rows.slice(headerRow + 1).flatMap((row) => {
    const [whole, tax] = [numberIn(row[total]), numberIn(row[vat])];
    return whole?.gt(0) && tax?.gt(0) && !row.some(namesTotal) ? [{ row, whole, tax }] : [];
  });
  if (total < 0 || another !== undefined || vatRate !== undefined || !taxed.length) return sheet;
  const ways = headings.flatMap((text, column) => (PAID_OR_SOLD.test(text) ? [{ column }] : []));
  // One day may have a sale on credit, or one of another rate.
  const isMostly = (holds: (day: (typeof taxed)[number]) => boolean | undefined) =>
    taxed.filter(holds).length * 2 > taxed.length;
  const isWithTax = (some: readonly Column[]) => (day: (typeof taxed)[number]) =>
    sumIn(day.row, some)?.eq(day.whole.plus(day.tax));
  const isOnTop =
    headings.some((_, column) => isMostly(isWithTax([{ column }]))) ||
    // What customers paid is the one or the other, or less where one of them owes it.
    taxed.filter(isWithTax(ways)).length >
      taxed.filter(({ row, whole }) => sumIn(row, ways)?.eq(whole)).length;
  // "Net" may mean without VAT, or after the discounts: then it and its VAT are more than was sold.
  const gross = headings.findIndex((text) => /^brut /.test(text));
  const isAfterDiscount = taxed.some(({ row, whole, tax }) => numberIn(row[gross])?.lt(whole.plus(tax)));
  const isNet =
    isOnTop ||
    isMostly(({ whole, tax }) => isVatInLira(tax, whole)) ||
    isVatOnTop(taxed) ||
    (NET_OR_LESS.test(headings[total] ?? '') && !isAfterDiscount);
  return isNet
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, (rows[headerRow] ?? []).with(total, 'Toplam Satış')) };
}

const SINCE_EVER = /^kum(?:ulatif)? (?:toplam|satis|ciro)/;
const OF_DAY = /^gunluk (?=(?:toplam|kdv)$)/;

/** Beside what a till has sold since it was bought, "Günlük Toplam" is its day's "Toplam". */
export function withDaysTotalNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  return headings.some((heading) => SINCE_EVER.test(normalizeImportText(heading)))
    ? {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.map((heading) => {
            const text = normalizeImportText(heading);
            return OF_DAY.test(text) ? text.replace(OF_DAY, '') : heading;
          }),
        ),
      }
    : sheet;
}
