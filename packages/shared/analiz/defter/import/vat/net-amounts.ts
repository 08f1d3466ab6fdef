// Lists for clients may print each document with its VAT only; the book records what remains without it.
import { D, type Decimal, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, isVatOnTop } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, readRate, synonymLookup } from '../headings/cells.ts';
import { withProvenBase } from '../headings/headings.ts';
import {
  datedHeadingsOf,
  detectBookImportLayout,
  holdsVat,
  isTillList,
  layoutOf,
  sideOfVat,
  taxedLayout,
} from '../headings/layout.ts';
import { isIncome, sumIn, withColumns } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { VAT_REMARK, WITHOUT_VAT } from '../kinds/vat-remarks.ts';
import { PAID_BY, TURNOVER } from '../kinds/words.ts';
import { isDiscount, namedAsTaken } from '../orders/discounts.ts';

const WITH_VAT =
  /\b(kdv|vergi|vergiler) dahil\b(?!.*\b(mi|durumu)\b)|^kdv ?li |^(genel |fatura |belge )?toplam( tutari?| bedeli?)?$/;

const TILL_TOTAL =
  /^(?:gunluk |genel )?toplam (?:satis|hasilat|ciro)\w*$|^(?:gunluk )?(?:satis|hasilat|ciro)\w*$|^(?:gunluk|z(?: rapor\w*)?) (?:toplam|tutar)\w*$/;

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

/** What a price has beside its base is its VAT: reckoned by the rate anew, both may come to a kuruş more. */
function vatWithin(price: Cell, rate: Cell | undefined): Cell {
  const [whole, net] = [price, netOf(price, undefined, rate) ?? null].map((cell) => readNumber(cell).value);
  return whole && net && cellText(rate ?? null) ? whole.minus(net).toNumber() : null;
}

