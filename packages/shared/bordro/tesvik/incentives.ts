// The employment incentives of the social security institution. The order of an incentive's conditions is part of
// the stored answers' identifiers: a new condition goes to the end.

/** How an incentive's amount is found. */
export type AmountRule =
  /** The Treasury's points themselves. */
  | { kind: 'puan' }
  /** The employer's share, or the ledger's fraction of it, on the premium base or on its floor. */
  | { kind: 'isveren-payi'; on: 'kazanc' | 'taban' }
  /** Both sides' SGK and unemployment premiums on the floor. */
  | { kind: 'tum-primler' }
  /** Both sides' SGK premiums on the floor, with one point only of the short-term branch. */
  | { kind: 'odenek-alan' }
  | { kind: 'oran'; abroad?: boolean }
  | { kind: 'gunluk' };

/**
 * An incentive is data only: texts to show, a rule that picks the formula, and the codes under
 * which the formula finds its values in the ledger. The rule and the codes have to fit each other.
 * In the table the 'gunluk' entries carry a daily amount code, the 'oran' and 'odenek-alan'
 * entries carry a rate code, and 'isveren-payi' works with or without a rate code.
 */
export interface SgkIncentive {
  /**
   * Tells the entries apart, so it has to be unique in the table. The SGK code can't do that: both
   * culture entries declare 55225. It is text because some keys begin with a zero or are words.
   */
  key: string;
  /** What the premium declaration carries. */
  sgkCode: string | null;
  name: string;
  legalBasis: string;
  /**
   * A condition put in the middle would push each one behind it to another place. In 14857
   * FILED_AND_PAID is third, and a new sentence before it would make it fourth, so that answers
   * already stored would no longer belong to it.
   */
  conditions: readonly string[];
  /**
   * A sentence for the reader, not a number of months to calculate with: some depend on the
   * insured's age or on the region in the certificate.
   */
  duration: string;
  /**
   * Until when the law itself applies, also as free text. A date that changes here has to be
   * changed in the conditions too where they repeat it, as 06111 does with its last day of hiring.
   */
  validity: string;
  /**
   * True where the month's point reduction (POINTS_KEY) can't be had beside this incentive. An
   * entry that leaves it out counts as combinable.
   */
  notCombinableWithPoints: boolean;
  rule: AmountRule;
  /**
   * What the value means depends on the rule: a fraction of the employer's share for
   * 'isveren-payi', the short-term branch's rate for 'odenek-alan', the reduction's own rate for
   * 'oran'. Null with 'isveren-payi' stands for the whole share, as in 06111.
   */
  rateCode: string | null;
  /**
   * Set on the two 'gunluk' entries and null on the others, whose amounts come from premiums or
   * rates and not from a sum per day.
   */
  dailyAmountCode: string | null;
  /** Why the amount may be another one. */
  doubt: string | null;
}

/**
 * The sentences that several incentives share are constants, so that they read the same
 * everywhere. Their place differs from entry to entry: this one is first in 05510 and eighth in
 * 06111.
 */
const PRIVATE_EMPLOYER = 'İşveren özel sektör işverenidir.';
/**
 * Filing in time and paying in time are one condition with one answer. Splitting it would add a
 * condition in the middle of most lists and shift those behind it.
 */
const FILED_AND_PAID = 'Prim bildirgeleri yasal süresinde verilir, primler süresinde ödenir.';
/**
 * A debt alone doesn't fail this one: it is also met when the debt is restructured and the
 * instalments are paid regularly. It is separate from FILED_AND_PAID, and some entries ask for
 * only one of the two: 14857 for timely filing, 05746 for no arrears.
 */
const NO_ARREARS =
  'Ödenmemiş prim, idari para cezası ve gecikme borcu yoktur veya borç yapılandırılmış ve düzenli ödenmektedir.';
/**
 * Worded as something that has not been found, so that a yes speaks for the incentive, as it does
 * for the positive sentences.
 */
const NO_UNDECLARED =
  'Kayıt dışı sigortalı çalıştırıldığı veya sahte sigortalı bildirildiği tespit edilmemiştir.';
/**
 * Work exempted from the tender law is shut out as well, not just work that was tendered under it.
 */
const NO_TENDER =
  'İş, ihale mevzuatına göre ya da ondan istisna tutularak yapılan bir kamu alımı veya yapım işi değildir.';
/**
 * Exported, so other modules can refer to this exact sentence. An entry should use the constant
 * and not retype the words, or a later change would reach one copy and miss the other. 05510
 * doesn't list it; its last condition says the same within a longer sentence.
 */
