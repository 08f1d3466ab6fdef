// Which invoices of a list count where other lists of the same side hold invoices of the same days.
import { InvoiceIndex } from '#shared/beyanname/efatura/merge.ts';
import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import type { Db } from '../../db/connection.ts';
import {
  cancelledRows,
  listReconciliationFiles,
  listRowsNumbered,
  type ReconciliationFileHead,
} from '../../db/stores/beyanname/reconciliation-files.ts';
import { readListRows } from './list-rows.ts';

interface Days {
  from: string;
  to: string;
}

export const isPurchases = ({ kind }: Pick<ReconciliationFileHead, 'kind'>): boolean =>
  kind === 'efatura_alis';

/** The other lists of the side that hold invoices of these days. */
export const listsBeside = (db: Db, file: ReconciliationFileHead, { from, to }: Days) =>
  listReconciliationFiles(db, { companyId: file.companyId, statuses: ['aktif'] }).filter(
    (other) =>
      other.id !== file.id &&
      isPurchases(other) === isPurchases(file) &&
      (other.periodStart ?? to) <= to &&
      (other.periodEnd ?? from) >= from,
  );

export interface InvoicesInUse {
  /** The list's own. */
  own: FaturaSatiri[];
  /** Those of the other lists: the books hold them, too. */
  beside: FaturaSatiri[];
  /** The later lists that hold invoices of this one; all of them when none is left. */
  replacedBy: string[];
  isReplaced: boolean;
}

class LaterList {
  readonly head: ReconciliationFileHead;
  readonly #rows: readonly FaturaSatiri[];
  readonly #cancelled: readonly FaturaSatiri[];
  #invoices: InvoiceIndex<FaturaSatiri> | undefined;

  constructor(
    head: ReconciliationFileHead,
    rows: readonly FaturaSatiri[],
    cancelled: readonly FaturaSatiri[],
  ) {
    this.head = head;
    this.#rows = rows;
    this.#cancelled = cancelled;
  }

  /** A list that was loaded anew lacks what was cancelled meanwhile: within its days it holds alone. */
  *replaced({ kind }: ReconciliationFileHead, rows: readonly FaturaSatiri[]): Steps<Set<FaturaSatiri>> {
    const repeated = new Set<FaturaSatiri>();
    this.#invoices ??= yield* InvoiceIndex.of([...this.#rows, ...this.#cancelled]);
    const known = this.#invoices;
    yield* forEachInSteps(rows, (row) => {
      if (known.find(row)) repeated.add(row);
    });
    const { periodStart, periodEnd } = this.head;
    const within = rows.filter(({ tarih }) => tarih >= (periodStart ?? '') && tarih <= (periodEnd ?? ''));
    return kind === this.head.kind && repeated.size * 2 > within.length
      ? new Set([...repeated, ...within])
      : repeated;
  }
}

/** A list's invoices of some days as far as no later one replaces them. */
interface ListInUse {
  head: ReconciliationFileHead;
  left: FaturaSatiri[];
  replacedBy: string[];
}

/** Each invoice counts once, in the list that was loaded last; the lists are of one side. */
export function* listsInUse(
  db: Db,
  lists: readonly ReconciliationFileHead[],
  days: Days,
  known?: { id: string; rows: readonly FaturaSatiri[] },
): Steps<ListInUse[]> {
  const newestFirst = lists.toSorted((a, b) =>
    a.createdAt === b.createdAt ? (a.id < b.id ? 1 : -1) : a.createdAt < b.createdAt ? 1 : -1,
  );
  const later: LaterList[] = [];
  const inUse: ListInUse[] = [];
  for (const head of newestFirst) {
    const rows =
      head.id === known?.id
        ? known.rows
        : ((yield* readListRows(db, head.id)) ?? []).filter(
            ({ tarih }) => tarih >= days.from && tarih <= days.to,
          );
    const list: ListInUse = { head, left: rows.slice(), replacedBy: [] };
    for (const newer of later) {
      const replaced = yield* newer.replaced(head, rows);
      if (replaced.size) list.replacedBy.push(newer.head.fileName);
      list.left = list.left.filter((row) => !replaced.has(row));
    }
    inUse.push(list);
    later.push(new LaterList(head, rows, cancelledRows(db, head.id)));
  }
  return inUse;
}

/** What counts of a list, and of those beside it. */
export function* invoicesInUse(
  db: Db,
  file: ReconciliationFileHead,
  ownRows: readonly FaturaSatiri[],
  days: Days,
): Steps<InvoicesInUse> {
  const known = { id: file.id, rows: ownRows };
  const inUse: InvoicesInUse = { own: [], beside: [], replacedBy: [], isReplaced: false };
  for (const { head, left, replacedBy } of yield* listsInUse(
    db,
    [file, ...listsBeside(db, file, days)],
    days,
    known,
  )) {
    if (head.id === file.id) Object.assign(inUse, { own: left, replacedBy });
    else for (const row of left) inUse.beside.push(row);
  }
  if (inUse.own.length) return inUse;
  // Whoever picks a list that has been replaced sees it as it is.
  const own = yield* InvoiceIndex.of(ownRows);
  return {
    ...inUse,
    own: ownRows.slice(),
    beside: inUse.beside.filter((row) => !own.find(row)),
    isReplaced: true,
  };
}

/** The invoices of older days that bear one of the numbers, each from the list that was loaded last. */
export function* olderInvoices(
  db: Db,
  file: ReconciliationFileHead,
  days: Days,
  numbers: readonly string[],
): Steps<FaturaSatiri[]> {
  const found: FaturaSatiri[] = [];
  if (!numbers.length) return found;
  const lists = [file, ...listsBeside(db, file, days)].sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1));
  const known = new InvoiceIndex<FaturaSatiri>();
  for (const { id } of lists) {
    const rows = listRowsNumbered(db, id, numbers).filter(
      (row) => row.tarih >= days.from && row.tarih <= days.to && !known.find(row),
    );
    yield;
    for (const row of rows) {
      known.add(row);
      found.push(row);
    }
  }
  return found;
}
