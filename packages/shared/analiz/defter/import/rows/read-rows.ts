// Each row below the headings as what came of it: entries, what counts for nothing, or why it can't be read.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal } from '../../../../sheets/list-total.ts';
import { isReturnPaper } from '../../../../sheets/paper-names.ts';
import { cellText, isEmptyRow } from '../../../../sheets/sheet.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { kindInBook } from '../../entries.ts';
import { CARRIED } from '../accounts/carried-rows.ts';
import { numberOf } from '../book/duplicates.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { cellIn, currencyOf, readAmount } from '../list/amounts.ts';
import type { BookList } from '../list/book-list.ts';
import type { Part } from '../outcome/counted-as.ts';
import { NO_MONEY } from '../outcome/unaccounted.ts';
import { entryOf, minorOf } from './entry-of-row.ts';
import { assertInLira, NO_AMOUNT, NO_KIND, OUTSIDE, Unreadable } from './readable.ts';
import {
  cancellationOf,
  isUndone,
  meaningOf,
  OPEN_RETURN,
  type RowMeaning,
  UNDONE_SALE,
} from './row-meaning.ts';
import { type ListRow, type RowSide, sidesOf } from './row-sides.ts';

export type Skipped = ImportedRows['skipped'][number];

export interface ReadRows {
  entries: ImportedEntry[];
  /** What is neither income nor expense. */
  uncounted: ImportedEntry[];
  cancelled: ImportedEntry[];
  paidSince: ImportedEntry[];
  ofOtherPeriods: ImportedEntry[];
  skipped: Skipped[];
  unreadable: Part[];
  /** Rows whose goods came back. */
  returned: number[];
  /** Those of them of which nothing tells who sent them back. */
  openReturns: number[];
  /** Returns by their paper sent to a supplier, with what they are if a customer brought them back. */
  mayBeCustomers: { entry: ImportedEntry; asSale: ImportedEntry }[];
}

const PAID_INVOICES = 'Faturaların tahsilatı ve ödemesi ayrıca gelir ya da gider değildir.';

type Pieces = Generator<Partial<ReadRows>>;

interface SideMeaning {
  side: RowSide;
  meaning: RowMeaning;
}

const meaningsOf = (of: ListRow): SideMeaning[] => {
  const { gelir, gider } = of.list.ownColumns;
  const sides = sidesOf(of);
  const isTextShared =
    gelir.description === gider.description && sides.length > 1 && !of.list.isTextOfCost(of.row);
  return sides.map((side) => ({ side, meaning: meaningOf(of.row, side, isTextShared) }));
};

/** A marketplace charges the carriage of an order that came back: its payout is as much below zero. */
function isStillCharged({ list: { given, rows }, row, at }: ListRow, { kinds, mapping }: RowSide): boolean {
  const { value: charge } = readAmount(cellIn(row, mapping, 'amount'));
  return (
    kinds?.includes('gider') === true &&
    charge?.gt(ZERO) === true &&
    given?.length === rows.length &&
    given?.[at]?.some((cell) =>
      readAmount(cell ?? null)
        .value?.neg()
        .eq(charge),
    ) === true
  );
}

function whyLeft(of: ListRow, { left }: RowMeaning, side: RowSide): string | null {
  const { list, at } = of;
  if (left?.includes(UNDONE_SALE) && isStillCharged(of, side)) return null;
  if (left) return left;
  if (list.isCarried(at)) return CARRIED;
  return list.sections.isPayment(at, list.mapping.documentNo !== undefined) ? PAID_INVOICES : null;
}

/** What came to nothing since, or was paid, may stand in the book of the year before. */
const sinceEver = (of: ListRow): ListRow => ({ ...of, period: { ...of.period, startDate: '' } });

