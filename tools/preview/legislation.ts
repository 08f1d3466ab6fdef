/*
 * Prepares a legislation store and a made-up Gazette day that amends one of its laws. The
 * constants hold both sides of the change: the articles as stored before it, and the amending text
 * that a replacement fetch hands out as a page. addLegislation stores the laws, follows one,
 * installs the fetch, runs the check and starts the analysis, then lets addReading add rulings, a
 * research and bulletin recipients. The quoted phrases, dates and issue number recur in several
 * constants and have to be changed together.
 */
import { systemContext } from '#main/db/history/save.ts';
import { kaydetMevzuatSurumu } from '#main/db/stores/mevzuat/depo/write-text.ts';
import { ekleMevzuatIzlemeSecimi } from '#main/db/stores/mevzuat/watch-selections.ts';
import { setMevzuatKancalari } from '#main/mevzuat/runtime.ts';
import { gazettePage, listAnswer, sourceFetch } from '#main/testing/legislation-sources.ts';
import type { TestCore } from '#main/testing/test-core.ts';
import { storeLaw, testRuling } from '#main/testing/test-legislation.ts';

/**
 * Used for the Gazette page and, spread whole, for the analysis request, so both speak of the same
 * issue. The date and number are also written out in the text of LAW.
 */
const ISSUE = { tarih: '2026-01-15', sayi: 33139 };
/**
 * The keys are the file names of the day's items. The one ending in -1.htm is the item whose page
 * the fetch below answers with LAW.
 */
const ITEMS = {
  '20260115-1.htm': '7600 Vergi Kanunları ile Bazı Kanunlarda Değişiklik Yapılmasına Dair Kanun',
  '20260115-2.htm':
    '5520 sayılı Kurumlar Vergisi Kanunu Genel Tebliği (Seri No: 1)’nde Değişiklik Yapılmasına Dair Tebliğ (Seri No: 24)',
  '20260115-3.htm': 'Zirai Mücadele Teknik Talimatlarına Dair Tebliğ',
};

/**
 * Article 1 of LAW repeals item (e) of paragraph 1 and replaces “Bakanlık” in paragraph 3 of
 * article 5; its article 2 replaces “%25” in article 32 and adds a paragraph (3). These words and
 * the paragraph numbering must therefore stay in the texts here, or the amendments would find
 * nothing to change.
 */
const CORPORATE_TAX = {
  'madde:5': [
    '(1) Aşağıda belirtilen kazançlar, kurumlar vergisinden müstesnadır:',
    'a) Kurumların, tam mükellefiyete tabi başka bir kurumun kârına katılımlarından elde ettikleri kazançlar.',
    'e) Kurumların, en az iki tam yıl süreyle aktiflerinde yer alan iştirak hisselerinin satışından doğan kazançların %50’lik kısmı.',
    '(2) İstisna edilen kazançlara ilişkin giderlerin istisna dışı kurum kazancından indirilmesi kabul edilmez.',
    '(3) Bakanlık, istisnanın uygulanmasına ilişkin usul ve esasları belirler.',
  ].join('\n'),
  'madde:32': [
    '(1) Kurumlar vergisi, kurum kazancı üzerinden %25 oranında alınır.',
    '(2) Kurumlar vergisi mükelleflerince, cari vergilendirme döneminin kurumlar vergisine mahsup edilmek üzere geçici vergi ödenir.',
  ].join('\n'),
};

/** Its titles are long. */
const TAX_PROCEDURE = {
  'madde:353': {
    baslik:
      'Fatura ve benzeri evrak verilmemesi ve alınmaması ile diğer şekil ve usul hükümlerine uyulmaması',
    metin:
      'Verilmesi ve alınması icabeden fatura ve benzeri belgelerin verilmemesi, alınmaması halinde özel usulsüzlük cezası kesilir.',
  },
};

/**
 * Each line becomes one paragraph of the served page, so an article must stay on a single line.
 * The articles differ in what they can be matched with: 1 and 2 change stored articles of law
 * 5520, 3 changes law 193, which addLegislation does not store, and 4 concerns article 10 and a
 * table, neither of which is in CORPORATE_TAX.
 */
