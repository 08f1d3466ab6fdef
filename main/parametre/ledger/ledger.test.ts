/*
 * Drives the ledger through its routes as signed-in users and checks what then applies on a given
 * day. Most tests start from setUp, which stores one built-in rate of 0.25 from 2025-01-01 and
 * signs in an owner and a clerk with fewer rights. The value in force is resolved from the stored
 * parameter set and not taken from a reply, so a test notices when an accepted change has no
 * effect.
 */
import { expect, test } from 'vitest';
import { SEED_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { resolveParameter } from '#shared/parametre/versions.ts';
import { legalValueAlertScanner } from '../../bildirim/scanners/legal-values.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { legalParameters } from '../../db/schema/index.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { legalParameterSet } from '../parameter-set.ts';
import { seedUyum } from '../seed.ts';

const reason = 'Resmî Gazete ile karşılaştırıldı';
/**
 * Holds neither value nor first day, which each use must add.
 */
const ENTRY = {
  code: 'KV_ORANI',
  category: 'kurumlar_vergisi',
  name: 'Oran',
  valueType: 'oran',
  basis: 'KVK md. 32',
} as const;

async function setUp() {
  const core = await testCore();
  // Writes straight to the table, past the checks of the routes, so a test can set up what they
  // refuse, such as two versions with the same first day.
  const store = (fields: Partial<typeof legalParameters.$inferInsert> = {}) =>
    saveWithHistory(
      legalParameters,
      {
        ...ENTRY,
        value: '0.25',
        validFrom: '2025-01-01',
        enteredBy: 'sistem:yerlesik',
        sourceKind: 'yerlesik',
        verification: 'kaynakli',
        status: 'onayli',
        ...fields,
        id: null,
        version: null,
      },
      systemContext(core.database.db, TEST_TIME),
    );
  const builtIn = store();
  const owner = await core.signedIn('sahip');
  // These rights cover entering and editing but not passivating or setting the policy, which the
  // tests expect to be refused.
  const clerk = await core.signedIn('finans', { permissions: ['read', 'create', 'edit'] });
  // The default has a decimal comma, as a user would type it; the ledger is expected to hold
  // "0.30".
  const edit = (user: typeof owner, validFrom: string, value = '0,30') =>
    user.call('uyum.parametreDuzenle', { code: 'KV_ORANI', value, validFrom, reason });
  // Builds the set anew on each call, so it sees whatever the test has changed in between.
  const inForce = (day: string) => resolveParameter(legalParameterSet(core.database.db).set, 'KV_ORANI', day);
  return { core, owner, clerk, builtIn, store, edit, inForce };
}

test('an edit is a new version that applies from its day, until it is undone', async () => {
  const { owner, clerk, builtIn, edit, inForce } = await setUp();
  const edited = await edit(clerk, '2026-01-01');
  expect(edited).toMatchObject({
    value: '0.30',
    stateKind: 'duzenlenmis',
    status: 'onayli',
    isCurrent: true,
    basis: 'Kullanıcı düzenlemesi; önceki dayanak: KVK md. 32',
  });
  // The built-in version was stored without an end. It stops applying on 2025-12-31 only because
  // its successor starts the next day.
  expect([inForce('2025-12-31')?.value, inForce('2026-01-01')?.value]).toEqual(['0.25', '0.30']);
  // The newest version comes first, so index 1 is the built-in one.
  expect((await clerk.call('uyum.parametreler', {}))[1]).toMatchObject({
    effectiveTo: '2025-12-31',
    isCurrent: false,
    enteredByName: 'Yerleşik başlangıç seti',
    passivateBlockedReason: expect.stringContaining('Onaylı sürümü'),
  });

  const undo = ({ id, version }: { id: string; version: number }) =>
    clerk.call('uyum.parametreDuzenlemeGeriAl', { id, version, reason });
  await expect(undo(builtIn)).rejects.toThrow('Yalnız kullanıcı düzenlemesi');
  await expect(clerk.call('uyum.parametrePasifeAl', { ...builtIn, reason })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  // The clerk may not undo the owner's edit. That edit stays in the ledger, but as it starts in
  // 2027 it does not touch the 2026 value checked below.
  await expect(undo(await edit(owner, '2027-01-01'))).rejects.toMatchObject({ code: 'YETKI_YOK' });
  // The inner undo returns the row with its new version, so the second one is refused for being
  // done already and not for an outdated version.
  await expect(undo(await undo(edited))).rejects.toThrow('zaten geri alınmış');
  // With the edit gone the built-in version has no successor in 2026 and applies again.
  expect(inForce('2026-01-01')?.value).toBe('0.25');
  expect((await owner.call('uyum.parametreGecmis', { code: 'KV_ORANI' }))[0]).toMatchObject({
    actionLabel: 'Pasife alındı',
    validFrom: '2026-01-01',
    reason: `Düzenleme geri alındı: ${reason}`,
  });
});

// Each row spoils one field of an otherwise valid entry. The type clashes with the stored rate,
// 2025-01-01 is taken by the built-in version, and the end lies one day before the start of
// 2026-01-01.
test.each([
  ['value', { value: '%30' }],
  ['valueType', { valueType: 'tutar' }],
  ['validFrom', { validFrom: '2025-01-01' }],
  ['validTo', { validTo: '2025-12-31' }],
  ['code', { code: 'kv oranı' }],
] as const)('a new version is refused at its field %s', async (path, slip) => {
  const { clerk } = await setUp();
  await expect(
    clerk.call('uyum.parametreEkle', { ...ENTRY, value: '0,3', validFrom: '2026-01-01', ...slip }),
  ).rejects.toMatchObject({
    details: { issues: [{ path }] },
  });
});

test('with the policy on, an entry is used but marked until another approver confirms it', async () => {
  const { owner, clerk, edit, inForce } = await setUp();
  // Version 0 stands for a policy that has never been saved; the first save makes it 1, as the
  // reply below shows.
  const policy = { approvalRequired: true, version: 0, reason };
  await expect(clerk.call('uyum.parametreAyarKaydet', policy)).rejects.toMatchObject({ code: 'YETKI_YOK' });
  await owner.call('uyum.parametreAyarKaydet', policy);
  // The two entries differ in author and first day: only the clerk's applies in February, and only
  // the clerk's can be approved by the owner.
  const [own, other] = [await edit(owner, '2026-07-01'), await edit(clerk, '2026-01-01')];
  // Waiting for approval does not keep the value out of use; it is only marked.
  expect(inForce('2026-02-01')).toMatchObject({ value: '0.30', status: 'DOGRULANMALI' });
  expect(await owner.call('uyum.parametreAyar', {})).toMatchObject({
    approvalRequired: true,
    version: 1,
    uncertainCount: 2,
  });

  await expect(owner.call('uyum.parametreOnayla', { ...own, reason })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  // The clerk's entry could be approved by the owner, so the wrong version number is the only
  // ground for refusal here.
  await expect(owner.call('uyum.parametreOnayla', { ...other, version: 9, reason })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  // Approval in bulk does not fail as a whole: the owner's own entry is skipped with a reason
  // while the other goes through.
  expect(await owner.call('uyum.parametreTopluOnayla', { ids: [own.id, other.id], reason })).toEqual({
    approved: 1,
    skipped: [{ id: own.id, reason: expect.stringContaining('dört göz') }],
  });
  expect(inForce('2026-02-01')).toMatchObject({ status: 'ONAYLI', state: 'duzenlenmis' });
});

test('returning to the built-in value withdraws all edits or none', async () => {
  const { owner, clerk, edit, inForce } = await setUp();
  await edit(clerk, '2026-01-01');
  await edit(owner, '2026-07-01', '0.2');
  const input = { code: 'KV_ORANI', reason };
  // One of the two edits is the clerk's own, yet the call is refused because the other belongs to
  // the owner.
  await expect(clerk.call('uyum.parametreYerlesigeDon', input)).rejects.toThrow('Başkasının düzenlemesini');
  // A count of 2 also proves that the refused call before it had withdrawn nothing.
  expect(await owner.call('uyum.parametreYerlesigeDon', input)).toEqual({ code: 'KV_ORANI', passivated: 2 });
  // August was covered by the owner's edit of 0.2, so 0.25 shows that this one has gone too.
  expect(inForce('2026-08-01')?.value).toBe('0.25');
  await expect(owner.call('uyum.parametreYerlesigeDon', input)).rejects.toThrow(
    'geri alınacak kullanıcı düzenlemesi yok',
  );
});

test('a withdrawn edit gives way to the built-in value that a later release brought for its day', async () => {
  const { core, owner } = await setUp();
  const code = 'SGK_PEK_TAVAN_KATI';
  const items = SEED_PARAMETERS.parametreler.filter((item) => item.code === code);
  const valueOf2026 = () =>
    resolveParameter(legalParameterSet(core.database.db).set, code, '2026-03-01')?.value;
  // Dates are compared as text: "2025-01-01" sorts before "2026", while "2026-01-01" sorts after
  // it because it is longer. This leaves the seed as it was before the 2026 value.
  seedUyum(core.database, TEST_TIME, { items: items.filter(({ validFrom }) => validFrom < '2026') });
  const { id, version } = await owner.call('uyum.parametreDuzenle', {
    code,
    value: '8',
    validFrom: '2026-01-01',
    reason,
  });
  // The full seed now brings the built-in value for a day that the edit already holds; the edit of
  // 8 must go on applying.
  seedUyum(core.database, TEST_TIME, { items });
  expect(valueOf2026()).toBe('8');
  await owner.call('uyum.parametreDuzenlemeGeriAl', { id, version, reason });
  // Nobody entered the 9 again: undoing the edit is enough to bring the released value into force.
  expect(valueOf2026()).toBe('9');

  // Also to one that had to make room for the edit.
  const released = (await owner.call('uyum.parametreler', {})).find(({ value }) => value === '9');
  if (!released) throw new Error('No released value');
  // The released value must first be made passive, or the edit below would be refused for a first
  // day already taken.
  await owner.call('uyum.parametrePasifeAl', { id: released.id, version: released.version, reason });
  await owner.call('uyum.parametreDuzenle', { code, value: '10', validFrom: '2026-01-01', reason });
  await owner.call('uyum.parametreYerlesigeDon', { code, reason });
  // The return to built-in values revives even the version that was made passive by hand, and not
  // just one displaced by a seed.
  expect(valueOf2026()).toBe('9');
});

test('the check leads from a conflict over missing sources to a clean ledger', async () => {
  const { owner, builtIn, store } = await setUp();
  // The same first day with another value makes the conflict. The conditions are not valid JSON,
  // so the test also shows that an unreadable field does not stop the report.
  const rival = store({ value: '0.20', status: 'dogrulanmali', conditionsJson: '{' });
  // The rival is uncertain as well, yet the level is "engel", since a conflict outweighs the rest.
  expect(await owner.call('uyum.parametreKontrol', {})).toMatchObject({
    level: 'engel',
    conflicts: [{ code: 'KV_ORANI', versions: [{ value: '0.20' }, { value: '0.25' }] }],
    uncertain: [{ id: rival.id }],
    nextSteps: { length: 3 },
  });
  // As long as the two contradict each other, neither counts as the current one.
  const undecided = { conflict: true, isCurrent: false };
  expect(await owner.call('uyum.parametreler', {})).toMatchObject([undecided, undecided]);

  await owner.call('uyum.parametrePasifeAl', { id: rival.id, version: 1, reason });
  const target = { id: builtIn.id, version: 1, reason };
  // An id, a version and a reason alone change nothing. The refusal saves nothing either, so the
  // next call can still use version 1.
  await expect(owner.call('uyum.parametreKaynakGuncelle', target)).rejects.toThrow('kaynak alanı seçilmedi');
  const source = {
    documentType: 'kanun',
    article: 'md. 32',
    officialSource: 'KVK',
    accessedAt: '2026-01-10',
  } as const;
  await owner.call('uyum.parametreKaynakGuncelle', { ...target, ...source, institution: 'GİB' });
  // The second update needs version 2 after the first. It clears the institution with null, keeps
  // the fields it does not send, and stores the hash in lower case.
  expect(
    await owner.call('uyum.parametreKaynakGuncelle', {
      ...target,
      version: 2,
      documentHash: 'AB'.repeat(32),
      institution: null,
    }),
  ).toMatchObject({
    ...source,
    institution: null,
    documentHash: 'ab'.repeat(32),
    checkedAt: '2026-01-15',
  });
  // The institution is empty at this point and the ledger still needs no work, so that field is
  // not among the required ones.
  expect(await owner.call('uyum.parametreKontrol', {})).toMatchObject({
    level: 'temiz',
    nextSteps: ['Şu an yapmanız gereken bir şey yok.'],
  });
});

test('after New Year the check names the values that have ended, and a typed one ends as those before it', async () => {
  // Needs the full seed instead of setUp, because the test is about which of the real values run
  // out.
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  // The day is passed as asOf, so the clock of the core can stay where it is.
  const ended = async () =>
    (await owner.call('uyum.parametreKontrol', { asOf: '2027-01-04' })).ended.map(({ code }) => code);
  const scan = (day: string) => {
    // A time without a zone is read as local time, so nine in the morning falls on the intended
    // day wherever the test runs.
    legalValueAlertScanner().scan(systemContext(core.database.db, TEST_TIME), new Date(`${day}T09:00:00`));
    return listUnresolvedAlerts(core.database.db, ['parametre_paketi']).map(({ title }) => title);
  };
  const before = await ended();
  expect(before).toEqual(expect.arrayContaining(['ASGARI_UCRET_BRUT', 'KIDEM_TAVANI']));
  expect(before).not.toEqual(expect.arrayContaining(['KV_ORANI']));
  // This value has ended too, but it is on the list of those that nothing follows, so nobody is
  // asked for a new one.
  expect(before).not.toEqual(expect.arrayContaining(['KV_URETIM_INDIRIMI']));
  // The number is taken from the check itself, so the test holds when the seed gains or loses
  // values, and it proves that alert and check agree.
  expect(scan('2027-01-04')).toEqual([`${before.length} yasal değerin süresi doldu`]);

  const typed = { code: 'KIDEM_TAVANI', value: '81250', validFrom: '2027-01-01', reason };
  // No end is sent; it is worked out from the half-yearly rhythm of the earlier versions.
  expect(await owner.call('uyum.parametreDuzenle', typed)).toMatchObject({ validTo: '2027-06-30' });
  expect(await ended()).not.toContain('KIDEM_TAVANI');
  // One title in the list means that the second scan left no outdated alert open beside the new
  // count.
  expect(scan('2027-01-04')).toEqual([`${before.length - 1} yasal değerin süresi doldu`]);
});