export const NOT_PENSIONER = 'Sigortalı sosyal güvenlik destek primine tabi değildir.';
/**
 * The reverse of what 06486 asks for, which is an insured person sent to work abroad. Nobody can
 * therefore meet 06486 and an incentive with this condition for the same work.
 */
export const NOT_ABROAD = 'Sigortalı yurt dışında çalışmaz.';
/**
 * States the rates of both stages and tests nothing, yet it holds the fourth place in both culture
 * lists and can't be dropped without moving the fifth. The amounts come from the ledger through
 * rateCode, so a change of rate has to be made in this text as well.
 */
const CULTURE_RATES =
  'Yatırım aşamasında en çok üç yıl işveren hissesinin %50’si, işletme aşamasında en çok yedi yıl %25’i karşılanır.';
/**
 * Goes into validity and speaks of the law, while WHILE_MET goes into duration and speaks of one
 * insured person. 15921 shows the difference: the law has no end date, but the support lasts only
 * as long as the remaining unemployment benefit.
 */
const OPEN_ENDED = 'Bitiş tarihi yok.';
const WHILE_MET = 'Şartlar sağlandığı sürece.';

/**
 * Makes the fields that have a default optional and keeps the others required. Partial alone would
 * also let an entry go without its rule or its conditions; the intersection with the Omit half
 * prevents that.
 */
type Entry = Omit<
  SgkIncentive,
  'sgkCode' | 'rateCode' | 'dailyAmountCode' | 'notCombinableWithPoints' | 'doubt'
> &
  Partial<SgkIncentive>;

/**
 * The entry is spread last, so what it states wins over the defaults. A key of digits only is also
 * the SGK code: '06111' gives '06111', 'asgari-ucret-destegi' gives null, and '55225-isletme'
 * would give null too if its entry didn't state '55225' itself. A field passed explicitly as
 * undefined would overwrite its default.
 */
const incentive = (entry: Entry): SgkIncentive => ({
  sgkCode: /^\d+$/.test(entry.key) ? entry.key : null,
  rateCode: null,
  dailyAmountCode: null,
  doubt: null,
  notCombinableWithPoints: false,
  ...entry,
});

/**
 * Used twice in the 25510 entry, as its doubt and as its sixth condition, so a change of wording
 * shows in both places.
 */
const DECREE_9903 =
  'Hesap, 9903 sayılı Kararın 1.-5. bölge oranıyla yapılır; 6. bölgede ve eski belgelerde destek daha yüksek olabilir, süre de farklıdır.';

/**
 * The incentive that notCombinableWithPoints refers to, and the one entry with the rule 'puan'.
 * The leading zero is part of the key: 5510 as a number would match nothing.
 */
export const POINTS_KEY = '05510';
/**
 * Found on the premium base's floor, whatever the wage is. It is the one entry that carries a
 * doubt, since the certificate may grant more than the calculated rate.
 */
export const INVESTMENT_SUPPORT_KEY = '25510';
/**
 * Unlike the investment support, it is found on the premium base itself, so it grows with the wage
 * up to the ceiling.
 */
export const ARGE_SUPPORT_KEY = '05746';

/**
 * To read an entry, start from its rule: 03294 has 'isveren-payi' on 'taban' without a rate code,
 * which means the employer's whole share on the floor. The culture incentive stands here twice
 * because its two stages have different rates, durations and last conditions. Some conditions only
 * inform, such as the one that says the minimum wage support needs no application.
 */
