// As what a list's amounts were read, in the words of its user: he sees at a glance whether that is right. It is told by the
// entries that came of the list, and not by what the readers believe of its columns.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { isOfMoney } from '../accounts/carried-rows.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { isSold } from '../headings/day-columns.ts';
import { MAYBE_WITHIN, WITHIN } from '../headings/read-names.ts';
import { ownNameOf } from '../headings/said-columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { isAdded, type KindColumn } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { PAID_WITH_OLDER_VAT } from '../owed/later-payments.ts';
import { isHeadings } from '../sheets/tables-below.ts';
import { OWED, PAID } from '../vat/vat-of-rates.ts';
import { NO_AMOUNT, uncountedColumns } from './counted-as.ts';
import { type Amounts, amountsOf, follows } from './unaccounted.ts';

export const READ_SIDES = ['gelir', 'gider'] as const;
export type ReadSide = (typeof READ_SIDES)[number];
export const SIDE_NAMES: Readonly<Record<ReadSide, string>> = { gelir: 'Gelir', gider: 'Gider' };
/** Whether the VAT of an amount was in it or came on top. */
export type VatPlace = 'icinde' | 'ustune';

/** What counts on one side, and where it stands. */
export interface ReadPart {
  side: ReadSide;
  /** The columns that make it together; none where no column has these amounts. */
  headings: string[];
  /** Whether its user has these headings; others a reader has added. */
  isNamed: boolean;
  /** As its user finds it there. */
  shownMinor: number;
  /** Its cells have a minus, as what went out of a bank's account. */
  isMinus: boolean;
  vatMinor: number;
  vat: VatPlace | null;
  /** The tax that was withheld from it, and what of that came on top. */
  withheldMinor: number;
  withheldOnTopMinor: number;
}

export interface ListReading {
  parts: ReadPart[];
  /** Columns of money that count for nothing. */
  uncounted: { heading: string; amountMinor: number }[];
  /** Columns whose money is in that which counts, or follows from it. */
  contained: string[];
  /** Where income counts once it has come: what has, what hasn't yet, and whether the list tells it. */
  received: { paidMinor: number; owedMinor: number; isTold: boolean } | null;
  /** Each row may tell its own side. */
  isByRow: boolean;
  /** The column that the user chose for the amounts, against what the headings say. */
  chosen: string | null;
  /** A balance stands beside what came into an account and went out of it. */
  isOfMoney: boolean;
}

export const NOTHING_READ: ListReading = {
  parts: [],
  uncounted: [],
  contained: [],
  received: null,
  isByRow: false,
  chosen: null,
  isOfMoney: false,
};

interface ReadList {
  /** As its user has it. */
  given: readonly Row[];
  rows: readonly Row[];
  headerRow: number;
  mapping: BookImportMapping;
  /** The columns that have a kind each, where the list is read by them. */
  kinds: readonly KindColumn[];
  /** Of rows that don't tell their own. */
  defaultKind: BookEntryKind | null;
  entries: readonly ImportedEntry[];
  countsOnReceipt: boolean;
  /** Which column the headings alone name for the amounts. */
  suggested: number | undefined;
}

const IN_ADVANCE = /^(?:avans|kapora|pesinat|on odeme)(?:i|si)?$/;
const MOST_SUMMED = 10;
const ROUNDED_MINOR = 2;
/** Smaller numbers count guests or goods. */
const LEAST_MINOR = 100_00;

const isOn = (side: ReadSide, kind: BookEntryKind | null): boolean =>
  kind === null || SALES_KINDS.includes(kind) === (side === 'gelir');
const sumOf = (
  entries: readonly ImportedEntry[],
  field: 'amountMinor' | 'vatMinor' | 'vatWithheldMinor' | 'withholdingMinor',
): number => entries.reduce((sum, entry) => sum + entry[field], 0);
const minorIn = (row: Row | undefined, column: number): number =>
  Math.round((readNumber(row?.[column] ?? null).value?.toNumber() ?? 0) * 100);

/** How a cell tells some entries. */
interface Telling {
  entries: readonly ImportedEntry[];
  cellMinor: number;
  shownMinor: number;
  vat: VatPlace;
  isNetOfTax: boolean;
}

