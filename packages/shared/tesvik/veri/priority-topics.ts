/*
 * Holds the priority investment topics of article 9/1 as a read-only dataset for display. Small
 * helpers build the rows: one fills in a standard note when a clause has none of its own, the
 * others supply wording that several notes share. Amounts and capacities exist only inside Turkish
 * sentences, so nothing here can test an investment against them.
 */
import { DECISION_DATA, decisionBasis, type IncentiveDataset } from './dataset.ts';

export interface PriorityTopic {
  /** The letter of the clause. */
  clause: string;
  title: string;
  /** For information: the amounts and approvals that the clause asks for. */
  conditionNote: string;
}

/**
 * Without a third argument the note tells the reader to check the clause's conditions in the
 * decree, as for clause d. Pass a note only where the clause has a condition worth summarising.
 */
const topic = (
  clause: string,
  title: string,
  conditionNote = 'Bent koşullarını Karar metninden doğrulayın.',
): PriorityTopic => ({ clause, title, conditionNote });

/**
 * Takes the amount as text already grouped with dots and inserts it unchanged: '200.000.000'
 * becomes "En az 200.000.000 ₺ sabit yatırım" plus the reminder about yearly revaluation.
 */
const from = (amount: string) =>
  `En az ${amount} ₺ sabit yatırım (2025 tutarı; her yıl yeniden değerlenir, güncel tutarı doğrulayın).`;
/**
 * Half a sentence ending in "or"; it needs an amount from the helper above after it, as clauses b
 * and c do.
 */
const ON_PRODUCT_LIST = 'Öncelikli ürün listesindeki (GTİP) ürünler ya da';

/**
 * The spread comes first so that the fields written below win over any of the same name in it.
 * Clause letters follow the Turkish alphabet: ı (mineral exploration) and i (R&D) are different
 * clauses, so a lookup must not fold the two letters together.
 */
export const priorityTopics: IncentiveDataset<{ topics: readonly PriorityTopic[] }> = {
  ...DECISION_DATA,
  code: 'tesvik.oncelikli-konular',
  title: 'Öncelikli yatırım konuları (md. 9/1)',
  basis: decisionBasis(' madde 9/1 bentleri (a-y): Öncelikli Yatırımlar Teşvik Sistemi konuları'),
  source:
    'Bent başlıkları bağlayıcı madde metninden kısaltılarak alındı; koşul notu, bent metnindeki tutar ve onay koşullarını yalnız bilgi için özetler. Öncelikli ürün listesi (GTİP) taranmış tablo olduğundan kendiliğinden işlenmez.',
  data: {
    topics: [
      topic('a', 'Dijital veya yeşil dönüşüm programı yatırımları'),
      topic('b', 'Yüksek teknolojili ürün yatırımları', `${ON_PRODUCT_LIST} ${from('500.000.000')}`),
      topic(
        'c',
        'Orta-yüksek teknolojili ürün yatırımları',
        `İstanbul dışında. ${ON_PRODUCT_LIST} ${from('1.000.000.000')}`,
      ),
      topic('ç', '6. bölge yatırımları ile geçici 3. ve 4. madde kapsamındaki yatırımlar'),
      topic('d', 'Savunma sanayii yatırımları'),
      topic('e', 'İmalatçının kendi ihtiyacı için güneş veya rüzgâr enerjisi yatırımları'),
      topic('f', '4-b grubu madenlerden elektrik üretimi yatırımları'),
      topic('g', 'Nükleer enerji yatırımları'),
      topic('ğ', 'LNG ve yer altı doğal gaz depolama yatırımları', from('500.000.000')),
      topic('h', 'Madencilik ve cevher işleme yatırımları'),
      topic('ı', 'Maden arama yatırımları'),
      topic('i', 'Ar-Ge yatırımları'),
      topic('j', 'Ar-Ge veya tasarım merkezi projelerine bağlı yatırımlar', 'İstanbul dışında.'),
      topic('k', 'Teknolojik ürün belgesi bulunan ürünlerin yatırımları'),
      topic('l', 'Test merkezi yatırımları'),
      topic('m', 'İhtisas serbest bölgelerinde yazılım yatırımları'),
      topic('n', 'Veri merkezi yatırımları', 'En az 3 MW güç.'),
      topic('o', 'Bulut hizmeti yatırımları', from('200.000.000')),
      topic('ö', 'Çevre lisansı gerektiren yatırımlar'),
      topic('p', 'Demir yolu, deniz yolu ve hava yolu taşımacılığı yatırımları'),
      topic('r', 'Yük limanı yatırımları'),
      topic('s', 'Turizm bölgelerinde veya termal turizmde konaklama yatırımları'),
      topic('ş', 'Özel kreş, okul ve havacılık eğitimi yatırımları'),
      topic('t', 'Bakım merkezi yatırımları', 'En az 100 kişilik kapasite.'),
      topic('u', 'Lisanslı depoculuk yatırımları'),
      topic('ü', 'Otomasyonlu topraksız sera yatırımları', 'En az 25 dekar.'),
      topic('v', 'Kayıtlı tesislerin depreme veya yangına karşı korunması yatırımları'),
      topic('y', 'Afet teknolojisi yatırımları'),
    ],
  },
};
