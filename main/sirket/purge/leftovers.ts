/*
 * Describes what stays on disk after a company is deleted and stores it as one list in the
 * settings. leftoversOf turns the files and database copies of a purge summary into items, which
 * are read and written as a whole.
 */
import { z } from 'zod';
import { purgeLeftoverSchema } from '#shared/contracts/sirket/company-purge.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { PurgeSummary } from '../../db/purge/summary.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';

export const PURGE_CLEANUP_SETTING = 'purge.cleanup';

const leftoverSchema = purgeLeftoverSchema.extend({
  /** The stored file's key or the copy's database name. */
  ref: z.string(),
});
/** Something on disk that outlived its company. */
export type Leftover = z.output<typeof leftoverSchema>;

/**
 * A missing setting means an empty list. A stored value that doesn't fit the schema throws instead
 * of being passed on.
 */
export const readLeftovers = (db: Db): Leftover[] =>
  z.array(leftoverSchema).parse(getSetting(db, PURGE_CLEANUP_SETTING) ?? []);

/**
 * This replaces the whole list, so callers must include the items they want to keep.
 */
export const writeLeftovers = (repo: RepoContext, items: readonly Leftover[]) =>
  void putSetting(repo, PURGE_CLEANUP_SETTING, items);

/** What a deleted company leaves on disk. */
export function leftoversOf(
  companyCode: string,
  { storedFiles, sourceCopies }: Pick<PurgeSummary, 'storedFiles' | 'sourceCopies'>,
): Leftover[] {
  const fresh = (ref: string) => ({ companyCode, label: ref, ref, attempts: 0, message: null });
  // The prefixes keep ids apart: file 7 and copy 7 become 'dosya:7' and 'kopya:7'.
  return [
    ...storedFiles.map(
      ({ id, storageKey }): Leftover => ({
        ...fresh(storageKey),
        id: `dosya:${id}`,
        kind: 'dosya',
        server: null,
      }),
    ),
    ...sourceCopies.map(({ id, mode, databaseName, serverLabel }): Leftover => {
      const copy = { ...fresh(databaseName), id: `kopya:${id}`, server: serverLabel };
      if (mode === 'yerel') return { ...copy, kind: 'yerel_kopya' };
      // The message needs some text when no server label is known; the item's server field keeps
      // the original value.
      const server = serverLabel || 'sunucu bilinmiyor';
      return {
        ...copy,
        kind: 'ornek_kopya',
        message: `Kopya programın SQL Server örneğinde (${server}) duruyor; yönetici kimliği gerektirdiği için program silemez. SQL Server yöneticinize bu veri tabanını sildirin, sonra "Elle temizlendi" deyin.`,
      };
    }),
  ];
}
