// A row's amount may be made of several VAT rates or kinds: each of its parts is an entry.
import { D, type Decimal, HUNDRED, ONE, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { isVatInLira } from '../../../../sheets/vat-rates.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { lowersNoProfit } from '../../fines.ts';
import { layoutOf } from '../headings/layout.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import {
  isAdded,
  isIncome,
  isPlain,
  type KindColumn,
  numberIn,
  sumIn,
  TOLERATED,
  valueIn,
} from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { TRADE, TURNOVER } from '../kinds/words.ts';
import { TAX_OF_WAGES, WAGE_BESIDE_SHARES } from '../payroll/names.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';

interface Part {
  amount: Decimal;
  vat: Decimal | null;
  entry: Partial<Pick<ImportedEntry, 'kind' | 'expenseCategory' | 'vatRate'>>;
  heading: string | null;
}

/** The columns from which a tax was withheld, as its share proves: one alone, or several rents beside each other. */
export function taxedColumns(
  taxed: readonly Row[],
  tax: number,
  kinds: readonly KindColumn[],
  wholeOf = (amount: Decimal, _tax: Decimal): Decimal => amount,
): readonly KindColumn[] {
  const own = kinds.filter((one) => !isAdded(one) && !one.isReturned);
  const runs = own.flatMap((first, from) =>
    own.slice(from + 1).flatMap((_, length) => {
      const run = own.slice(from, from + length + 2);
      return run.every((one) => isIncome(one) === isIncome(first)) ? [run] : [];
    }),
  );
  const isTaxed = (some: readonly KindColumn[]) =>
    taxed.length > 0 &&
    taxed.every((row) => {
      const withheld = numberIn(row[tax]) ?? ZERO;
      return isTaxOf(withheld, wholeOf(sumIn(row, some) ?? ZERO, withheld));
    });
  return [...kinds.map((one) => [one]), ...runs].find(isTaxed) ?? [];
}

const isTaxOf = (tax: Decimal, whole: Decimal) =>
  WITHHELD_SHARES.some((share) => whole.times(share).minus(tax).abs().lt(TOLERATED));

/** Whether figures prove that a row's tax was withheld from a column's amounts: a shop's rent among those of flats. */
export function taxedReader(rows: readonly Row[], headerRow: number): (column: number) => boolean {
  const headings = rows[headerRow] ?? [];
  const { withholding = -1 } = layoutOf(headings, headerRow).mapping;
  if (headings[withholding] === TAX_OF_WAGES) return (column) => headings[column] === WAGE_BESIDE_SHARES;
  const taxed = rows
    .slice(headerRow + 1)
    .filter((row) => !row.some(namesTotal) && numberIn(row[withholding])?.gt(0));
  const together = taxed.length ? taxedColumns(taxed, withholding, kindColumns(rows, headerRow)) : [];
  return (column) =>
    together.some((one) => one.column === column) ||
    (taxed.length > 0 &&
      taxed.every((row) => isTaxOf(numberIn(row[withholding]) ?? ZERO, numberIn(row[column]) ?? ZERO)));
}

const rateOf = (vat: Decimal, base: Decimal): string =>
  (base.isZero() ? ZERO : vat.div(base).toDecimalPlaces(2).abs()).toFixed(6);

/** Of a side's columns the only one of which its VAT is a rate's share in each row; undefined where it may be of all. */
function vatBase(
  rows: readonly Row[],
  vat: number | undefined,
  side: readonly KindColumn[],
): KindColumn | undefined {
  const taxed = rows.filter((row) => !row.some(namesTotal) && numberIn(row[vat ?? -1])?.isZero() === false);
  const isBase = (some: readonly KindColumn[]) =>
    taxed.every((row) => isVatInLira(numberIn(row[vat ?? -1]) ?? ZERO, sumIn(row, some) ?? ZERO));
  const [only, another] = side.filter((one) => isBase([one]));
  return taxed.length && !another && !isBase(side) ? only : undefined;
}

export const SHARED_AMOUNTS = ['amountMinor', 'vatMinor', 'vatWithheldMinor', 'withholdingMinor'] as const;

/** Parts an amount as others are parted; what is left by rounding goes to the largest. */
export function shares(whole: number, weights: readonly Decimal[]): number[] {
  const sum = weights.reduce((all, weight) => all.plus(weight), ZERO);
  const parts = weights.map((weight) =>
    sum.isZero() ? 0 : weight.times(whole).div(sum).toDecimalPlaces(0).toNumber(),
  );
  const largest = weights.findIndex((weight) => weights.every((other) => other.abs().lte(weight.abs())));
  const rest = whole - parts.reduce((all, part) => all + part, 0);
  return parts.map((part, at) => (at === largest ? part + rest : part));
}

/** A row that doesn't say what it is for is named by its column. */
function describedBy({ description, kind }: ImportedEntry, heading: string | null): string {
  if (!heading) return description;
  return description === BOOK_ENTRY_KIND_DEFS[kind].label ? heading : `${description} · ${heading}`;
}

const amountOf = (parts: readonly Part[]) => parts.reduce((sum, { amount }) => sum.plus(amount), ZERO);

const TOLD_BY_ROW: ReadonlySet<BookEntryKind> = new Set(['kkeg', 'demirbas']);
const PLAIN_COSTS: ReadonlySet<BookEntryKind> = new Set(['gider', 'emtia_alis']);

/**
 * A row whose amount is made of several VAT rates or kinds is an entry for each. The columns prove it: they add up to
 * what was read.
 */
