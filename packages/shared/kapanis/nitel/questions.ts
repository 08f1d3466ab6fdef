/*
 * Builds the questionnaire on a company's qualitative standing from short tables of questions and
 * answers. `group` gives each question and option a code from its place and works out the most
 * points a question can bring. The texts and points are thus written once, while the codes depend
 * on the order in which they stand.
 */
import { defined } from '../../money/defined.ts';

export interface QualitativeQuestion {
  code: string;
  title: string;
  /**
   * The points of the best single answer, not the sum of all, since the options are alternatives.
   */
  maxPoints: number;
  /** An option's code is its question's code and its own number. */
  options: { code: string; label: string; points: number }[];
}

/**
 * Its code begins the codes of its questions and their options, so changing it cuts saved answers
 * off from all of them.
 */
export interface QualitativeGroup {
  code: string;
  title: string;
  questions: QualitativeQuestion[];
}

/**
 * The answers are the keys of the record, so no two in a question can read the same. Their written
 * order becomes the option numbers; a label that is a bare whole number, such as '5', would break
 * this, as JavaScript puts such keys first.
 */
type Question = readonly [title: string, pointsByAnswer: Readonly<Record<string, number>>];

/** Saved answers name the codes, which follow from the places: add questions and answers only at the end. */
const group = (code: string, title: string, questions: readonly Question[]): QualitativeGroup => ({
  code,
  title,
  questions: questions.map(([question, answers], index) => {
    // The letter follows from the index: the second question of ORTAK is ORTAK_B. After 26
    // questions the letters run out and other characters follow.
    const own = `${code}_${String.fromCharCode('A'.charCodeAt(0) + index)}`;
    // Numbers start at 1, so '15 yıldan fazla', the third answer of ORTAK_B, gets ORTAK_B3. An
    // answer put before it would shift it to ORTAK_B4, and a saved ORTAK_B3 would then mean
    // something else.
    const options = Object.entries(answers).map(([label, points], at) => ({
      code: `${own}${at + 1}`,
      label,
      points,
    }));
    // For ORTAK_B the answers bring 1, 3 and 5 points, so the maximum is 5. A question needs at
    // least one answer: with none, Math.max gives −Infinity.
    return { code: own, title: question, maxPoints: Math.max(...Object.values(answers)), options };
  }),
});

/**
 * Five groups of four questions, each with three answers from the weakest to the strongest. The
 * best answer brings 5 points throughout, so the whole comes to 100 at most. The weakest brings 0
 * except in ORTAK_B, YONETIM_A and BANKA_D, where it brings 1, so a full set of answers has at
 * least 3.
 */
export const QUALITATIVE_QUESTIONS = defined<QualitativeGroup[]>(
  [
    group('ORTAK', 'Ortaklar', [
      ['Şirket kaç yıldır faaliyette?', { '3 yıldan az': 0, '3–10 yıl': 3, '10 yıldan fazla': 5 }],
      ['Ortakların bu sektördeki deneyimi', { '5 yıldan az': 1, '5–15 yıl': 3, '15 yıldan fazla': 5 }],
      [
        'Ortaklık yapısı son üç yılda değişti mi?',
        {
          'Hâkim ortak değişti ya da ortaklar arasında uyuşmazlık var': 0,
          'Azınlık payları el değiştirdi': 3,
          Değişmedi: 5,
        },
      ],
      [
        'Ortakların şirkete mali desteği',
        {
          'Ortaklar şirkete borçlu': 0,
          'Destek de para çekişi de yok': 3,
          'Sermaye artırdılar ya da kârı şirkette bıraktılar': 5,
        },
      ],
    ]),
    group('YONETIM', 'Yönetim', [
      [
        'Kararlar nasıl alınıyor?',
        {
          'Tek kişiye bağlı': 1,
          'Ortaklardan oluşan yönetimle': 3,
          'Yetkileri yazılı profesyonel yönetimle': 5,
        },
      ],
      [
        'Kilit yöneticilerin yerine geçecek kişi belli mi?',
        { 'Belli değil': 0, 'Belli, ancak yazılı plan yok': 3, 'Yazılı devir planı var': 5 },
      ],
      [
        'Finans yönetimi',
        { 'Ayrı bir sorumlusu yok': 0, 'Muhasebe birimi yürütüyor': 3, 'Ayrı bir finans yöneticisi var': 5 },
      ],
      [
        'Kur ve faiz riskinin yönetimi',
        { 'Risk var, izlenmiyor': 0, 'İzleniyor, korunma yok': 2, 'Risk yok ya da korunma uygulanıyor': 5 },
      ],
    ]),
    group('PAZAR', 'Pazar', [
      ['Sektörün önümüzdeki yıl için görünümü', { Daralıyor: 0, Durağan: 3, Büyüyor: 5 }],
      ['En büyük beş müşterinin satışlardaki payı', { '%60’tan fazla': 0, '%30–60': 3, '%30’dan az': 5 }],
      [
        'Tedarikçilere bağımlılık',
        {
          'Yerine konamayan tek tedarikçi var': 0,
          'Birkaç tedarikçi var': 3,
          'Tedarikçi kolayca değiştirilebilir': 5,
        },
      ],
      [
        'Maliyet artışları fiyatlara yansıtılabiliyor mu?',
        { Yansıtılamıyor: 0, 'Gecikmeyle ya da kısmen': 3, 'Kısa sürede ve tamamen': 5 },
      ],
    ]),
    group('RAPOR', 'Raporlama', [
      [
        'Mali tabloların denetimi',
        { Denetlenmiyor: 0, 'Tam tasdik yapılıyor': 3, 'Bağımsız denetimden geçiyor': 5 },
      ],
      [
        'Ara dönem mizanı ne kadar sürede hazır oluyor?',
        { 'İki aydan geç': 0, 'Bir ila iki ayda': 3, 'Bir ay içinde': 5 },
      ],
      [
        'Bütçe ve nakit planı',
        {
          Hazırlanmıyor: 0,
          'Hazırlanıyor, gerçekleşenle karşılaştırılmıyor': 2,
          'Hazırlanıyor ve düzenli karşılaştırılıyor': 5,
        },
      ],
      [
        'Cari hesap mutabakatı ve stok sayımı',
        { Yapılmıyor: 0, 'Yalnız yıl sonunda': 3, 'En az üç ayda bir': 5 },
      ],
    ]),
    group('BANKA', 'Banka geçmişi', [
      [
        'Son iki yılda kredi ödemeleri',
        {
          '30 günü aşan gecikme ya da yapılandırma oldu': 0,
          '30 günü aşmayan gecikme oldu': 2,
          'Gecikme olmadı': 5,
        },
      ],
      [
        'Karşılıksız çek veya protestolu senet',
        { 'Son üç yılda var': 0, 'Üç yıldan eski ve ödenmiş': 3, 'Hiç olmadı': 5 },
      ],
      ['Vadesi geçmiş vergi veya SGK borcu', { Var: 0, 'Yapılandırıldı, düzenli ödeniyor': 2, Yok: 5 }],
      ['Ana bankayla çalışma süresi', { '2 yıldan az': 1, '2–5 yıl': 3, '5 yıldan fazla': 5 }],
    ]),
  ],
  'Bankaların kredi değerlendirmesinde sorduğu konulardan derlenmiştir; puanlar programın kendi ölçütüdür.',
  '2026-01-01',
);
