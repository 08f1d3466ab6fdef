// Words alone decide what most rows and columns of a client's list are. So its user sees what each sum is made of, and
// what counts for nothing, before anything is saved.
import { sumMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { isVatOf } from '../../../../sheets/vat-rates.ts';
import { DEFAULT_CURRENCY, formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { isDerived } from '../headings/open-columns.ts';
import { ownNameOf } from '../headings/said-columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { nameKey, sharedName } from '../judged/unclear-entries.ts';
import { isReadByKinds, type KindColumn } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { billTotals } from '../vat/bill-totals.ts';

export interface CountedAs {
  /** None of what counts for nothing. */
  kind: BookEntryKind | null;
  /** "Günlük satış 9.000,00 ₺, Hasılat 400,00 ₺" */
  names: string;
}

/** A name and its money. */
export interface Part {
  name: string;
  amountMinor: number;
  /** None of lira. */
  currency?: string;
}

const MOST_NAMED = 8;

/** The largest of them with their sums; what differs by its month or number alone is one. */
function namesOf(parts: readonly Part[]): string {
  const sums = [
    ...Map.groupBy(
      parts,
      ({ name, currency }) => `${currency ?? DEFAULT_CURRENCY} ${nameKey(name)}`,
    ).values(),
  ]
    .map((some) => ({
      currency: some[0]?.currency ?? DEFAULT_CURRENCY,
      name: sharedName(some.map(({ name }) => name)),
      amountMinor: Number(sumMinor(some.map(({ amountMinor }) => amountMinor))),
    }))
    .sort((a, b) => Math.abs(b.amountMinor) - Math.abs(a.amountMinor));
  // One more costs as much room as telling that there is one.
  const shown = sums.slice(0, sums.length === MOST_NAMED + 1 ? sums.length : MOST_NAMED);
  const others = sums.slice(shown.length);
  return [
    ...shown.map(({ name, amountMinor, currency }) => `${name} ${formatMoneyMinor(amountMinor, currency)}`),
    ...(others.length
      ? [
          `${formatInteger(others.length)} açıklama daha ${formatMoneyMinor(Number(sumMinor(others.flatMap(({ amountMinor, currency }) => (currency === DEFAULT_CURRENCY ? amountMinor : [])))))}`,
        ]
      : []),
  ].join(', ');
}

/** What no money is, or what adds nothing to its rows: a balance, a number, a quantity. */
export const NO_AMOUNT =
  /%|^(?:yil|ay|gun|hafta|saat)$|\b(?:tarihi?|no|numara\w*|sira|kod\w*|vkn|tckn|tc|tel\w*|gsm|ade[td]\w*|sayi\w*|miktar\w*|km|kg|litre|lt|oran\w*|terminal|bakiye\w*|kumulatif|birikimli|kur(?:u|lar|lari)?|fiyat\w*)\b/;
const LEAST_AMOUNT_MINOR = 100_00;

/** Columns of money that count for nothing and don't follow from the others. */
export function uncountedColumns(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[],
): { column: number; heading: string; amountMinor: number }[] {
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const counted = new Set([
    ...Object.values(mapping),
    ...rateColumns(headings).map(({ column }) => column),
    ...(isReadByKinds(headings, mapping, kinds)
      ? kinds.map(({ column }) => column)
      : [billTotals(headings, below, mapping).column]),
  ]);
  const amounts = new Map(
    headings.flatMap((heading, column) =>
      cellText(heading) && holdsAmounts(below, column)
        ? [
            [
              column,
              below.map((row) => Math.round((readNumber(row[column] ?? null).value?.toNumber() ?? 0) * 100)),
            ],
          ]
        : [],
    ),
  );
  const filled = [...amounts].filter(([, values]) => values.some(Boolean));
  return filled.flatMap(([column, values]) => {
    const isAmount =
      !counted.has(column) &&
      !NO_AMOUNT.test(normalizeImportText(headings[column])) &&
      values.some((value) => value % 100 !== 0 || Math.abs(value) >= LEAST_AMOUNT_MINOR);
    return isAmount &&
      !isDerived(
        values,
        filled.map(([, own]) => own),
      )
      ? [
          {
            column,
            heading: cellText(headings[column]),
            amountMinor: values.reduce((sum, value) => sum + value, 0),
          },
        ]
      : [];
  });
}

const leftOutSums = (entries: readonly ImportedEntry[]): string[] =>
  [true, false].flatMap((isIncome) => {
    const own = entries.filter(({ kind }) => SALES_KINDS.includes(kind) === isIncome);
    const sum = formatMoneyMinor(sumMinor(own.map(({ amountMinor }) => amountMinor)));
    return own.length
      ? [`almadığınız ${formatInteger(own.length)} ${isIncome ? 'gelir' : 'gider'} ${sum}`]
      : [];
  });

/** What the entries of each kind were called, and what was left out. */
export function countedAs(
  entries: readonly ImportedEntry[],
  uncounted: readonly Part[],
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[],
  /** What its user has left out. */
  leftOut: readonly ImportedEntry[],
): CountedAs[] {
  const headings = rows[headerRow] ?? [];
  const sums = [mapping.amount, mapping.expenseAmount];
  const own = isReadByKinds(headings, mapping, kinds)
    ? kinds.filter(({ column }) => !sums.includes(column))
    : [];
  const nameOf = ({ kind, description, amountMinor, vatMinor }: ImportedEntry): string => {
    const named = own
      .map(({ heading }) => ownNameOf(heading))
      .find((heading) => description === heading || description.endsWith(` · ${heading}`));
    if (named) return named;
    const { amount = -1, expenseAmount } = mapping;
    const isReceived = SALES_KINDS.includes(kind);
    // The only column of its side was summed up to itself.
    const [only, another] = own.filter((one) => one.kind && SALES_KINDS.includes(one.kind) === isReceived);
    const heading =
      only && !another
        ? ownNameOf(only.heading)
        : cellText(headings[isReceived ? amount : (expenseAmount ?? amount)]);
    // In a list of invoices their VAT proves them, whoever wrote them.
    const isInvoice = expenseAmount === undefined && vatMinor !== 0 && isVatOf(vatMinor, amountMinor);
    return heading && (isInvoice || description === BOOK_ENTRY_KIND_DEFS[kind].label) ? heading : description;
  };
  const partsOf = (some: readonly ImportedEntry[]): Part[] =>
    some.map((entry) => ({ name: nameOf(entry), amountMinor: entry.amountMinor }));
  const left = [
    ...uncounted,
    ...uncountedColumns(rows, headerRow, mapping, kinds).map(({ heading, amountMinor }) => ({
      name: `“${heading}” sütunu`,
      amountMinor,
    })),
  ];
  return [
    ...[...Map.groupBy(entries, ({ kind }) => kind)].map(([kind, some]) => ({
      kind,
      names: namesOf(partsOf(some)),
    })),
    ...(left.length || leftOut.length
      ? [{ kind: null, names: [...leftOutSums(leftOut), ...(left.length ? [namesOf(left)] : [])].join(', ') }]
      : []),
  ];
}
