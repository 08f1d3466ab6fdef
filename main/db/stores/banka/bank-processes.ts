import { and, count } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { bankProcessNotes } from '../../schema/index.ts';
import { inList, unlessArchived } from '../conditions.ts';

/** How many notes each process has; one without any is absent. */
export const countProcessNotes = (db: Db, processIds: readonly string[]): Map<string, number> =>
  new Map(
    db
      .select({ processId: bankProcessNotes.processId, notes: count() })
      .from(bankProcessNotes)
      .where(and(inList(bankProcessNotes.processId, processIds), unlessArchived(bankProcessNotes.status)))
      .groupBy(bankProcessNotes.processId)
      .all()
      .map(({ processId, notes }) => [processId, notes]),
  );
