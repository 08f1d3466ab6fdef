/*
 * Tests the judgements shown for the legislation screens, and the sentences they are made of. The
 * first two tests go through a signed-in user's calls against a test database, where the order of
 * the steps matters: the empty store is judged first, and later expectations build on the law
 * stored in between. The last two pass hand-made states straight to the summary functions, with a
 * fixed time where age counts.
 */
import { expect, test } from 'vitest';
import type { InputOf } from '#shared/contracts/define.ts';
import type { degerlendirmeGetir } from '#shared/contracts/rapor/degerlendirme.ts';
import {
  MEVZUAT_ARA_REPORT_CODE,
  MEVZUAT_ESLEME_REPORT_CODE,
  MEVZUAT_GECMIS_REPORT_CODE,
  MEVZUAT_IZLEME_REPORT_CODE,
  MEVZUAT_MADDE_REPORT_CODE,
  MEVZUAT_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { systemContext } from '../../db/history/save.ts';
import { ekleMevzuatIzlemeSecimi } from '../../db/stores/mevzuat/watch-selections.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { type DepoDurumu, mevzuatOzeti } from './store-report.ts';
import { bugunCumlesi } from './today.ts';

async function program() {
  const core = await testCore();
  const user = await core.signedIn('sahip');
  const repo = systemContext(core.database.db, TEST_TIME);
  // Gives the reason when there is no judgement, so a failed match shows why instead of just
  // undefined.
  const judge = async (code: string, params: InputOf<typeof degerlendirmeGetir>['params'] = {}) => {
    const { reason, degerlendirme } = await user.call('degerlendirme.getir', { code, params });
    return degerlendirme ?? reason;
  };
  return { repo, judge, user };
}

test('every screen of the store is judged, empty and filled', async () => {
  const { repo, judge, user } = await program();
  // Has to come before any law is stored, since the finding is about the empty store.
  expect(await judge(MEVZUAT_ARA_REPORT_CODE, { q: 'gelir' })).toMatchObject({
    dikkat: [{ oncelik: 'yuksek', metin: 'Yerel mevzuat deposu boş; arama hiçbir sonuç veremez.' }],
  });
  const first = storeLaw(repo, '193', { 'madde:1': 'Gelir vergisi.', 'madde:2': 'Eski gelir.' });
  // Storing the same number again adds a second version. Article 1 gets a new text, while article
  // 2 keeps its text and is only marked repealed, which is why the history below counts 1 changed
  // and 1 repealed, with nothing added or removed.
  storeLaw(repo, '193', {
    'madde:1': 'Gelir vergisi alınır; 99 uncu madde saklıdır.',
    'madde:2': { metin: 'Eski gelir.', yururluk: 'mulga' },
  });
  const { belgeId: belge } = first;
  // Both articles contain the word, so 2 are found, and the repealed one is counted among them as
  // well as pointed out.
  expect(await judge(MEVZUAT_ARA_REPORT_CODE, { q: 'gelir' })).toMatchObject({
    yargi: expect.stringContaining('“gelir” için 2 madde bulundu'),
    dikkat: expect.arrayContaining([
      expect.objectContaining({ metin: expect.stringContaining('1 tanesi mülga') }),
    ]),
  });
  // A query in the form number/article is taken as a reference, so the answer is about the absent
  // law 5520 and not about missing search hits.
  expect(await judge(MEVZUAT_ARA_REPORT_CODE, { q: '5520/10' })).toMatchObject({
    dikkat: expect.arrayContaining([
      expect.objectContaining({ metin: expect.stringContaining('5520 sayılı belge yerel depoda yok') }),
    ]),
  });
  expect(await judge(MEVZUAT_GECMIS_REPORT_CODE, { belge })).toMatchObject({
    yargi: expect.stringContaining('Son sürümde 1 değişti, 0 eklendi, 0 çıkarıldı, 1 mülga oldu.'),
  });
  // The label as a person types it and the stored key must lead to the same judgement.
  const typed = await judge(MEVZUAT_MADDE_REPORT_CODE, { belge, madde: 'Madde 2' });
  expect(typed).toEqual(await judge(MEVZUAT_MADDE_REPORT_CODE, { belge, madde: 'madde:2' }));
  expect(typed).toMatchObject({
    dikkat: [{ metin: 'Madde 2 mülga (yürürlükten kaldırılmış).' }],
  });
  // The text refers to article 99, which this law doesn't have, so the reference stays without a
  // target and says so. Article 1 comes first, hence no previous key.
  const { madde, surumler } = await user.call('mevzuat.madde', { belgeId: belge, q: 'vergisi' });
  expect(madde).toMatchObject({
    parcalar: expect.arrayContaining([{ metin: 'vergisi', vurgu: true }]),
    atiflar: [{ hedef: null, aciklama: expect.stringContaining('Madde 99 bulunamadı') }],
    onceki: null,
    sonraki: 'madde:2',
  });
  // Versions are listed newest first: index 1 is the older of the two, which the message calls
  // version 1.
  const missing = { belgeId: belge, surumId: surumler[1]?.id, anahtar: 'madde:7' };
  expect(await user.call('mevzuat.madde', missing)).toMatchObject({
    madde: null,
    ileti: 'Madde 7 bu belgenin 1. sürümünde yok.',
  });
});

test('a law that is followed by several articles is missing in the store once', async () => {
  const { repo, judge } = await program();
  expect(await judge(MEVZUAT_IZLEME_REPORT_CODE)).toMatchObject({ duzey: null });
  // Two watched articles of one law make two rows in the list but a single finding, because the
  // missing text is counted by law. Law 9999 is never stored.
  for (const maddeAnahtari of ['madde:1', 'madde:2'])
    ekleMevzuatIzlemeSecimi(
      repo,
      { belgeTur: 'kanun', belgeNo: '9999', maddeAnahtari, maddeEtiketi: null, ad: 'Deneme' },
      'Deneme',
    );
  expect(await judge(MEVZUAT_IZLEME_REPORT_CODE)).toMatchObject({
    yargi: expect.stringMatching(/^.*henüz denetlenmedi; .* İzleme listesinde 2 satır var/),
    dikkat: [{ metin: '1 izlenen kanunun metni yerel depoda yok; önceki hâli gösterilemez.' }],
  });
  // Watching articles creates neither mappings nor impacts, so the mapping summary stays empty.
  expect(await judge(MEVZUAT_ESLEME_REPORT_CODE)).toMatchObject({ duzey: null, dikkat: [] });
  expect(await judge(MEVZUAT_REPORT_CODE)).toMatchObject({ toplamDikkat: 2 });
});

const NOW = new Date('2026-03-05T09:00:00Z');
const HOUR = 60 * 60_000;
/**
 * Sets the last check and the last successful one to the same moment. The overrides are spread
 * last, so a case can replace any field of the check.
 */
const checked = (hoursAgo: number, more: Partial<DepoDurumu['denetim']> = {}): DepoDurumu => {
  const time = new Date(NOW.getTime() - hoursAgo * HOUR).toISOString();
  return {
    ozet: { belgeSayisi: 3, maddeSayisi: 90 },
    denetim: {
      kip: 'sabah',
      saat: '08:30',
      ayarSurumu: 1,
      bugunDenetlendi: false,
      sonDenetimZamani: time,
      sonBasariliZamani: time,
      sonDurum: 'degismedi',
      sonIleti: null,
      ...more,
    },
    sonGazete: null,
  };
};

// The limit itself still passes: 48 hours give no finding, 49 do. Turning the automatic check off
// silences the warning about age. The failed check is just 1 hour old, so its finding stands
// alone, and with no message stored it says that the reason wasn't recorded.
test.each([
  ['two days old', checked(48), []],
  ['a little older', checked(49), ['Otomatik denetim açık ama son başarılı denetim iki günden eski.']],
  ['not automatic', checked(49, { kip: 'kapali' }), []],
  ['failed', checked(1, { sonDurum: 'hata' }), ['Son denetim sonuçlanmadı: neden kaydedilmedi.']],
])('a check that is %s', (_name, state, expected) => {
  expect(mevzuatOzeti(state, NOW).dikkat.map(({ metin }) => metin)).toEqual(expected);
});

// The columns follow the parameters of the callback, and the title prints the first three. In the
// last row 4 cards, 2 affecting cards and 3 parameters all differ, so swapped counts would show in
// the sentence.
test.each([
  [0, 0, 0, 0, 0, 'Bugün yeni değişiklik kartı çıkmadı.'],
  [0, 2, 0, 0, 0, 'Bugünün analizlerinde 2 hüküm elle incelenmek üzere ayrıldı; değişiklik içerebilir.'],
  [4, 0, 0, 0, 0, 'Bugün 4 değişiklik kartı çıktı; hiçbiri programda eşlenmiş bir maddeye denk gelmedi.'],
  [4, 0, 2, 3, 0, 'Bugün 4 değişiklik kartı çıktı; 2 tanesi programdaki 3 yasal parametreyi etkileyebilir.'],
])(
  'today with %d cards, %d provisions to read, %d cards affecting',
  (kartSayisi, elleSayisi, etkilenenKart, parametreSayisi, digerHedefSayisi, sentence) =>
    expect(
      bugunCumlesi({
        denetlendi: true,
        kartSayisi,
        elleSayisi,
        etkilenenKart,
        parametreSayisi,
        digerHedefSayisi,
      }),
    ).toBe(sentence),
);
