/*
 * Checks the notification operations as users of several roles call them, so that reach, rights,
 * preferences and versions all take part. Each test builds its own core, puts alerts into its
 * store and then looks at what a signed-in user is shown or refused. Most alerts are variations of
 * one payment promise. Where it matters whether an alert is recorded at all, the tests go through
 * upsertAlert or raiseAlertIfWanted instead of raiseAlert.
 */
import { expect, test } from 'vitest';
import type { ListedSource } from '#shared/bildirim/categories.ts';
import { systemContext } from '../db/history/save.ts';
import { type NewAlert, raiseAlert } from '../db/stores/bildirim/alerts.ts';
import { TEST_TIME, type TestCore, testCore } from '../testing/test-core.ts';
import { raiseAlertIfWanted, upsertAlert } from './raise.ts';

/**
 * Kind and table together decide the category: 'vade' on collection_promises is listed as
 * tahsilat_sozu, but on installments as odeme_vade.
 */
const SOURCE = { kind: 'vade', entityTable: 'collection_promises' } as const;
/**
 * It names no company, so even a user without access to all companies is shown it.
 */
const PROMISE: NewAlert = {
  ...SOURCE,
  entityId: 'soz-1',
  severity: 'uyari',
  title: 'Ödeme sözünün günü geldi',
};

const repoOf = (core: TestCore) => systemContext(core.database.db, TEST_TIME);

test('a user sees the alerts that concern him, the most urgent first', async () => {
  const core = await testCore();
  const ayse = await core.signedIn('personel', { id: 'ayse', allCompanies: false });
  const repo = repoOf(core);
  // The kind and the table can only be replaced as a pair, through `source`; the type of `content`
  // leaves them out.
  const raise = (content: Partial<Omit<NewAlert, keyof ListedSource>>, source: ListedSource = SOURCE) =>
    raiseAlert(repo, { ...PROMISE, ...content, ...source });
  raise({ entityId: 'gec', dueDate: '2026-02-01' });
  raise({ entityId: 'yakin', dueDate: '2026-01-16' });
  raise({ entityId: 'acil', severity: 'kritik' });
  raise({ severity: 'kritik' }, { kind: 'butunluk', entityTable: 'database' });
  raise({ entityId: 'ayse' }, { kind: 'hesap_parola', entityTable: 'users' });
  raise({ entityId: 'parolali', title: 'yalnız yöneticiye' }, { kind: 'yedek', entityTable: 'backup_log' });
  raise({ companyId: 'baskasinin' });
  const foreign = raise({ entityId: 'veli' }, { kind: 'hesap_parola', entityTable: 'users' });

  const { items } = await ayse.call('bildirim.list', {});
  // Eight alerts were raised and five come back: the backup alert, the one of a company out of her
  // reach and the one about veli's password are missing. The system alert leads, then the critical
  // one, then the warnings by due date, with the undated one last.
  expect(items.map(({ category, klass, dueDate }) => [category, klass, dueDate])).toEqual([
    ['butunluk', 'sistem', null],
    ['tahsilat_sozu', 'kritik', null],
    ['tahsilat_sozu', 'uyari', '2026-01-16'],
    ['tahsilat_sozu', 'uyari', '2026-02-01'],
    ['hesap_guvenlik', 'uyari', null],
  ]);
  // Another user's alert is answered as not found, not as forbidden, so the reply doesn't tell
  // that it exists.
  await expect(ayse.call('bildirim.close', { id: foreign?.id ?? '', version: 1 })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });

  // With 'nakit' as his only module he is not shown the promises raised above, though they are in
  // the same store.
  const can = await core.signedIn('personel', { id: 'can', modules: ['nakit'] });
  raise({}, { kind: 'vade', entityTable: 'installments' });
  // A link leads nobody to a screen that is closed to him.
  const heard = (await can.call('bildirim.list', {})).items.map(({ category, link }) => [category, link]);
  expect(heard).toEqual([
    ['butunluk', null],
    ['odeme_vade', '/nakit/vade-takvimi'],
  ]);
  // A manager's role opens the customers, unless the module is switched off for him.
  const ece = await core.signedIn('yonetici', { id: 'ece', modules: ['nakit'] });
  const categories = (await ece.call('bildirim.list', {})).items.map(({ category }) => category);
  // The backup alert, which ayse and can were not shown, reaches a manager.
  expect(categories).toEqual(['butunluk', 'odeme_vade', 'yedek_hatirlatma']);
});

test('hundreds of newer alerts hide none that is more urgent', async () => {
  const core = await testCore();
  const user = await core.signedIn('personel');
  // Raised first, so it is the oldest of 501. A list cut to the newest hundred before sorting
  // would lose it.
  raiseAlert(repoOf(core), { ...PROMISE, severity: 'kritik', entityId: 'acil' });
  for (let n = 0; n < 500; n++) raiseAlert(repoOf(core), { ...PROMISE, entityId: `${n}` });
  expect((await user.call('bildirim.list', {})).items[0]).toMatchObject({ klass: 'kritik' });
  // The attention view is checked as well, since it gives alerts of its own accord and must keep
  // the same order.
  expect((await user.call('attention.get', {})).alerts[0]).toMatchObject({ severity: 'kritik' });
});

