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
import { WITHIN } from '../headings/read-names.ts';
import { ownNameOf } from '../headings/said-columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import {
  asNamed,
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
import { isSideTold } from '../kinds/told-columns.ts';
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

/** The columns of VAT that are a rate's share of one of a side's columns each. */
function ownVatsOf(rows: readonly Row[], headings: Row, side: readonly KindColumn[]): Map<number, number> {
  const vats = headings.flatMap((heading, column) => (heading === WITHIN ? [column] : []));
  const below = rows.filter((row) => !row.some(namesTotal));
  const isOwn = (vat: number, column: number) => {
    const taxed = below.filter((row) => numberIn(row[vat])?.isZero() === false);
    return (
      taxed.length > 0 &&
      taxed.every((row) => isVatInLira(numberIn(row[vat]) ?? ZERO, numberIn(row[column]) ?? ZERO))
    );
  };
  const own = side.flatMap(({ column }) => {
    const found = vats.filter((vat) => isOwn(vat, column));
    return found.length === 1 ? [[column, found[0] ?? -1] as const] : [];
  });
  return new Map(own.length === side.length && new Set(own.map(([, vat]) => vat)).size > 1 ? own : []);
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
function describedBy({ description, kind }: ImportedEntry, named: string | null): string {
  const heading = named && ownNameOf(named);
  if (!heading) return description;
  const name = asNamed(heading);
  if (description.split(' · ').at(-1) === name) return description;
  return description === BOOK_ENTRY_KIND_DEFS[kind].label ? name : `${description} · ${name}`;
}

const amountOf = (parts: readonly Part[]) => parts.reduce((sum, { amount }) => sum.plus(amount), ZERO);

const TOLD_BY_ROW: ReadonlySet<BookEntryKind> = new Set(['kkeg', 'demirbas']);
const PLAIN_COSTS: ReadonlySet<BookEntryKind> = new Set(['gider', 'emtia_alis']);

/** What a row's amount may be made of. */
interface PartColumns {
  rates: ReturnType<typeof rateColumns>;
  kinds: readonly KindColumn[];
  /** Those of the kinds from which a tax was withheld, and those that alone bear the VAT of their side. */
  taxed: readonly KindColumn[];
  vatBases: readonly KindColumn[];
  hasBases: boolean;
  /** Of each column its own VAT. */
  ownVats: ReadonlyMap<number, number>;
}

function partColumnsOf(rows: readonly Row[], headerRow: number): PartColumns {
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1);
  const rates = rateColumns(headings);
  const found = kindColumns(rows, headerRow);
  const kinds = found.every(isPlain) ? [] : found;
  const isTaxed = taxedReader(rows, headerRow);
  const { vat, expenseVat } = layoutOf(headings, headerRow).mapping;
  const counted = kinds.filter((one) => !isAdded(one));
  // Of a list of costs alone "KDV" is theirs.
  const ofVat = counted.some(isIncome) ? counted.filter(isIncome) : counted;
  const costs = counted.filter((one) => !isIncome(one));
  return {
    rates,
    kinds,
    taxed: kinds.filter(({ column }) => isTaxed(column)),
    vatBases: [vatBase(below, vat, ofVat), vatBase(below, expenseVat, costs)].filter(
      (one) => one !== undefined,
    ),
    hasBases: rates.some(({ what }) => what === 'base'),
    ownVats: new Map([ofVat, costs].flatMap((side) => [...ownVatsOf(below, headings, side)])),
  };
}

/** What was sold or bought at each VAT rate, and the rest. */
function ratePartsOf({ rates, hasBases }: PartColumns, row: Row, whole: Decimal, vatMinor: number): Part[] {
  const parts = [...Map.groupBy(rates, ({ rate }) => rate.toFixed(6))].flatMap(([vatRate, columns]) => {
    const sumOf = (kind: 'base' | 'vat') =>
      sumIn(
        row,
        columns.filter(({ what }) => what === kind),
      );
    const [base, vat] = [sumOf('base'), sumOf('vat')];
    const amount = base ?? (vat && !D(vatRate).isZero() ? vat.div(vatRate) : null);
    return amount?.isZero() === false
      ? [{ amount, vat: vat ?? amount.times(vatRate), entry: { vatRate }, heading: null }]
      : [];
  });
  const rest = whole.minus(amountOf(parts).abs());
  const isExemptApart = hasBases && rates.every(({ rate }) => rate.isZero());
  if (isExemptApart && parts.length && rest.gt(ZERO)) {
    const vat = D(vatMinor).div(HUNDRED);
    return [...parts, { amount: rest, vat, entry: { vatRate: rateOf(vat, rest) }, heading: null }];
  }
  // Where only the VAT stands by its rates, what has none is the rest.
  return hasBases || !parts.length || rest.lte(ONE)
    ? parts
    : [...parts, { amount: rest, vat: ZERO, entry: { vatRate: '0.000000' }, heading: null }];
}

