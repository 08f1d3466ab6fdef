// What the sources publish on a day, as far as the user's screens.

import { getMevzuatGazeteSayisi } from '#main/db/stores/mevzuat/depo/gazette-issues.ts';
import { GUNLUK_DENETIM_ISI } from '#main/mevzuat/tarama/daily-check.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ayiklaFihrist } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import { MEVZUAT_ANALIZ_ROUTE, MEVZUAT_DEGISIKLIKLER_ROUTE } from '#shared/mevzuat/yerler.ts';
import { analizBekle } from '../../actions/legislation.ts';
import { gazetePdfAdresi } from '../../fixtures/legislation/gazette.ts';
import { sahteFetch } from '../../fixtures/legislation/sources.ts';
import { fakeLegislation } from '../../scene/network.ts';
import { runJob } from '../../scene/run-job.ts';
import type { Scene } from '../../scene/scene.ts';
import { User } from '../../user.ts';

/** The morning's job stores the day's issue; what isn't what it claims to be is refused. */
export async function gunlukDenetim(scene: Scene): Promise<void> {
  // The local day is used for the faked sources and for the reading from the store alike; the two
  // have to agree, or the issue would be looked up under another date.
  const bugun = localDateIso(new Date());
  fakeLegislation(scene, { fetchImpl: sahteFetch(bugun, 90001) });
  const { core } = scene.stage;
  // The job is started by its id and awaited, so the status and the stored issue are read after it
  // has ended.
  await runJob(core, GUNLUK_DENETIM_ISI.id);
  const { denetim } = await scene.call('mevzuat.durum', {});
  scene.check('bugün denetlendi', denetim.bugunDenetlendi);
  // Reads the store directly, past the program's calls, to show that the job has written the issue
  // and not just reported it.
  const stored = getMevzuatGazeteSayisi(core.database.db, bugun, 90001);
  scene.check(
    'günün sayısı',
    ayiklaFihrist(stored?.fihristJson ?? '').map(({ kanunNo, baslik }) => [kanunNo, baslik]),
    [
      ['7999', '7999 Smoke Deneme Kanunu'],
      [null, 'Smoke Deneme Yönetmeliği'],
      [null, 'Yargı İlânları'],
    ],
  );

  // This document comes from the same faked sources. The check covers its name and its count of
  // articles as well as the result, so a text that was fetched but badly split would fail.
  const { sonuc, ad, numara, maddeSayisi } = await scene.call('mevzuat.belgeIndir', {
    tur: 'kanun',
    no: '2918',
  });
  scene.check(
    'indirilen kanun',
    { sonuc, ad, numara, maddeSayisi },
    { sonuc: 'yeni_belge', ad: 'SMOKE DENEME KANUNU', numara: '2918', maddeSayisi: 2 },
  );

  // The link has the form of a gazette PDF, but what comes back for it is not a PDF. Starting the
  // analysis still succeeds; the refusal shows later, as the state 'hata' and as a message on the
  // part.
  const baglanti = gazetePdfAdresi(bugun);
  const { analizId } = await scene.call('mevzuat.analizBaslat', { kaynak: 'baglanti', baglanti });
  await analizBekle(scene);
  const { analiz, parcalar } = await scene.call('mevzuat.analizDetay', { analizId: analizId ?? '' });
  // Looks at the first part. Without a message the value is undefined, which does not equal the
  // expected true, so a failure for an unexplained reason does not pass.
  const [hata] = parcalar.map(({ hataIletisi }) => hataIletisi?.includes('İndirilen dosya bir PDF değil.'));
  scene.check('PDF olmayan sayı', [analiz.durum, hata], ['hata', true]);
}

