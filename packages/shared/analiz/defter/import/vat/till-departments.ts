// A till's day may be told by its departments: “Sigara”, “Diğer” and the total to which they add up.
import { type Decimal, HUNDRED, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES_OF_TODAY } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, numberIn, synonymLookup } from '../headings/cells.ts';
import { datedHeadingsOf, isTillList, matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { PAID_BY, PAID_OR_SOLD, RESULT } from '../kinds/words.ts';
import { isUndone } from '../rows/row-meaning.ts';
import { TOTAL } from './till-bases.ts';

const NO_DEPARTMENT =
  /\b(?:no|sayi\w*|ade[td]\w*|sayac\w*|matrah\w*|kumulatif|birikimli|iptal\w*|iade\w*|indirim\w*|iskonto\w*)\b/;
const MOST_DEPARTMENTS = 6;
/** Each department's VAT may have been rounded. */
const ROUNDED = 0.02;

const sumOf = (row: Row, columns: readonly number[]) =>
  columns.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/** Nobody adds a cost to what was sold, but what was spent out of the till may stand there. */
const mayBeSpent = (text: string) => {
  const kind = kindNamed(text);
  return (
    RESULT.test(text) ||
    (!/\b(?:kart|cek)|^diger odeme/.test(text) &&
      ((kind !== null && !SALES_KINDS.includes(kind)) ||
        isOrdinaryCost(text) ||
        uncountedBy(text) !== null ||
        synonymLookup(CATEGORY_SYNONYMS, text) !== null))
  );
};

/** What stands among the ways in which a day's sales were paid is one of them, whatever it is called. */
export function withWaysProven(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map((heading) => normalizeImportText(heading).replace(/ tutari$/, ''));
  const isPlainWay = (column: number) => PAID_BY.test(texts[column] ?? '');
  const isWay = (column: number) => PAID_OR_SOLD.test(texts[column] ?? '');
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  const places = [...texts.keys()];
  const isWhole = (total: number, parts: readonly number[]) =>
    parts.every((column) => texts[column] && holdsAmounts(below, column)) &&
    below.some((row) => numberIn(row, total).gt(0)) &&
    below.every((row) => sumOf(row, parts).eq(numberIn(row, total)));
  const ways = places
    .filter((column) => TOTAL.test(texts[column] ?? ''))
    .flatMap((total) =>
      places.flatMap((from) =>
        places.flatMap((end) => {
          const parts = places.slice(from, end + 1);
          const isPaid = parts.length > 2 && !parts.includes(total) && parts.some(isPlainWay);
          return isPaid && isWhole(total, parts) ? [parts] : [];
        }),
      ),
    )[0];
  const unnamed = (ways ?? []).filter((column) => !isWay(column));
  return headerRow < 0 || !unnamed.length || unnamed.some((column) => mayBeSpent(texts[column] ?? ''))
    ? sheet
    : {
        ...sheet,
        rows: rows.with(
          headerRow,
          unnamed.reduce<Row>((row, at) => row.with(at, 'Kart'), headings),
        ),
      };
}

/** Each way in which the departments may have a rate each. */
const ratesOf = (count: number): number[][] =>
  count
    ? ratesOf(count - 1).flatMap((some) => [0, ...VAT_RATES_OF_TODAY].map((rate) => [...some, rate]))
    : [[]];

/** Parts a till's sales by the VAT rates that its departments have, where the day's VAT leaves but one for each. */
export function withDepartmentsTaxed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  if (headerRow < 0 || texts.some((text) => text.includes('%'))) return sheet;
  const isTill = isTillList(texts);
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  const [vat = -1, another] = texts.flatMap((text, column) =>
    matchColumn(text, false) === 'vat' ? [column] : [],
  );
  const isFilled = (column: number) => below.some((row) => !numberIn(row, column).isZero());
  const money = texts.flatMap((text, column) =>
    text && column !== vat && holdsAmounts(below, column) && isFilled(column) ? [column] : [],
  );
  const departments = money.filter((column) => {
    const text = (texts[column] ?? '').replace(/ tutari$/, '');
    // A cost goes on having its own kind; a stationer's till has "Kırtasiye".
    const isCost =
      COST_NAMED.test(text) || (!isTill && !['diger', null].includes(synonymLookup(CATEGORY_SYNONYMS, text)));
    return !NO_DEPARTMENT.test(text) && !PAID_OR_SOLD.test(text) && !isCost;
  });
  const found = money
    .filter((column) => TOTAL.test(texts[column] ?? ''))
    .flatMap((total) => {
      const others = departments.filter((column) => column !== total);
      const parts = others
        .flatMap((_, from) => others.map((_other, end) => others.slice(from, end + 1)))
        .find(
          (some) =>
            some.length > 1 &&
            some.length <= MOST_DEPARTMENTS &&
            below.every((row) => sumOf(row, some).eq(numberIn(row, total))),
        );
      return parts ? [{ total, parts }] : [];
    })[0];
  if (!found || vat < 0 || another !== undefined) return sheet;
  const { total, parts } = found;
  // Of round amounts one day proves nothing: only of a till it is known that the VAT is in them.
  const days = new Set(below.map((row) => parts.map((column) => numberIn(row, column)).join(' ')));
  if (days.size < 2 && !isTill) return sheet;
  const vatOf = (row: Row, column: number, rate: number) =>
    toMoney(numberIn(row, column).times(rate).div(HUNDRED.plus(rate)));
  const isTaxedSo = (rates: readonly number[]) =>
    below.every((row) =>
      parts
        .reduce((sum, column, at) => sum.plus(vatOf(row, column, rates[at] ?? 0)), ZERO)
        .minus(numberIn(row, vat))
        .abs()
        .lte(ROUNDED),
    );
  const [rates, other] = ratesOf(parts.length).filter(isTaxedSo);
  if (!rates || other || new Set(rates).size < 2) return sheet;
  const ofRate = (rate: number) => parts.filter((_, at) => rates[at] === rate);
  const [highest = 0, ...lower] = [...new Set(rates)].sort((a, b) => b - a);
  const vatIn = (row: Row, rate: number): Decimal =>
    rate === highest
      ? // What the till has rounded is in the day's VAT.
        lower.reduce((rest, less) => rest.minus(vatIn(row, less)), numberIn(row, vat))
      : ofRate(rate).reduce((sum, column) => sum.plus(vatOf(row, column, rate)), ZERO);
  const named = parts.reduce((row, column) => row.with(column, ''), headings.with(total, 'Genel Toplam'));
  return withColumns(
    { ...sheet, rows: rows.with(headerRow, named) },
    headerRow,
    [highest, ...lower].flatMap((rate) => [
      {
        heading: `Matrah %${rate}`,
        cellOf: (row: Row) => sumOf(row, ofRate(rate)).minus(vatIn(row, rate)).toNumber(),
      },
      ...(rate ? [{ heading: `KDV %${rate}`, cellOf: (row: Row) => vatIn(row, rate).toNumber() }] : []),
    ]),
  );
}
