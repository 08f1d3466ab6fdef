// The fixed texts that accompany a check.
import { kalemlerOf, teblig49Maddeleri } from './items.ts';

export const TEBLIG49_SORUMLULUK_NOTU =
  'Bu kontrol girilen tutarlara dayanan bir ön değerlendirmedir; beyanname veya tasdik raporu oluşturmaz. Kapsamı Tebliğ metniyle ve yeminli mali müşavirinizle doğrulayın.';

/**
 * Has no full stop at its end because yasalSureNotlari appends the clause number and the stop.
 */
export const TEBLIG49_ESIK_GUNCELLEME_KURALI =
  'Bakanlık başka tutar belirlemedikçe eşikler her yıl yeniden değerleme oranının yarısı kadar artar; 10.000 TL’yi aşmayan kesirler dikkate alınmaz. Program yeni tutarı hesaplamaz: GİB duyurusundaki tutar Parametreler’e yeni sürüm olarak girilir';

export const kapsamDisiNotu = (gv: boolean): string =>
  `Tebliğ md. ${teblig49Maddeleri(gv).esik}/2 tablosunda sayılmayan ve beyannamede ayrı satırı bulunan kalemler tasdik gerektirmez, eşik hesabına girmez.`;

/**
 * Builds the notes as an object keyed by title, then turns it into a list. The list follows the
 * order in which the titles are written, and two notes with the same title would collapse into
 * one.
 */
export function yasalSureNotlari(gv: boolean) {
  // Starts with a space because it is glued to the end of the sentence on the report period; for
  // the income tax it adds nothing.
  const threeMonths = gv ? '' : ' KVK 5/1-d-4 (yatırım fon ve ortaklıkları) istisnasında süre üç aydır.';
  // Spreading false adds no property, so the note on state enterprises is present for the
  // corporate tax only.
  const notes = {
    'Rapor süresi': `Rapor beyannameyle birlikte veya beyanname verme süresinin bitimini izleyen iki ay içinde Dijital Vergi Dairesi üzerinden gönderilir.${threeMonths}`,
    'Tam tasdik istisnası':
      'Tam tasdik sözleşmesi olan mükellef, Tebliğ’in rapor düzenindeki açıklamalar tam tasdik raporunda ayrı bir bölümde yer alıyorsa ayrıca rapor vermez.',
    'Raporun ibraz edilmemesi':
      'Süresinde verilmeyen rapor için VUK mükerrer 227/3 uyarınca 60 günlük mühlet verilir. Rapor yine verilmezse tasdike konu haktan yararlanılamaz ve özel usulsüzlük cezası uygulanır (md. 13).',
    'Tasdik sözleşmesi': `Sözleşmenin konu bölümüne “${gv ? 'Gelir' : 'Kurumlar'} vergisi istisna, indirim ve uygulama tasdik sözleşmesi” yazılır (md. 11).`,
    'YMM sorumluluğu':
      'Yeminli mali müşavir belgeleri incelemekle yükümlüdür; tasdikin kapsamıyla sınırlı olarak vergi, ceza ve gecikme faizinden müştereken ve müteselsilen sorumludur (md. 12).',
    ...(!gv && {
      'KİT muafiyeti':
        '233 sayılı Kanun Hükmünde Kararnameye tabi kamu iktisadi teşebbüslerinin tasdik zorunluluğu yoktur (md. 8/6).',
    }),
    'Eşiklerin güncellenmesi': `${TEBLIG49_ESIK_GUNCELLEME_KURALI} (md. ${teblig49Maddeleri(gv).esik}/4).`,
  };
  return Object.entries(notes).map(([baslik, metin]) => ({ baslik, metin }));
}

/** Rows of the communique's table that aren't worded as a line of the return, or cover two. */
const OWN_ROWS: Readonly<Record<string, { baslik: string; mevzuat: string; kalemler: string[] }>> = {
  b5: {
    baslik: 'Teknogirişim ve teknokent sermaye desteği indirimleri',
    mevzuat: '5746 sayılı Kanun md. 3/5; 4691 sayılı Kanun geçici md. 4',
    kalemler: ['b5', 'b6'],
  },
  u1: {
    baslik: 'İndirimli kurumlar vergisi oranı (halka arz, ihracat, üretim)',
    mevzuat: 'KVK md. 32/6, 7, 8',
    kalemler: ['u1'],
  },
  d1: {
    baslik: 'Diğer indirim ve istisnalar (beyannamenin “Diğer” satırları)',
    mevzuat: 'Tebliğ md. 8/3-c',
    kalemler: ['d1', 'd2'],
  },
};

/**
 * Lists the in-scope items as numbered table rows, merging those that OWN_ROWS covers together. An
 * id at the second place or later in a kalemler list is dropped, since the row of the first id
 * stands for it: b6 goes into b5 and d2 into d1. Position 0 and "not found" (-1) both keep the
 * item. Numbering comes after the filter and so has no gaps: 23 corporate items become 21 rows.
 */
function scopeOf(gv: boolean) {
  const { mustakil, uygulama, diger } = kalemlerOf(gv);
  // The “Diğer” items are put last here, behind the applications, so d1 closes the corporate table
  // as number 21.
  return [...mustakil, ...uygulama, ...diger]
    .filter(({ id }) => !Object.values(OWN_ROWS).some(({ kalemler }) => kalemler.indexOf(id) > 0))
    .map(({ id, ad, mevzuat }, index) => ({
      no: index + 1,
      ...(OWN_ROWS[id] ?? { baslik: ad, mevzuat, kalemler: [id] }),
    }));
}

/**
 * Built once while the module loads, so OWN_ROWS has to be initialised above this line.
 */
export const REHBER_KV_KAPSAM = scopeOf(false);
/**
 * No income id occurs in OWN_ROWS, so these 10 rows take name and legal basis directly from the
 * items.
 */
export const REHBER_GV_KAPSAM = scopeOf(true);

/**
 * The answers mirror the calculation and must change with it: degerlendir compares strictly, a
 * total over the limit makes all items in it mandatory, and the amount of u1 is tax saved, not a
 * base.
 */
export const REHBER_SSS = [
  { soru: 'Eşiğe eşit tutar tasdik gerektirir mi?', cevap: 'Hayır. Tutarın eşiği aşması gerekir.' },
  {
    soru: 'Hiçbir kalem tek başına eşiği aşmıyorsa rapor gerekir mi?',
    cevap: 'Kalemlerin toplamı toplam eşiği aşıyorsa gerekir; toplama giren bütün kalemler tasdik edilir.',
  },
  {
    soru: 'İndirimli oranda hangi tutar girilir?',
    cevap: 'Matrah değil, indirimli oran sayesinde ödenmeyen vergi girilir.',
  },
];

export const REHBER_KAYNAKLAR = [
  '3568 sayılı Kanun 49 Sıra No.lu Genel Tebliği (RG 30.12.2025)',
  'VUK mükerrer md. 227 ve md. 353/11',
];
