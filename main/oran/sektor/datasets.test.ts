/*
 * Checks how sector files are loaded, listed and put away, by way of the same calls that a user
 * makes. Replaced and retired sets stay in the table as passive rows, so the tests list both with
 * and without them to tell a replacement from a deletion. A faulty file has to leave no row at
 * all, passive ones included.
 */
import { expect, test } from 'vitest';
import { auditLog } from '../../db/schema/index.ts';
import { testCore } from '../../testing/test-core.ts';
import { pickSectorFile, testSectorFile, testSectorSet } from '../../testing/test-sector.ts';

/**
 * Both metrics have all three quartiles, but FAVOK_MARJ isn't a core metric, hence a metricCount
 * of 2 and a bandMetricCount of 1.
 */
const trade = testSectorSet({ CARI_ORAN: ['1', '1.3', '1.9'], FAVOK_MARJ: ['0', '0.1', '0.2'] });
/**
 * The same trade at another scale counts as a set of its own, not as a duplicate.
 */
const small = { ...trade, olcek: 'kucuk' };

async function loading() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const load = (content: string) => {
    pickSectorFile(core, content);
    return owner.call('sektor.veriYukle', {});
  };
  const list = (includePassive = false) => owner.call('sektor.veriSetleri', { includePassive });
  return { core, owner, load, list };
}

test('a file adds new sets, skips known ones and puts changed ones in the place of the old', async () => {
  const { core, owner, load, list } = await loading();
  // No file has been picked yet, which counts as a cancelled choice and not as an error.
  expect(await owner.call('sektor.veriYukle', {})).toEqual({ status: 'iptal' });
  const first = await load(`\uFEFF${testSectorFile([trade, small])}`);
  expect(first).toEqual({ status: 'ok', fileName: 'sektor.json', added: 2, replaced: 0, skipped: 0 });
  expect((await list())[0]).toMatchObject({
    metricCount: 2,
    bandMetricCount: 1,
    createdByName: owner.user.displayName,
  });

  const changed = testSectorSet({ CARI_ORAN: ['1', '1.4', '1.9'] });
  expect(await load(testSectorFile([changed, small]))).toMatchObject({ added: 0, replaced: 1, skipped: 1 });
  // The figures are unchanged, but another hash of the source file is enough to replace both sets.
  const otherSource = testSectorFile([changed, small], { dosyaSha256: 'a'.repeat(64) });
  expect(await load(otherSource)).toMatchObject({ replaced: 2, skipped: 0 });
  // Two sets were added, then one and then two replaced: 2 + 1 + 2 = 5 rows, of which two are
  // active.
  expect([(await list()).length, (await list(true)).length]).toEqual([2, 5]);

  const trail = core.database.db.select().from(auditLog).all();
  const ofSets = trail.filter(({ entityTable }) => entityTable === 'sector_datasets');
  // Five insertions and three retirements make eight entries, all under the action of the load.
  expect(ofSets.map(({ action }) => action)).toEqual(Array(8).fill('sektor.veriYukle'));
});

/**
 * Together with trade this gives four faults: the wrong level for NACE 46, a repeated set, an
 * unknown code and a lower quartile of 9 above the median of 5. The last is the one left out of
 * the message.
 */
const crooked = testSectorSet({ YOK: ['1', '2', '3'], DSO: ['9', '5', '20'] }, { duzey: 'kisim' });

// One byte order mark is accepted, as the test above shows; the second one here makes the text
// invalid JSON.
test.each([
  ['no JSON', '\uFEFF\uFEFF{}', 'Seçilen dosya JSON biçiminde değil;'],
  ['no record', '[]', 'şemaya uymuyor (dosya: '],
  ['no sets', testSectorFile([], { durum: 'yuklenmedi' }), 'Seçilen dosyada sektör seti yok;'],
  [
    'no source',
    testSectorFile([trade], { erisimTarihi: '' }),
    '(kaynak: Sektör verisinin birincil dosya adı',
  ],
  [
    'a decimal comma',
    testSectorFile([testSectorSet({ DSO: ['1', '1,5', '2'] })]),
    '(setler.0.oranlar.DSO.medyan: Sayı noktalı ondalık metin olmalıdır (ör. "1.35").).',
  ],
  [
    'four faults, of which three are told',
    testSectorFile([trade, crooked]),
    '(setler.1.duzey: NACE 46 için düzey bolum olmalıdır.; setler.1: NACE 46, 2024, tum seti iki kez yazılmış.; setler.1.oranlar.YOK: Tanımsız oran kodu: YOK.).',
  ],
])('nothing is stored of a file with %s', async (_, content, words) => {
  const { load, list } = await loading();
  await expect(load(content)).rejects.toMatchObject({
    code: 'DOGRULAMA',
    message: expect.stringContaining(words),
  });
  expect(await list(true)).toEqual([]);
});

test('a set is put away once, by someone who may, and can be loaded again', async () => {
  const { core, owner, load, list } = await loading();
  await load(testSectorFile([trade]));
  const [{ id = '', version = 0 } = {}] = await list();
  const wish = { id, version, reason: 'Yanlış dosya' };
  const viewer = await core.signedIn('izleyici');
  await expect(viewer.call('sektor.veriPasifeAl', wish)).rejects.toMatchObject({ code: 'YETKI_YOK' });
  await expect(viewer.call('sektor.veriYukle', {})).rejects.toMatchObject({ code: 'YETKI_YOK' });
  await owner.call('sektor.veriPasifeAl', wish);
  // The version is raised to 2 here, and the refusal names the passive state.
  await expect(owner.call('sektor.veriPasifeAl', { ...wish, version: 2 })).rejects.toThrow('zaten pasif');
  // A passive set doesn't count as known, so the same file is added again, not skipped.
  expect(await load(testSectorFile([trade]))).toMatchObject({ added: 1 });
});
