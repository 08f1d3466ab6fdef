import {
  type JournalSelections,
  journalPreferenceKey,
  parseSelections,
} from '#shared/vergi/yevmiye/choices.ts';
import type { Db } from '../../db/connection.ts';
import { getSettingRow } from '../../db/stores/settings.ts';

export function journalPreferences(db: Db, companyId: string) {
  const row = getSettingRow(db, journalPreferenceKey(companyId));
  return { secimler: parseSelections(row?.valueJson), version: row?.version ?? null };
}

/** The choices with which a document prints its entries; a record of no company takes the defaults. */
export const readJournalSelections = ({ db }: { db: Db }, companyId: string | null): JournalSelections =>
  companyId ? journalPreferences(db, companyId).secimler : {};