/** One side of a row bit by bit. */
function* readSide(of: ListRow, read: ListRow, { side, meaning }: SideMeaning, part: string): Pieces {
  const { list, row } = of;
  const rowNo = of.at + 1;
  if (meaning.isReturned) yield { returned: [rowNo] };
  const left = whyLeft(of, meaning, side);
  if (left) yield { skipped: [{ rowNo, reason: left }] };
  if (left?.includes(OPEN_RETURN)) yield { openReturns: [rowNo] };
  const goods = cellText(row[list.goods]);
  const entryAs = (as: RowMeaning): ImportedEntry => ({
    ...entryOf(read, side, as),
    ...(part && { part }),
    ...(goods && { goods }),
  });
  const entry = entryAs(meaning);
  if (meaning.mayBeCustomers) {
    const asSale = entryAs({ ...meaning, kind: kindInBook('emtia_satis', list.bookType) });
    yield { mayBeCustomers: [{ entry, asSale }] };
  }
  const isGone = isUndone(row);
  const isEarlier = entry.entryDate < of.period.startDate;
  if (isEarlier && !left) yield { skipped: [{ rowNo, reason: OUTSIDE }] };
  if (isEarlier && !left && !isGone && entry.kind === 'gelir' && entry.collected)
    yield { paidSince: [entry] };
  if (!left && !isEarlier) yield { entries: [entry] };
  else yield isGone ? { cancelled: [entry] } : { uncounted: [entry] };
}

/** A row bit by bit: what was read of it before something proved unreadable stays. */
function* readRow(of: ListRow): Pieces {
  const { list, row } = of;
  const rowNo = of.at + 1;
  const reason = cancellationOf(row, list.mapping);
  if (reason) {
    yield { skipped: [{ rowNo, reason }] };
    yield {
      cancelled: meaningsOf(sinceEver(of)).map(({ side, meaning }) => entryOf(sinceEver(of), side, meaning)),
    };
    return;
  }
  assertInLira(of);
  const { startDate, endDate } = of.period;
  const paidOn = list.bookType === 'serbest_meslek' ? list.readCollection(row).collectedOn : null;
  const isPaidNow = paidOn !== null && paidOn >= startDate && paidOn <= endDate;
  const read = isPaidNow || isUndone(row) ? sinceEver(of) : of;
  const sides = meaningsOf(read);
  // What has a day of its own merely stands beside the other: December's bill beside January's sale counts.
  const { gelir, gider } = list.ownColumns;
  const areApart = sides.length > 1 && gelir.date !== gider.date;
  for (const [at, own] of sides.entries()) {
    const pieces = readSide(of, read, own, sides.length > 1 ? `${at + 1}` : '');
    if (areApart) yield* untilUnreadable(pieces, (why, isTold) => unreadableRow(of, why, isTold, own.side));
    else yield* pieces;
  }
}

/** What a row without an entry is called, and its money. */
function amountsOf({ list: { headings, mapping }, row }: ListRow, ofSide?: RowSide): Part[] {
  const name = (['description', 'counterparty', 'documentNo', 'date'] as const)
    .map((field) => cellIn(row, ofSide?.mapping ?? mapping, field))
    .map((cell) => formatDateTR(readDate(cell) ?? cellText(cell)))
    .find(Boolean);
  const fields = (['amount', 'expenseAmount'] as const).filter(
    (field) => !ofSide || mapping[field] === ofSide.mapping.amount,
  );
  return fields.flatMap((field) => {
    const { value } = readAmount(cellIn(row, mapping, field));
    return value?.isZero() === false
      ? [
          {
            name: name ?? cellText(cellIn(headings, mapping, field)),
            amountMinor: minorOf(value),
            currency: currencyOf(row, headings, mapping, field),
          },
        ]
      : [];
  });
}

/** A row without its amount may hold money all the same: what is lost with it is told. */
function whyWithout({ list, row }: ListRow, why: string): string {
  const amounts =
    why === NO_AMOUNT
      ? row.flatMap((cell, column) => {
          const text = normalizeImportText(list.headings[column]);
          const isMoney =
            text !== '' && !NO_MONEY.test(text) && !readDate(cell) && holdsAmounts(list.below, column);
          return isMoney ? [minorOf(readAmount(cell).value?.abs() ?? ZERO)] : [];
        })
      : [];
  const most = Math.max(0, ...amounts);
  return most ? `${NO_AMOUNT.slice(0, -1)}; satırda ${formatMoneyMinor(most)} var.` : why;
}

