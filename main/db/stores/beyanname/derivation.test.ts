/*
 * Checks the life of derivation runs and of the queue that asks for them, against a test database
 * with a fixed time. The run test reopens a finished row and then lets it be cut off. The queue
 * tests hold on to rows returned by earlier calls, since completing work depends on which state of
 * the row is handed in. The order of calls within a test therefore matters.
 */
import { expect, test } from 'vitest';
import { TEST_TIME, testDatabase } from '../../../testing/test-core.ts';
import { saveWithHistory, systemContext } from '../../history/save.ts';
import { companies, fiscalPeriods } from '../../schema/index.ts';
import {
  closeDerivationQueue,
  completeDerivationQueue,
  derivationQueueScope,
  enqueueDerivation,
  startDerivationQueueAttempt,
} from './derivation-queue.ts';
import { failInterruptedDerivations, finishDerivationRun, startDerivationRun } from './derivation-runs.ts';

function periodOfCompany() {
  const repo = systemContext(testDatabase().db, TEST_TIME);
  const { id: companyId } = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo);
  const range = { startDate: '2025-01-01', endDate: '2025-12-31' };
  const year = { companyId, year: 2025, interimMonths: 12, label: '2025', ...range };
  const { id: periodId } = saveWithHistory(fiscalPeriods, year, repo);
  return { repo, companyId, periodId };
}

test('the same input is derived again in its own row; what the closing program cut off is failed for a retry', () => {
  const { repo, companyId, periodId } = periodOfCompany();
  const start = { companyId, periodId, node: 'analiz', fingerprint: 'a', trigger: 'veri' } as const;
  const first = startDerivationRun(repo, start);
  // The permanent outcome doesn't keep startDerivationRun from reopening the row: it looks at the
  // fingerprint, not at the detail.
  finishDerivationRun(repo, first, { status: 'uygulanmaz', reason: 'Mizan yok.', detail: { kalici: true } });
  const again = startDerivationRun({ ...repo, now: '2026-01-16T09:00:00.000Z' }, start);
  // The same id and creation time show that no second row was made, and the nulls that 'Mizan
  // yok.' and the end time were cleared.
  expect(again).toMatchObject({
    id: first.id,
    createdAt: first.createdAt,
    status: 'suruyor',
    reason: null,
    finishedAt: null,
  });

  // The second start was never finished, so it is the one run found in 'suruyor'.
  expect(failInterruptedDerivations(repo)).toMatchObject([
    { id: first.id, status: 'basarisiz', detailJson: '{"kalici":false}' },
  ]);
  expect(failInterruptedDerivations(repo)).toEqual([]);
});

test('requests merge into waiting work; one that comes in while it runs keeps the row waiting', () => {
  const { repo, companyId, periodId } = periodOfCompany();
  const scope = { companyId, periodId, zorla: false, trigger: 'veri' } as const;
  enqueueDerivation(repo, { ...scope, turler: ['mizan'], dugumler: ['analiz'] });
  // The second request names another kind and another node; the row then holds both, with 'belge'
  // sorted before the earlier 'mizan'.
  const both = enqueueDerivation(repo, { ...scope, turler: ['belge'], dugumler: ['karsilastirma'] });
  expect(derivationQueueScope(both)).toEqual({
    turler: ['belge', 'mizan'],
    dugumler: ['analiz', 'karsilastirma'],
  });

  const started = startDerivationQueueAttempt(repo, companyId, periodId);
  // Starting counts an attempt but leaves the version alone, so the row from before the start can
  // still be used to complete it.
  expect(started).toMatchObject({ attempts: 1, version: both.version });
  // This arrives during the attempt and names no nodes; those already asked for stay.
  const open = enqueueDerivation(repo, { ...scope, turler: ['mizan'], zorla: true });
  expect(derivationQueueScope(open).dugumler).toEqual(['analiz', 'karsilastirma']);
  // The work was done for the older state of the row, so completing it with that state must not
  // close the newer request.
  expect(completeDerivationQueue(repo, both)).toBe(false);
  // One attempt, not two: the request that came in meanwhile set the count back.
  expect(startDerivationQueueAttempt(repo, companyId, periodId)).toMatchObject({ attempts: 1 });
  expect(completeDerivationQueue(repo, open)).toBe(true);
  expect(startDerivationQueueAttempt(repo, companyId, periodId)).toBeUndefined();
});

test('work that ended with an error is closed, but not reported as finished; a new request starts afresh', () => {
  const { repo, companyId } = periodOfCompany();
  const request = { companyId, periodId: null, turler: ['mizan'], zorla: false, trigger: 'veri' } as const;
  const row = enqueueDerivation(repo, request);
  // False although the row is closed, as the next start finds nothing to do.
  expect(completeDerivationQueue(repo, row, 'Mizan okunamadı.')).toBe(false);
  expect(startDerivationQueueAttempt(repo, companyId, null)).toBeUndefined();

  // Attempt and note are filled in first, so that the last expectation can show both being reset
  // in the same row.
  enqueueDerivation(repo, request);
  startDerivationQueueAttempt(repo, companyId, null);
  closeDerivationQueue(repo, row.id, 'durduruldu', 'Üç kez denendi.');
  expect(enqueueDerivation(repo, request)).toMatchObject({
    id: row.id,
    status: 'bekliyor',
    attempts: 0,
    note: null,
    finishedAt: null,
  });
});
