// The articles that the program's own values, items and calculators rest on, as a fresh installation knows them.
import { PATH_OF_KIND, SGK_UYGUNLUK_PATH } from '../../bordro/kinds.ts';
import { GIRIS_PATHS } from '../../tesvik/girisim/targets.ts';
import { IHRAC_PATH } from '../../tesvik/ihracat/values.ts';
import { DAMGA_HARC_PATH, GUMRUK_PATH, KDV_ISTISNA_PATH } from '../../tesvik/istisna/catalogue.ts';
import { ARGE_STAFF_PATH, ARGE_WAGE_PATH } from '../../tesvik/personel/records.ts';
import { TEKNOKENT_PATHS } from '../../tesvik/teknokent/records.ts';
import { KALEM_TANIMI } from '../../uyum/teblig49/items.ts';
import { toolPath } from '../../vergi/paths.ts';
import { VERGI_ARAC_ADLARI, type VergiAraci } from '../../vergi/tools.ts';
import { KARAR_ADLARI, TASDIK_TEBLIGI } from '../kayit/karar-adlari.ts';
import { maddeAnahtarindanEtiket } from '../kayit/madde-anahtari.ts';
import type { EslemeHedefTuru } from './adlar.ts';

/**
 * One thing that a change of the article may affect. Rows share these objects by reference, since
 * constants such as KIDEM stand in several lists and flat() copies only the lists, so none may be
 * changed in place.
 */
export interface TohumHedefi {
  tur: EslemeHedefTuru;
  /**
   * For 'parametre' a ledger code or a prefix with a star, for 'teblig49' an item's id, for
   * 'hesaplayici' the path of a screen.
   */
  kod: string;
  /**
   * A label for the reader and no key: GECIKME_ZAMMI_* is called 'Gecikme faizi oranı' under law
   * 213 and 'Gecikme zammı' under law 6183.
   */
  ad: string;
}

/**
 * One row per article, or per text where the article is null. belgeTur, belgeNo and madde together
 * tell the rows apart, as each text is passed to one call below and the keys of its object can't
 * repeat.
 */
export interface TohumEslemesi {
  belgeTur: string;
  belgeNo: string;
  belgeAdi: string;
  /** None for a text whose governing article isn't known. */
  madde: string | null;
  /**
   * Text for the reader, made of the name and the article's label. ofBelge derives it, so it can't
   * drift from belgeAdi and madde.
   */
  dayanak: string;
  /**
   * Flat, in the order in which the row lists them. Duplicates aren't removed, so a target that is
   * already inside a shared list such as UCRETLER must not be named again beside it.
   */
  hedefler: readonly TohumHedefi[];
}

/**
 * Keys are article keys such as 'madde:5/B', 'mukerrer:20', 'gecici:61' or 'ek:2', or else BUTUN.
 * A value may mix single targets with lists of them, but only one level deep: flat() opens one
 * level, and a list such as UCRETLER wrapped in a further pair of brackets is rejected by this
 * type. The keys are plain strings, so the compiler doesn't check their form.
 */
type Maddeler = Readonly<Record<string, readonly (TohumHedefi | readonly TohumHedefi[])[]>>;

/**
 * Binds the kind first, so that kanun and karar need only the number, the name and the articles.
 * Each key of maddeler becomes one row, in the order written, because Object.entries keeps that
 * order for keys that don't look like integers. For example, the call for law 488 has the one key
 * 'madde:14' and gives one row with two targets, DAMGA_* and the damga calculator. BUTUN is
 * declared further down, which works because the inner function reads it only when called, first
 * in ESLEME_TOHUMU.
 */
const ofBelge =
  (belgeTur: string) =>
  (belgeNo: string, ad: string, maddeler: Maddeler): TohumEslemesi[] =>
    Object.entries(maddeler).map(([anahtar, hedefler]) => {
      // An object can't have null as a key, so BUTUN stands for it and is turned back here.
      // Without this step the placeholder would be stored as if it were an article.
      const madde = anahtar === BUTUN ? null : anahtar;
      const etiket = maddeAnahtarindanEtiket(madde)?.toLocaleLowerCase('tr');
      return {
        belgeTur,
        belgeNo,
        belgeAdi: ad,
        madde,
        dayanak: [ad, etiket].filter(Boolean).join(' '),
        hedefler: hedefler.flat(),
      };
    });

/**
 * A key that no article has, as article keys put a colon between kind and number. It must stand
 * above ESLEME_TOHUMU, whose literals use it as a computed key while the module loads.
 */