function ifReadable<One>(read: () => One[]): One[] {
  try {
    return read();
  } catch (error) {
    if (error instanceof Unreadable) return [];
    throw error;
  }
}

/** What is told of a row, or of one side of it, that can't be an entry. The list's own total lacks nothing. */
function unreadableRow(of: ListRow, why: string, isTold: boolean, ofSide?: RowSide): Partial<ReadRows> {
  const { list, row } = of;
  const rowNo = of.at + 1;
  const day = cellIn(row, list.mapping, 'date');
  if (row.some(isTotalLabel) && (!cellText(day) || isTotalLabel(day))) return {};
  const documentNo = cellText(cellIn(row, list.mapping, 'documentNo'));
  const isTyped = list.typedNumbers?.includes(numberOf({ documentNo })) === true;
  const reason = isTyped ? 'Elle girilen kaydı defterde var.' : whyWithout(of, why);
  const ever = { ...of, period: { startDate: '', endDate: '9999-12-31' } };
  const sides = () => meaningsOf(ever).filter(({ side }) => !ofSide || side.kinds === ofSide.kinds);
  return {
    ...(!isTold && { skipped: [{ rowNo, reason }] }),
    ...(why === NO_KIND && row.some(isReturnPaper) && { openReturns: [rowNo] }),
    ...(reason === OUTSIDE &&
      !isUndone(row) && {
        ofOtherPeriods: ifReadable(sides).flatMap(({ side, meaning }) =>
          whyLeft(of, meaning, side) ? [] : ifReadable(() => [entryOf(ever, side, meaning)]),
        ),
      }),
    ...(!row.some(namesTotal) && !isTyped && { unreadable: ifReadable(() => amountsOf(of, ofSide)) }),
  };
}

function* untilUnreadable(pieces: Pieces, tell: (why: string, isTold: boolean) => Partial<ReadRows>): Pieces {
  let isTold = false;
  try {
    for (const piece of pieces) {
      isTold ||= piece.skipped !== undefined;
      yield piece;
    }
  } catch (error) {
    if (!(error instanceof Unreadable)) throw error;
    yield tell(error.message, isTold);
  }
}

const piecesOf = (of: ListRow): Partial<ReadRows>[] => [
  ...untilUnreadable(readRow(of), (why, isTold) => unreadableRow(of, why, isTold)),
];

/** Both sides of a row may be left out for one reason. */
const toldOnce = (skipped: readonly Skipped[]): Skipped[] => [
  ...new Map(skipped.map((one) => [`${one.rowNo} ${one.reason}`, one])).values(),
];

export function readRows(list: BookList): ReadRows {
  const { startDate, endDate } = list;
  const pieces = list.rows.flatMap((row, at) =>
    at <= list.headerRow || isEmptyRow(row)
      ? []
      : piecesOf({ list, row, at, period: { startDate, endDate } }),
  );
  return {
    entries: pieces.flatMap(({ entries = [] }) => entries),
    uncounted: pieces.flatMap(({ uncounted = [] }) => uncounted),
    cancelled: pieces.flatMap(({ cancelled = [] }) => cancelled),
    paidSince: pieces.flatMap(({ paidSince = [] }) => paidSince),
    ofOtherPeriods: pieces.flatMap(({ ofOtherPeriods = [] }) => ofOtherPeriods),
    skipped: toldOnce(pieces.flatMap(({ skipped = [] }) => skipped)),
    unreadable: pieces.flatMap(({ unreadable = [] }) => unreadable),
    returned: pieces.flatMap(({ returned = [] }) => returned),
    openReturns: pieces.flatMap(({ openReturns = [] }) => openReturns),
    mayBeCustomers: pieces.flatMap(({ mayBeCustomers = [] }) => mayBeCustomers),
  };
}