export const SGK_INCENTIVES: readonly SgkIncentive[] = [
  incentive({
    key: POINTS_KEY,
    name: 'Malullük, yaşlılık ve ölüm sigortası işveren hissesinden puan indirimi',
    legalBasis: '5510 md. 81/1-(ı) ve geçici md. 108',
    rule: { kind: 'puan' },
    conditions: [
      PRIVATE_EMPLOYER,
      FILED_AND_PAID,
      NO_ARREARS,
      NO_UNDECLARED,
      NO_TENDER,
      'Sosyal güvenlik destek primine tabi çalışanlara ve yurt dışında çalışanlara uygulanmaz; imalat sektöründe puan daha yüksektir.',
    ],
    duration: WHILE_MET,
    validity: OPEN_ENDED,
  }),
  incentive({
    key: '06486',
    name: 'Yurt dışına götürülen veya gönderilen sigortalılar için genel sağlık sigortası primi indirimi',
    legalBasis: '5510 md. 81/1-(i)',
    rule: { kind: 'oran', abroad: true },
    rateCode: 'SGK_YURTDISI_INDIRIM_ORANI',
    notCombinableWithPoints: true,
    conditions: [
      PRIVATE_EMPLOYER,
      'Sigortalı, yurt içindeki işyerinden işverenin yurt dışındaki işyerinde çalıştırılmak üzere götürülmüş veya gönderilmiştir.',
      FILED_AND_PAID,
      NO_ARREARS,
      NO_TENDER,
      NOT_PENSIONER,
      'İşyeri yatırım teşvik belgesine bağlı prim desteğinden (5510 ek md. 2) yararlanmaz.',
      NO_UNDECLARED,
    ],
    duration: WHILE_MET,
    validity: OPEN_ENDED,
  }),
  incentive({
    key: '06111',
    name: 'Genç, kadın ve mesleki belge sahibi olanların istihdamına yönelik teşvik',
    legalBasis: '4447 geçici md. 10',
    rule: { kind: 'isveren-payi', on: 'kazanc' },
    conditions: [
      'Sigortalı 01.03.2011 ile 31.12.2026 arasında işe alınmıştır.',
      'Sigortalı işe girişte 18 yaşından büyüktür.',
      'Sigortalı işe alındığı tarihten önceki altı ayda işsizdir.',
      'Sigortalı, işe alındığı tarihten önceki altı ayın ortalama sigortalı sayısına ilave olarak çalıştırılır.',
      'Sigortalı kadındır, 29 yaşını doldurmamış erkektir, mesleki belge sahibidir veya İŞKUR’a kayıtlı işsizdir.',
      FILED_AND_PAID,
      NO_ARREARS,
      PRIVATE_EMPLOYER,
      NO_TENDER,
      NOT_PENSIONER,
      NOT_ABROAD,
      NO_UNDECLARED,
    ],
    duration: 'Yaşa, cinsiyete, mesleki belgeye ve İŞKUR kaydına göre en çok 54 ay.',
    validity: '31.12.2026’ya kadar işe alınanlar için.',
  }),
  incentive({
    key: '14857',
    name: 'Engelli sigortalı istihdamına yönelik teşvik',
    legalBasis: '4857 md. 30',
    rule: { kind: 'isveren-payi', on: 'taban' },
    conditions: [
      'Sigortalı engellidir ve engel oranı sağlık kurulu raporuyla belgelenmiştir.',
      PRIVATE_EMPLOYER,
      FILED_AND_PAID,
    ],
    duration: 'Sigortalı çalıştığı sürece.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: ARGE_SUPPORT_KEY,
    name: 'Ar-Ge, tasarım ve destek personeli için işveren hissesi desteği',
    legalBasis: '5746 md. 3/3',
    rule: { kind: 'isveren-payi', on: 'kazanc' },
    rateCode: 'ARGE_SGK_ISVEREN_PAYI',
    conditions: [
      'Sigortalı Ar-Ge, tasarım veya (kota içinde) destek personelidir.',
      'Sigortalı Ar-Ge veya tasarım merkezinde, destekli bir projede ya da teknoloji geliştirme bölgesinde fiilen çalışır.',
      'Desteğe konu kazanç, sigortalının bu çalışmalar karşılığı aldığı ücrettir.',
      NO_ARREARS,
    ],
    duration: WHILE_MET,
    validity: '31.12.2028’e kadar.',
  }),
  incentive({
    key: '15921',
    name: 'İşsizlik ödeneği alanların istihdamına yönelik teşvik',
    legalBasis: '4447 md. 50',
    rule: { kind: 'odenek-alan' },
    rateCode: 'SGK_KISA_VADELI_ORANI',
    notCombinableWithPoints: true,
    conditions: [
      'Sigortalı 01.10.2009’dan sonra işe alınmıştır.',
      'Sigortalı işe girdiği tarihte işsizlik ödeneği almaktadır.',
      'Sigortalı, işsizlik ödeneğine hak kazanmadan önce son çalıştığı işyerinde işe alınmamıştır.',
      'Sigortalı, işe alındığı tarihten önceki altı ayın ortalama sigortalı sayısına ilave olarak çalıştırılır.',
      NOT_PENSIONER,
      FILED_AND_PAID,
    ],
    duration: 'Sigortalının kalan işsizlik ödeneği süresi kadar.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: '02828',
    name: 'Sosyal hizmetlerden faydalanan çocukların istihdamına yönelik teşvik',
    legalBasis: '2828 ek md. 1',
    rule: { kind: 'tum-primler' },
    notCombinableWithPoints: true,
    conditions: [
      'Sigortalı 19.02.2014’ten sonra işe alınmıştır.',
      'Sigortalı, 2828 sayılı Kanunun ek 1. maddesine göre istihdam hakkından yararlanabileceklerdendir ve bu hakkı kamuda kullanmamıştır.',
      PRIVATE_EMPLOYER,
      FILED_AND_PAID,
    ],
    duration: '60 ay.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: '03294',
    name: 'Sosyal yardım alanların istihdamına yönelik teşvik',
    legalBasis: '3294 ek md. 5',
    rule: { kind: 'isveren-payi', on: 'taban' },
    notCombinableWithPoints: true,
    conditions: [
      'Sigortalı 26.04.2016’dan sonra işe alınmıştır.',
      'Sigortalı, işe girişten önceki bir yıl içinde nakdi düzenli sosyal yardım almış bir hanede oturur.',
      'Sigortalı işe girişte İŞKUR’a kayıtlı işsizdir.',
      'Sigortalı, bir önceki yılın ortalama sigortalı sayısına ilave olarak çalıştırılır.',
      FILED_AND_PAID,
      NO_ARREARS,
      NOT_PENSIONER,
      NO_TENDER,
    ],
    duration: '12 ay.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: '55225',
    name: 'Kültür yatırımlarında işveren hissesi teşviki (yatırım aşaması)',
    legalBasis: '5225 md. 5/c',
    rule: { kind: 'isveren-payi', on: 'kazanc' },
    rateCode: 'SGK_KULTUR_TESVIK_ORANI',
    conditions: [
      'İşyerinin kültür yatırım belgesi veya kültür girişim belgesi vardır.',
      'İşveren kurumlar vergisi mükellefidir ve sigortalılar belgeli yatırım veya girişimde çalışır.',
      FILED_AND_PAID,
      CULTURE_RATES,
      'Belgeli yatırım henüz yatırım aşamasındadır.',
    ],
    duration: 'En çok 3 yıl.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: '55225-isletme',
    sgkCode: '55225',
    name: 'Kültür girişimlerinde işveren hissesi teşviki (işletme aşaması)',
    legalBasis: '5225 md. 5/c',
    rule: { kind: 'isveren-payi', on: 'kazanc' },
    rateCode: 'SGK_KULTUR_TESVIK_ORANI_ISLETME',
    conditions: [
      'İşyerinin kültür yatırım belgesi veya kültür girişim belgesi vardır.',
      'İşveren kurumlar vergisi mükellefidir ve sigortalılar belgeli yatırım veya girişimde çalışır.',
      FILED_AND_PAID,
      CULTURE_RATES,
      'Belgeli yatırım veya girişim işletme aşamasındadır.',
    ],
    duration: 'En çok 7 yıl.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: INVESTMENT_SUPPORT_KEY,
    name: 'Yatırım teşvik belgeli yatırımlarda işveren hissesi desteği',
    legalBasis: '5510 ek md. 2',
    rule: { kind: 'isveren-payi', on: 'taban' },
    rateCode: 'TESVIK_SGK_ISVEREN_PAYI',
    doubt: DECREE_9903,
    conditions: [
      'Yatırım teşvik belgesinde sigorta primi işveren hissesi desteği vardır.',
      'Belgenin tamamlama vizesi yapılmıştır.',
      'Destekten yararlanan sigortalı sayısı belgedeki ilave istihdamı aşmaz.',
      FILED_AND_PAID,
      NO_ARREARS,
      DECREE_9903,
      PRIVATE_EMPLOYER,
      NOT_PENSIONER,
      NOT_ABROAD,
      NO_UNDECLARED,
    ],
    duration: 'Belgedeki bölgeye ve programa göre.',
    validity: OPEN_ENDED,
  }),
  incentive({
    key: 'asgari-ucret-destegi',
    name: 'Asgari ücret desteği',
    legalBasis: '5510 geçici md. 112',
    rule: { kind: 'gunluk' },
    dailyAmountCode: 'ASGARI_UCRET_DESTEGI_GUNLUK',
    conditions: [
      'Sigortalı uzun vadeli sigorta kollarına tabidir.',
      'Desteklenen gün sayısı, önceki yılın aynı ayında kazanç sınırının altında bildirilen gün sayısını aşamaz.',
      'Sigortalı sayısı, önceki yıl en az bildirim yapılan aydakinin altına düşmemiştir.',
      NO_ARREARS,
      'Destek başvuru gerektirmez; SGK tarafından izleyen ayların prim borcundan mahsup edilir.',
      PRIVATE_EMPLOYER,
      FILED_AND_PAID,
      NO_UNDECLARED,
    ],
    duration: 'Yılın her ayı için.',
    validity: '2026 yılı için.',
  }),
  incentive({
    key: 'turizm-ucret-destegi',
    name: 'Turizm işletmelerine ücret desteği',
    legalBasis: '4447 geçici md. 36',
    rule: { kind: 'gunluk' },
    dailyAmountCode: 'SGK_TURIZM_DESTEGI_GUNLUK',
    conditions: [
      'İşyeri, 2634 sayılı Kanuna göre turizm işletmesi belgeli, özel sektöre ait bir konaklama tesisidir.',
      'Tesis, destek istenen ayda faaliyettedir.',
      'Sigortalı bu tesiste çalışır ve uzun vadeli sigorta kollarına tabidir.',
      'Destek prim borcundan mahsup edilir; gelir, gider veya maliyet sayılmaz.',
      'Destek, diğer teşvik ve indirimlerden sonra ödenecek prim tutarını aşamaz.',
      FILED_AND_PAID,
      NO_ARREARS,
      NO_UNDECLARED,
      'Destekten yararlanmak için işletme kapatılıp yeniden açılmamış, ilişkili şirketler arasında istihdam kaydırılmamıştır.',
      NOT_PENSIONER,
      NOT_ABROAD,
      'Sigortalı yabancı uyruklu değildir.',
    ],
    duration: 'Mayıs–Aralık 2026 ayları için.',
    validity: '01.05.2026 – 31.12.2026.',
  }),
  incentive({
    key: 'cok-tehlikeli-issizlik',
    name: 'Çok tehlikeli işyerlerinde işsizlik sigortası primi teşviki',
    legalBasis: '4447 ek md. 4',
    rule: { kind: 'oran' },
    rateCode: 'ISSIZLIK_COK_TEHLIKELI_INDIRIMI',
    conditions: [
      'İşyeri çok tehlikeli sınıftadır.',
      'İşyerinde ondan fazla çalışan vardır.',
      'Son üç yılda ölümlü veya sürekli iş göremezlikle sonuçlanan iş kazası olmamıştır.',
    ],
    duration: '36 ay.',
    validity: OPEN_ENDED,
  }),
];

