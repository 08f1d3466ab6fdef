import { systemContext } from '#main/db/history/save.ts';
import { ekleMevzuatIzlemeSecimi } from '#main/db/stores/mevzuat/watch-selections.ts';
import { setMevzuatKancalari } from '#main/mevzuat/runtime.ts';
import { gazettePage, listAnswer, sourceFetch } from '#main/testing/legislation-sources.ts';
import type { TestCore } from '#main/testing/test-core.ts';
import { storeLaw } from '#main/testing/test-legislation.ts';

const ISSUE = { tarih: '2026-01-15', sayi: 33139 };
const ITEMS = {
  '20260115-1.htm': '7600 Vergi Kanunları ile Bazı Kanunlarda Değişiklik Yapılmasına Dair Kanun',
  '20260115-2.htm':
    '5520 sayılı Kurumlar Vergisi Kanunu Genel Tebliği (Seri No: 1)’nde Değişiklik Yapılmasına Dair Tebliğ (Seri No: 24)',
  '20260115-3.htm': 'Zirai Mücadele Teknik Talimatlarına Dair Tebliğ',
};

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

/** A day of the Official Gazette that changes a followed law; its analysis is still running when the window opens. */
export async function addLegislation({ request, router, database }: TestCore): Promise<void> {
  const repo = systemContext(database.db, '2026-01-14T06:00:00.000Z');
  storeLaw(repo, '5520', CORPORATE_TAX, { ad: 'KURUMLAR VERGİSİ KANUNU' });
  const followed = { belgeTur: 'kanun', belgeNo: '5520', maddeAnahtari: '', maddeEtiketi: null };
  ekleMevzuatIzlemeSecimi(repo, { ...followed, ad: 'Kurumlar Vergisi Kanunu' }, 'Önizleme');
  const { fetchImpl } = sourceFetch((address) => {
    if (address === 'https://www.resmigazete.gov.tr/') return gazettePage('15 Ocak 2026', ISSUE.sayi, ITEMS);
    if (address.endsWith('-1.htm'))
      return LAW.split('\n')
        .map((line) => `<p>${line}</p>`)
        .join('');
    if (address.includes('/kanun/')) return listAnswer([{ id: 1, kanunNo: '5520', title: 'KVK' }]);
    return address.includes('/ozelge/') ? listAnswer([], { last: true }) : undefined;
  });
  setMevzuatKancalari(router, { fetchImpl });
  await request('mevzuat.simdiDenetle', {});
  await request('mevzuat.analizBaslat', { kaynak: 'fihrist', ...ISSUE, ogeSirasi: [1] });
}
