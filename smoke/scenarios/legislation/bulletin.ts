/*
 * Follows legislation from a research to a monthly bulletin, with the outside world replaced by
 * recorders. The seed writes a law, its rulings and a finished analysis straight into the
 * database, and the operations then work on these. The research must report a law that the store
 * lacks, and downloading that law must change the answer for the same research. The bulletin part
 * counts the seeded changes of the month, drafts a letter to one reader and ends on the screen
 * that shows the issue.
 */
import { withTransaction } from '#main/db/connection.ts';
import { systemContext } from '#main/db/history/save.ts';
import { kaydetMevzuatSurumu } from '#main/db/stores/mevzuat/depo/write-text.ts';
import { mevzuatKaydi, ozelgeKaydi } from '#main/mevzuat/depo/records.ts';
import { sourceFetch } from '#main/testing/legislation-sources.ts';
import { KAYNAK_ADRESLERI } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import { parseMevzuatMetni } from '#shared/mevzuat/kaynak/metin/ayristir.ts';
import { MEVZUAT_RAPORLAR_ROUTE } from '#shared/mevzuat/yerler.ts';
import { seedFinishedAnalysis } from '../../actions/seed-analysis.ts';
import { BAGLANTILI_KANUN, KANUN_7300, sahteMevzuatHtml } from '../../fixtures/legislation/laws.ts';
import { OZELGELER } from '../../fixtures/legislation/rulings.ts';
import { portalMetni } from '../../fixtures/legislation/sources.ts';
import { fakeLegislation } from '../../scene/network.ts';
import type { Scene } from '../../scene/scene.ts';
import { User } from '../../user.ts';

/**
 * One fixed instant serves as the time of the writes and as the access date of the law and the
 * rulings, so the seeded records don't depend on the day of the run.
 */
const ISO = '2026-03-27T09:00:00.000Z';
/**
 * The name is stored with the analysis and looked for on the bulletin screen at the end, which
 * ties the two together.
 */
const DOSYA = 'smoke-bulten-33001.pdf';

/** A law with its rulings, and an issue of March 2026 that changes it. */
function seed({ stage }: Scene): void {
  const { database } = stage.core;
  // The law, the rulings and the analysis are written in one transaction, since the scenario is of
  // no use with only a part of them.
  withTransaction(database, () => {
    const repo = systemContext(database.db, ISO);
    const parsed = parseMevzuatMetni([KANUN_7300.ad, ...KANUN_7300.satirlar].join('\n'), {
      turIpucu: 'kanun',
    });
    // The text comes from a fixture and not from a downloaded file, so there is no digest or size
    // to record and both stay null.
    const kanun = mevzuatKaydi({
      parsed,
      kaynakAnahtari: 'mevzuat:1.5.7300',
      kaynakTuru: 'mevzuat-gov',
      kaynakBicimi: 'pdf',
      kaynakUrl: `${KAYNAK_ADRESLERI.mevzuat}MevzuatMetin/1.5.7300.pdf`,
      resmiUrl: `${KAYNAK_ADRESLERI.mevzuat}mevzuat?MevzuatNo=7300&MevzuatTur=1&MevzuatTertip=5`,
      erisimTarihi: ISO,
      kaynakSha256: null,
      bayt: null,
    });
    // The law and the rulings have the same record shape by now, so one loop stores them through
    // the same function.
    for (const kayit of [kanun, ...OZELGELER.map((ozelge) => ozelgeKaydi(ozelge, ISO))])
      kaydetMevzuatSurumu(repo, kayit, 'Smoke testi: bülten');
    // The issue is dated 16 March 2026, inside the month asked for later. Its review is seeded as
    // 'gorev', which is what the bulletin must count under that name.
    seedFinishedAnalysis(
      { ...repo, username: 'smoke' },
      {
        dosyaAdi: DOSYA,
        gazeteTarihi: '2026-03-16',
        gazeteSayisi: '33001',
        ozet: 'b',
        bolumBasligi: 'SMOKE BÜLTEN KANUNU',
        kanun: { no: '7300', ad: 'Smoke Zeytinyağı Üretim Kanunu' },
        yeniMetin: 'Yeni kırk ıncı madde metni.',
        inceleme: {
          incelemeDurumu: 'gorev',
          kullaniciNotu: 'Bülten smoke notu: mali müşavire iletilecek.',
        },
      },
    );
  });
}