/** "Toplam Satış" is of whatever its user sells, and so is what came back of it. */
function isOfUser({ kind, heading, isReturned }: KindColumn, kinds: readonly KindColumn[]): boolean {
  const name = normalizeImportText(heading);
  const isOnlySale = kinds.filter((one) => isIncome(one) && !one.isReturned).length === 1;
  return kind === 'gelir' && (isOnlySale || isReturned === true || TRADE.test(name) || TURNOVER.test(name));
}

/** As what a column's amount counts in a row of such a kind. */
function kindIn(one: KindColumn, { kind }: ImportedEntry, kinds: readonly KindColumn[]): BookEntryKind {
  const isSameSide = one.kind !== null && SALES_KINDS.includes(one.kind) === SALES_KINDS.includes(kind);
  const isOfRow = (isSameSide && isSideTold(one)) || (SALES_KINDS.includes(kind) && isOfUser(one, kinds));
  const ofColumn = isOfRow ? kind : (one.kind ?? kind);
  // "Trafik cezası" lowers no profit below "Gider" either, nor does "Demirbaş alımı" at once.
  const named = TOLD_BY_ROW.has(kind) && PLAIN_COSTS.has(ofColumn) ? kind : ofColumn;
  return named === 'gider' && lowersNoProfit(one.heading) ? 'kkeg' : named;
}

/** "Diğer gider" leaves it to the row what was paid for. */
const categoryIn = ({ category }: KindColumn, { expenseCategory }: ImportedEntry) =>
  category === null || category === 'diger' ? (expenseCategory ?? category) : category;

const kindPartsOf = ({ kinds, ownVats }: PartColumns, row: Row, entry: ImportedEntry): Part[] =>
  kinds.flatMap((one) => {
    const amount = valueIn(row, one);
    if (amount?.isZero() !== false) return [];
    const ownVat = ownVats.get(one.column);
    const vat = ownVat === undefined ? null : (numberIn(row[ownVat]) ?? ZERO);
    const kind = kindIn(one, entry, kinds);
    return SALES_KINDS.includes(kind) === SALES_KINDS.includes(entry.kind)
      ? [
          {
            amount,
            vat,
            heading: one.heading,
            entry: {
              kind,
              expenseCategory: kind === 'gider' ? categoryIn(one, entry) : null,
              ...(vat && { vatRate: rateOf(vat, amount) }),
            },
          },
        ]
      : [];
  });

/** An entry for each part, with its share of the taxes that it bears. */
function parted(
  { taxed, vatBases }: PartColumns,
  entry: ImportedEntry,
  parts: readonly Part[],
): ImportedEntry[] {
  const amounts = parts.map(({ amount }) => amount);
  const vats = parts.map(({ amount, vat }) => vat ?? amount);
  const amountsOf = (columns: readonly KindColumn[]) =>
    parts.map(({ amount, heading }) => (columns.some((one) => one.heading === heading) ? amount : ZERO));
  const [ofTaxed, ofVatBase] = [amountsOf(taxed), amountsOf(vatBases)];
  const isOfAll = ofVatBase.every((amount) => amount.isZero());
  const weights = {
    amountMinor: amounts,
    vatMinor: isOfAll ? vats : ofVatBase,
    vatWithheldMinor: vats,
    withholdingMinor: ofTaxed.every((amount) => amount.isZero()) ? amounts : ofTaxed,
  };
  const shared = SHARED_AMOUNTS.map((field) => shares(entry[field], weights[field]));
  return parts.map((part, at) => ({
    ...entry,
    ...part.entry,
    ...(!isOfAll && { vatRate: rateOf(D(entry.vatMinor).div(HUNDRED), ofVatBase[at] ?? ZERO) }),
    ...Object.fromEntries(SHARED_AMOUNTS.map((field, of) => [field, shared[of]?.[at] ?? 0])),
    description: describedBy(entry, part.heading),
  }));
}

/**
 * A row whose amount is made of several VAT rates or kinds is an entry for each. The columns prove it: they add up to
 * what was read.
 */
export function partsReader(rows: readonly Row[], headerRow: number) {
  const columns = partColumnsOf(rows, headerRow);
  return (entry: ImportedEntry, wholeMinor = entry.amountMinor): ImportedEntry[] => {
    const row = rows[entry.rowNo - 1] ?? [];
    const whole = D(wholeMinor).div(HUNDRED).abs();
    const isWhole = (parts: readonly Part[]) =>
      parts.length > 0 &&
      amountOf(parts)
        .abs()
        .minus(whole)
        .abs()
        .lte(columns.hasBases ? TOLERATED : ONE);
    const parts = [ratePartsOf(columns, row, whole, entry.vatMinor), kindPartsOf(columns, row, entry)].find(
      isWhole,
    );
    return parts ? parted(columns, entry, parts) : [entry];
  };
}
