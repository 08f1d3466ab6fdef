/*
 * Holds the texts of the audit guide: an introduction and one topic for each system or procedure
 * of the tax administration. The topics are written as short argument lists, and topic turns them
 * into the full GuideTopic shape once, when the module loads. Along the way it puts the common
 * first step before the topic's own steps and gathers the topic's sources from those of its facts.
 * The sources are the shared objects of AUDIT_SOURCES, and the removal of repeats depends on that.
 */
import { AUDIT_SOURCES, type AuditSource } from './sources.ts';

/**
 * A fact can cite only what is taken out here, so a new law has to be added to AUDIT_SOURCES
 * first.
 */
const { VUK, GVK, KVK, KDVK, TEBLIG_565 } = AUDIT_SOURCES;

/**
 * The shape is wider than what topic fills: summary and the sources of a fact are lists, though
 * topic puts exactly one entry in each. Readers should loop over them and not take the first.
 */
export interface GuideTopic {
  id: string;
  title: string;
  owner: string;
  summary: string[];
  facts: { text: string; sources: AuditSource[] }[];
  checklist: string[];
  /**
   * What to do when a letter arrives, in order; the first entry is the same for all topics.
   */
  ifLetter: string[];
  /**
   * The sources of the facts without repeats, in the order in which the facts first cite them.
   */
  sources: AuditSource[];
}

/**
 * The second paragraph promises that only laws and communiqués are cited, so adding another kind
 * of source to a fact would make this text untrue.
 */
export const AUDIT_GUIDE_INTRO = [
  'Vergi idaresi mükellefleri beyannameler, e-belgeler ve üçüncü kişilerden aldığı bilgilerle risk analizine tabi tutar. Seçim ölçütleri ve eşikler yayımlanmaz.',
  'Bu rehber neye bakıldığını genel hatlarıyla anlatır. Kaynak olarak yalnız kanun ve tebliğler gösterilmiştir; sistemlerin tanıtımı genel bilgidir ve güncel duyurularla karşılaştırılmalıdır.',
];

/**
 * Names the tab by its visible title, which the 'yazi' entry in inputs.ts also spells out; if the
 * tab is renamed, both texts must change.
 */
const FIRST_STEP = 'Tebliğ tarihini ve son günü “Yazı geldi” sekmesine kaydedin; o günkü analizi dondurun.';

/**
 * Takes each fact as a pair of text and source, so that no fact can be written without its legal
 * basis.
 */
function topic(
  id: string,
  title: string,
  owner: string,
  summary: string,
  facts: readonly (readonly [string, AuditSource])[],
  checklist: string[],
  steps: readonly string[],
): GuideTopic {
  // The Set compares sources by identity, which works because each law is one shared object. For
  // 'kurgan' both facts cite VUK, so sources has one entry; for 'vdk' they cite VUK and
  // TEBLIG_565, so it has two. A source object built on the spot would be listed again even with
  // equal fields.
  return {
    id,
    title,
    owner,
    summary: [summary],
    checklist,
    ifLetter: [FIRST_STEP, ...steps],
    facts: facts.map(([text, source]) => ({ text, sources: [source] })),
    sources: [...new Set(facts.map(([, source]) => source))],
  };
}

const BOARD = 'Vergi Denetim Kurulu';
const ADMINISTRATION = 'Gelir İdaresi Başkanlığı';

/**
 * Some texts repeat facts kept elsewhere and must change with them: the month in which Form Ba and
 * Form Bs ended stands in BABS_REMOVED_FROM_PERIOD too, and the 13 questions of 'kurgan' are also
 * counted in the label of the 'kurgan_anket' input.
 */