/** Shown for information; never evaluated. */
export const EXPIRED_INCENTIVES: readonly { code: string; name: string; status: string }[] = [
  {
    code: '17103 / 27103',
    name: 'İlave istihdam teşviki',
    status:
      'Sona erdi (31.12.2022). 4447 geçici md. 19 kapsamı 01.01.2018–31.12.2020 idi; 3248 sayılı CB Kararı (RG 02.12.2020/31322) ile 31.12.2022’ye uzatıldı. 7256 s. Kanunla verilen 31.12.2023’e uzatma yetkisi kullanılmadı; 12 ve 18 aylık destek süreleri de 2023 içinde tükendi.',
  },
  {
    code: '46486 / 56486 / 66486',
    name: 'İlave 6 puanlık indirim (sosyo-ekonomik gelişmişlik)',
    status:
      'Sona erdi (31.12.2021). Son uzatma 3579 sayılı CB Kararı (RG 24.02.2021/31405 2. mük.) ile 2021 yılı içindi; 2022’den itibaren uzatılmadı.',
  },
  {
    code: '05510 (4/b)',
    name: 'Genç girişimci Bağ-Kur prim teşviki',
    status:
      'Yürürlükten kalktı (01.01.2026). 5510 md. 81/1-(k) bendi 7566 s. Kanun md. 23 ile kaldırıldı (RG 19.12.2025/33112). GVK mükerrer md. 20 gelir vergisi istisnası devam ediyor.',
  },
  {
    code: '06645',
    name: 'İşbaşı eğitim programını tamamlayanların istihdamı',
    status:
      '4447 geçici md. 15 kapsamında İŞKUR’ca 31.12.2016’ya kadar başlatılan programlar için geçerliydi; azami yararlanma süresi dolmuştur.',
  },
];

/**
 * The points, the plain rates and the daily amounts are left out, so 05510 gives false and 06111
 * gives true; an unknown key gives false as well. The compiler doesn't ask for a new kind of rule
 * to be added here: until it is, its incentives count as not paying the employer's premium.
 */
const OF_EMPLOYERS_PREMIUM: readonly AmountRule['kind'][] = ['isveren-payi', 'tum-primler', 'odenek-alan'];

/** Whether an incentive pays the employer's premium, which nothing pays a second time in a month. */
export const paysEmployersPremium = (key: string): boolean =>
  SGK_INCENTIVES.some((one) => one.key === key && OF_EMPLOYERS_PREMIUM.includes(one.rule.kind));