const LAW = `15 Ocak 2026 PERŞEMBE
Resmî Gazete
Sayı : 33139
KANUN
VERGİ KANUNLARI İLE BAZI KANUNLARDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN
Kanun No. 7600 Kabul Tarihi: 13/1/2026
MADDE 1- 13/6/2006 tarihli ve 5520 sayılı Kurumlar Vergisi Kanununun 5 inci maddesinin birinci fıkrasının (e) bendi yürürlükten kaldırılmış, üçüncü fıkrasında yer alan “Bakanlık” ibaresi “Hazine ve Maliye Bakanlığı” şeklinde değiştirilmiştir.
MADDE 2- 5520 sayılı Kanunun 32 nci maddesinin birinci fıkrasında yer alan “%25” ibaresi “%30” şeklinde değiştirilmiş ve maddeye aşağıdaki fıkra eklenmiştir.
“(3) Birinci fıkradaki oran, payları borsada işlem gören kurumlarda iki puan indirimli uygulanır.”
MADDE 3- 31/12/1960 tarihli ve 193 sayılı Gelir Vergisi Kanununun 21 inci maddesinde yer alan “beş bin” ibaresi “elli bin” şeklinde değiştirilmiştir.
MADDE 4- 5520 sayılı Kanunun 10 uncu maddesindeki cetvel, bu Kanuna ekli cetvele göre uygulanacak biçimde düzenlenmiştir.
MADDE 5- Bu Kanun 1/1/2026 tarihinden itibaren uygulanmak üzere yayımı tarihinde yürürlüğe girer.
MADDE 6- Bu Kanun hükümlerini Cumhurbaşkanı yürütür.`;

/**
 * Three ways of naming a law: the first ruling cites 193 in its text alone, the second carries the
 * number in kanunNo as well, and the third has article numbers without a law, and no date either.
 */
const RULINGS = [
  {
    tarih: '2025-11-20',
    baslik: 'Yurt dışında bulunan taşınmazdan elde edilen kira gelirinin beyanı hk.',
    metin:
      'İlgide kayıtlı özelge talep formunuzda, yurt dışındaki konutunuzdan kira geliri elde ettiğiniz belirtilerek mesken istisnasından yararlanıp yararlanamayacağınız sorulmaktadır.\n\n193 sayılı Gelir Vergisi Kanununun 70 inci maddesinde, gayrimenkullerin kiraya verilmesinden elde edilen iratların gayrimenkul sermaye iradı olduğu; 21 inci maddesinde ise mesken kira gelirlerinin istisna tutarı kadar olan kısmının vergiden müstesna olduğu hükme bağlanmıştır.\n\nBuna göre, söz konusu kira gelirinin istisna tutarını aşan kısmının yıllık beyanname ile beyan edilmesi gerekmektedir.',
  },
  {
    tarih: '2024-03-04',
    baslik: 'İştirak hissesi satış kazancı istisnası hk.',
    kanunNo: '5520',
    kanunAdi: 'KURUMLAR VERGİSİ KANUNU',
    metin:
      'Şirketinizin iki tam yıldan uzun süredir aktifinde yer alan iştirak hissesini satmasından doğan kazancın istisna edilip edilmeyeceği sorulmaktadır.\n\nKanunun 5 inci maddesinin birinci fıkrasının (e) bendi uyarınca kazancın istisna edilen kısmının beş yıl özel bir fon hesabında tutulması gerekir.',
  },
  {
    tarih: null,
    baslik: 'Emekli aylığı alan ortağın huzur hakkı hk.',
    metin: 'Huzur hakkı ödemeleri 61 inci madde uyarınca ücrettir ve 94 üncü maddeye göre tevkifata tabidir.',
  },
];

