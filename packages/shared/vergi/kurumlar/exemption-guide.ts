/** `kalemler` are codes of the certification items that the row covers. */
const row = (no: number, baslik: string, mevzuat: string, ...kalemler: string[]) => ({
  no,
  baslik,
  mevzuat,
  kalemler,
});

/** The corporate tax's exemptions and deductions, as the certification guide lists them. */
export const REHBER_KV_KAPSAM = [
  row(1, 'Yurt dışı iştirak kazançları istisnası', 'KVK md. 5/1-b', 'a1'),
  row(2, 'Yurt dışı iştirak hissesi satış kazancı istisnası', 'KVK md. 5/1-c', 'a2'),
  row(3, 'Emisyon primi kazancı istisnası', 'KVK md. 5/1-ç', 'a3'),
  row(4, 'Yatırım fon ve ortaklıklarının portföy işletmeciliği kazancı istisnası', 'KVK md. 5/1-d', 'a4'),
  row(
    5,
    'Taşınmaz, iştirak hissesi ve benzeri kıymetlerin satış kazancı istisnası',
    'KVK md. 5/1-e ve geçici md. 16',
    'a5',
  ),
  row(6, 'Yurt dışı inşaat, onarım, montaj ve teknik hizmetler kazanç istisnası', 'KVK md. 5/1-h', 'a6'),
  row(7, 'Sınai mülkiyet haklarında istisna', 'KVK md. 5/B', 'a7'),
  row(
    8,
    'Türk Uluslararası Gemi Siciline kayıtlı gemilerin işletilmesi ve devri kazanç istisnası',
    '4490 sayılı Kanun',
    'a8',
  ),
  row(9, 'Serbest bölgelerde elde edilen kazanç istisnası', '3218 sayılı Kanun', 'a9'),
  row(10, 'Teknoloji geliştirme bölgelerinde elde edilen kazanç istisnası', '4691 sayılı Kanun', 'a10'),
  row(
    11,
    'Araştırma altyapılarının Ar-Ge ve yenilik faaliyetlerinden elde ettikleri kazanç istisnası',
    '6550 sayılı Kanun',
    'a11',
  ),
  row(12, 'Ar-Ge indirimi', 'KVK mülga md. 10/1-a', 'b1'),
  row(13, 'Ar-Ge ve tasarım indirimleri', '5746 sayılı Kanun', 'b2'),
  row(
    14,
    'Yurt dışına verilen yazılım, mühendislik, eğitim ve sağlık hizmetleri kazanç indirimi',
    'KVK md. 10/1-ğ',
    'b3',
  ),
  row(15, 'Nakdi sermaye artışından kaynaklanan faiz indirimi', 'KVK md. 10/1-ı', 'b4'),
  row(
    16,
    'Teknogirişim ve teknokent sermaye desteği indirimleri',
    '5746 sayılı Kanun md. 3/5; 4691 sayılı Kanun geçici md. 4',
    'b5',
    'b6',
  ),
  row(17, 'Yatırım indirimi istisnası (tevkifata tabi olmayanlar)', 'GVK geçici md. 61', 'b7'),
  row(18, 'İndirimli kurumlar vergisi oranı (halka arz, ihracat, üretim)', 'KVK md. 32/6, 7, 8', 'u1'),
  row(19, 'İndirimli kurumlar vergisi (teşvik belgeli yatırımlar)', 'KVK md. 32/A', 'u2'),
  row(20, 'Yerel ve küresel asgari tamamlayıcı kurumlar vergisi', 'KVK ek md. 1–13 ve geçici md. 17', 'u3'),
  row(21, 'Diğer indirim ve istisnalar (beyannamenin “Diğer” satırları)', 'Tebliğ md. 8/3-c', 'd1', 'd2'),
] as const;