const BUTUN = 'bütün metin';
const kanun = ofBelge('kanun');
/**
 * Decisions of both sorts share this kind. The slash in a number such as '2012/3305' makes turSozu
 * say 'Bakanlar Kurulu Kararı', while '9903' gives 'Cumhurbaşkanı Kararı', so a number that has a
 * year must be written with it.
 */
const karar = ofBelge('cb_karari');

/** A code of the ledger, or all that begin with what stands before the star. */
const deger = (kod: string, ad: string): TohumHedefi => ({ tur: 'parametre', kod, ad });
/**
 * The name comes from KALEM_TANIMI, the table in which hedefiCoz looks up a typed item. The ids
 * are plain strings: one that the table lacks still makes a target, with the id as its name.
 * kalemler('b7', 'g8') gives two targets, in that order.
 */
const kalemler = (...ids: readonly string[]): TohumHedefi[] =>
  ids.map((kod) => ({ tur: 'teblig49', kod, ad: KALEM_TANIMI.get(kod)?.ad ?? kod }));
/**
 * The type VergiAraci keeps unknown tools from compiling, so a tool needs no fallback name as an
 * item does. hesap stands below but is read only when araclar runs, first in BINEK. Moving BINEK
 * above hesap would throw while the module loads.
 */
const araclar = (...tools: readonly VergiAraci[]): TohumHedefi[] =>
  tools.map((arac) => hesap(toolPath(arac), VERGI_ARAC_ADLARI[arac]));
/**
 * Such a target opens at kod itself, for hedefRotasi and dogrulaRotasi return it as it is. It
 * therefore has to be a whole path that begins with '/', the form that hedefiCoz demands of a
 * typed target.
 */
const hesap = (kod: string, ad: string): TohumHedefi => ({ tur: 'hesaplayici', kod, ad });

/**
 * BRUT_NET, YILLIK and TOPLU reach the rows only through UCRETLER. Their paths come from
 * PATH_OF_KIND, so a path changed there is followed here without an edit.
 */
const BRUT_NET = hesap(PATH_OF_KIND.brut_net, 'Brütten nete ücret');
const YILLIK = hesap(PATH_OF_KIND.yillik, 'Yıllık ücret tablosu');
const TOPLU = hesap(PATH_OF_KIND.toplu, 'Toplu bordro');
/**
 * The wage calculators that a change of tax, premium or minimum wage touches together. Rows of
 * laws 193, 5510, 4447 and 4857 use this list, so a calculator added here appears in each of them.
 */
const UCRETLER = [BRUT_NET, YILLIK, TOPLU];
const KIDEM = hesap(PATH_OF_KIND.kidem_ihbar, 'Kıdem ve ihbar tazminatı');
const ISCILIK = hesap(PATH_OF_KIND.iscilik, 'İşçilik alacakları');
/**
 * Fits a row in two ways: 'ek:2' of law 5510 takes the list as its whole value, while 'madde:81'
 * nests it beside single targets. Both give a flat result, since flat() opens the nested list and
 * leaves single targets alone.
 */
const SGK_TESVIKLERI = [
  hesap(PATH_OF_KIND.tesvik, 'SGK teşvikleri'),
  hesap(SGK_UYGUNLUK_PATH, 'SGK teşvik uygunluğu'),
];
const ARGE_UCRET = hesap(ARGE_WAGE_PATH, 'Ar-Ge ücret teşviki');
const ARGE_PERSONEL = hesap(ARGE_STAFF_PATH, 'Ar-Ge personeli');
/**
 * This path and that of ARGE_MERKEZI are written out, not imported, so if the screen moves the
 * string has to follow by hand.
 */
const ARGE_HARCAMA = hesap('/tesvik/destek/arge-harcama', 'Ar-Ge harcamaları ve indirimi');
const ARGE_MERKEZI = hesap('/tesvik/destek/arge-merkezi', 'Ar-Ge ve tasarım merkezi');
const TEKNOKENT = [
  hesap(TEKNOKENT_PATHS.projeler, 'Teknokent projeleri'),
  hesap(TEKNOKENT_PATHS.raporlama, 'Teknokent raporlaması'),
];
const BELGELER = hesap('/tesvik/belgeler', 'Yatırım teşvik belgeleri');
/**
 * Four rows in three texts lead here: articles 32/A and temporary 9 of law 5520, article 20 of
 * decision 9903 and article 15 of decision 2012/3305.
 */
