/*
 * Plays how changes in the law reach the figures that rest on them, from stored cards to the
 * user's screen. The seeding writes three change cards and a suggested mapping straight into the
 * store and hands back the card ids; the steps after it go through the program's own calls. A scan
 * has to run before the effects are read, and an effect is tied to its card by the card's id. At
 * the end the analysis is stopped and the effects of the two cards that have some are marked as
 * not relevant.
 */
import { withTransaction } from '#main/db/connection.ts';
import { ekleMevzuatEsleme } from '#main/db/stores/mevzuat/mappings.ts';
import { MEVZUAT_ESLEME_ROUTE } from '#shared/mevzuat/yerler.ts';
import { seedAnalysis, stopAnalysis } from '../../actions/seed-analysis.ts';
import type { Scene } from '../../scene/scene.ts';
import { User } from '../../user.ts';

const BASLIK = 'Smoke etki denemesi';
/**
 * Serves as the target code of the suggestion, and is how the scenario finds that row again among
 * the mappings.
 */
const ONERI = 'Smoke öneri satırı';

/** An analysis with three changes, of which the first concerns an article on which nothing rests; and a suggestion. */
function seed({ stage }: Scene, bugun: string) {
  const { database } = stage.core;
  return withTransaction(database, () => {
    const repo = { db: database.db, userId: null, username: 'smoke', now: bugun };
    const kart = (atif: string, hedefNo: string, hedefAd: string, maddeAnahtari: string) => ({
      ...({ tur: 'degisiklik', islem: 'degistirme', bolumBasligi: 'KANUN', bolumTuru: 'kanun' } as const),
      hedefTur: 'kanun',
      atif,
      hedefNo,
      hedefAd,
      maddeAnahtari,
      kaynakMetin: `${BASLIK} için yazılmış değişiklik.`,
    });
    // The issue's date is the first 10 characters of the timestamp: '2026-04-20T09:00:00.000Z'
    // gives '2026-04-20'. The card ids come back in the order of the cards below, on which the
    // unpacking at the end of this function depends.
    const { analizId, kartIdleri } = seedAnalysis(
      repo,
      {
        kaynakTuru: 'fihrist',
        baslik: BASLIK,
        girdiJson: '{}',
        gazeteTarihi: bugun.slice(0, 'yyyy-mm-dd'.length),
        gazeteSayisi: '97001',
      },
      [
        kart('MADDE 1', '5520', 'Kurumlar Vergisi Kanunu', 'madde:999'),
        {
          ...kart('MADDE 2', '5520', 'Kurumlar Vergisi Kanunu', 'madde:32/C'),
          yururlukTarihi: '2027-01-01',
        },
        kart('MADDE 3', '193', 'Gelir Vergisi Kanunu', 'madde:40'),
      ],
      'kanun',
    );
    ekleMevzuatEsleme(
      repo,
      {
        kaynak: 'oneri',
        durum: 'oneri',
        belgeTur: 'kanun',
        belgeNo: '97001',
        maddeAnahtari: 'madde:1',
        maddeEtiketi: 'Madde 1',
        hedefTur: 'kapsam',
        hedefKod: ONERI,
        hedefAd: `Kapsam matrisi: ${ONERI}`,
        dayanak: 'Smoke denemesi için yazılmış öneri.',
      },
      BASLIK,
    );
    // Order matters here: the first card is the one on article 999, which is to have no effect, so
    // it is C, while A and B are the second and third.
    const [kartC = '', kartA = '', kartB = ''] = kartIdleri;
    return { analizId, kartA, kartB, kartC };
  });
}

/** A change reaches the values and calculators that rest on its article, and nothing else. */
export async function smokeWp97(scene: Scene): Promise<void> {
  const { analizId, kartA, kartB, kartC } = seed(scene, new Date().toISOString());
  scene.atEnd(() => stopAnalysis(scene, analizId));
  // Reads the effects anew at each call, so a caller gets their present versions and not those of
  // an earlier step.
  const etkileri = async (kart: string) => {
    const { etkiler } = await scene.call('mevzuat.eslemeEtki', {});
    return etkiler.filter(({ kaynakKimligi }) => kaynakKimligi === kart);
  };
  // A change to an effect names both its id and the version that was read.
  const secim = (etkiler: Awaited<ReturnType<typeof etkileri>>) =>
    etkiler.map(({ id: etkiId, surum }) => ({ etkiId, surum }));
  await scene.call('mevzuat.etkiTara', {});
  scene.atEnd(async () => {
    // The effects are read again here, because the calendar step may have changed them since the
    // scan and the versions held from then would be out of date.
    const etkiler = secim([...(await etkileri(kartA)), ...(await etkileri(kartB))]);
    await scene.call('mevzuat.etkiGuncelle', { etkiler, durum: 'ilgisiz' });
  });

  const asgariVergi = await etkileri(kartA);
  const turler = (tur: string) => asgariVergi.filter(({ hedefTur }) => hedefTur === tur);
  scene.check(
    'asgari kurumlar vergisi',
    {
      degerler: turler('parametre')
        .map(({ hedefKod }) => hedefKod)
        .sort(),
      hesaplar: turler('hesaplayici').length,
    },
    // Corporate tax, advance tax and the reduced rate apply the minimum.
    { degerler: ['AKV_MUAF_DONEM_SAYISI', 'AKV_ORANI'], hesaplar: 3 },
  );
  scene.check(
    'giderler',
    (await etkileri(kartB)).some(({ hedefKod }) => hedefKod.startsWith('BINEK_')),
  );
  scene.check('eşlenmemiş madde', await etkileri(kartC), []);
  const { isaretler } = await scene.call('mevzuat.parametreIsaretleri', {});
  scene.check(
    'parametre işareti',
    isaretler.some(({ kod }) => kod === 'AKV_ORANI'),
  );
  // The calendar day has to be the start date written on card A, not the day of the issue or of
  // the run.
  const { tarih } = await scene.call('mevzuat.etkiTakvimeEkle', { etkiler: secim(asgariVergi) });
  scene.check('yürürlük günü', tarih, '2027-01-01');

  const user = new User(scene.stage.window);
  await user.opens(MEVZUAT_ESLEME_ROUTE);
  await scene.shows('etki', user.sees('5520 sayılı Kanun madde 32/C', '[data-testid="mevzuat-etki-grubu"]'));
  const { eslemeler } = await scene.call('mevzuat.eslemeEtki', {});
  const oneri = eslemeler.find(({ hedefKod }) => hedefKod === ONERI);
  // The suggestion was read before this call, so the check below compares its state before and
  // after the decision.
  const { durum } = await scene.call('mevzuat.eslemeKarar', {
    eslemeId: oneri?.id ?? '',
    surum: oneri?.surum ?? 0,
    karar: 'reddet',
  });
  scene.check('öneri', [oneri?.durum, durum], ['oneri', 'reddedildi']);
}
