/*
 * Checks how alerts are raised, closed and listed, against one in-memory database that both tests
 * share, so what the first leaves open would show in the second.
 */
import { expect, test } from 'vitest';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { initializeDatabase } from '../../initialize.ts';
import { companies } from '../../schema/index.ts';
import { findActiveAlert, listAlerts, raiseAlert, resolveAlerts } from './alerts.ts';

const { db } = initializeDatabase(':memory:').handle;
const repo: RepoContext = { db, userId: null, username: null, now: '2026-01-15T09:00:00.000Z' };

test('a source has one open alert; closing it makes room for the next', () => {
  const source = { kind: 'yedek', entityTable: 'backup_log', entityId: 'otomatik' } as const;
  const alert = { ...source, severity: 'uyari', title: 'Yedek alınamadı' } as const;
  const first = raiseAlert(repo, alert);
  expect(first).toMatchObject({ status: 'acik', body: null, version: 1 });
  expect(raiseAlert(repo, alert)).toBeNull();
  expect(findActiveAlert(db, source)?.id).toBe(first?.id);

  expect(resolveAlerts(repo, alert, 'Yedek alındı')).toBe(1);
  expect(resolveAlerts(repo, alert, 'Yedek alındı')).toBe(0);
  expect(listAlerts(db, { statuses: ['kapandi'] })).toMatchObject([{ id: first?.id, resolvedAt: repo.now }]);
  // Closing through `resolveAlerts` doesn't mark the alert as dismissed, so nothing holds the next
  // one back: it is a new row at version 1.
  expect(raiseAlert(repo, alert)).toMatchObject({ status: 'acik', version: 1 });
  // Without this, the open alert, which has no company, would add another null to the lists below.
  resolveAlerts(repo, source, '');
});

test('a company scope also shows the alerts of the installation; archived companies get none', () => {
  const company = (code: string, status: 'aktif' | 'arsiv') =>
    saveWithHistory(companies, { code, name: code, status }, repo).id;
  const [ada, bor, old] = [company('A', 'aktif'), company('B', 'aktif'), company('C', 'arsiv')];
  // Each alert has its own `entityId`, so none blocks another as the same source.
  for (const companyId of [null, ada, bor, old])
    raiseAlert(repo, {
      kind: 'vade',
      entityTable: 'products',
      severity: 'kritik',
      title: 'Vade',
      companyId,
      entityId: companyId ?? 'x',
    });
  const companiesOf = (companyScope?: string[]) =>
    listAlerts(db, { companyScope }).map((row) => row.companyId);
  // Newest first, the reverse of the raising order; `old` is missing because its company is
  // archived.
  expect(companiesOf()).toEqual([bor, ada, null]);
  expect(companiesOf([ada])).toEqual([ada, null]);
  // An empty scope isn't an absent one: it leaves only alerts without a company.
  expect(companiesOf([])).toEqual([null]);
});