/** Rulings, a research with a note, and somebody to send the bulletin to. */
async function addReading({ request, database }: TestCore): Promise<void> {
  const repo = systemContext(database.db, '2026-01-14T06:00:00.000Z');
  // The index keeps the numbers distinct: the three rulings get 81204, 81205 and 81206.
  for (const [index, ruling] of RULINGS.entries())
    kaydetMevzuatSurumu(repo, testRuling(81_204 + index, ruling), 'Önizleme');
  const { arastirmaId } = await request('mevzuat.arastirmaYap', {
    konu: '5520 sayılı Kanun iştirak hissesi satış kazancı istisnası',
  });
  // The research is read back because the note below is tied to one of its sources by key, and the
  // first call is used here just for the id.
  const { kaynaklar } = await request('mevzuat.arastirmaGetir', { arastirmaId });
  // The note goes to the first source found; with no source at all, satirRef falls back to an
  // empty text instead of failing.
  await request('mevzuat.notKaydet', {
    hedefTuru: 'arastirma',
    hedefId: arastirmaId,
    satirRef: kaynaklar[0]?.anahtar ?? '',
    metin: 'Fon hesabı süresini satış dosyasına ekle.',
    durum: 'gorev',
  });
  await request('mevzuat.bultenAliciKaydet', { ad: 'Ayşe Yılmaz', eposta: 'ayse@ornek.com' });
  // The second recipient is inactive, so the list shows both states.
  await request('mevzuat.bultenAliciKaydet', { ad: 'Mert Kaya', eposta: 'mert@ornek.com', aktif: false });
}

/** A day of the Official Gazette that changes a followed law; its analysis is still running when the window opens. */
export async function addLegislation(core: TestCore): Promise<void> {
  const { request, router, database } = core;
  const repo = systemContext(database.db, '2026-01-14T06:00:00.000Z');
  // An earlier wording that differs in one figure: the rate in article 32 is %20 instead of %25.
  // Given a string, replace changes the first match and leaves the rest, and the article has one.
  // The spread comes first so that the changed article overrides the current one.
  const former = { ...CORPORATE_TAX, 'madde:32': CORPORATE_TAX['madde:32'].replace('%25', '%20') };
  const name = { ad: 'KURUMLAR VERGİSİ KANUNU' };
  // The earlier wording goes in before the current one under the same law number, with an access
  // date of its own in November 2025.
  storeLaw(repo, '5520', former, { ...name, erisimTarihi: '2025-11-03T06:00:00.000Z' });
  storeLaw(repo, '5520', CORPORATE_TAX, name);
  storeLaw(repo, '213', TAX_PROCEDURE, { ad: 'VERGİ USUL KANUNU' });
  const followed = { belgeTur: 'kanun', belgeNo: '5520', maddeAnahtari: '', maddeEtiketi: null };
  ekleMevzuatIzlemeSecimi(repo, { ...followed, ad: 'Kurumlar Vergisi Kanunu' }, 'Önizleme');
  // The answers are tried from top to bottom: the front page by its exact address, the amending
  // law by the end of its name, then the law and ruling searches by a part of the path. The ruling
  // search comes back empty and marked as the last page; other addresses get undefined.
  const { fetchImpl } = sourceFetch((address) => {
    if (address === 'https://www.resmigazete.gov.tr/') return gazettePage('15 Ocak 2026', ISSUE.sayi, ITEMS);
    if (address.endsWith('-1.htm'))
      return LAW.split('\n')
        .map((line) => `<p>${line}</p>`)
        .join('');
    if (address.includes('/kanun/')) return listAnswer([{ id: 1, kanunNo: '5520', title: 'KVK' }]);
    return address.includes('/ozelge/') ? listAnswer([], { last: true }) : undefined;
  });
  // This has to precede the check in the next call, which would otherwise run without these
  // prepared answers.
  setMevzuatKancalari(router, { fetchImpl });
  await request('mevzuat.simdiDenetle', {});
  // The spread supplies tarih and sayi, and ogeSirasi picks the item by its position in the issue.
  await request('mevzuat.analizBaslat', { kaynak: 'fihrist', ...ISSUE, ogeSirasi: [1] });
  await addReading(core);
}
