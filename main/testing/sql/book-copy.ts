// A restored copy of an accounting program's single-entry book.
import type { DatabaseHandle } from '../../db/connection.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { dataSources, sourceBackups } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import { TEST_TIME } from '../test-core.ts';
import { expenseTable, incomeTable } from './data-files.ts';
import type { FakeDatabase } from './fake-server.ts';

export const COPY_NAME = 'ZEVRA_KOPYA_DEFTER_202601150900';

/**
 * Built anew on each call. In every row the third and fourth values add up to the fifth, as in
 * 1000.1 + 200.02 = 1200.12. The second income row differs on purpose-worthy points: 20.001 in
 * place of 20, and a null after it.
 */
export const sampleBook = (): FakeDatabase => ({
  tables: [
    incomeTable([
      ['2025-01-10', 1, 1000.1, 200.02, 1200.12, 20, 200.02, 'SMM'],
      ['2025-01-20', 1, 2000.2, 400.04, 2400.24, 20.001, null, 'SMM'],
      ['2025-03-05', 3, 500, 50, 550, 10, 100, 'DIGER-GELIR'],
    ]),
    expenseTable([['2025-03-31', 3, 750.5, 150.1, 900.6, 20]]),
    { table: 'yevmiye', columns: ['Fisno'], rows: [] },
  ],
});

/** Sources and their copies, as restoring a backup leaves them. */
export function testCopies({ db }: DatabaseHandle) {
  // Shared by both functions below, so all their records carry the same test time.
  const repo = systemContext(db, TEST_TIME);

  /** Another backup takes the place of the source's copy. */
  function restore({ id, version, companyId }: DataSourceRow, sha256: string): DataSourceRow {
    // Saved before the source, which needs the new record's id. Two restores of one source differ
    // in what the caller chooses only by `sha256`; database name and time stay the same.
    const backup = saveWithHistory(
      sourceBackups,
      {
        companyId,
        dataSourceId: id,
        sha256,
        fileName: '2025.mdf',
        sizeBytes: 1,
        format: 'mdf',
        mode: 'yerel',
        databaseName: COPY_NAME,
        serverLabel: 'LocalDB',
        restoredAt: TEST_TIME,
      },
      repo,
    );
    // Only the link to the backup changes; the source's other fields are not passed.
    return saveWithHistory(dataSources, { id, version, backupId: backup.id }, repo);
  }

  // `values` come last and win over the defaults. No `backupId` is among these, so a source has no
  // backup named here until `restore` runs or the caller gives one.
  const source = (companyId: string, values: Partial<DataSourceRow> = {}) =>
    saveWithHistory(
      dataSources,
      {
        companyId,
        name: 'Zirve 2025',
        program: 'zirve',
        accessMode: 'yedek_yerel',
        status: 'hazir',
        host: '(localdb)\\Zevra',
        databaseName: COPY_NAME,
        auth: 'windows',
        ...values,
      },
      repo,
    );

  return { repo, source, restore };
}
