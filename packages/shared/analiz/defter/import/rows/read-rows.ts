// Each row below the headings as what came of it: entries, what counts for nothing, or why it can't be read.
import { readDate } from '../../../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal } from '../../../../sheets/list-total.ts';
import { isReturnPaper } from '../../../../sheets/paper-names.ts';
import { cellText, isEmptyRow } from '../../../../sheets/sheet.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { kindInBook } from '../../entries.ts';
import { CARRIED } from '../accounts/carried-rows.ts';
import { numberOf } from '../book/duplicates.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';
import { cellIn, currencyOf, readAmount } from '../list/amounts.ts';
import type { BookList } from '../list/book-list.ts';
import type { Part } from '../outcome/counted-as.ts';
import { entryOf, minorOf } from './entry-of-row.ts';
import { assertInLira, NO_KIND, OUTSIDE, Unreadable } from './readable.ts';
import { cancellationOf, isUndone, meaningOf, OPEN_RETURN, type RowMeaning } from './row-meaning.ts';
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

const meaningsOf = (of: ListRow): { side: RowSide; meaning: RowMeaning }[] => {
  const { gelir, gider } = of.list.ownColumns;
  const sides = sidesOf(of);
  const isTextShared = gelir.description === gider.description && sides.length > 1;
  return sides.map((side) => ({ side, meaning: meaningOf(of.row, side, isTextShared) }));
};

function whyLeft({ list, at }: ListRow, { left }: RowMeaning): string | null {
  if (left) return left;
  if (list.isCarried(at)) return CARRIED;
  return list.sections.isPayment(at, list.mapping.documentNo !== undefined) ? PAID_INVOICES : null;
}

/** What came to nothing since, or was paid, may stand in the book of the year before. */
const sinceEver = (of: ListRow): ListRow => ({ ...of, period: { ...of.period, startDate: '' } });

/** A row bit by bit: what was read of it before something proved unreadable stays. */
function* readRow(of: ListRow): Generator<Partial<ReadRows>> {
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
  const isGone = isUndone(row);
  const read = isPaidNow || isGone ? sinceEver(of) : of;
  const goods = cellText(row[list.goods]);
  const sides = meaningsOf(read);
  for (const [at, { side, meaning }] of sides.entries()) {
    if (meaning.isReturned) yield { returned: [rowNo] };
    const left = whyLeft(of, meaning);
    if (left) yield { skipped: [{ rowNo, reason: left }] };
    if (left?.includes(OPEN_RETURN)) yield { openReturns: [rowNo] };
    const entryAs = (as: RowMeaning): ImportedEntry => ({
      ...entryOf(read, side, as),
      ...(sides.length > 1 && { part: `${at + 1}` }),
      ...(goods && { goods }),
    });
    const entry = entryAs(meaning);
    if (meaning.mayBeCustomers) {
      const asSale = entryAs({ ...meaning, kind: kindInBook('emtia_satis', list.bookType) });
      yield { mayBeCustomers: [{ entry, asSale }] };
    }
    const isEarlier = entry.entryDate < startDate;
    if (isEarlier && !left) yield { skipped: [{ rowNo, reason: OUTSIDE }] };
    if (isEarlier && !left && !isGone && entry.kind === 'gelir' && entry.collected)
      yield { paidSince: [entry] };
    if (!left && !isEarlier) yield { entries: [entry] };
    else yield isGone ? { cancelled: [entry] } : { uncounted: [entry] };
  }
}

/** What a row without an entry is called, and its money. */
function amountsOf({ list: { headings, mapping }, row }: ListRow): Part[] {
  const name = (['description', 'counterparty', 'documentNo', 'date'] as const)
    .map((field) => cellIn(row, mapping, field))
    .map((cell) => formatDateTR(readDate(cell) ?? cellText(cell)))
    .find(Boolean);
  return (['amount', 'expenseAmount'] as const).flatMap((field) => {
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

function ifReadable<One>(read: () => One[]): One[] {
  try {
    return read();
  } catch (error) {
    if (error instanceof Unreadable) return [];
    throw error;
  }
}

/** What is told of a row that can't be an entry. The list's own total lacks nothing. */
function unreadableRow(of: ListRow, why: string, isTold: boolean): Partial<ReadRows> {
  const { list, row } = of;
  const rowNo = of.at + 1;
  const day = cellIn(row, list.mapping, 'date');
  if (row.some(isTotalLabel) && (!cellText(day) || isTotalLabel(day))) return {};
  const documentNo = cellText(cellIn(row, list.mapping, 'documentNo'));
  const isTyped = list.typedNumbers?.includes(numberOf({ documentNo })) === true;
  const reason = isTyped ? 'Elle girilen kaydı defterde var.' : why;
  const ever = { ...of, period: { startDate: '', endDate: '9999-12-31' } };
  return {
    ...(!isTold && { skipped: [{ rowNo, reason }] }),
    ...(why === NO_KIND && row.some(isReturnPaper) && { openReturns: [rowNo] }),
    ...(reason === OUTSIDE &&
      !isUndone(row) && {
        ofOtherPeriods: ifReadable(() => meaningsOf(ever)).flatMap(({ side, meaning }) =>
          whyLeft(of, meaning) ? [] : ifReadable(() => [entryOf(ever, side, meaning)]),
        ),
      }),
    ...(!row.some(namesTotal) && !isTyped && { unreadable: ifReadable(() => amountsOf(of)) }),
  };
}

function piecesOf(of: ListRow): Partial<ReadRows>[] {
  const pieces: Partial<ReadRows>[] = [];
  try {
    for (const piece of readRow(of)) pieces.push(piece);
  } catch (error) {
    if (!(error instanceof Unreadable)) throw error;
    const isTold = pieces.some(({ skipped }) => skipped);
    pieces.push(unreadableRow(of, error.message, isTold));
  }
  return pieces;
}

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
    skipped: pieces.flatMap(({ skipped = [] }) => skipped),
    unreadable: pieces.flatMap(({ unreadable = [] }) => unreadable),
    returned: pieces.flatMap(({ returned = [] }) => returned),
    openReturns: pieces.flatMap(({ openReturns = [] }) => openReturns),
    mayBeCustomers: pieces.flatMap(({ mayBeCustomers = [] }) => mayBeCustomers),
  };
}
