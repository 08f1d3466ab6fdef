/*
 * Follows one month's bulletin from a stored analysis through preview, assessment, report and
 * question to the mail draft. The analysis and its cards are written straight to the store, and
 * everything after that goes through the router. A hook stands in for the mail program, so no
 * draft window opens.
 */
import { expect, test } from 'vitest';
import { MEVZUAT_BULTEN_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { systemContext } from '../../db/history/save.ts';
import { guncelleMevzuatAnaliz, olusturMevzuatAnaliz } from '../../db/stores/mevzuat/analyses.ts';
import { ekleMevzuatKartlari } from '../../db/stores/mevzuat/cards.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { setMevzuatKancalari } from '../runtime.ts';

test('the bulletin gathers the month’s issues, and its draft goes to the chosen active recipients', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { call } = owner;
  const repo = systemContext(core.database.db, TEST_TIME);
  const { analiz, parcalar } = olusturMevzuatAnaliz(
    repo,
    {
      ...({ kaynakTuru: 'pdf', baslik: 'Sayı', gazeteTarihi: '2026-03-19', gazeteSayisi: '33201' } as const),
      erisimTarihi: TEST_TIME,
      girdiJson: '{}',
      ayristiriciSurumu: '1',
      programSurumu: '1',
      parcalar: [{ baslik: 'Kanun' }],
    },
    'Deneme',
  );
  const card = {
    analizId: analiz.id,
    parcaId: parcalar[0]?.id,
    bolumBasligi: 'KANUN',
    bolumTuru: 'kanun',
  } as const;
  // The first card has no review status and so counts as new. The second is both manual and a
  // task, which is why the two cards give elle 1, yeni 1 and gorev 1.
  ekleMevzuatKartlari(
    repo,
    [
      { ...card, sira: 1, tur: 'degisiklik', atif: 'MADDE 1', kaynakMetin: 'Oran %30 olur.' },
      { ...card, sira: 2, tur: 'elle', atif: 'MADDE 2', kaynakMetin: 'Cetvel.', incelemeDurumu: 'gorev' },
    ],
    'Deneme',
  );
  // The first message marks a heading that could not be read, the second is an ordinary warning.
  // The assessment must count the first, and the report must print the second.
  const uyariJson = JSON.stringify([
    'Okunamayan başlık — Tebliğ: Bağlantı kurulamadı.',
    'Had Tebliği — Metinde değişiklik kalıbı bulunamadı; kart üretilmedi.',
  ]);
  // The counts are set by hand and have to match the two cards above, since the preview takes an
  // issue's figures from this row.
  guncelleMevzuatAnaliz(
    repo,
    analiz.id,
    { durum: 'tamam', kartSayisi: 2, elleSayisi: 1, uyariJson },
    'Deneme',
  );

  const preview = await call('mevzuat.bultenOnizle', { ay: '2026-03' });
  expect(preview.sayilar).toMatchObject({ gazete: 1, kart: 2, elle: 1, yeni: 1, gorev: 1 });
  expect(preview.eposta.govde).toContain(
    '- 19.03.2026 · 33201 sayılı Resmî Gazete: 2 kart, 1 tanesi elle incelenecek\n\nBültenin',
  );
  await expect(call('mevzuat.bultenOnizle', { ay: '2026-13' })).rejects.toThrow('örn. 2026-09');
  const { degerlendirme } = await call('degerlendirme.getir', {
    code: MEVZUAT_BULTEN_REPORT_CODE,
    params: { ay: '2026-03' },
  });
  // No analysis failed as a whole and this one has a single unread heading: 0 + 1.
  expect(JSON.stringify(degerlendirme)).toContain('1 başlık okunamadı');
  expect(await reportText(owner, MEVZUAT_BULTEN_REPORT_CODE, { ay: '2026-03' })).toContain('Had Tebliği —');
  // A bulletin is named by its month. The lower-case cetvel finds the source text of the second
  // card and nothing else.
  const answer = await call('mevzuat.raporSorusu', { kaynak: 'bulten', kimlik: '2026-03', soru: 'cetvel' });
  expect(answer.satirlar).toMatchObject([{ metin: 'Kaynak metin: Cetvel.' }]);

  const save = (ad: string, eposta: string, aktif = true) =>
    call('mevzuat.bultenAliciKaydet', { ad, eposta, aktif });
  const [ada, eski] = [await save('Ada', 'ada@ornek.com'), await save('Eski', 'eski@ornek.com', false)];
  // A second entry with Ada's address is accepted; the two are merged when the draft is made.
  const yine = await save('Ada (iş)', 'ada@ornek.com');
  // One field holds one address, so a list separated by commas is refused.
  await expect(save('İki', 'a@ornek.com, b@ornek.com')).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
  const opened: string[] = [];
  setMevzuatKancalari(core.router, { epostaAc: async (link) => void opened.push(link) });
  // Four ids by default: Ada twice, an inactive entry and a second entry with Ada's address. One
  // recipient is left.
  const draft = (ay: string, aliciIdleri = [ada.id, eski.id, ada.id, yine.id]) =>
    call('mevzuat.bultenTaslak', { ay, aliciIdleri, onay: true });
  expect(await draft('2026-03')).toMatchObject({ durum: 'acildi', aliciSayisi: 1 });
  // The address goes into bcc and the part before the question mark stays empty, so recipients
  // don't see each other.
  expect(opened).toEqual([
    expect.stringMatching(/^mailto:\?bcc=ada@ornek\.com&subject=Mevzuat.*&body=Merhaba/),
  ]);
  await expect(draft('2026-04')).rejects.toThrow('boş bülten');
  // A hook that rejects must lead to a result, not an exception. The empty list shows that a draft
  // without recipients gets as far as the mail program.
  setMevzuatKancalari(core.router, { epostaAc: () => Promise.reject(new Error('yok')) });
  expect(await draft('2026-03', [])).toMatchObject({ durum: 'acilamadi', aliciSayisi: 0 });
});
