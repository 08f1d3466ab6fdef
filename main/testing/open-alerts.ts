import type { Db } from '../db/connection.ts';
import { type AlertRow, listAlerts } from '../db/stores/bildirim/alerts.ts';

/** The alerts of these kinds that users still see. */
export const listUnresolvedAlerts = (db: Db, kinds: readonly string[]): AlertRow[] =>
  listAlerts(db)
    .filter(({ kind }) => kinds.includes(kind))
    .reverse();
