/*
 * Checks package files from the signature to their later life in the ledger. A table of spoiled
 * files shows which message each kind of damage gets. One long test then drives a seeded program
 * through its calls: a user previews and imports a package, finds an entry held back by a user's
 * own version, and gets it once that version is withdrawn. Its steps build on each other, so
 * moving one changes what the later ones expect.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testCore, testFolder } from '../../testing/test-core.ts';
import {
  packageEntry,
  packagePayload,
  signedDocument,
  TEST_PACKAGE_KEY,
} from '../../testing/test-packages.ts';
import { PARAMETER_FEED } from '../feed/download.ts';
import { PACKAGE_FORMAT, PACKAGE_MAX_BYTES, verifyParameterPackage } from './package-file.ts';

/**
 * Shared by the table below, which spoils the signed text by replacing parts of it. '0,27' and
 * '"publishedAt"' must occur in that text, or the replacement does nothing and the file stays
 * valid.
 */
const GOOD = packagePayload('2027.1');

// The first six files fail before their content counts. The last two are signed correctly and fail
// on what they say: an end before the start, and a value that can't be normalized.
test.each([
  ['too large', ' '.repeat(PACKAGE_MAX_BYTES.value + 1), 'olamayacak kadar büyük'],
  ['no JSON', '{', 'JSON okunamadı'],
  ['no package', signedDocument(null), 'paket sürümü desteklenmiyor'],
  ['one digit changed', signedDocument(GOOD).replace('0,27', '0,28'), 'imzası doğrulanamadı'],
  [
    'a field added',
    signedDocument(GOOD).replace('"publishedAt"', '"x": 1, "publishedAt"'),
    'imzası doğrulanamadı',
  ],
  [
    'signed as a feed',
    signedDocument(GOOD, { ...PACKAGE_FORMAT, signaturePrefix: PARAMETER_FEED.signaturePrefix }),
    'imzası doğrulanamadı',
  ],
  [
    'a wrong date',
    signedDocument(packagePayload('1', [packageEntry({ validTo: '2026-01-01' })])),
    'içeriği hatalı: parameters.0.validTo: ',
  ],
  [
    'a wrong value',
    signedDocument(packagePayload('1', [packageEntry({ value: '%18' })])),
    'geçerli ancak KV_ORANI değeri hatalı: Değeri',
  ],
])('a file is refused: %s', (_what, text, problem) => {
  // toEqual also shows that a refusal hands out no payload.
  expect(verifyParameterPackage(text, TEST_PACKAGE_KEY)).toEqual({
    ok: false,
    problem: expect.stringContaining(problem),
  });
});

test('a build without a key takes no package', () => {
  expect(verifyParameterPackage(signedDocument(GOOD), '').ok).toBe(false);
});

