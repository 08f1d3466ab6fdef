// Lists for clients may print each document with its VAT only; the book records what remains without it.
import { D, type Decimal, ONE, toMoney } from '../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import { rateColumns } from '../../../sheets/rate-columns.ts';
import { type Cell, type Row, type SheetData, widthOf } from '../../../sheets/sheet.ts';
import { isVatInLira } from '../../../sheets/vat-rates.ts';
import { readRate } from './cells.ts';
import type { BookImportMapping } from './columns.ts';
import { withProvenBase } from './headings.ts';
import { holdsVat, isTillList, taxedLayout } from './layout.ts';

const WITH_VAT =
  /\b(kdv|vergi|vergiler) dahil\b(?!.*\b(mi|durumu)\b)|^kdv ?li |^(genel |fatura |belge )?toplam( tutari?| bedeli?)?$/;

const TILL_TOTAL =
  /^(?:gunluk |genel )?toplam (?:satis|hasilat|ciro)\w*$|^(?:gunluk )?(?:satis|hasilat|ciro)\w*$/;

/** What a document comes to without its VAT; a cell that can't be read stands for itself. */
function netOf(total: Cell, vat: Cell | undefined, rate: Cell | undefined): Cell {
  const { value: whole, error } = readNumber(total);
  if (error || !whole) return total;
  const net = vat === undefined ? withoutRate(whole, rate) : whole.minus(readNumber(vat).value ?? D(0));
  return net?.toNumber();
}

function withoutRate(whole: Decimal, cell: Cell): Decimal | null {
  const { value: rate } = readRate(cell);
  return rate && toMoney(whole.div(ONE.plus(rate)));
}

const TO_PAY = /^(?:odenecek(?: toplam)? tutar|genel toplam)$/;
/** Whether a row's amount has its VAT in it. */
const IS_WITH_VAT = /\bkdv dahil (mi|durumu)\b/;

/** Of several totals the one whose VAT is that of a rate: another may stand before the discount, or without VAT. */
function totalWithVat(rows: readonly Row[], headerRow: number, vat = -1): number | null {
  const columns = (rows[headerRow] ?? []).flatMap((heading, column) =>
    WITH_VAT.test(normalizeImportText(heading)) ? [column] : [],
  );
  const taxed = rows.slice(headerRow + 1).flatMap((row) => {
    const { value: tax } = readNumber(row[vat] ?? null);
    return tax?.gt(0) ? [{ row, tax }] : [];
  });
  const fits = columns.filter((column) =>
    taxed.every(({ row, tax }) => {
      const base = readNumber(row[column] ?? null).value?.minus(tax);
      return base !== undefined && isVatInLira(tax, base);
    }),
  );
  return taxed.length ? (fits[0] ?? null) : null;
}

/** Receipts and costs in a column each, whose VAT only its rate tells; without a rate a row has none. */
function withNetSides(sheet: SheetData, headerRow: number, mapping: BookImportMapping): SheetData {
  const { amount = -1, expenseAmount = -1, vatRate = -1 } = mapping;
  const headings = sheet.rows[headerRow] ?? [];
  const sides = [
    { column: amount, heading: 'Gelir (KDV hariç)' },
    { column: expenseAmount, heading: 'Gider (KDV hariç)' },
  ].filter(({ column }) => holdsVat(headings[column]));
  const netIn = (row: Row) =>
    sides.reduce((net, { column }) => {
      const cell = row[column];
      if (column >= row.length) return net;
      // A total of several rates has no base that could be told.
      return net.with(column, row.some(namesTotal) ? null : (netOf(cell, undefined, row[vatRate]) ?? cell));
    }, row);
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) =>
      at === headerRow
        ? sides.reduce((named, { column, heading }) => named.with(column, heading), row)
        : at > headerRow
          ? netIn(row)
          : row,
    ),
  };
}

/** A cent of VAT at one per cent is a lira of its base. */
const ROUNDED = 1;