export function partsReader(rows: readonly Row[], headerRow: number) {
  const rates = rateColumns(rows[headerRow] ?? []);
  const found = kindColumns(rows, headerRow);
  const kinds = found.every(isPlain) ? [] : found;
  const isTaxed = taxedReader(rows, headerRow);
  const taxed = kinds.filter(({ column }) => isTaxed(column));
  const { vat, expenseVat } = layoutOf(rows[headerRow] ?? [], headerRow).mapping;
  const counted = kinds.filter((one) => !isAdded(one));
  // Of a list of costs alone "KDV" is theirs.
  const ofVat = counted.some(isIncome) ? counted.filter(isIncome) : counted;
  const vatBases = [
    vatBase(rows.slice(headerRow + 1), vat, ofVat),
    vatBase(
      rows.slice(headerRow + 1),
      expenseVat,
      counted.filter((one) => !isIncome(one)),
    ),
  ];
  const hasBases = rates.some(({ what }) => what === 'base');
  const isExemptApart = hasBases && rates.every(({ rate }) => rate.isZero());
  const ratePartsOf = (row: Row, whole: Decimal, vatMinor: number): Part[] => {
    const parts = [...Map.groupBy(rates, ({ rate }) => rate.toFixed(6))].flatMap(([vatRate, columns]) => {
      const [base, vat] = (['base', 'vat'] as const).map((what) =>
        sumIn(
          row,
          columns.filter((column) => column.what === what),
        ),
      );
      const amount = base ?? (vat && !D(vatRate).isZero() ? vat.div(vatRate) : null);
      return amount?.isZero() === false
        ? [{ amount, vat: vat ?? amount.times(vatRate), entry: { vatRate }, heading: null }]
        : [];
    });
    const rest = whole.minus(amountOf(parts).abs());
    if (isExemptApart && parts.length && rest.gt(ZERO)) {
      const vat = D(vatMinor).div(HUNDRED);
      return [...parts, { amount: rest, vat, entry: { vatRate: rateOf(vat, rest) }, heading: null }];
    }
    // Where only the VAT stands by its rates, what has none is the rest.
    return hasBases || !parts.length || rest.lte(ONE)
      ? parts
      : [...parts, { amount: rest, vat: ZERO, entry: { vatRate: '0.000000' }, heading: null }];
  };
  const sold = kinds.filter((one) => isIncome(one) && !one.isReturned);
  // "Toplam Satış" is of whatever its user sells, and so is what came back of it.
  const isOfUser = ({ kind, heading, isReturned }: KindColumn): boolean => {
    const name = normalizeImportText(heading);
    return (
      kind === 'gelir' &&
      (sold.length === 1 || isReturned === true || TRADE.test(name) || TURNOVER.test(name))
    );
  };
  const kindPartsOf = (row: Row, entry: ImportedEntry): Part[] =>
    kinds.flatMap((one) => {
      const { column, kind, category, heading, isReturned } = one;
      const amount = valueIn(row, { column, ...(isReturned && { isReturned }) });
      const ofColumn = isOfUser(one) && SALES_KINDS.includes(entry.kind) ? entry.kind : (kind ?? entry.kind);
      // "Trafik cezası" lowers no profit below "Gider" either, nor does "Demirbaş alımı" at once.
      const named = TOLD_BY_ROW.has(entry.kind) && PLAIN_COSTS.has(ofColumn) ? entry.kind : ofColumn;
      const own = named === 'gider' && lowersNoProfit(heading) ? 'kkeg' : named;
      return amount?.isZero() === false && SALES_KINDS.includes(own) === SALES_KINDS.includes(entry.kind)
        ? [
            {
              amount,
              vat: null,
              heading,
              entry: { kind: own, expenseCategory: own === 'gider' ? category : null },
            },
          ]
        : [];
    });
  return (entry: ImportedEntry, wholeMinor = entry.amountMinor): ImportedEntry[] => {
    const row = rows[entry.rowNo - 1] ?? [];
    const whole = D(wholeMinor).div(HUNDRED).abs();
    const parts = [ratePartsOf(row, whole, entry.vatMinor), kindPartsOf(row, entry)].find(
      (found) =>
        found.length > 0 &&
        amountOf(found)
          .abs()
          .minus(whole)
          .abs()
          .lte(hasBases ? TOLERATED : ONE),
    );
    if (!parts) return [entry];
    const amounts = parts.map(({ amount }) => amount);
    const vats = parts.map(({ amount, vat }) => vat ?? amount);
    const ofTaxed = parts.map(({ amount, heading }) =>
      taxed.some((one) => one.heading === heading) ? amount : ZERO,
    );
    const ofVatBase = parts.map(({ amount, heading }) =>
      vatBases.some((one) => one?.heading === heading) ? amount : ZERO,
    );
    const isOfAll = ofVatBase.every((amount) => amount.isZero());
    const weights = {
      amountMinor: amounts,
      vatMinor: isOfAll ? vats : ofVatBase,
      vatWithheldMinor: vats,
      withholdingMinor: ofTaxed.every((amount) => amount.isZero()) ? amounts : ofTaxed,
    };
    const parted = SHARED_AMOUNTS.map((field) => shares(entry[field], weights[field]));
    return parts.map((part, at) => ({
      ...entry,
      ...part.entry,
      ...(!isOfAll && { vatRate: rateOf(D(entry.vatMinor).div(HUNDRED), ofVatBase[at] ?? ZERO) }),
      ...Object.fromEntries(SHARED_AMOUNTS.map((field, of) => [field, parted[of]?.[at] ?? 0])),
      description: describedBy(entry, part.heading),
    }));
  };
}