test('a package adds what the ledger lacks, once, and only for the user who previewed it', async () => {
  const core = await testCore({ seeded: true, platform: { packageKey: TEST_PACKAGE_KEY } });
  const path = join(testFolder(), 'yeni.zvparam');
  // Each entry aims at one outcome: two to add, one equal to the ledger as a fraction, one with
  // another value, one of another type, and one whose day a user's version holds.
  const entries = [
    packageEntry(),
    packageEntry({ code: 'YENI_KOD', officialSource: null }),
    packageEntry({ validFrom: '2023-01-01', value: '1/4' }),
    packageEntry({ validFrom: '2023-01-01', value: '0.26' }),
    packageEntry({ code: 'KIDEM_TAVANI' }),
    packageEntry({ validFrom: '2028-01-01' }),
  ];
  writeFileSync(path, signedDocument(packagePayload('2027.1', entries)));
  // Stands in for the file dialog, so each pick reads the file written above.
  core.deps.pickFile = async () => path;
  // Two accounts with the same role, so a refusal of the second can't come from a missing
  // permission.
  const [owner, other] = [await core.signedIn('sahip'), await core.signedIn('sahip', { id: 'ortak' })];
  // A slip that was taken back doesn't stand in the way of the official value.
  const slip = { code: 'KV_ORANI', value: '0,72', validFrom: '2027-01-01', reason: 'Elle girildi' };
  // The edit's answer supplies the id and version that the undo needs. What stays behind is a
  // withdrawn 0.72 on 2027-01-01.
  await owner.call('uyum.parametreDuzenlemeGeriAl', {
    ...(await owner.call('uyum.parametreDuzenle', slip)),
    reason: 'Yanlış yazıldı',
  });
  // This one stays active, so the package's entry for 2028-01-01 meets it as a conflict.
  const live = await owner.call('uyum.parametreDuzenle', { ...slip, validFrom: '2028-01-01' });
  const pick = async () => {
    const picked = await owner.call('uyum.paketSec', {});
    if (picked.status !== 'ok') throw new Error('Dosya seçilmedi.');
    return picked.preview;
  };

  // The token from the owner's preview doesn't work for the other user, who is told that it has
  // expired.
  await expect(other.call('uyum.paketIceAktar', await pick())).rejects.toThrow('süresi doldu');
  const preview = await pick();
  // In the order of `entries`. The fourth is 0.26 against 0.25, and the fifth fails on its type,
  // so it shows the type held instead of a value.
  expect(preview.parameters.map(({ action, existingValue }) => `${action} ${existingValue}`)).toEqual([
    'eklenecek null',
    'eklenecek null',
    'zaten_var 0.25',
    'cakisma 0.25',
    'cakisma tür: tutar',
    'cakisma 0.72',
  ]);
  // 2 added, 1 skipped and 3 in conflict make up the six entries.
  expect(await owner.call('uyum.paketIceAktar', preview)).toMatchObject({
    addedParameters: 2,
    skippedParameters: 1,
    conflicts: 3,
    addedCalendar: 1,
  });
  const added = async () =>
    (await owner.call('uyum.parametreler', {})).filter(({ packageVersion }) => packageVersion === '2027.1');
  // The entry with an official source is in force at once; YENI_KOD has none and waits for
  // approval.
  expect(await added()).toMatchObject([
    { value: '0.27', stateKind: 'paket', enteredByName: 'Paket 2027.1' },
    { code: 'YENI_KOD', stateKind: 'dogrulanmali' },
  ]);

  const differing = async () => (await owner.call('uyum.parametreKontrol', {})).differing;
  // 0.27 isn't in the ledger for that day. It comes from the entry that the import kept in its
  // summary.
  expect(await differing()).toMatchObject([{ code: 'KV_ORANI', value: '0.72', official: '0.27' }]);
  // Recording a source for the user's own value takes it off the list of differences. The new
  // version number is needed for the undo below.
  const { version } = await owner.call('uyum.parametreKaynakGuncelle', {
    id: live.id,
    version: live.version,
    article: 'md. 32',
    reason: 'Kanun metniyle doğrulandı',
  });
  expect(await differing()).toEqual([]);

  // Withdrawing the user's version frees the day, and the entry kept since the import takes it
  // without a second import.
  await owner.call('uyum.parametreDuzenlemeGeriAl', { id: live.id, version, reason: 'Yanlış yazıldı' });
  expect((await added()).filter(({ validFrom }) => validFrom === '2028-01-01')).toMatchObject([
    { value: '0.27', stateKind: 'paket' },
  ]);

  // A package already imported can still be previewed, with no deadline left to add, but the
  // import itself is refused.
  const again = await pick();
  expect(again).toMatchObject({ alreadyImported: true, calendar: { total: 1, toAdd: 0 } });
  await expect(owner.call('uyum.paketIceAktar', again)).rejects.toThrow(
    '2027.1 sürümlü paket daha önce içe aktarılmış.',
  );
  // The count stays at 2 although a third version has come from the package since, because it is
  // read from the summary written at the import.
  expect(await owner.call('uyum.paketler', {})).toMatchObject([
    { version: '2027.1', parameterCount: 2, calendarCount: 1 },
  ]);
});
