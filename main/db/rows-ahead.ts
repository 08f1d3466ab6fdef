// Journals and ledgers may have a million rows, a trial balance and the sources of its analysis fifty thousand: in one
// transaction they would hold up the window. So such rows are written first, a few at a time, and their record follows in
// the call's transaction. No reader finds rows without it; where it doesn't come, they are removed, also after a crash.
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import type { Logger } from '../runtime/log/logger.ts';
import {
  type DatabaseHandle,
  withTransaction,
  withTransactionAhead,
  writesClosedReason,
} from './connection.ts';
import { newId } from './ids.ts';
import { outdatedReadings } from './stores/analiz/replaced-readings.ts';
import { outdatedJournalIds } from './stores/belge/replaced-journals.ts';
import { idsWithoutRecord, removeUnneededRows, unclaimedIds } from './stores/belge/unclaimed-rows.ts';

/** Each takes three indexes along, whose pages are written anew with every transaction. */
const ROWS_AT_ONCE = 1000;

interface Place {
  handle: DatabaseHandle;
  logger: Pick<Logger, 'warn'>;
}

interface WriteOptions {
  signal?: AbortSignal | undefined;
  onWritten?: (rows: number) => void;
}

/** The rows that one call writes ahead. */
export class RowsAhead {
  readonly #place: Place;
  readonly #ids: string[] = [];

  constructor(place: Place) {
    this.#place = place;
  }

  get handle(): DatabaseHandle {
    return this.#place.handle;
  }

  /** The id of a record that is yet to come. */
  newId(): string {
    const id = newId();
    this.#ids.push(id);
    return id;
  }

  async write<Row>(
    rows: Iterable<Row>,
    write: (row: Row) => void,
    { signal, onWritten }: WriteOptions = {},
  ): Promise<void> {
    const left = rows[Symbol.iterator]();
    const writeSome = () => {
      for (let written = 0; written < ROWS_AT_ONCE; written++) {
        const { done, value } = left.next();
        if (done) return false;
        write(value);
      }
      return true;
    };
    for (let written = ROWS_AT_ONCE; withTransactionAhead(this.handle, writeSome); written += ROWS_AT_ONCE) {
      onWritten?.(written);
      await setImmediate();
      signal?.throwIfAborted();
    }
  }

  /** After the call's transaction, whatever came of it: what has no record by now goes between the window's calls. */
  release(): void {
    void removeUnclaimed(this.#place, () => this.#ids);
  }
}

/** A call's preparation. What it wrote ahead goes when it fails; afterwards the caller releases it. */
export async function writingAhead<Result extends object>(
  place: Place,
  prepare: (rows: RowsAhead) => Promise<Result>,
): Promise<Result & { rows: RowsAhead }> {
  const rows = new RowsAhead(place);
  try {
    return { ...(await prepare(rows)), rows };
  } catch (error) {
    rows.release();
    throw error;
  }
}

/** At the start, before the first call: goes on with what a crash has left. */
export function removeAbandonedRows(place: Place): void {
  // What this run writes ahead has later ids.
  const unclaimed = unclaimedIds(place.handle.db, newId());
  void removeUnclaimed(place, () => withPauses(unclaimed, setImmediate));
}

/** What it can't finish is found at the next start. */
async function removeUnclaimed(
  place: Place,
  candidates: () => readonly string[] | Promise<readonly string[]>,
): Promise<void> {
  const { db, sqlite } = place.handle;
  try {
    await removeRows(place, idsWithoutRecord(db, await candidates()));
    // Among the rows may have been those of a reading that replaces another.
    await removeRows(place, outdatedJournalIds(db));
    const { statementLines, trialBalances } = outdatedReadings(db);
    await removeRows(place, statementLines);
    await removeRows(place, trialBalances);
  } catch (error) {
    if (sqlite.isOpen)
      place.logger.warn(
        'Yarım kalan kayıtların satırları silinemedi; program yeniden açılınca silinecek.',
        error,
      );
  }
}

async function removeRows({ handle }: Place, ids: readonly string[]): Promise<void> {
  if (!ids.length) return;
  const removeSome = () => withTransaction(handle, () => removeUnneededRows(handle.db, ids, ROWS_AT_ONCE));
  do await setImmediate();
  while (handle.sqlite.isOpen && !writesClosedReason(handle) && removeSome());
}
