/*
 * Runs the bulk actions on companies through their calls: archiving, restoring and deleting. The
 * tests look at the result of each single record as well as at the totals, because a refused
 * record must not stop the others. Refused records come first in the results, ahead of those
 * carried out.
 */
import { expect, test } from 'vitest';
import { SIRKET_SILINMIS_OLABILIR_MESAJI } from '#shared/errors/zv-error.ts';
import { listAuditEntries } from '../../db/stores/audit-log.ts';
import { testCore } from '../../testing/test-core.ts';

const REASON = 'Yanlış açıldı';
const CONFIRM = 'TOPLU SİL';

/**
 * Gives the items as the list showed them at creation. Their versions don't follow later changes,
 * which lets a test send an outdated one.
 */
async function coreWithCompanies(...codes: string[]) {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const companies = [];
  for (const code of codes)
    companies.push(await owner.call('companies.create', { code, name: `${code} A.Ş.` }));
  return { core, owner, items: companies.map(({ id, version }) => ({ id, version })) };
}

test('what can be archived is archived, each company once; the others are left with the reason', async () => {
  const { owner, items } = await coreWithCompanies('ADA', 'BORA', 'CAN');
  const [ada, bora, can] = items.map(({ id }) => id);
  // Raises this company's version to 2 while `items` still holds 1, so the bulk call meets a
  // record changed behind the list.
  await owner.call('companies.setStatus', { id: `${bora}`, version: 1, status: 'kapali', reason: REASON });

  // Six items name three companies; the repeated ones are dropped before counting, hence
  // `requested: 3`.
  const outcome = await owner.call('companies.bulkArchive', { items: [...items, ...items], reason: REASON });
  expect(outcome).toMatchObject({
    requested: 3,
    done: 2,
    skipped: 1,
    results: [
      { id: bora, ok: false, message: expect.stringContaining('siz listeye bakarken') },
      { id: ada, ok: true, label: 'ADA · ADA A.Ş.' },
      { id: can, ok: true },
    ],
  });
  // Both versions are current now: the first company's rose by archiving, the second's by its
  // change of status. So the second is refused for not being archived and not for its version.
  const back = await owner.call('companies.bulkRestore', {
    items: [
      { id: `${ada}`, version: 2 },
      { id: `${bora}`, version: 2 },
    ],
    reason: REASON,
  });
  expect(back.results.map(({ message }) => message)).toEqual([
    'BORA · BORA A.Ş. arşivde değil; geri alınacak bir şey yok.',
    'ADA · ADA A.Ş. arşivden çıkarıldı.',
  ]);
});

test('only empty companies are deleted, with their periods; the reason names what hangs on the others', async () => {
  const { core, owner, items } = await coreWithCompanies('ADA', 'BORA', 'CAN');
  const [ada = '', bora = '', can = ''] = items.map(({ id }) => id);
  // Two periods without records don't stand in the way of deletion; they go with the company.
  for (const year of [2024, 2025])
    await owner.call('periods.create', { companyId: ada, year, interimMonths: 12 });
  const closed = await owner.call('periods.create', { companyId: bora, year: 2025, interimMonths: 12 });
  await owner.call('periods.setStatus', { id: closed.id, version: 1, status: 'kapali', reason: REASON });
  // A closed month is a record in itself, so this company has one record though no period was
  // created for it.
  await owner.call('periods.closeMonth', { companyId: can, month: '2025-03', reason: REASON });

  const [emptyOne, ...blocked] = await owner.call('companies.deletability', { ids: [ada, bora, can] });
  expect(emptyOne).toMatchObject({ deletable: true, periodCount: 2, recordCount: 0, reason: null });
  expect(blocked.map(({ reason }) => reason)).toEqual([
    'Şirketin 1 kapalı dönemi var; kapalı dönem silinmez. Önce dönemleri yeniden açın ya da şirketi arşive alın.',
    expect.stringContaining('Şirkete 1 kayıt bağlı (Ay kapanışları: 1);'),
  ]);
  // Deleting a single company keeps the same rule, but asks for a different word of confirmation
  // than the bulk action.
  const single = { id: can, version: 1, reason: REASON, confirm: 'SİL' } as const;
  await expect(owner.call('companies.sil', single)).rejects.toMatchObject({ details: { recordCount: 1 } });

  const outcome = await owner.call('companies.bulkDelete', { items, reason: REASON, confirm: CONFIRM });
  expect(outcome.results.map(({ id, ok }) => [id, ok])).toEqual([
    [bora, false],
    [can, false],
    [ada, true],
  ]);
  expect(outcome.results.at(-1)?.message).toContain('ADA · ADA A.Ş. ve 2 boş dönemi kalıcı silindi');
  // The trail holds one entry under the name of the single deletion, for the company that went;
  // the two refused ones leave none.
  const { rows } = listAuditEntries(core.database.db, { action: 'companies.sil' });
  expect(rows.map(({ entityId, reason }) => [entityId, reason])).toEqual([[ada, REASON]]);
});

test('a deleted company leaves the list of a user who reaches only some, and nobody deletes out of reach', async () => {
  const { core, items } = await coreWithCompanies('ADA');
  const manager = await core.signedIn('yonetici', { allCompanies: false });
  const own = await manager.call('companies.create', { code: 'BORA', name: 'Bora' });
  const reached = core.sessions.current();
  if (!reached) throw new Error('Oturum yok.');
  // A company that such a user creates comes within his reach at once.
  expect(reached.companyIds).toEqual([own.id]);
  const outcome = await core.request('companies.bulkDelete', {
    items: [...items, { id: own.id, version: 1 }],
    reason: REASON,
    confirm: CONFIRM,
  });
  expect(outcome).toMatchObject({
    skipped: 1,
    results: [
      { message: SIRKET_SILINMIS_OLABILIR_MESAJI, label: 'Bilinmeyen şirket' },
      { id: own.id, ok: true },
    ],
  });
  // The session itself must lose the deleted company, without a new sign-in.
  expect(core.sessions.current()?.companyIds).toEqual([]);
});