/** A research names the law that it misses; the month's changes become a letter to the chosen readers. */
export async function smokeWp98(scene: Scene): Promise<void> {
  seed(scene);
  const agCagrilari: string[] = [];
  const taslaklar: string[] = [];
  // The address is noted before it is decided whether there is an answer, so requests that get
  // nothing count too. Only a .doc address of the legislation source receives the text of the
  // linked law.
  const { fetchImpl: sahteFetch2 } = sourceFetch((address) => {
    agCagrilari.push(address);
    return address.startsWith(KAYNAK_ADRESLERI.mevzuat) && address.endsWith('.doc')
      ? portalMetni(sahteMevzuatHtml(BAGLANTILI_KANUN))
      : undefined;
  });
  // The link of a mail draft is kept in a list instead of being opened. The void drops the number
  // that push returns, so the function resolves to nothing.
  fakeLegislation(scene, { fetchImpl: sahteFetch2, epostaAc: async (link) => void taslaklar.push(link) });

  const { arastirmaId } = await scene.call('mevzuat.arastirmaYap', { konu: 'zeytinyağı desteği' });
  // Asks for the stored research anew at each call. That is how the same missing law can show
  // false before the download and true after it, without a second research.
  const eksikler = async () => {
    const { eksikBelgeler } = await scene.call('mevzuat.arastirmaGetir', { arastirmaId });
    return eksikBelgeler.map(({ no, depodaSimdi }) => [no, depodaSimdi]);
  };
  const { kaynaklar } = await scene.call('mevzuat.arastirmaGetir', { arastirmaId });
  // The sources are sorted first, so only the set matters: articles 1 and 40 of the law and the
  // text of one ruling.
  scene.check(
    'araştırmanın kaynakları',
    kaynaklar.map(({ belgeTuru, maddeAnahtari }) => `${belgeTuru} ${maddeAnahtari}`).sort(),
    ['kanun madde:1', 'kanun madde:40', 'ozelge metin:1'],
  );
  scene.check('eksik kanun', await eksikler(), [['7301', false]]);
  const { ad } = await scene.call('mevzuat.belgeIndir', { tur: 'kanun', no: '7301' });
  // The two requests are counted from the moment the fake network was put in place, so an extra
  // request by the research itself would fail the check as well.
  scene.check('indirilen kanun', [ad, agCagrilari.length], ['SMOKE BAGLANTILI KANUN', 2]);
  scene.check('eksik kanun indi', await eksikler(), [['7301', true]]);

  const ay = '2026-03';
  const { sayilar } = await scene.call('mevzuat.bultenOnizle', { ay });
  scene.check('bülten', sayilar, {
    gazete: 1,
    kart: 2,
    elle: 1,
    yeni: 1,
    incelendi: 0,
    notAlindi: 0,
    ilgisiz: 0,
    gorev: 1,
  });
  const okur = { ad: 'Smoke Okuru', eposta: 'okur@ornek.com' };
  const { id, surum } = await scene.call('mevzuat.bultenAliciKaydet', okur);
  // The reader is saved again with the id and version just received, so this same entry is made
  // inactive and no second one is added.
  scene.atEnd(() => scene.call('mevzuat.bultenAliciKaydet', { ...okur, id, surum, aktif: false }));
  await scene.call('mevzuat.bultenTaslak', { ay, aliciIdleri: [id], onay: true });
  // The address must stand in the bcc field of the link. Comparing the whole list also proves that
  // exactly one draft was made.
  scene.check(
    'e-posta taslağı',
    taslaklar.map((link) => new URL(link).searchParams.get('bcc')),
    [okur.eposta],
  );

  const user = new User(scene.stage.window);
  await user.opens(`${MEVZUAT_RAPORLAR_ROUTE}?ay=${ay}`);
  await scene.shows('bülten ekranı', user.sees(DOSYA, 'main'));
}