export const AUDIT_GUIDE_TOPICS: readonly GuideTopic[] = [
  topic(
    'vdk',
    'VDK Risk Analiz Sistemi',
    BOARD,
    'Beyanları ve mali tabloları birbiriyle, önceki yıllarla ve sektörle karşılaştırarak incelenecek mükelleflerin seçimine yardım eder.',
    [
      ['Vergi incelemesinin amacı ödenmesi gereken verginin doğruluğunu araştırmaktır (md. 134).', VUK],
      ['Form Ba ve Form Bs bildirimi Eylül 2024 döneminden itibaren kaldırıldı.', TEBLIG_565],
    ],
    [
      'Yüksek kasa ve ortaklardan alacak bakiyeleri',
      'Sektörden ve önceki yıldan sapan kârlılık',
      'Beyanname ile defter arasındaki farklar',
    ],
    [
      'İstenen defter ve belgeleri süresinde ibraz edin.',
      'Tutanakları mali müşavirinizle okuyup açıklamalarınızı yazdırın.',
    ],
  ),
  topic(
    'kurgan',
    'KURGAN',
    BOARD,
    'Alış ve satış işlemlerini sahte belge riski bakımından izler; riskli görülen işlem için alıcıdan bilgi istenebilir.',
    [
      ['Mükellefler kendilerinden istenen bilgileri vermek zorundadır (md. 148).', VUK],
      ['Sahte belge düzenlemek ve kullanmak kaçakçılık suçudur (md. 359).', VUK],
    ],
    ['Tedarikçinin iş yeri, çalışanı ve kapasitesi', 'Bankadan ödeme', 'Sevk ve teslim belgeleri'],
    [
      'Sorulan faturalar için 13 soruyu yanıtlayıp kanıtları toplayın.',
      'Yanıtı son günden önce gönderin; düzeltme gerekip gerekmediğini değerlendirin.',
    ],
  ),
  topic(
    'transfer',
    'Transfer fiyatlandırması (VDK-MİHENK)',
    BOARD,
    'İlişkili kişilerle yapılan işlemlerin fiyatını ve finansmanını emsalleriyle karşılaştırır.',
    [
      [
        'Emsale aykırı bedelle yapılan ilişkili kişi işlemlerinde kazanç örtülü dağıtılmış sayılır (md. 13).',
        KVK,
      ],
      ['İlişkili kişi borçlarının öz sermayenin üç katını aşan kısmı örtülü sermayedir (md. 12).', KVK],
    ],
    ['Faizsiz borç verme', 'Yurt dışı grup şirketlerine ödemeler', 'Güncel emsal çalışması'],
    ['Sözleşmeleri ve fiyatlandırma raporunu hazırlayın.', 'Seçtiğiniz yöntemi ve emsalleri açıklayın.'],
  ),
  topic(
    'kasif',
    'KAŞİF',
    ADMINISTRATION,
    'İş hacminin şirketin yaşı, çalışanı ve alışlarıyla bağdaşıp bağdaşmadığına bakarak riskli davranışı erken fark etmeyi amaçlar.',
    [['Mükellefiyetle ilgili maddi olaylar yoklamayla araştırılır (md. 127).', VUK]],
    ['Yeni şirkette yüksek ciro', 'Çalışan olmadan hizmet faturası', 'Alış olmadan toptan satış'],
    [
      'İş yeri, çalışan ve kapasite belgelerini hazırlayın.',
      'Yoklama fişindeki bilgileri imzalamadan önce kontrol edin.',
    ],
  ),
  topic(
    'sarp',
    'SARP',
    ADMINISTRATION,
    'Beyan ve belge verilerini sahte belge düzenleme riski bakımından değerlendirir.',
    [['Vergiyi doğuran olayın gerçek mahiyeti esastır (md. 3).', VUK]],
    ['Sürekli devreden veya sembolik ödenen KDV', 'e-Belge toplamı ile matrah farkı'],
    ['Farkı ay ay gösteren bir tablo hazırlayın.', 'Alış ve satışların gerçekliğini belgeleyin.'],
  ),
  topic(
    'kdvira',
    'KDVİRA',
    ADMINISTRATION,
    'KDV iade taleplerini listeler, beyannameler ve tedarikçi verileriyle karşılaştırır.',
    [['İstisna kapsamındaki işlemler için yüklenilip indirilemeyen vergi iade edilir (md. 32).', KDVK]],
    ['Yüklenilen KDV listesinde mükerrer fatura', 'Hakkında olumsuz tespit olan tedarikçi'],
    [
      'Bildirilen eksikleri tek tek giderin.',
      'Kanıtlanamayan alışları iade hesabından çıkarmayı değerlendirin.',
    ],
  ),
  topic(
    'izah',
    'İzaha davet',
    ADMINISTRATION,
    'Vergi kaybına işaret eden bir ön tespit olduğunda, inceleme başlamadan önce mükelleften açıklama istenebilir.',
    [['İzah yeterli bulunursa mükellef o tespit için incelenmez ve takdire sevk edilmez (md. 370).', VUK]],
    ['Elektronik tebligat adresinin düzenli izlenmesi', 'Yazıdaki konu ve dönem'],
    [
      'İzahı kanıtlarıyla birlikte süresinde verin.',
      'İzah yeterli bulunmazsa beyan ve indirimli ceza imkânını değerlendirin.',
    ],
  ),
  topic(
    'uyum',
    'Vergiye uyumlu mükellef indirimi',
    ADMINISTRATION,
    'Beyan ve ödeme ödevlerini düzenli yerine getiren mükellefler hesaplanan vergiden indirim yapabilir.',
    [['İndirimin şartları ve üst sınırı mükerrer 121. maddede düzenlenir.', GVK]],
    ['Süresinde verilmeyen beyanname', 'Vadesi geçmiş borç', 'Kesinleşmiş tarhiyat ve md. 359 tespiti'],
    ['Tahakkuk fişlerini ve borç durum yazısını alın.', 'Şart sağlanmıyorsa beyannameyi düzeltin.'],
  ),
];
