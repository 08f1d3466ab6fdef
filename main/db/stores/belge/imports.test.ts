/*
 * Checks against one in-memory database how imports are recognized and how wizard drafts are
 * found. Both tests share the company and the context saved at the top, whose fixed time makes the
 * order of records predictable.
 */
import { expect, test } from 'vitest';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { initializeDatabase } from '../../initialize.ts';
import { companies, importRuns, wizardDrafts } from '../../schema/index.ts';
import {
  findActiveRunBySha,
  findKnownKeyHashes,
  insertImportRunKeys,
  listImportRuns,
} from './import-runs.ts';
import { findActiveDraft } from './wizard-drafts.ts';

const { db } = initializeDatabase(':memory:').handle;
const repo: RepoContext = { db, userId: null, username: null, now: '2026-01-15T09:00:00.000Z' };
const companyId = saveWithHistory(companies, { code: 'A', name: 'Ada' }, repo).id;

test('a file and its rows count as imported until the run is cancelled', () => {
  const run = saveWithHistory(
    importRuns,
    {
      companyId,
      kind: 'cek',
      fileName: 'a.csv',
      fileSha256: 'f',
      currency: 'TRY',
      appliedAt: repo.now,
      rowCount: 2,
      acceptedCount: 2,
      errorCount: 0,
      duplicateCount: 0,
      totalStatus: 'girilmedi',
      summaryJson: '{}',
    },
    repo,
  );
  const keys = Array.from({ length: 500 }, (_, rowNo) => ({ keyHash: `h${rowNo}`, rowNo }));
  insertImportRunKeys(repo, run.id, companyId, 'cek', keys);
  // One hash more than was stored: of 501 asked for, 500 are known under 'cek', and none under
  // 'senet', since a kind knows only its own keys.
  const hashes = [...keys.map(({ keyHash }) => keyHash), 'yeni'];
  const known = (kind: string) => findKnownKeyHashes(db, companyId, kind, hashes).size;
  expect([known('cek'), known('senet')]).toEqual([500, 0]);
  expect(findActiveRunBySha(db, companyId, 'cek', 'f')).toEqual(run);
  expect(findActiveRunBySha(db, companyId, 'senet', 'f')).toBeUndefined();

  // Only the status changes here. The keys remain in their table, so the zero below comes from the
  // join with the run.
  saveWithHistory(importRuns, { id: run.id, version: 1, status: 'iptal' }, repo);
  expect([known('cek'), findActiveRunBySha(db, companyId, 'cek', 'f')]).toEqual([0, undefined]);
  // An empty list of statuses doesn't filter, so even the cancelled run is listed; asking for
  // 'uygulandi' no longer finds it.
  expect(listImportRuns(db, { companyId, statuses: [] })).toHaveLength(1);
  expect(listImportRuns(db, { companyId, statuses: ['uygulandi'] })).toEqual([]);
});

test('a draft is found only where it was saved', () => {
  const place = { userId: 'ayse', wizardKey: 'w', companyId: null, periodKey: null };
  const save = (companyId: string | null, now: string) =>
    saveWithHistory(wizardDrafts, { ...place, companyId, payloadJson: '{}' }, { ...repo, now }).id;
  // The later draft is saved first, so that picking the last one inserted would fail: February has
  // to win over January.
  const newest = save(null, '2026-02-01T09:00:00.000Z');
  save(null, repo.now);
  const ofCompany = save(companyId, '2026-03-01T09:00:00.000Z');
  expect(findActiveDraft(db, place)?.id).toBe(newest);
  expect(findActiveDraft(db, { ...place, companyId })?.id).toBe(ofCompany);
  // A draft saved without a period isn't offered for a given one.
  expect(findActiveDraft(db, { ...place, companyId, periodKey: '2026' })).toBeUndefined();
});
