/*
 * Runs the deletion of a company with its data through the real operations of a test core:
 * preview, order, backup, deletion and the later clean-up of the disk. The helpers create an
 * archived company and turn its preview into a valid order, which the tests then spoil one field
 * at a time. Order matters throughout, since each archive or restore raises the company's version
 * and each deletion can change the fingerprint of another company. The backup log serves as the
 * witness of whether a refusal came before or after the backup.
 */
import { existsSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { COMPANY_DELETE_CONFIRM_TEXT } from '#shared/contracts/sirket/archiving.ts';
import { type RepoContext, saveWithHistory, systemContext } from '../../db/history/save.ts';
import { sourceBackups } from '../../db/schema/index.ts';
import { listAuditEntries } from '../../db/stores/audit-log.ts';
import { listBackupLogs } from '../../db/stores/yedek/backup-log.ts';
import { addCompanyActivityProbe } from '../../router/company-activity.ts';
import { TEST_TIME, type TestCore, type TestUser, testCore } from '../../testing/test-core.ts';
import { writeLeftovers } from './leftovers.ts';
import { registerLocalCopyDropper } from './local-copies.ts';

const REASON = 'Şirket devredildi';
/** Nothing that users write may become part of a path or a statement. */
const CODE = '../../ADA';
/**
 * The two spaces in a row matter as well: orderFor types the name with only one.
 */
const NAME = `Ada  "Tekstil'; DROP TABLE companies; --`;

/**
 * Creation gives version 1 and archiving raises it to 2, so the tests that follow start from
 * version 2. The period makes sure that there is data besides the company's own row.
 */
async function coreWithArchivedCompany(options?: Parameters<typeof testCore>[0]) {
  const core = await testCore(options);
  const owner = await core.signedIn('sahip');
  const repo = systemContext(core.database.db, TEST_TIME);
  const { id } = await owner.call('companies.create', { code: CODE, name: NAME });
  await owner.call('periods.create', { companyId: id, year: 2025, interimMonths: 12 });
  await owner.call('companies.archive', { id, version: 1, reason: REASON });
  return { core, owner, repo, id };
}

/**
 * The id is sent twice on purpose; the preview answers once for each distinct id, and the first
 * item is the one wanted.
 */
async function previewOf({ call }: TestUser, id: string) {
  const [item] = (await call('companies.veriliSilOnizleme', { ids: [id, id] })).items;
  if (!item) throw new Error('Önizleme boş.');
  return item;
}

type PurgeOrder = OperationInput<'companies.veriliSil'>;

/**
 * Takes version and fingerprint from a fresh preview, as the deletion refuses an order whose
 * values no longer match. The name gets outer spaces and loses its double space, which the
 * comparison must forgive.
 */
async function orderFor(user: TestUser, id: string): Promise<PurgeOrder> {
  const { version, fingerprint, name } = await previewOf(user, id);
  return {
    id,
    version,
    fingerprint,
    // As a screen shows it.
    confirmName: ` ${name.replace('  ', ' ')} `,
    reason: REASON,
    confirm: COMPANY_DELETE_CONFIRM_TEXT,
    acknowledged: true,
  };
}

/**
 * Returns the full path of the saved file, so that a test can look for it on the disk itself and
 * not only in the database.
 */
function storeDocument({ deps, paths }: TestCore, repo: RepoContext, companyId: string) {
  const { storageKey } = deps.files.save(repo, {
    buffer: Buffer.from('belge'),
    originalName: 'belge.txt',
    purpose: 'belge',
    allowedKinds: ['text'],
    maxBytes: 100,
    companyId,
  });
  return join(paths.filesDir, storageKey);
}

test('an archived company goes with its data after a backup that brings back even its files', async () => {
  // The database lies on disk here because this test goes on to restore a backup over it.
  const { core, owner, repo, id } = await coreWithArchivedCompany({ onDisk: true });
  const stored = storeDocument(core, repo, id);
  expect(await previewOf(owner, id)).toMatchObject({
    eligible: true,
    totalRecords: 2,
    disk: { storedFiles: 1 },
  });
  const purged = await owner.call('companies.veriliSil', await orderFor(owner, id));
  // The deletion removes the records but only queues the file: pendingCleanup is 1 and the file
  // still exists until the clean-up is called.
  expect(purged).toMatchObject({ code: CODE, deletedRecords: 2, pendingCleanup: 1 });
  expect(dirname(purged.backup.path)).toBe(core.paths.backupDir);
  expect(await owner.call('companies.list', { includeArchived: true })).toEqual([]);
  expect(existsSync(stored)).toBe(true);
  // An empty dismissIds means that nothing is given up, so the one queued file has to be counted
  // as cleaned.
  const cleaned = await owner.call('companies.veriliSilTemizlik', { dismissIds: [] });
  expect(cleaned).toEqual({ cleaned: 1, dismissed: 0, leftovers: [] });
  expect(existsSync(stored)).toBe(false);

  const { db } = core.database;
  // The history must not keep what the tables have lost, so no stored payload may still hold the
  // company's id or its name.
  const versions = db.statements.prepare('SELECT payload_json AS held FROM record_history').all();
  expect(versions.filter(({ held }) => String(held).includes(id) || String(held).includes(NAME))).toEqual([]);
  // The audit trail is the exception: its entry for the deletion stays and carries the id and the
  // reason.
  const { rows } = listAuditEntries(db, { action: 'companies.veriliSil' });
  expect(rows).toMatchObject([{ entityId: id, reason: REASON }]);
  expect(listBackupLogs(db, 1)).toMatchObject([{ status: 'tamam', path: purged.backup.path }]);
  const opened = await core.yonetim.backups.open(purged.backup.path);
  if (!opened) throw new Error('Yedek açılamadı.');
  // Restoring comes after the file was removed from the disk, so its return proves that the backup
  // holds the stored files and not just the rows.
  await core.yonetim.backups.restore(opened, { userId: null, username: null, action: 'yedek.restore' });
  expect(existsSync(stored)).toBe(true);
  expect(await owner.call('companies.list', { includeArchived: true })).toMatchObject([{ id }]);
});

test('whatever speaks against it is told before any backup, and again once the backup is there', async () => {
  const { core, owner, id } = await coreWithArchivedCompany();
  const order = await orderFor(owner, id);
  const purge = (change: Partial<PurgeOrder>) => owner.call('companies.veriliSil', { ...order, ...change });
  // Forgiving spaces does not extend to letters: the same name in capitals is refused.
  await expect(purge({ confirmName: NAME.toUpperCase() })).rejects.toMatchObject({
    details: { issues: [{ path: 'confirmName', message: 'Unvan eşleşmiyor.' }] },
  });
  const changed = { message: expect.stringContaining('Önizlemeden sonra') };
  // The company is at version 2 by now, so 1 is stale. An outdated version and a wrong fingerprint
  // get the same message.
  await expect(purge({ version: 1 })).rejects.toMatchObject(changed);
  await expect(purge({ fingerprint: '0'.repeat(32) })).rejects.toMatchObject(changed);

  // Restoring takes the version from 2 to 3 and archiving again takes it to 4, which is why the
  // orders below name 3 and then 4.
  await owner.call('companies.restore', { id, version: 2, reason: REASON });
  expect(await previewOf(owner, id)).toMatchObject({ eligible: false });
  await expect(purge({ version: 3 })).rejects.toMatchObject({
    message: expect.stringContaining(`${CODE} arşivde değil.`),
  });
  await owner.call('companies.archive', { id, version: 3, reason: REASON });
  // Still no row in the log, neither of success nor of failure, so all the refusals above came
  // before a backup was tried.
  expect(listBackupLogs(core.database.db, 1)).toEqual([]);

  // Work that begins while the backup is written.
  addCompanyActivityProbe(core.router, (companyId) =>
    companyId === id && listBackupLogs(core.database.db, 1).length ? 'Aktarım sürüyor.' : null,
  );
  // The probe stays silent until the log has a row, so the check before the backup passes and the
  // one after it refuses. It also shows that the fingerprint of the first preview still holds at
  // version 4.
  await expect(purge({ version: 4 })).rejects.toMatchObject({ message: 'Aktarım sürüyor.' });
  expect(await owner.call('companies.list', { includeArchived: true })).toHaveLength(1);
});

test('without a backup nothing is deleted', async () => {
  const { core, owner, id } = await coreWithArchivedCompany();
  const order = await orderFor(owner, id);
  // Without a key no backup can be encrypted.
  core.shell.secretsAvailable = false;
  await expect(owner.call('companies.veriliSil', order)).rejects.toMatchObject({
    message: expect.stringContaining('anahtar deposu'),
  });
  // The list includes archived companies, so a length of 1 means that the company survived the
  // failed attempt.
  expect(await owner.call('companies.list', { includeArchived: true })).toHaveLength(1);
  // Up to nine rows are asked for to prove that there is exactly one. With no file written, its
  // path is the backup folder.
  expect(listBackupLogs(core.database.db, 9)).toMatchObject([
    { status: 'hata', path: core.paths.backupDir, message: expect.stringContaining(`Şirket (${CODE})`) },
  ]);
});

test('whoever reaches only some companies sees why he may not delete one, and cleans nothing up', async () => {
  const { core, id } = await coreWithArchivedCompany();
  // The manager can reach this very company; what he lacks is access to all of them, and that
  // alone blocks the deletion.
  const manager = await core.signedIn('yonetici', { allCompanies: false, companyIds: [id] });
  expect(await previewOf(manager, id)).toMatchObject({
    blockers: [expect.stringContaining('tüm şirketlere erişimi olan')],
  });
  const order = await orderFor(manager, id);
  // The two refusals differ in kind: the deletion fails on a blocker that the preview already
  // showed, while the clean-up is denied for lack of permission.
  await expect(manager.call('companies.veriliSil', order)).rejects.toMatchObject({ code: 'DOGRULAMA' });
  await expect(manager.call('companies.veriliSilTemizlik', { dismissIds: [] })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
});

test('what could not be removed from the disk stays on the list with the reason', async () => {
  const { core, owner, repo, id } = await coreWithArchivedCompany();
  const copy = {
    companyId: id,
    fileName: 'zirve.bak',
    sha256: '',
    sizeBytes: 1,
    format: 'mtf_bak',
    serverLabel: 'SUNUCU\\ZIRVE',
    restoredAt: TEST_TIME,
  } as const;
  // One copy of each mode, as they part ways later: the program drops the 'yerel' one itself,
  // while the other can only be listed for the user.
  for (const mode of ['yerel', 'ornek'] as const)
    saveWithHistory(sourceBackups, { ...copy, mode, databaseName: `ZV_${mode}` }, repo);
  await owner.call('companies.veriliSil', await orderFor(owner, id));

  // A file outside the stored files that must outlive the clean-up, whatever an entry on the list
  // says.
  const outside = join(core.paths.dataDir, 'onemli.txt');
  writeFileSync(outside, '');
  const { items } = await owner.call('companies.veriliSilTemizlikDurumu', {});
  const [local, foreign] = [
    items.find(({ label }) => label === 'ZV_yerel'),
    items.find(({ label }) => label === 'ZV_ornek'),
  ];
  if (!local || !foreign) throw new Error('Kopyalar listede yok.');
  // Poses as a stored file but has a ref that climbs out of its folder, as a tampered list might.
  const forged = { ...local, id: 'dosya:1', kind: 'dosya', ref: '../onemli.txt' } as const;
  // The list is written anew with refs, which the test sets from the labels because a copy's label
  // is its database name.
  writeLeftovers(repo, [{ ...local, ref: local.label }, { ...foreign, ref: foreign.label }, forged]);

  // The dropper fails for now, so the local copy must stay on the list with a reason.
  registerLocalCopyDropper(core.router, () => Promise.reject(new Error('kullanımda')));
  const clean = (dismissIds: string[]) => owner.call('companies.veriliSilTemizlik', { dismissIds });
  // Attempts rise only where removal was tried: 1 for the local copy and the forged file, 0 for
  // the copy on the other server, which the program does not touch.
  expect(await clean([])).toMatchObject({
    cleaned: 0,
    leftovers: [
      { id: local.id, attempts: 1, message: expect.stringContaining('LocalDB kopyası düşürülemedi') },
      { id: foreign.id, attempts: 0, message: expect.stringContaining('(SUNUCU\\ZIRVE)') },
      { id: forged.id, attempts: 1, message: expect.stringContaining('güvenlik için silinmedi') },
    ],
  });
  expect(existsSync(outside)).toBe(true);
  const dropped: string[] = [];
  // Registering again replaces the failing dropper, and this one records which names it was given.
  registerLocalCopyDropper(core.router, async (name) => void dropped.push(name));
  // Of the three entries two are dismissed and one is cleaned, which empties the list. The names
  // recorded show that dismissing the foreign copy did not try to drop it.
  expect(await clean([foreign.id, forged.id])).toEqual({ cleaned: 1, dismissed: 2, leftovers: [] });
  expect(dropped).toEqual(['ZV_yerel']);
});

test('of two companies that owe each other the second goes by the count that the first left', async () => {
  const core = await testCore();
  const { call } = await core.signedIn('sahip');
  const { id: ada } = await call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: bora } = await call('companies.create', { code: 'BORA', name: 'Bora' });
  // One record names both companies, so it is counted in the preview of each and disappears with
  // whichever goes first.
  const debt = { creditorCompanyId: ada, debtorCompanyId: bora, entryDate: '2026-01-05' };
  await call('sirketlerArasi.kaydet', { ...debt, currency: 'TRY', amountMinor: 100 });
  for (const id of [ada, bora]) await call('companies.archive', { id, version: 1, reason: REASON });
  // Both previews are taken before either deletion, so the second company's fingerprint is bound
  // to go stale once the shared debt is gone.
  const { items } = await call('companies.veriliSilOnizleme', { ids: [ada, bora] });
  expect(items[0]?.warnings).toContainEqual(expect.stringContaining('ortak 1 kayıt'));
  // Uses the fingerprint from the preview unless another is given. The ids in next are companies
  // still to be deleted, whose change of fingerprint the answer should report.
  const purge = (id: string, next: string[], fingerprint = '') => {
    const seen = items.find((item) => item.id === id);
    return call('companies.veriliSil', {
      id,
      version: 2,
      fingerprint: fingerprint || (seen?.fingerprint ?? ''),
      confirmName: seen?.name ?? '',
      reason: REASON,
      confirm: COMPANY_DELETE_CONFIRM_TEXT,
      acknowledged: true,
      next,
    });
  };
  // Deleting the first company takes the shared debt along, so the second is reported with its old
  // fingerprint and its new one.
  const { recounted = [] } = await purge(ada, [bora]);
  expect(recounted).toMatchObject([{ id: bora, before: items[1]?.fingerprint }]);
  // The order for the second company passes with the new fingerprint, without another preview.
  expect(await purge(bora, [], recounted[0]?.after)).toMatchObject({ id: bora });
});