test('an alert is read, then closed; a system alert stays until its cause is gone', async () => {
  const core = await testCore();
  const user = await core.signedIn('personel');
  const { id = '' } = raiseAlert(repoOf(core), PROMISE) ?? {};
  // Reading moves the version from 1 to 2. Closing with version 1 is then a conflict, and the same
  // call with version 2 goes through.
  const read = await user.call('bildirim.markRead', { id, version: 1 });
  expect(read.item).toMatchObject({ status: 'okundu', version: 2 });
  await expect(user.call('bildirim.close', { id, version: 1 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  await user.call('bildirim.close', { id, version: 2 });
  expect(await user.call('bildirim.list', {})).toEqual({ items: [] });

  // The same content under the kind 'guvenlik' falls into a system category, which no user can
  // close.
  const system = raiseAlert(repoOf(core), { ...PROMISE, kind: 'guvenlik' });
  await expect(user.call('bildirim.close', { id: system?.id ?? '', version: 1 })).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
});

test('whoever switches a category off no longer sees it; once nobody wants it, it is not recorded', async () => {
  const core = await testCore();
  const [ayse, veli] = [
    await core.signedIn('personel', { id: 'ayse' }),
    await core.signedIn('personel', { id: 'veli' }),
  ];
  // The category stays enabled while both channels are off, so it is the channels that hide it
  // here.
  const off = {
    category: 'tahsilat_sozu',
    enabled: true,
    channelInapp: false,
    channelDesktop: false,
  } as const;
  // The second call concerns the same entity, so it counts 0 as nothing new was opened, yet it
  // renews the title, as veli's list shows below.
  expect(upsertAlert(repoOf(core), PROMISE)).toBe(1);
  expect(upsertAlert(repoOf(core), { ...PROMISE, title: 'Ödeme sözü iki gün gecikti' })).toBe(0);

  await ayse.call('bildirim.tercihGuncelle', { ...off, version: null });
  expect((await ayse.call('bildirim.list', {})).items).toEqual([]);
  expect((await veli.call('bildirim.list', {})).items).toMatchObject([
    { title: 'Ödeme sözü iki gün gecikti' },
  ]);
  const next = { ...PROMISE, entityId: 'soz-2' };
  // One user still wants the category, and that is enough for the alert to be recorded.
  expect(raiseAlertIfWanted(repoOf(core), next)).not.toBeNull();

  await veli.call('bildirim.tercihGuncelle', { ...off, version: null });
  expect(raiseAlertIfWanted(repoOf(core), { ...PROMISE, entityId: 'soz-3' })).toBeNull();
  // Security alerts are recorded whatever the preferences say, and the call below shows that their
  // category can't be switched off.
  expect(raiseAlertIfWanted(repoOf(core), { ...PROMISE, kind: 'guvenlik' })).not.toBeNull();
  await expect(
    veli.call('bildirim.tercihGuncelle', { ...off, category: 'guvenlik', version: null }),
  ).rejects.toMatchObject({ code: 'DOGRULAMA' });
});

test('the owner is advised to protect his account until he does', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  expect((await owner.call('bildirim.list', {})).items).toMatchObject([
    { id: 'oneri:ikifaktor', suggestion: true },
  ]);
  // Changes the table directly. The suggestion is gone at the next list because it is worked out
  // from the user's record each time.
  core.database.sqlite.exec('UPDATE users SET totp_enabled = 1');
  expect((await owner.call('bildirim.list', {})).items).toEqual([]);
});

test('who may only read marks nobody else’s alerts as read or closed, but those of his own account', async () => {
  const core = await testCore();
  const viewer = await core.signedIn('izleyici', { id: 'can' });
  const repo = repoOf(core);
  const deadline = raiseAlert(repo, { ...PROMISE, kind: 'vade', entityTable: 'installments' });
  const own = raiseAlert(repo, { ...PROMISE, kind: 'hesap_parola', entityTable: 'users', entityId: 'can' });
  // He sees both alerts, but may mark only the one about his own account. The deadline is common
  // to all, and marking it would change it for everybody.
  expect((await viewer.call('bildirim.list', {})).items.map(({ markable }) => markable)).toEqual([
    true,
    false,
  ]);
  // The refusal names the missing right instead of saying not found, because the alert is visible
  // to him.
  for (const operation of ['bildirim.markRead', 'bildirim.close'] as const)
    await expect(viewer.call(operation, { id: deadline?.id ?? '', version: 1 })).rejects.toMatchObject({
      code: 'YETKI_YOK',
    });
  await viewer.call('bildirim.close', { id: own?.id ?? '', version: 1 });
});