const KATKI = hesap('/tesvik/katki-defteri', 'Yatırıma katkı defteri');
const GIRISIMLER = hesap(GIRIS_PATHS.girisimler, 'Teknogirişimler');
const FIKRI_HAKLAR = hesap(GIRIS_PATHS.fikriHaklar, 'Fikrî haklar');
/**
 * Article 3 of law 5746 and additional article 3 of law 4691 lead here. The first covers the
 * ledger with GIRISIM_Y*, the second with the narrower GIRISIM_YUKUMLULUK_*.
 */
const FON = hesap(GIRIS_PATHS.yukumluluk, 'Girişim sermayesi yükümlülüğü');
const IHRACAT = hesap(IHRAC_PATH, 'Hizmet ihracatı');
/**
 * Articles 11, 13, 16 and temporary 20 of law 3065 name it. Article 16 and temporary 20 have no
 * other target, so without it those two rows would be empty.
 */
const KDV_ISTISNASI = hesap(KDV_ISTISNA_PATH, 'KDV istisnaları');
const DAMGA_ISTISNASI = hesap(DAMGA_HARC_PATH, 'Damga vergisi ve harç istisnaları');
const GUMRUK_ISTISNASI = hesap(GUMRUK_PATH, 'Gümrük istisnaları');

/**
 * Article 112 of law 213 and article 51 of law 6183 share it, as both also point at
 * GECIKME_ZAMMI_*. The rows of law 3095 name ledger codes only.
 */
const YASAL_ORAN = hesap('/karar/hesap/yasal-oran', 'Yasal faiz ve oranlar');

/**
 * Articles 40 and 68 of law 193 have the same targets, so they take one list. BINEK_* also covers
 * BINEK_AMORTISMAN_ORANI and BINEK_FAYDALI_OMUR, which article 315 of law 213 names one by one.
 * The spread keeps the list flat, so it can be a row's whole value or be nested in one.
 */
const BINEK = [deger('BINEK_*', 'Binek otomobil hadleri'), ...araclar('binekOto')];
const REESKONT = [deger('TCMB_REESKONT_FAIZ_YILLIK', 'Reeskont faiz oranı'), ...araclar('reeskont')];
/**
 * A list of one target, because araclar returns a list whatever the number of tools. Each row of
 * law 197 nests it.
 */
const MTV = araclar('mtv');

/** The minimum top-up tax stands in additional articles 1 to 13. */
const TAMAMLAYICI_VERGI: Maddeler = Object.fromEntries(
  Array.from({ length: 13 }, (_, index) => [`ek:${index + 1}`, kalemler('u3')]),
);

/**
 * Built once, when the module loads, so the constants it uses must stand above it. The call for
 * law 5520 gives 27 rows: 11 articles before the spread, 13 from TAMAMLAYICI_VERGI and 3 temporary
 * ones. A key from 'ek:1' to 'ek:13' written above that spread would be replaced by it. Rows may
 * overlap: STOPAJ_* under article 94 of law 193 also takes in the codes of STOPAJ_MEVDUAT_* under
 * temporary article 67. The shortest pattern is IS_*, whose four characters just meet
 * SHORTEST_PREFIX in hedefiCoz.
 */