/** None where their amount is another one, with their taxes and without. */
function tellingOf(cellMinor: number, entries: readonly ImportedEntry[]): Telling | undefined {
  const [amount, vat, vatWithheld, withheld] = [
    sumOf(entries, 'amountMinor'),
    sumOf(entries, 'vatMinor'),
    sumOf(entries, 'vatWithheldMinor'),
    sumOf(entries, 'withholdingMinor'),
  ];
  const isCell = (minor: number) =>
    cellMinor !== 0 && Math.abs(Math.abs(minor) - Math.abs(cellMinor)) <= ROUNDED_MINOR;
  // What a bill's total proves of its amount is read from both all the same.
  if (entries.some(({ asListed }) => asListed)) {
    const listed = entries.map(
      (one) => one.asListed ?? { ...one, totalMinor: one.amountMinor + one.vatMinor },
    );
    const [ofAmounts, ofTotals] = (['amountMinor', 'totalMinor'] as const).map((field) =>
      listed.reduce((sum, one) => sum + one[field], 0),
    );
    if (isCell(ofAmounts ?? 0))
      return { entries, cellMinor, shownMinor: amount, vat: 'ustune', isNetOfTax: false };
    if (isCell(ofTotals ?? 0))
      return { entries, cellMinor, shownMinor: amount + vat, vat: 'icinde', isNetOfTax: false };
  }
  const ways = [
    { shownMinor: amount, vat: 'ustune' as const, isNetOfTax: false },
    { shownMinor: amount - withheld, vat: 'ustune' as const, isNetOfTax: true },
    ...[0, vatWithheld].flatMap((kept) => [
      { shownMinor: amount + vat - kept, vat: 'icinde' as const, isNetOfTax: false },
      { shownMinor: amount + vat - kept - withheld, vat: 'icinde' as const, isNetOfTax: true },
    ]),
  ];
  const way = ways.find(({ shownMinor }) => isCell(shownMinor));
  return way && { entries, cellMinor, ...way };
}

function partOf(side: ReadSide, headings: string[], tellings: readonly Telling[]): ReadPart {
  const sumIn = (field: 'vatMinor' | 'withholdingMinor', isOwn: (telling: Telling) => boolean = () => true) =>
    sumOf(
      tellings.filter(isOwn).flatMap(({ entries }) => entries),
      field,
    );
  const vatMinor = sumIn('vatMinor');
  const withinMinor = sumIn('vatMinor', ({ vat }) => vat === 'icinde');
  const place = Math.abs(withinMinor) * 2 > Math.abs(vatMinor) ? 'icinde' : 'ustune';
  return {
    side,
    headings,
    isNamed: headings.length > 0,
    shownMinor: tellings.reduce((sum, { shownMinor }) => sum + shownMinor, 0),
    isMinus: tellings.reduce((sum, { cellMinor }) => sum + cellMinor, 0) < 0,
    vatMinor,
    vat: vatMinor && headings.length ? place : null,
    withheldMinor: sumIn('withholdingMinor'),
    withheldOnTopMinor: sumIn('withholdingMinor', ({ isNetOfTax }) => isNetOfTax),
  };
}

/** "Tutar" may stand behind the sales and again behind the costs. */
export function headingNames(row: Row = []): string[] {
  const texts = Array.from(row, (cell = null) => ownNameOf(cell));
  return texts.map((text, column) =>
    !text || texts.indexOf(text) === texts.lastIndexOf(text) ? text : `${text} (${column + 1}. sütun)`,
  );
}

