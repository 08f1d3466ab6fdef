/*
 * Checks the stores of sources, their runs and their cached tables against a database in memory.
 * Each test starts with an empty one, and the helpers write through the shared repo, so they work
 * only once beforeEach has set it. The clock stands still, so the expected orders rest on names,
 * ids and the start times given by hand.
 */
import { beforeEach, expect, test } from 'vitest';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { initializeDatabase } from '../../initialize.ts';
import { companies, type DataSourceStatus, dataSources, fiscalPeriods } from '../../schema/index.ts';
import { listDataSources, listScheduledSources } from './data-sources.ts';
import { insertSourceSync, latestFingerprintSync, previousTrialBalanceSync } from './source-syncs.ts';
import { listTablesCache, replaceTablesCache } from './source-tables.ts';

let repo: RepoContext;
const company = (code: string, status: 'aktif' | 'arsiv' = 'aktif') =>
  saveWithHistory(companies, { code, name: code, status }, repo).id;
/**
 * The schedule is always on, so in the first test only a status can keep a source from being read
 * by itself.
 */
const source = (companyId: string, name: string, status?: DataSourceStatus) =>
  saveWithHistory(
    dataSources,
    { companyId, name, program: 'zirve', host: 'sunucu', schedule: 'gunluk', status },
    repo,
  ).id;

beforeEach(() => {
  const { db } = initializeDatabase(':memory:').handle;
  repo = { db, userId: null, username: null, now: '2026-01-15T09:00:00.000Z' };
});

test('archived sources and sources of archived companies are not read by themselves', () => {
  const [ada, old] = [company('A'), company('B', 'arsiv')];
  // Made first but named 'b', while the draft is made second and named 'a'. The scheduled list
  // goes by id and the plain list by name, so the two are expected in opposite orders.
  const refused = source(ada, 'b', 'reddedildi');
  const draft = source(ada, 'a');
  source(ada, 'c', 'arsiv');
  // Ready itself; only its archived company keeps it out.
  source(old, 'd', 'hazir');
  const ids = (rows: { id: string }[]) => rows.map(({ id }) => id);
  expect(ids(listScheduledSources(repo.db))).toEqual([refused, draft]);
  expect(ids(listDataSources(repo.db, { companyId: ada }))).toEqual([draft, refused]);
  expect(listDataSources(repo.db, { companyId: ada, includeArchived: true })).toHaveLength(3);
  // An empty list of companies means none, rather than no restriction.
  expect(listDataSources(repo.db, { companyId: ada, companyIds: [] })).toEqual([]);
});

test('a run is compared with the last earlier one that made a trial balance, of another period only without one', () => {
  const companyId = company('A');
  const dataSourceId = source(companyId, 'a');
  const period = (year: number) =>
    saveWithHistory(
      fiscalPeriods,
      {
        companyId,
        year,
        interimMonths: 12,
        label: `${year}`,
        startDate: `${year}-01-01`,
        endDate: `${year}-12-31`,
      },
      repo,
    ).id;
  const [first, second] = [period(2024), period(2025)];
  const sync = (
    hour: number,
    periodId: string,
    status: 'basarili' | 'degisiklik_yok' | 'hata',
    made = true,
  ) =>
    insertSourceSync(repo, {
      dataSourceId,
      companyId,
      periodId,
      status,
      startedAt: `2026-01-15T0${hour}:00:00.000Z`,
      trialBalanceId: made ? 'mizan' : null,
    });
  const oldest = sync(1, second, 'basarili');
  // Starts at the same hour as the given run but is inserted before it, so its id has to settle
  // which came earlier.
  const sameHour = sync(2, first, 'basarili');
  const given = sync(2, second, 'basarili');
  // A successful run without a trial balance, in the period of sameHour: it must not be picked for
  // the comparison.
  sync(1, first, 'basarili', false);
  const unchanged = sync(3, second, 'degisiklik_yok', false);
  sync(4, second, 'hata', false);
  // The run of the same hour is nearer in time, but it belongs to the other period, so the older
  // one of the same period wins.
  expect(previousTrialBalanceSync(repo.db, given)).toEqual(oldest);
  // Its own period has no earlier run with a trial balance, which leaves the one of the other
  // period.
  expect(previousTrialBalanceSync(repo.db, sameHour)).toEqual(oldest);
  expect(previousTrialBalanceSync(repo.db, oldest)).toBeUndefined();
  // A run that found no change still counts here, while the failed one at hour 4 is passed over.
  expect(latestFingerprintSync(repo.db, dataSourceId, second)).toEqual(unchanged);
});

test('a table that one discovery misses stays as old and comes back under its id', () => {
  const dataSourceId = source(company('A'), 'a');
  const see = (rowEstimate: number, ...names: string[]) =>
    replaceTablesCache(
      repo.db,
      dataSourceId,
      names.map((tableName) => ({ schemaName: 'dbo', tableName, columnsJson: '[]', rowEstimate })),
      repo.now,
    );
  const names = (includeStale?: boolean) =>
    listTablesCache(repo.db, dataSourceId, includeStale).map(({ tableName }) => tableName);
  see(1, 'FIS', 'CARI');
  const [cari] = listTablesCache(repo.db, dataSourceId);
  // Differs from 'FIS' only in case and counts as another table, so both earlier ones become old.
  see(2, 'fis');
  // Capitals sort before small letters, hence 'FIS' before 'fis'.
  expect([names(), names(true)]).toEqual([['fis'], ['CARI', 'FIS', 'fis']]);
  see(3, 'CARI');
  // The same row as at first, id included, with only the estimate changed from 1 to 3. It stands
  // alone because this discovery missed 'fis'.
  expect(listTablesCache(repo.db, dataSourceId)).toEqual([{ ...cari, rowEstimate: 3 }]);
});
