/*
 * Drives the summary and report question calls through the router as a signed-in user, with a stub
 * in place of the text writer. Each test stores its own records, calls once or more, and looks
 * both at the answer and at the requests that reached the stub. No writer is set until `writes` is
 * called, which is how the 'kapali' answers come about, so the order of the steps within a test
 * matters.
 */
import { expect, test } from 'vitest';
import type { AciklamaIstegi } from '#shared/mevzuat/aciklama/istek.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { mevzuatArastirmalari } from '../../db/schema/index.ts';
import { guncelleMevzuatAnaliz, olusturMevzuatAnaliz } from '../../db/stores/mevzuat/analyses.ts';
import { ekleMevzuatKartlari } from '../../db/stores/mevzuat/cards.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { storeLaw, testRuling } from '../../testing/test-legislation.ts';
import { setMevzuatKancalari } from '../runtime.ts';

async function legislation() {
  const core = await testCore();
  const user = await core.signedIn('sahip');
  const repo = systemContext(core.database.db, TEST_TIME);
  const requests: AciklamaIstegi[] = [];
  const writes = (text: string) =>
    setMevzuatKancalari(core.router, {
      // The stub returns its fixed text whatever it is asked. A later `writes` replaces the text
      // but pushes to the same array, so `requests` spans all the stubs of a test.
      aciklamaUretici: async (request) => {
        requests.push(request);
        return text;
      },
    });
  return { core, user, repo, requests, writes };
}

test('the summary of a research is kept with it; a text with a number of its own is not', async () => {
  const { user, repo, writes, requests } = await legislation();
  // The pieces of a quotation are joined with nothing between them, so the first one carries its
  // own trailing space.
  const kaynak = (sira: number) => ({
    sira,
    belgeAdi: 'GVK',
    maddeNo: '21',
    alinti: [{ metin: 'İstisna ' }, { metin: '47.000 lira' }],
  });
  const { id, version: surum } = saveWithHistory(
    mevzuatArastirmalari,
    {
      konu: 'kira istisnası',
      sorguAciklamasi: '',
      programSurumu: '1',
      kaynaklarJson: JSON.stringify([kaynak(1)]),
    },
    repo,
  );
  // `surum` is the version from the first save and stays the same in every call; that is what the
  // last step of this test relies on.
  const summarise = () => user.call('mevzuat.ozetUret', { hedef: 'arastirma', arastirmaId: id, surum });
  expect(await summarise()).toMatchObject({ durum: 'kapali', ozet: null });
  // 58.000 is in neither the question nor the quotation, so the text is refused. Nothing is stored
  // then, and the next call still succeeds with the same version.
  writes('İstisna 58.000 liradır [1].');
  expect(await summarise()).toMatchObject({ durum: 'reddedildi', ileti: expect.stringContaining('58.000') });
  writes('İstisna 47.000 liradır [1].');
  expect(await summarise()).toMatchObject({ durum: 'uretildi', ozet: 'İstisna 47.000 liradır [1].' });
  // The first request belongs to the refused text; the call made before a writer was set left
  // none.
  expect(requests[0]?.kaynaklar).toEqual([{ no: 1, atif: 'GVK, madde 21', metin: 'İstisna 47.000 lira' }]);
  // Storing the summary raised the research's version, so the old one is now refused before the
  // writer is asked.
  await expect(summarise()).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
});

test('a ruling is summarised from its paragraphs; a law is no ruling', async () => {
  const { user, repo, writes, requests } = await legislation();
  // 'Kısa.' has 5 characters and is dropped as too short before numbering, which makes the second
  // line 'paragraf 1'.
  const { belgeId } = kaydetMevzuatSurumu(
    repo,
    testRuling(1, { metin: 'Kısa.\nYazlık kiranız istisnadan yararlanır.' }),
    '',
  );
  const law = storeLaw(repo, '193', { 'madde:21': 'Metin' });
  writes('Yararlanır [1].');
  expect(await user.call('mevzuat.ozetUret', { hedef: 'ozelge', belgeId })).toMatchObject({
    durum: 'uretildi',
  });
  expect(requests[0]).toMatchObject({
    soru: 'Özelge 1',
    kaynaklar: [{ no: 1, atif: 'Özelge 1, paragraf 1' }],
  });
  await expect(user.call('mevzuat.ozetUret', { hedef: 'ozelge', belgeId: law.belgeId })).rejects.toThrow(
    'Özelge bulunamadı',
  );
});

test('a question about an analysis is answered with its rows', async () => {
  const { user, repo, writes, requests } = await legislation();
  const { analiz, parcalar } = olusturMevzuatAnaliz(
    repo,
    {
      kaynakTuru: 'pdf',
      baslik: 'a.pdf',
      erisimTarihi: TEST_TIME,
      girdiJson: '{}',
      ayristiriciSurumu: '1',
      programSurumu: '1',
      parcalar: [{ baslik: 'a.pdf' }],
    },
    'Deneme',
  );
  // The inner object is const so that `tur` and `bolumTuru` keep their literal types, while the
  // varying fields stay plain strings.
  const card = (sira: number, hedefNo: string, kaynakMetin: string) => ({
    ...({
      analizId: analiz.id,
      parcaId: parcalar[0]?.id,
      sira,
      tur: 'degisiklik',
      bolumBasligi: 'KANUN',
      bolumTuru: 'kanun',
    } as const),
    atif: 'MADDE 1',
    hedefTur: 'kanun',
    hedefNo,
    hedefJson: JSON.stringify({ tur: 'kanun', no: hedefNo }),
    kaynakMetin,
  });
  ekleMevzuatKartlari(repo, [card(1, '5520', 'Oran %30 olur.'), card(2, '193', 'Madde kalkar.')], 'Deneme');
  guncelleMevzuatAnaliz(repo, analiz.id, { durum: 'tamam' }, 'Deneme');

  const ask = (soru: string, yzKullan = true) =>
    user.call('mevzuat.raporSorusu', { kaynak: 'analiz', kimlik: analiz.id, soru, yzKullan });
  const answer = await ask('oran ne oldu?');
  // Only the first card has the word 'oran'. The row's text starts with the label of its item,
  // hence 'Kaynak metin: '.
  expect(answer.satirlar.map(({ no, metin }) => [no, metin])).toEqual([[1, 'Kaynak metin: Oran %30 olur.']]);
  expect([answer.rapor.baslik, answer.yz.durum]).toEqual(['Resmî Gazete Analizi', 'kapali']);
  writes('Oran %30 olur [1].');
  // A writer is set by now, yet neither of these two questions may reach it: one declines
  // generation and the other matches no row. The empty `requests` proves it.
  expect((await ask('oran', false)).yz.durum).toBe('kullanilmadi');
  expect((await ask('gümrük')).yz.durum).toBe('kullanilmadi');
  expect(requests).toEqual([]);
  expect((await ask('oran')).yz).toMatchObject({ durum: 'uretildi', yanit: 'Oran %30 olur [1].' });
  // '2026' has no month, so the question fails before a report is built.
  await expect(
    user.call('mevzuat.raporSorusu', { kaynak: 'bulten', kimlik: '2026', soru: 'x' }),
  ).rejects.toThrow('YYYY-AA');
});