/** Of columns that tell the same the reader's own ones are named. */
function partsOf(
  rows: readonly Row[],
  side: ReadSide,
  { headerRow, mapping, kinds, entries }: ReadList,
): ReadPart[] {
  const own = entries.filter(({ kind }) => isOn(side, kind));
  const { amount, expenseAmount = amount } = mapping;
  const columnsOf = (one: ReadSide) =>
    kinds.length
      ? kinds.filter(({ kind }) => isOn(one, kind)).map(({ column }) => column)
      : [one === 'gelir' ? amount : expenseAmount];
  const [taken, others] = [columnsOf(side), columnsOf(side === 'gelir' ? 'gider' : 'gelir')];
  const lines = [...Map.groupBy(own, ({ rowNo }) => rowNo)].map(([rowNo, all]) => ({
    row: rows[rowNo - 1],
    all,
  }));
  // Costs may stand below the sales under headings of their own.
  const firstRow = Math.min(...own.map(({ rowNo }) => rowNo));
  const headings = rows.slice(headerRow + 1, firstRow).findLast(isHeadings) ?? rows[headerRow] ?? [];
  const names = headingNames(headings);
  const columns = headings.flatMap((cell, column) => {
    const text = cellText(cell);
    const heading = names[column] ?? text;
    const isTaken = taken.includes(column);
    const mayTell = text && (isTaken || !others.includes(column));
    return mayTell &&
      holdsAmounts(
        lines.map(({ row }) => row ?? []),
        column,
      )
      ? [{ column, text, heading, isTaken }]
      : [];
  });
  const open = new Set(own);
  /** A cell tells all of its row's entries or one of them. */
  const tellingsIn = ({ column, text, isTaken }: (typeof columns)[number]) =>
    lines.flatMap(({ row, all }): Telling[] => {
      const left = all.filter((entry) => open.has(entry));
      const minor = minorIn(row, column);
      // What bears no VAT may have nothing but a total.
      const [only, another] = left;
      if (isTaken && !minor && only?.asListed?.amountMinor === 0 && !another)
        return [
          { entries: left, cellMinor: 0, shownMinor: only.amountMinor, vat: 'ustune', isNetOfTax: false },
        ];
      if (!minor || !left.length) return [];
      const one = left
        .toSorted((a, b) => Number(b.description.endsWith(text)) - Number(a.description.endsWith(text)))
        .map((entry) => tellingOf(minor, [entry]));
      const told = [left.length === all.length ? tellingOf(minor, all) : undefined, ...one].find(Boolean);
      return told ? [told] : [];
    });
  const parts: ReadPart[] = [];
  const take = (heading: string, tellings: readonly Telling[]) => {
    if (tellings.length) parts.push(partOf(side, [heading], tellings));
    for (const entry of tellings.flatMap(({ entries }) => entries)) open.delete(entry);
  };
  // Out of "Tutar" a reader has taken the discounts: then "Net" tells all of it.
  const tellsAll = (column: (typeof columns)[number]) =>
    tellingsIn(column).flatMap(({ entries }) => entries).length === own.length;
  const [only, another] = columns.filter(({ isTaken }) => isTaken);
  const whole = only && !another && !tellsAll(only) ? columns.find(tellsAll) : undefined;
  if (whole) take(whole.heading, tellingsIn(whole));
  for (const column of columns) if (column.isTaken) take(column.heading, tellingsIn(column));
  while (open.size) {
    const [best] = columns
      .map((column) => ({ ...column, tellings: tellingsIn(column) }))
      .sort((a, b) => b.tellings.length - a.tellings.length);
    if (!best?.tellings.length) break;
    take(best.heading, best.tellings);
  }
  if (!open.size) return parts;
  // "Nakit" and "Kart" make a day's sales together.
  const rest = lines.flatMap(({ row, all }) => {
    const left = all.filter((entry) => open.has(entry));
    return left.length ? [{ row, left }] : [];
  });
  const filled = columns
    .filter(({ column }) => rest.some(({ row }) => minorIn(row, column)))
    .slice(0, MOST_SUMMED);
  const tellingBy = (some: typeof columns, { row, left }: (typeof rest)[number]) =>
    tellingOf(
      some.reduce((sum, { column }) => sum + minorIn(row, column), 0),
      left,
    );
  const summed = Array.from({ length: 2 ** filled.length }, (_, set) =>
    filled.filter((_column, at) => set & (2 ** at)),
  )
    .filter((some) => some.length > 1)
    .sort((a, b) => a.length - b.length)
    .find((some) => rest.every((line) => tellingBy(some, line)));
  const untold = [...open];
  const tellings = summed
    ? rest.flatMap((line) => tellingBy(summed, line) ?? [])
    : [
        {
          entries: untold,
          cellMinor: 0,
          shownMinor: sumOf(untold, 'amountMinor'),
          vat: 'ustune' as const,
          isNetOfTax: false,
        },
      ];
  return [...parts, partOf(side, summed?.map(({ heading }) => heading) ?? [], tellings)];
}

/** All other columns of money, by the figures of their rows alone. */
function columnsBeside(
  rows: readonly Row[],
  { headerRow, entries }: ReadList,
  counted: readonly string[],
): Pick<ListReading, 'uncounted' | 'contained'> {
  const lines = [...Map.groupBy(entries, ({ rowNo }) => rowNo)].map(([rowNo, own]) => ({
    row: rows[rowNo - 1] ?? [],
    own,
    made: amountsOf(own),
  }));
  const below = lines.map(({ row }) => row);
  const columns = headingNames(rows[headerRow]).flatMap((heading, column) => {
    const amounts = below.map((row) => minorIn(row, column));
    const isMoney =
      heading &&
      !isAdded({ heading }) &&
      !NO_AMOUNT.test(normalizeImportText(heading)) &&
      amounts.some((minor) => Math.abs(minor) >= LEAST_MINOR) &&
      holdsAmounts(below, column);
    return isMoney ? [{ heading, amounts }] : [];
  });
  const isRead = (amounts: Amounts) =>
    amounts.every(
      (minor, at) => !minor || [-1, 0, 1].some((near) => lines[at]?.made.has(Math.abs(minor) + near)),
    );
  const sides = READ_SIDES.map((side) =>
    lines.map(({ own }) =>
      sumOf(
        own.filter(({ kind }) => isOn(side, kind)),
        'amountMinor',
      ),
    ),
  );
  const all = columns.map(({ amounts }) => amounts);
  const known = [...all.filter(isRead), ...sides].filter((amounts) => amounts.some(Boolean));
  const [contained = [], uncounted = []] = [true, false].map((isIn) =>
    columns.filter(
      ({ heading, amounts }) =>
        !counted.includes(heading) && (isRead(amounts) || follows(amounts, known, all)) === isIn,
    ),
  );
  return {
    contained: contained.map(({ heading }) => heading),
    uncounted: uncounted.map(({ heading, amounts }) => ({
      heading,
      amountMinor: amounts.reduce((sum, minor) => sum + minor, 0),
    })),
  };
}