/** Adds what was taken out of some columns, as `given` still has them. */
function withVatBeside(
  sheet: SheetData,
  given: readonly Row[],
  headerRow: number,
  heading: string,
  columns: readonly number[],
  rate: number,
): SheetData {
  const taxes = new Map(
    sheet.rows.map((row, at) => [
      row,
      sumIn(
        columns.map((column) => vatWithin(given[at]?.[column] ?? null, row[rate])),
        columns.map((_, column) => ({ column })),
      ),
    ]),
  );
  return withColumns(sheet, headerRow, [{ heading, cellOf: (row) => taxes.get(row)?.toNumber() }]);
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

const KEPT_OF_SALES = /\b(?:komisyon|kargo|kesinti|hakedis)/;

/** Receipts and costs in a column each that have their VAT in them: it, or its rate, stands beside them. */
export function withNetSides(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const { vat, vatRate = -1, amount, expenseAmount } = layoutOf(headings, headerRow).mapping;
  const named = headings.flatMap((heading, column) => {
    const bare = cellText(heading).replace(VAT_REMARK, ' ').trim();
    const isTurnover = TURNOVER.test(normalizeImportText(bare));
    const kind =
      kindNamed(bare) ?? (isTurnover ? 'gelir' : synonymLookup(CATEGORY_SYNONYMS, bare) && 'gider');
    // "Tahsilat" and "Ödeme" name no kind, "Alınan" that of a purchase.
    const isSide = expenseAmount !== undefined && [amount, expenseAmount].includes(column);
    const isIncome = isSide ? column === amount : kind && SALES_KINDS.includes(kind);
    return isIncome !== null && !sideOfVat(heading) ? [{ column, bare, isIncome }] : [];
  });
  if (new Set(named.map(({ isIncome }) => isIncome)).size < 2) return sheet;
  const vatOf = ({ isIncome }: { isIncome: boolean }) => {
    const own = headings.findIndex((heading) => sideOfVat(heading) === (isIncome ? 'sales' : 'costs'));
    return own < 0 ? vat : own;
  };
  const shared = named.filter((one) => vat !== undefined && vatOf(one) === vat);
  const isSharedWithVat = shared.length > 1 && holdTheirVat(rows.slice(headerRow + 1), shared, vat);
  const sides = named.filter(
    (one) =>
      holdsVat(headings[one.column]) ||
      (isSharedWithVat && shared.includes(one)) ||
      columnsWithVat(rows, headerRow, vatOf(one)).includes(one.column),
  );
  if (!sides.length) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  const amountIn = (row: Row, column = -1) => readNumber(row[column] ?? null).value ?? ZERO;
  // What a platform kept of sales proves their VAT in other ways.
  const areSales =
    sides.every(({ column, isIncome }) => isIncome && holdsVat(headings[column])) &&
    !headings.some((heading) => KEPT_OF_SALES.test(normalizeImportText(heading)));
  // Where a row has two amounts, a single VAT tells neither, unless it is a rate's share of one.
  const isToldBy = (side: (typeof sides)[number]) =>
    // Its rate stands right behind it, or the sales alone say that they have their VAT in them.
    (vatOf(side) === undefined && (vatRate === side.column + 1 || areSales)) ||
    below.every((row) => {
      const others = named.filter(
        (one) => one !== side && vatOf(one) === vatOf(side) && !amountIn(row, one.column).isZero(),
      );
      const [whole, tax] = [amountIn(row, side.column), amountIn(row, vatOf(side))];
      return whole.isZero() || !others.length || (tax.gt(0) && isVatInLira(tax, whole.minus(tax)));
    });
  if (!sides.every(isToldBy) || (vatRate < 0 && sides.some((side) => vatOf(side) === undefined)))
    return sheet;
  const netIn = (row: Row) =>
    sides.reduce((net, side) => {
      const { column } = side;
      if (amountIn(row, column).isZero()) return net;
      const own = vatOf(side);
      // A total of several rates, or of what was received and spent, has no base that could be told.
      const isShared = sides.some((one) => one !== side && vatOf(one) === own);
      const isUntold = (own === undefined || isShared) && row.some(namesTotal);
      const base = netOf(row[column], own === undefined ? undefined : (row[own] ?? null), row[vatRate]);
      return net.with(column, isUntold ? null : (base ?? row[column]));
    }, row);
  // What was paid in cash and by card no longer adds up to it.
  const isPaidInWays = headings.some((heading) => PAID_BY.test(normalizeImportText(heading)));
  const nameOf = (bare: string) => (isPaidInWays ? bare.replace(/^toplam (?=sat[ıI]ş)/i, '') : bare);
  const bared = sides.reduce(
    (all, { column, bare }) => all.with(column, nameOf(bare) + WITHOUT_VAT),
    // Whether the costs bear VAT it doesn't tell.
    areSales && vat === undefined && !sides.some(({ column }) => vatRate === column + 1)
      ? headings.with(vatRate, '')
      : headings,
  );
  const net = {
    ...sheet,
    rows: rows.map((row, at) => (at === headerRow ? bared : at > headerRow ? netIn(row) : row)),
  };
  return [true, false].reduce<SheetData>((given, isIncome) => {
    const own = sides.filter((one) => one.isIncome === isIncome && vatOf(one) === undefined);
    return own.length
      ? withVatBeside(
          given,
          rows,
          headerRow,
          isIncome ? 'Gelir KDV' : 'Gider KDV',
          own.map(({ column }) => column),
          vatRate,
        )
      : given;
  }, net);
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

const FEWEST_PROOFS = 2;

const taxedRows = (rows: readonly Row[], vat = -1) =>
  rows.flatMap((row) => {
    const { value: tax } = readNumber(row[vat] ?? null);
    return tax?.gt(0) && !row.some(namesTotal) ? [{ row, tax }] : [];
  });

/** Whether each VAT is a rate's share of its amount only once it is taken out of it. */
const isProvenIn = (amounts: readonly { tax: Decimal; whole: Decimal }[]): boolean =>
  amounts.every(({ tax, whole }) => isVatInLira(tax, whole.minus(tax))) &&
  amounts.filter(({ tax, whole }) => !isVatInLira(tax, whole)).length >= FEWEST_PROOFS;

/** The columns of which the VAT beside them is a rate's share only once it is taken out of them, and comes on top in no total. */
function columnsWithVat(rows: readonly Row[], headerRow: number, vat = -1): number[] {
  const headings = rows[headerRow] ?? [];
  const taxed = taxedRows(rows.slice(headerRow + 1), vat);
  const isTotalled = (amounts: readonly { tax: Decimal; whole: Decimal }[]) =>
    headings.some((_, total) =>
      taxed.every(({ row }, at) => {
        const { tax = ZERO, whole = ZERO } = amounts[at] ?? {};
        return readNumber(row[total] ?? null).value?.eq(whole.plus(tax));
      }),
    );
  return headings.flatMap((heading, column) => {
    const amounts = taxed.map(({ row, tax }) => ({
      tax,
      whole: readNumber(row[column] ?? null).value ?? ZERO,
    }));
    return cellText(heading) && isProvenIn(amounts) && !isTotalled(amounts) ? [column] : [];
  });
}

/** The same of columns that share a VAT: each row has an amount in one of them. */
const holdTheirVat = (rows: readonly Row[], columns: readonly { column: number }[], vat?: number): boolean =>
  isProvenIn(
    taxedRows(rows, vat).map(({ row, tax }) => {
      const filled = columns.flatMap(({ column }) => {
        const { value } = readNumber(row[column] ?? null);
        return value && !value.isZero() ? [value] : [];
      });
      return { tax, whole: filled.length === 1 ? (filled[0] ?? ZERO) : ZERO };
    }),
  );

/** Whether columns that tell what was sold and bought come to a total without its VAT: they are the amounts. */
function areBasesOf(rows: readonly Row[], headerRow: number, total: number, vat = -1): boolean {
  const kinds = kindColumns(rows, headerRow).filter(({ column, kind }) => kind && column !== total);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const netOfRow = (row: Row) =>
    (readNumber(row[total] ?? null).value ?? ZERO).minus(readNumber(row[vat] ?? null).value ?? ZERO);
  return (
    vat >= 0 &&
    kinds.length > 1 &&
    [kinds.filter(isIncome), kinds].some((some) =>
      below.every((row) => (sumIn(row, some) ?? ZERO).eq(netOfRow(row))),
    )
  );
}

const BASE = /^(?:toplam )?kdv ?(?:haric|siz)(?: toplam)?$/;

/** Adds the amounts without VAT where a list has them with it, all or some of them. */
export function withNetAmounts(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const layout = taxedLayout(rows);
  if (!layout) return sheet;
  const { headerRow, mapping } = layout;
  const headings = rows[headerRow] ?? [];
  const [base, another] = headings.flatMap((cell, column) =>
    BASE.test(normalizeImportText(cell)) ? [column] : [],
  );
  // Of a rent the total may be what was paid once its tax was withheld.
  const isAlone =
    mapping.amount === undefined &&
    another === undefined &&
    !kindColumns(rows, headerRow).some(({ kind }) => kind);
  if (isAlone && base !== undefined)
    return { ...sheet, rows: rows.with(headerRow, headings.with(base, 'Matrah')) };
  const { vat, vatRate, amount } = mapping;
  const columnOf = (heading: RegExp) =>
    headings.findIndex((cell) => heading.test(normalizeImportText(cell)) && !isDiscount(cell));
  const asked = columnOf(IS_WITH_VAT);
  const proven = [...columnsWithRates(rows, headerRow), ...columnsWithVat(rows, headerRow, vat)];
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
  if (amount === undefined && areBasesOf(rows, headerRow, total, vat)) return sheet;
  const taxed = taxedRows(rows.slice(headerRow + 1), vat);
  const isOnTop = isVatOnTop(taxed.map(({ row, tax }) => ({ tax, whole: numberIn(row, total) })));
  if (amount === undefined && isOnTop)
    return { ...sheet, rows: rows.with(headerRow, headings.with(total, 'Matrah')) };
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
  const isNet = (row: Row) =>
    isWithout || (amount !== undefined && !isProven && normalizeImportText(row[asked]) !== 'evet');
  const amountOf = (row: Row) =>
    isNet(row)
      ? row[total]
      : netOf(withoutTax(row), vat === undefined ? undefined : (row[vat] ?? null), row[vatRate ?? -1]);
  const added = [
    { heading: 'Matrah', cellOf: amountOf },
    ...(vat === undefined
      ? [
          {
            heading: `KDV${WITHOUT_VAT}`,
            cellOf: (row: Row) => (isNet(row) ? null : vatWithin(withoutTax(row), row[vatRate ?? -1])),
          },
        ]
      : []),
  ];
  return withColumns(sheet, headerRow, added);
}

/** A price before its discount has the VAT in it where what is left is printed as "KDV dahil". */
export function withPricesNet(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const { amount = -1, vat, vatRate = -1, expenseAmount = -1 } = mapping;
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1).filter((row) => !row.some(namesTotal) && cellText(row[amount]));
  const isTaxed = (row: Row) =>
    (vat === undefined ? readRate(row[vatRate] ?? null) : readNumber(row[vat] ?? null)).value?.gt(0);
  const isSame = (column: number) => (row: Row) => {
    const { value } = readNumber(row[amount] ?? null);
    return value && readNumber(row[column] ?? null).value?.eq(value);
  };
  const isPrinted = headings.some(
    (heading, column) => column !== amount && holdsVat(heading) && below.every(isSame(column)),
  );
  const isSpent = rows.some((row, at) => at > headerRow && readNumber(row[expenseAmount] ?? null).value);
  if (amount < 0 || isSpent || !isPrinted || !below.some(isTaxed)) return sheet;
  const netIn = (row: Row): Cell =>
    row.some(namesTotal)
      ? null
      : netOf(row[amount], vat === undefined ? undefined : (row[vat] ?? null), row[vatRate]);
  const priced = {
    ...sheet,
    rows: rows.map((row, at) => {
      if (at > headerRow) return amount < row.length ? row.with(amount, netIn(row)) : row;
      // It was taken off already.
      return at === headerRow ? row.map(namedAsTaken) : row;
    }),
  };
  return vat === undefined
    ? withVatBeside(priced, rows, headerRow, `KDV${WITHOUT_VAT}`, [amount], vatRate)
    : priced;
}
