/*
 * Makes the option lists for report parameters that name a saved record. choicesOf fixes table,
 * name and kind up front and returns a function; the database and the asker's scope come in at the
 * call, so one definition serves different askers.
 */
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { isArchivedRecord, newestRecords } from '../../db/stores/newest-records.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';

type Asker = Pick<HandlerContext, 'db' | 'scope'>;
export interface RecordChoices {
  (asker: Asker): { value: string; label: string }[];
  /** Whether a chosen record was put away since. */
  isArchived?: (db: Db, id: string) => boolean;
}

/** "KDV Hesabı · ADA · 15.01.2026": the saved records that a report's parameter may name. */
export function choicesOf(
  table: Parameters<typeof newestRecords>[1],
  name: Parameters<typeof newestRecords>[2],
  kind?: string,
): RecordChoices {
  // An unnamed record still gets a label through EMPTY_VALUE, while a missing company is filtered
  // out so that no empty piece stands between two separators.
  const choices = ({ db, scope }: Asker) =>
    newestRecords(db, table, name, {
      companyIds: companyIdsInReach({ db, scope }),
      ...(kind && { kind }),
    }).map((record) => ({
      value: record.id,
      label: [record.name || EMPTY_VALUE, record.company, formatDate(record.createdAt)]
        .filter(Boolean)
        .join(' · '),
    }));
  return Object.assign(choices, { isArchived: (db: Db, id: string) => isArchivedRecord(db, table, id) });
}