/** From which columns the entries came, as their user has them; what was arranged anew only the readers' own rows tell. */
export function readingOf(list: ReadList): ListReading {
  const { given, rows, headerRow, mapping, kinds, entries } = list;
  const partsIn = (some: readonly Row[]) => READ_SIDES.flatMap((side) => partsOf(some, side, list));
  const isTold = ({ headings }: ReadPart) => headings.length > 0;
  const ofGiven = partsIn(given);
  const parts =
    given === rows || ofGiven.every(isTold)
      ? ofGiven
      : ([ofGiven, partsIn(rows)].find((some) => some.every(isTold)) ?? ofGiven);
  const counted = parts.flatMap(({ headings }) => headings);
  const texts = new Set(given.flatMap((row) => row.map(cellText)));
  const headings = (given.length === rows.length && given[headerRow]) || [];
  const fees = entries.filter(({ kind }) => kind === 'gelir');
  const { amount } = mapping;
  const uncounted = uncountedColumns(rows, headerRow, mapping, kinds)
    .map(({ column, heading, amountMinor }) => ({
      heading: cellText(headings[column]) || heading,
      amountMinor,
    }))
    .filter(({ heading }) => !counted.includes(heading));
  const isUncounted = (heading: string) => uncounted.some((one) => one.heading === heading);
  // What was arranged anew has no rows of its user.
  const beside = headings.length ? columnsBeside(given, list, counted) : { uncounted: [], contained: [] };
  const all = [...uncounted, ...beside.uncounted.filter(({ heading }) => !isUncounted(heading))];
  // What was paid of an amount, and what is still owed, is in it.
  const earnedMinor = sumOf(entries, 'amountMinor') + sumOf(entries, 'vatMinor');
  const within = headings.flatMap((heading, column) =>
    [WITHIN, MAYBE_WITHIN].some((name) => name === rows[headerRow]?.[column]) ? [cellText(heading)] : [],
  );
  const ofOlder = cellText(headings[rows[headerRow]?.indexOf(PAID_WITH_OLDER_VAT) ?? -1]);
  const isOfAmount = ({ heading, amountMinor }: (typeof all)[number]) =>
    (ofOlder !== '' && heading === ofOlder) ||
    (([PAID, OWED, IN_ADVANCE].some((name) => name.test(normalizeImportText(heading))) ||
      (within.includes(heading) && isSold(nounOf(heading)))) &&
      amountMinor <= earnedMinor);
  return {
    isOfMoney: isOfMoney(headings),
    parts:
      parts === ofGiven
        ? parts
        : parts.map((part) => ({ ...part, isNamed: part.headings.every((heading) => texts.has(heading)) })),
    uncounted: all.filter((one) => !isOfAmount(one)),
    contained: [
      ...all.filter(isOfAmount).map(({ heading }) => heading),
      ...beside.contained.filter((heading) => !isUncounted(heading)),
    ],
    received:
      list.countsOnReceipt && fees.length
        ? {
            paidMinor: sumOf(
              fees.filter(({ collected }) => collected),
              'amountMinor',
            ),
            owedMinor: sumOf(
              fees.filter(({ collected }) => !collected),
              'amountMinor',
            ),
            isTold: fees.some(({ rowNo }) =>
              [mapping.collected, mapping.collectedOn].some((column = -1) =>
                cellText(rows[rowNo - 1]?.[column]),
              ),
            ),
          }
        : null,
    isByRow: mapping.expenseAmount === undefined && (list.defaultKind === null || mapping.kind !== undefined),
    chosen: amount === undefined || amount === list.suggested ? null : cellText(rows[headerRow]?.[amount]),
  };
}