export const ESLEME_TOHUMU: { paketSurumu: string; eslemeler: readonly TohumEslemesi[] } = {
  paketSurumu: 'yerlesik-2026.12',
  eslemeler: [
    ...kanun('193', 'Gelir Vergisi Kanunu', {
      'madde:17': [deger('GIRISIM_PAY_*', 'Çalışana verilen pay istisnası'), GIRISIMLER],
      'mukerrer:20': [deger('GV_GENC_GIRISIMCI_ISTISNASI', 'Genç girişimci istisnası'), araclar('gelir')],
      'madde:21': [deger('GV_MESKEN_*', 'Mesken kira istisnası'), araclar('gelir')],
      'madde:22': araclar('gelir'),
      'madde:23': [
        deger('GV_YEMEK_ISTISNASI_GUNLUK', 'Yemek istisnası'),
        deger('GV_YOL_ISTISNASI_GUNLUK', 'Yol istisnası'),
        UCRETLER,
        araclar('gelir'),
      ],
      'madde:31': [deger('GV_ENGELLILIK_INDIRIMI_*', 'Engellilik indirimi'), UCRETLER],
      'madde:40': BINEK,
      'madde:68': BINEK,
      'madde:74': [deger('GV_GOTURU_GIDER_ORANI', 'Götürü gider oranı'), araclar('gelir')],
      'mukerrer:80': [deger('GV_DEGER_ARTISI_ISTISNASI', 'Değer artışı istisnası'), araclar('gelir')],
      'madde:82': [deger('GV_ARIZI_KAZANC_ISTISNASI', 'Arızî kazanç istisnası'), araclar('gelir')],
      'madde:86': [deger('GV_BEYAN_SINIRI_*', 'Beyan sınırları'), araclar('gelir')],
      'madde:89': [
        deger('KV_HIZMET_IHRACATI_INDIRIMI', 'Hizmet ihracatı indirimi'),
        kalemler('g5'),
        araclar('gelir'),
        IHRACAT,
      ],
      'madde:94': [deger('STOPAJ_*', 'Stopaj oranları'), araclar('makbuz')],
      'madde:103': [deger('GV_TARIFE_*', 'Gelir vergisi tarifesi'), araclar('gelir'), UCRETLER],
      'mukerrer:120': [
        deger('GECICI_VERGI_*', 'Geçici vergi dönemleri'),
        deger('GV_GECICI_VERGI_ORANI', 'Gelir vergisinde geçici vergi oranı'),
        araclar('geciciVergi'),
      ],
      'mukerrer:121': [
        deger('GV_UYUMLU_*', 'Uyumlu mükellef indirimi'),
        deger('DENETIM_UYUM_*', 'Uyumlu mükellef koşulları'),
        araclar('gelir', 'kurumlar'),
      ],
      'gecici:61': [kalemler('b7', 'g8')],
      'gecici:67': [deger('STOPAJ_MEVDUAT_*', 'Mevduat stopajı')],
    }),
    ...kanun('5520', 'Kurumlar Vergisi Kanunu', {
      'madde:5': [kalemler('a1', 'a2', 'a3', 'a4', 'a5', 'a6', 'x1', 'x4'), araclar('kurumlar')],
      'madde:5/B': [
        deger('KV_SINAI_MULKIYET_ISTISNASI', 'Sınai mülkiyet istisnası'),
        kalemler('a7', 'g1'),
        FIKRI_HAKLAR,
      ],
      'madde:9': [deger('KV_ZARAR_MAHSUP_YILI', 'Zarar mahsup süresi'), araclar('kurumlar')],
      'madde:10': [
        deger('NAKDI_SERMAYE_*', 'Nakdi sermaye artışı indirimi'),
        deger('TCMB_TICARI_KREDI_FAIZ', 'Nakdi sermaye indiriminde faiz oranı'),
        deger('KV_HIZMET_IHRACATI_INDIRIMI', 'Hizmet ihracatı indirimi'),
        kalemler('b1', 'b3', 'b4', 'x2', 'x3', 'x5'),
        araclar('kurumlar'),
        IHRACAT,
      ],
      'madde:11': [deger('FGK_*', 'Finansman gider kısıtlaması'), araclar('finansman')],
      'madde:12': [deger('ORTULU_SERMAYE_*', 'Örtülü sermaye sınırı')],
      'madde:13': [
        deger('TRANSFER_*', 'Transfer fiyatlandırması sınırları'),
        araclar('transferFiyat', 'adat'),
      ],
      'madde:15': [deger('STOPAJ_YILLARA_YAYGIN_INSAAT', 'Yıllara yaygın inşaat stopajı')],
      'madde:32': [
        deger('KV_ORANI*', 'Kurumlar vergisi oranları'),
        deger('KV_HALKA_ARZ_INDIRIMI', 'Halka arz indirimi'),
        deger('KV_IHRACAT_INDIRIMI', 'İhracat indirimi'),
        deger('KV_URETIM_*', 'Üretim kazancı oranı ve indirimi'),
        kalemler('u1'),
        araclar('kurumlar', 'geciciVergi'),
      ],
      'madde:32/A': [
        deger('TESVIK_SURE_SINIRI_DONEM', 'İndirimli verginin süresi'),
        kalemler('u2', 'gu1'),
        araclar('tesvik', 'indirimliKv'),
        KATKI,
      ],
      'madde:32/C': [
        deger('AKV_*', 'Asgari kurumlar vergisi'),
        araclar('kurumlar', 'geciciVergi', 'indirimliKv'),
      ],
      ...TAMAMLAYICI_VERGI,
      'gecici:9': [deger('TESVIK_2012_IMALAT_*', 'İmalat yatırımlarında ek katkı'), KATKI],
      'gecici:16': [kalemler('a5')],
      'gecici:17': [kalemler('u3')],
    }),
    ...kanun('213', 'Vergi Usul Kanunu', {
      'madde:112': [deger('GECIKME_ZAMMI_*', 'Gecikme faizi oranı'), YASAL_ORAN],
      'madde:177': [deger('VUK_177_*', 'Bilanço esası hadleri')],
      'mukerrer:227': [deger('VUK_TASDIK_EK_SURE_GUN', 'Tasdik raporunda ek süre')],
      'madde:232': [deger('VUK_FATURA_SINIRI', 'Fatura düzenleme sınırı')],
      'mukerrer:257': [deger('VUK_TEVSIK_SINIRI', 'Tevsik sınırı')],
      'madde:281': REESKONT,
      'madde:285': REESKONT,
      'mukerrer:298': [
        deger('YENIDEN_DEGERLEME_ORANI*', 'Yeniden değerleme oranları'),
        deger('YI_UFE', 'Yurt içi üretici fiyat endeksi'),
        araclar('yenidenDegerleme'),
      ],
      'madde:313': [deger('VUK_DOGRUDAN_GIDER_SINIRI', 'Doğrudan gider yazma sınırı'), araclar('amortisman')],
      'madde:315': [
        deger('VUK_FAYDALI_OMUR_*', 'Faydalı ömürler'),
        deger('BINEK_AMORTISMAN_ORANI', 'Binek otomobilde amortisman oranı'),
        deger('BINEK_FAYDALI_OMUR', 'Binek otomobilde faydalı ömür'),
        araclar('amortisman'),
      ],
      'mukerrer:315': araclar('amortisman'),
      'madde:320': araclar('amortisman', 'binekOto'),
      'madde:323': [deger('VUK_SUPHELI_ALACAK_SINIRI', 'Şüpheli alacak sınırı')],
      'madde:325/A': [kalemler('x5')],
      'madde:353': [
        deger('VUK_TASDIK_RAPORU_CEZA_ORANI', 'Tasdik raporu cezası'),
        deger('VUK_MUK355_TASDIK_RAPORU_CEZASI', 'Tasdik raporu cezası sınırı'),
      ],
      'madde:370': [deger('DENETIM_IZAH_*', 'İzaha davet koşulları')],
      'gecici:32': [
        deger('YENIDEN_DEGERLEME_GECICI_32_VERGISI', 'Değer artışı vergisi'),
        araclar('yenidenDegerleme'),
      ],
      'gecici:37': [deger('ENFLASYON_*', 'Enflasyon düzeltmesi')],
    }),
    ...kanun('3065', 'Katma Değer Vergisi Kanunu', {
      'madde:9': [deger('KDV_TEVKIFAT_*', 'KDV tevkifatı'), araclar('kdv', 'makbuz')],
      'madde:11': [KDV_ISTISNASI, araclar('kdvIade')],
      'madde:13': [deger('KDV_ISTISNA_*', 'KDV istisnası koşulları'), KDV_ISTISNASI],
      'madde:16': [KDV_ISTISNASI],
      'madde:28': [deger('KDV_ORANI_*', 'KDV oranları'), araclar('kdv')],
      'madde:29': [deger('KDV_IADE_*', 'KDV iade sınırı'), araclar('kdv', 'kdvIade')],
      'madde:30': araclar('kdv', 'binekOto'),
      'madde:32': araclar('kdvIade'),
      'gecici:17': [deger('KDV_TECIL_*', 'KDV’de tecil-terkin')],
      'gecici:20': [KDV_ISTISNASI],
    }),
    ...kanun('488', 'Damga Vergisi Kanunu', {
      'madde:14': [deger('DAMGA_*', 'Damga vergisi oran ve tutarları'), araclar('damga')],
    }),
    ...kanun('197', 'Motorlu Taşıtlar Vergisi Kanunu', {
      'madde:4': [deger('MTV_ENGELLI_ISTISNA_ORANI', 'Engelli istisnası'), MTV],
      'madde:5': [
        deger('MTV_I_*', '(I) sayılı tarife'),
        deger('MTV_MOTOSIKLET_*', 'Motosiklet tarifesi'),
        deger('MTV_ELEKTRIKLI_*', 'Elektrikli taşıtlar'),
        MTV,
      ],
      'madde:6': [
        deger('MTV_II_*', '(II) sayılı tarife'),
        deger('MTV_IV_*', '(IV) sayılı tarife'),
        deger('MTV_ELEKTRIKLI_PANELVAN_KW', 'Elektrikli panelvan'),
        MTV,
      ],
      'madde:14': [MTV, araclar('binekOto')],
      'gecici:8': [deger('MTV_IA_*', '(I/A) sayılı tarife'), MTV],
    }),
    ...kanun('6183', 'Amme Alacaklarının Tahsil Usulü Hakkında Kanun', {
      'madde:48': [deger('TECIL_48_*', 'Tecil koşulları'), deger('TECIL_FAIZI_*', 'Tecil faizi')],
      'madde:48/A': [deger('TECIL_48A_*', 'Uyumlu borçlunun tecili')],
      'madde:51': [deger('GECIKME_ZAMMI_*', 'Gecikme zammı'), YASAL_ORAN],
    }),
    ...kanun('6802', 'Gider Vergileri Kanunu', {
      'madde:29': [deger('BSMV_KONUT', 'Konut kredisinde BSMV')],
      'madde:33': [deger('BSMV_*', 'BSMV oranları')],
    }),
    ...kanun('3095', 'Kanuni Faiz ve Temerrüt Faizine İlişkin Kanun', {
      'madde:1': [deger('YASAL_FAIZ_*', 'Yasal faiz')],
      'madde:2': [
        deger('TICARI_TEMERRUT_*', 'Ticari temerrüt faizi'),
        deger('TCMB_AVANS_FAIZ_YILLIK', 'Avans faiz oranı'),
      ],
    }),
    ...kanun('5510', 'Sosyal Sigortalar ve Genel Sağlık Sigortası Kanunu', {
      'madde:80': [
        deger('SGK_YEMEK_ISTISNASI_GUNLUK', 'Primde yemek istisnası'),
        deger('SGK_OZEL_SIGORTA_ISTISNA_ORANI', 'Primde özel sigorta istisnası'),
        UCRETLER,
      ],
      'madde:81': [
        deger('SGK_ISCI_ORANI', 'İşçi primi'),
        deger('SGK_ISVEREN_ORANI', 'İşveren primi'),
        deger('SGK_KISA_VADELI_ORANI', 'Kısa vadeli sigorta primi'),
        deger('SGK_HAZINE_INDIRIMI_*', 'Hazine indirimi'),
        deger('SGK_YURTDISI_INDIRIM_ORANI', 'Yurt dışındaki sigortalıda prim indirimi'),
        UCRETLER,
        SGK_TESVIKLERI,
      ],
      'madde:82': [
        deger('SGK_PEK_TAVAN_KATI', 'Prime esas kazanç tavanı'),
        deger('SGK_TAM_AY_GUN', 'Tam ayın prim günü'),
        UCRETLER,
      ],
      'ek:2': SGK_TESVIKLERI,
      'gecici:14': [deger('SGDP_*', 'Sosyal güvenlik destek primi'), UCRETLER],
      'gecici:108': [deger('SGK_HAZINE_INDIRIMI_IMALAT', 'İmalat sektöründe Hazine indirimi'), UCRETLER],
      'gecici:109': [deger('ASGARI_UCRET_DESTEGI_*', 'Asgari ücret desteği')],
      'gecici:112': [deger('ASGARI_UCRET_DESTEGI_*', 'Asgari ücret desteği'), SGK_TESVIKLERI],
    }),
    ...kanun('4447', 'İşsizlik Sigortası Kanunu', {
      'madde:49': [
        deger('ISSIZLIK_ISCI_ORANI', 'İşsizlik sigortası işçi payı'),
        deger('ISSIZLIK_ISVEREN_ORANI', 'İşsizlik sigortası işveren payı'),
        UCRETLER,
      ],
      'madde:50': SGK_TESVIKLERI,
      'ek:4': [
        deger('ISSIZLIK_COK_TEHLIKELI_INDIRIMI', 'Çok tehlikeli işyerinde prim indirimi'),
        SGK_TESVIKLERI,
      ],
      'gecici:10': SGK_TESVIKLERI,
      'gecici:36': [deger('SGK_TURIZM_DESTEGI_GUNLUK', 'Turizm işletmelerine ücret desteği'), SGK_TESVIKLERI],
    }),
    ...kanun('4857', 'İş Kanunu', {
      'madde:17': [deger('IHBAR_*', 'İhbar süreleri'), KIDEM],
      'madde:30': SGK_TESVIKLERI,
      'madde:39': [deger('ASGARI_UCRET_BRUT', 'Asgari ücret'), UCRETLER],
      'madde:41': [deger('IS_*', 'Çalışma süreleri ve fazla çalışma'), ISCILIK],
      'madde:47': [deger('IS_GENEL_TATIL_EK_GUN', 'Genel tatil ücreti'), ISCILIK],
      'madde:53': [deger('IZIN_*', 'Yıllık izin süreleri'), ISCILIK],
      'madde:63': [deger('IS_HAFTALIK_SAAT', 'Haftalık çalışma süresi'), ISCILIK],
      'madde:69': [deger('IS_GECE_AZAMI_SAAT', 'Gece çalışması süresi')],
    }),
    ...kanun('1475', 'İş Kanunu (eski)', { 'madde:14': [deger('KIDEM_*', 'Kıdem tazminatı'), KIDEM] }),
    ...kanun('4875', 'Doğrudan Yabancı Yatırımlar Kanunu', {
      'ek:1': [deger('NITELIKLI_HIZMET_*', 'Nitelikli hizmet merkezi')],
    }),
    ...kanun('5225', 'Kültür Yatırımları ve Girişimlerini Teşvik Kanunu', {
      'madde:5': [deger('SGK_KULTUR_*', 'Kültür yatırımında prim teşviki'), SGK_TESVIKLERI],
    }),
    ...kanun('5746', 'Araştırma, Geliştirme ve Tasarım Faaliyetlerinin Desteklenmesi Hakkında Kanun', {
      'madde:2': [
        deger('ARGE_MERKEZI_*', 'Ar-Ge merkezinde personel sayısı'),
        deger('TASARIM_*', 'Tasarım merkezinde personel sayısı'),
        ARGE_MERKEZI,
      ],
      'madde:3': [
        deger('ARGE_*', 'Ar-Ge indirimi ve teşvikleri'),
        deger('GIRISIM_Y*', 'Girişim sermayesi yükümlülüğü ve yatırımcı indirimi'),
        kalemler('b2', 'b5', 'g6', 'g7'),
        [ARGE_UCRET, ARGE_PERSONEL, ARGE_HARCAMA, FON, DAMGA_ISTISNASI, GUMRUK_ISTISNASI],
      ],
      'madde:4': [
        deger('ARGE_DESTEK_PERSONELI_ORANI', 'Destek personeli oranı'),
        deger('ARGE_MERKEZI_*', 'Ar-Ge merkezinde personel sayısı'),
        [ARGE_MERKEZI, ARGE_PERSONEL],
      ],
    }),
    ...kanun('4691', 'Teknoloji Geliştirme Bölgeleri Kanunu', {
      'madde:8': [DAMGA_ISTISNASI],
      'ek:2': [GUMRUK_ISTISNASI, DAMGA_ISTISNASI],
      'ek:3': [deger('GIRISIM_YUKUMLULUK_*', 'Girişim sermayesi yükümlülüğü'), FON],
      'gecici:2': [
        deger('TGB_*', 'Teknokent istisnaları'),
        deger('ARGE_UZAKTAN_*', 'Bölge dışında çalışma oranı'),
        kalemler('a10', 'g4'),
        TEKNOKENT,
        ARGE_UCRET,
      ],
      'gecici:4': [kalemler('b6', 'g7')],
    }),
    ...kanun('7555', '7555 sayılı Kanun', {
      'madde:11': [deger('ARGE_UCRET_TAVAN_KATI', 'Ar-Ge ücret teşvikinin tavanı'), ARGE_UCRET],
      'madde:19': [deger('ARGE_UCRET_TAVAN_KATI', 'Ar-Ge ücret teşvikinin tavanı'), ARGE_UCRET],
    }),
    ...kanun('3568', 'Serbest Muhasebeci Malî Müşavirlik ve Yeminli Malî Müşavirlik Kanunu', {
      'madde:12': [deger('TEBLIG49_*', 'Tasdik eşikleri ve süreleri'), kalemler('d1', 'd2', 'gd1')],
    }),
    ...ofBelge('teblig')(TASDIK_TEBLIGI, '3568 sayılı Kanun 49 Sıra No.lu Genel Tebliği', {
      [BUTUN]: [deger('TEBLIG49_*', 'Tasdik eşikleri ve süreleri')],
    }),
    ...kanun('4490', 'Türk Uluslararası Gemi Sicili Kanunu', { 'madde:12': kalemler('a8', 'g2') }),
    ...kanun('7412', 'İstanbul Finans Merkezi Kanunu', { 'madde:6': araclar('kurumlar', 'indirimliKv') }),
    ...kanun('3218', 'Serbest Bölgeler Kanunu', { 'gecici:3': kalemler('a9', 'g3') }),
    ...kanun('6550', 'Araştırma Altyapılarının Desteklenmesine Dair Kanun', { [BUTUN]: kalemler('a11') }),
    ...kanun('6102', 'Türk Ticaret Kanunu', {
      'madde:332': [deger('ASGARI_SERMAYE_AS*', 'Anonim şirkette en az sermaye')],
      'madde:376': [deger('TTK376_*', 'Sermaye kaybı ve borca batıklık')],
      'madde:580': [deger('ASGARI_SERMAYE_LTD', 'Limited şirkette en az sermaye')],
      'gecici:15': [deger('ASGARI_SERMAYE_SON_TARIH', 'Sermaye artırımının son günü')],
    }),
    ...kanun('4734', 'Kamu İhale Kanunu', { 'madde:10': [deger('IHALE_*', 'İhalede ekonomik yeterlik')] }),
    ...karar('88/12944', KARAR_ADLARI['88/12944'], {
      [BUTUN]: [deger('KKDF_*', 'KKDF oranları')],
    }),
    ...karar('2007/13033', KARAR_ADLARI['2007/13033'], {
      [BUTUN]: [deger('KDV_ORANI_*', 'KDV oranları')],
    }),
    ...karar('2009/14592', '2009/14592 sayılı Karar', {
      [BUTUN]: [
        deger('STOPAJ_KIRA', 'Kira stopajı'),
        deger('STOPAJ_SERBEST_MESLEK_ORANI', 'Serbest meslek stopajı'),
        deger('STOPAJ_TELIF', 'Telif stopajı'),
        deger('STOPAJ_KAR_PAYI', 'Kâr payı stopajı'),
        deger('STOPAJ_YILLARA_YAYGIN_INSAAT', 'Yıllara yaygın inşaat stopajı'),
      ],
    }),
    ...karar('2006/10731', '2006/10731 sayılı Karar', {
      [BUTUN]: [deger('STOPAJ_MEVDUAT_*', 'Mevduat stopajı')],
    }),
    ...karar('98/11591', '98/11591 sayılı Karar', { [BUTUN]: [deger('BSMV_TICARI', 'BSMV oranı')] }),
    ...karar('2016/9092', '2016/9092 sayılı Karar', {
      [BUTUN]: [deger('ARGE_GOSTERGE_ARTIS_ESIGI', 'Ar-Ge göstergelerinde artış')],
    }),
    ...karar('2016/9093', '2016/9093 sayılı Karar', {
      [BUTUN]: [deger('ARGE_MERKEZI_*', 'Ar-Ge merkezinde personel sayısı')],
    }),
    ...karar('2018/11284', '2018/11284 sayılı Karar', {
      [BUTUN]: [deger('TECIL_48A_*', 'Uyumlu borçlunun tecili')],
    }),
    ...karar('9903', KARAR_ADLARI['9903'], {
      'madde:5': [
        deger('TESVIK_ASGARI_TUTAR_*', 'En az yatırım tutarı'),
        deger('TESVIK_EKOSISTEM_ORANI', 'Ekosistem planı oranı'),
        deger('TESVIK_GAYRIMADDI_SINIRI', 'Gayrimaddi hak sınırı'),
        BELGELER,
      ],
      'madde:8': [deger('TESVIK_ASGARI_TUTAR_STRATEJIK*', 'Stratejik yatırımda en az tutar'), BELGELER],
      'madde:15': [deger('TESVIK_FAIZ_*', 'Faiz desteği')],
      'madde:16': [deger('TESVIK_MAKINE_*', 'Makine desteği')],
      'madde:18': [deger('TESVIK_SGK_*', 'Sigorta primi desteği'), SGK_TESVIKLERI],
      'madde:19': [deger('TESVIK_SGK_ISCI_SURESI_B6', 'İşçi primi desteğinin süresi')],
      'madde:20': [
        deger('TESVIK_YKO_*', 'Yatırıma katkı oranları'),
        deger('TESVIK_VERGI_INDIRIM_ORANI', 'Vergi indirim oranı'),
        deger('TESVIK_DIGER_KAZANC_*', 'Diğer kazançlarda indirim'),
        araclar('tesvik', 'indirimliKv'),
        [BELGELER, KATKI],
      ],
      'madde:22': [deger('TESVIK_SGK_EK_SURE_B6', 'Prim desteğinde ek süre')],
    }),
    ...karar('2012/3305', 'Yatırımlarda Devlet Yardımları Hakkında Karar (eski)', {
      'madde:12': [deger('TESVIK_2012_SGK_*', 'Sigorta primi desteği')],
      'madde:15': [
        deger('TESVIK_2012_YKO_*', 'Yatırıma katkı oranları'),
        deger('TESVIK_2012_INDIRIM_*', 'Vergi indirim oranları'),
        [KATKI],
      ],
      'madde:18': [deger('TESVIK_2012_YKO_OSB_*', 'Organize sanayi bölgesinde katkı oranı')],
    }),
  ],
};
