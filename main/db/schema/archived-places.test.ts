/*
 * Checks that archiving a record frees the unique place it held. Each entry of `savers` pairs a
 * table with a function that saves the same values every time. The test saves once, expects the
 * second save to fail, archives the row and saves again.
 */
import { getTableName, sql } from 'drizzle-orm';
import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import { expect, test } from 'vitest';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { type RepoContext, saveWithHistory, systemContext } from '../history/save.ts';
import {
  argeIndCenters,
  argeIndPeriods,
  destekProgramVersions,
  promissoryNotes,
  tgbRegistrations,
  tkdFiles,
} from './index.ts';

const companyId = 'a';
const note = {
  companyId,
  direction: 'alacak',
  noteNo: '1',
  counterparty: 'Ada',
  issueDate: '2025-01-01',
  dueDate: '2025-02-01',
  amountMinor: 1,
  currency: 'TRY',
} as const;
const year = {
  companyId,
  deductionKind: 'arge',
  fiscalYear: 2025,
  periodFrom: '2025-01-01',
  periodTo: '2025-12-31',
} as const;

const savers: [SQLiteTable, (repo: RepoContext) => unknown][] = [
  [
    argeIndCenters,
    (repo) => saveWithHistory(argeIndCenters, { companyId, centerKind: 'arge_merkezi', name: 'A' }, repo),
  ],
  [argeIndPeriods, (repo) => saveWithHistory(argeIndPeriods, year, repo)],
  [
    destekProgramVersions,
    (repo) => saveWithHistory(destekProgramVersions, { programId: 'a', versionLabel: '1' }, repo),
  ],
  [
    tgbRegistrations,
    (repo) =>
      saveWithHistory(
        tgbRegistrations,
        { companyId, projectId: 'a', zoneName: 'A', managerCompany: 'A' },
        repo,
      ),
  ],
  [promissoryNotes, (repo) => saveWithHistory(promissoryNotes, note, repo)],
  [tkdFiles, (repo) => saveWithHistory(tkdFiles, { companyId, projectId: 'a' }, repo)],
];

test.each(savers.map(([table, save]) => [getTableName(table), table, save] as const))(
  'a record of %s keeps its place until it is archived',
  (_name, table, save) => {
    const { db } = testDatabase();
    // The values refer to a company, project or programme `a` that the test doesn't insert; with
    // foreign keys enforced, a save could fail for that reason.
    db.run(sql`PRAGMA foreign_keys = OFF`);
    const repo = systemContext(db, TEST_TIME);
    save(repo);
    // The pattern lets no other failure, such as a missing required value, pass for a taken place.
    expect(() => save(repo)).toThrow(/UNIQUE/);
    // Written past the history writer, to every row of the table. If the unique index also covered
    // archived rows, the last save would throw.
    db.run(sql`UPDATE ${table} SET status = 'arsiv'`);
    save(repo);
  },
);
