/*
 * Follows one law through the store: downloaded, downloaded again unchanged, then in a new
 * wording, and after that compared, read and searched. A faked network answers by address and
 * notes what was asked, while a variable shared with it decides which wording the law has at that
 * moment. The order of the downloads makes the versions that the later steps compare, and the last
 * part opens the screens on the same data.
 */
import { sourceFetch } from '#main/testing/legislation-sources.ts';
import { MEVZUAT_ARA_ROUTE, MEVZUAT_MADDE_ROUTE } from '#shared/mevzuat/yerler.ts';
import { ara, gorunum } from '../../actions/legislation.ts';
import { KANUN_6102, kanun6101, sahteHtml } from '../../fixtures/legislation/laws.ts';
import { gibYaniti, portalMetni } from '../../fixtures/legislation/sources.ts';
import { fakeLegislation } from '../../scene/network.ts';
import type { Scene } from '../../scene/scene.ts';
import { User } from '../../user.ts';

const PORTAL = 'https://www.mevzuat.gov.tr/MevzuatMetin';

/** A law is downloaded, found, read with its citations, and compared with what it said before. */
export async function smokeWp95(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  // Read by the fake at each request, not when it is set up, so raising it to 2 changes what the
  // next download receives.
  let surum = 1;
  const agCagrilari: string[] = [];
  const { fetchImpl: sahteFetch2 } = sourceFetch((address) => {
    // Noted before an answer is chosen, so the PDF addresses, which neither law's branch matches,
    // are in the list too.
    agCagrilari.push(address);
    if (address.endsWith('1.5.6101.doc')) return portalMetni(sahteHtml(kanun6101(surum)));
    if (address.endsWith('1.5.6102.doc')) return portalMetni(sahteHtml(KANUN_6102));
    return gibYaniti(address);
  });
  fakeLegislation(scene, { fetchImpl: sahteFetch2 });

  const indir = async (no: string) => {
    const { sonuc, belgeId } = await scene.call('mevzuat.belgeIndir', { tur: 'kanun', no });
    return { sonuc, belgeId };
  };
  const ilk = await indir('6101');
  const yinelenen = await indir('6101');
  surum = 2;
  const yeni = await indir('6101');
  await indir('6102');
  scene.check(
    'indirmeler',
    [ilk, yinelenen, yeni].map(({ sonuc }) => sonuc),
    ['yeni_belge', 'degismedi', 'yeni_surum'],
  );
  // Four downloads ask for two addresses each, the PDF before the DOC, which makes 8 entries. The
  // unchanged download asks the network as well. The check stands before the rulings are fetched,
  // as their requests would lengthen the list.
  scene.check(
    'ağ çağrıları',
    agCagrilari,
    ['6101', '6101', '6101', '6102'].flatMap((no) => [`${PORTAL}/1.5.${no}.pdf`, `${PORTAL}/1.5.${no}.doc`]),
  );
  const { okunan, bulunamayanKanunlar } = await scene.call('mevzuat.ozelgeIndir', {
    kanunNolari: ['193', '6101'],
  });
  scene.check('özelgeler', { okunan, bulunamayanKanunlar }, { okunan: 1, bulunamayanKanunlar: ['6101'] });

  const { belgeId } = ilk;
  const { surumler } = await scene.call('mevzuat.surumler', { belgeId });
  // The newest version comes first. Taken the other way round, the comparison would count 1 word
  // added and 3 removed.
  const [guncel, onceki] = surumler.map(({ id }) => id);
  const { ozet, farklar } = await scene.call('mevzuat.karsilastir', {
    belgeId,
    oncekiSurumId: onceki ?? '',
    yeniSurumId: guncel ?? '',
  });
  // Two new words and one replaced word make 3 added and 1 removed, all in article 2; the other
  // two articles count as the same.
  const { degisti, ayni, eklenenKelime, cikarilanKelime } = ozet;
  scene.check(
    'sürüm farkı',
    { degisen: farklar.map(({ anahtar }) => anahtar), degisti, ayni, eklenenKelime, cikarilanKelime },
    // "ve sürücüler" is new, "zorundadır" has become "mecburdur".
    { degisen: ['madde:2'], degisti: 1, ayni: 2, eklenenKelime: 3, cikarilanKelime: 1 },
  );
  const { madde } = await scene.call('mevzuat.madde', { belgeId, anahtar: 'madde:3' });
  scene.check(
    'atıflar',
    madde?.atiflar.map(({ hedef }) => [hedef?.belgeId === belgeId, hedef?.anahtar]),
    [
      [false, 'madde:40'],
      [true, 'madde:1'],
    ],
  );

  const user = new User(window);
  await user.opens(MEVZUAT_ARA_ROUTE);
  // Both words belong to the second wording, so the find shows that the search works on the
  // current text.
  scene.check('söz araması', await ara(window, 'sürücüler mecburdur'));
  await scene.shows('bulunan madde', user.sees('SMOKE TRAFİK DÜZENİ KANUNU, Madde 2', 'main'));
  scene.check('madde araması', await ara(window, 'Kanun 6102 madde 40'));
  await scene.shows('maddenin metni', user.sees('yakıt giderleri', '[data-testid="mevzuat-ara-atif"]'));

  const ekranlar = [MEVZUAT_ARA_ROUTE, `${MEVZUAT_MADDE_ROUTE}?belge=${belgeId}`];
  await gorunum(scene, 'acik', { ekranlar, belge: 'SMOKE TRAFİK' });
}