/** A law of the day becomes a card that shows the amended article before and after. */
export async function gazeteAnalizi(scene: Scene): Promise<void> {
  const tarih = localDateIso(new Date());
  fakeLegislation(scene, { fetchImpl: sahteFetch(tarih, 90002) });
  // The law is stored before the day's change is analysed, since the card is to show the old
  // wording of article 2 beside the new one.
  await scene.call('mevzuat.belgeIndir', { tur: 'kanun', no: '6201' });
  // The check brings in issue 90002, which the analysis below then names by date and number.
  const { sayi } = await scene.call('mevzuat.simdiDenetle', {});
  scene.check('günün sayısı', sayi, 90002);
  // Two entries of the issue's index are chosen, which is why two finished parts are expected
  // below.
  const { analizId } = await scene.call('mevzuat.analizBaslat', {
    kaynak: 'fihrist',
    tarih,
    sayi: 90002,
    ogeSirasi: [1, 2],
  });
  await analizBekle(scene);
  const { analiz, parcalar, kartlar } = await scene.call('mevzuat.analizDetay', { analizId: analizId ?? '' });
  scene.check('analiz', [analiz.durum, parcalar.map(({ durum }) => durum)], ['tamam', ['tamam', 'tamam']]);
  // The texts are cut from the last 'Ikinci' on, so a heading before the sentence doesn't matter.
  // Were the word missing, lastIndexOf would give -1 and slice would leave the last character,
  // which fails the check.
  scene.check(
    'değişiklik kartı',
    kartlar.map(({ hedef, maddeAnahtari, yururlukTarihi, onceki, yeniHali }) => [
      hedef?.no,
      maddeAnahtari,
      yururlukTarihi,
      ...[onceki, yeniHali].map((text) => text?.slice(text.lastIndexOf('Ikinci'))),
    ]),
    [['6201', 'madde:2', tarih, 'Ikinci madde eski metni.', 'Ikinci madde yeni metni.']],
  );

  const user = new User(scene.stage.window);
  await user.opens(`${MEVZUAT_ANALIZ_ROUTE}?analiz=${analizId}`);
  await scene.shows('kart ekranda', user.sees('Smoke Yol Güvenliği Kanunu', '[data-testid="mevzuat-kart"]'));
}

/** Of all that a day brings, the user sees what concerns the laws that the program follows. */
export async function izlenenKanun(scene: Scene): Promise<void> {
  const bugun = localDateIso(new Date());
  const istekler: string[] = [];
  fakeLegislation(scene, { fetchImpl: sahteFetch(bugun, 90001) });
  // A first check runs on issue 90001, and its requests are not recorded. The second fake brings
  // issue 90141 and the list of requests, so the counts and hosts below belong to the second
  // check.
  await scene.call('mevzuat.simdiDenetle', {});
  fakeLegislation(scene, { fetchImpl: sahteFetch(bugun, 90141, istekler) });
  // Lists the findings anew at each call, so the closing step accepts them with the version they
  // have by then.
  const bulgular = async () => (await scene.call('bulgu.liste', { sourceTypes: ['parametre_izleme'] })).items;
  scene.atEnd(async () => {
    for (const { id, version } of await bulgular())
      await scene.call('bulgu.kabulEt', { id, version, reason: 'Smoke testi: sahte tebliğ.' });
  });
  const { izleme } = await scene.call('mevzuat.simdiDenetle', {});
  const { eslesen, yeniOzelge, tarandi } = izleme;
  scene.check('tarama', { eslesen, yeniOzelge, tarandi }, { eslesen: 1, yeniOzelge: 1, tarandi: true });
  // A Set keeps the order of first appearance: two requests to the gazette and then three to the
  // tax office leave two hosts, the gazette first. The check therefore also fixes which source is
  // asked first.
  scene.check(
    'sorulan kaynaklar',
    [...new Set(istekler.map((address) => new URL(address).host))],
    ['www.resmigazete.gov.tr', 'gib.gov.tr'],
  );

  scene.check('parametre bulgusu', (await bulgular()).length, 1);

  const user = new User(scene.stage.window);
  await user.opens(MEVZUAT_DEGISIKLIKLER_ROUTE);
  await scene.shows(
    'tebliğ',
    user.sees('193 sayılı Gelir Vergisi Kanununun Smoke Uygulamasına İlişkin Tebliğ', 'main'),
  );
  await scene.shows('yeni özelge', user.sees('Smoke yakıt giderinin indirimi hk.', 'main'));
}