/** The columns that are what the VAT of each rate proves to have been sold, with that VAT in it. */
function columnsWithRates(rows: readonly Row[], headerRow: number): number[] {
  const headings = rows[headerRow] ?? [];
  const rates = rateColumns(headings);
  const days = rows.slice(headerRow + 1).flatMap((row) => {
    const whole = rates.reduce((sum, { column, rate }) => {
      const { value: tax } = readNumber(row[column] ?? null);
      return tax && !rate.isZero() ? sum.plus(tax).plus(tax.div(rate)) : sum;
    }, D(0));
    return whole.isZero() || row.some(namesTotal) ? [] : { whole, row };
  });
  return days.length && rates.every(({ what }) => what === 'vat')
    ? headings.flatMap((_, column) =>
        days.every(({ whole, row }) =>
          readNumber(row[column] ?? null)
            .value?.minus(whole)
            .abs()
            .lte(ROUNDED),
        )
          ? [column]
          : [],
      )
    : [];
}

/** Adds the amounts without VAT where a list has them with it, all or some of them. */
export function withNetAmounts(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const layout = taxedLayout(rows);
  if (!layout) return sheet;
  const { headerRow, mapping } = layout;
  const { vat, vatRate, amount, expenseAmount } = mapping;
  const isSideWithVat =
    expenseAmount !== undefined &&
    [amount, expenseAmount].some((column) => holdsVat(rows[headerRow]?.[column ?? -1] ?? null));
  if (isSideWithVat && vatRate !== undefined && vat === undefined)
    return withNetSides(sheet, headerRow, mapping);
  const columnOf = (heading: RegExp) =>
    (rows[headerRow] ?? []).findIndex((cell) => heading.test(normalizeImportText(cell)));
  const asked = columnOf(IS_WITH_VAT);
  const proven = columnsWithRates(rows, headerRow);
  const isProven = amount === undefined ? proven.length > 0 : proven.includes(amount);
  if (amount !== undefined && asked < 0 && !isProven) return sheet;
  const isTill = isTillList((rows[headerRow] ?? []).map(normalizeImportText));
  const fitting = totalWithVat(rows, headerRow, vat);
  // Fees that go to the state are in the total, too; its VAT is that of another column.
  if (fitting === null && amount === undefined && withProvenBase(sheet) !== sheet) return sheet;
  const withVat = fitting ?? columnOf(WITH_VAT);
  const ofTill = proven[0] ?? (isTill ? columnOf(TILL_TOTAL) : -1);
  const total = amount ?? (withVat < 0 ? ofTill : withVat);
  if (total < 0 || (vat === undefined && vatRate === undefined)) return sheet;
  const [toPay, vatColumn] = [columnOf(TO_PAY), vat ?? -1];
  const isPlus = (row: Row) => {
    const [sum, part, whole] = [total, vatColumn, toPay].map(
      (column) => readNumber(row[column] ?? null).value,
    );
    return part?.isZero() === false && sum && whole && sum.plus(part).eq(whole);
  };
  // "Toplam tutar" may be what the VAT is added to.
  const isWithout =
    amount === undefined &&
    toPay >= 0 &&
    toPay !== total &&
    vat !== undefined &&
    rows.slice(headerRow + 1).some(isPlus);
  // What a guest or a caller pays the state is neither income nor a cost.
  const passedOn = columnOf(/^(?:konaklama vergisi|oiv|ozel iletisim vergisi)\b/);
  const withoutTax = (row: Row): Cell => {
    if (passedOn < 0) return row[total];
    const [whole, tax] = [total, passedOn].map((column) => readNumber(row[column] ?? null).value);
    return whole && tax ? whole.minus(tax).toNumber() : row[total];
  };
  const width = widthOf(rows.slice(headerRow));
  const amountOf = (row: Row) =>
    isWithout || (amount !== undefined && !isProven && normalizeImportText(row[asked]) !== 'evet')
      ? row[total]
      : netOf(withoutTax(row), vat === undefined ? undefined : (row[vat] ?? null), row[vatRate ?? -1]);
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at < headerRow
        ? row
        : [
            ...Array.from({ length: width }, (_, column) => row[column]),
            at === headerRow ? 'Matrah' : amountOf(row),
          ],
    ),
  };
}
