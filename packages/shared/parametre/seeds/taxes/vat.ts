/*
 * Builds the VAT seeds: the three rates, the money thresholds for withholding and refunds, a
 * refund rate, a closing date, a holding period and one withholding share for each kind of supply.
 * Most series are written out with their values in order of start date. The withholding shares
 * come from a table of tuples that is mapped to rate series and spread in at the end. Values
 * without a start date are either the earliest of their series or its sole value.
 */
import { category, confirmed, date, lira, rate, unconfirmed, years } from '../series.ts';

/**
 * Basis of the three VAT rates. The decision that changed two of them is cited on the new values
 * instead, so the basis holds for the older values as well.
 */
const RATES = 'KDVK md. 28; 2007/13033 sayılı BKK';
const DECISION_7346 = '7346 sayılı Cumhurbaşkanı Kararı (RG 07.07.2023, 32241)';
const COMMUNIQUE_50 = '50 Seri No.lu Tebliğ (RG 10.02.2024, 32456)';

/**
 * A row holds the key, the share of the VAT that is withheld, the section of the communiqué and
 * the name. Shares are fractions in text form and go to rate unchanged, unlike the decimals used
 * elsewhere. With 200 of VAT and a share of 7/10, the buyer withholds 140 and the seller declares
 * 60. The key must be unique, but the section need not be: freight at 2/10 and shuttle transport
 * at 5/10 both stand in 2.1.3.2.11.
 */
const WITHHOLDING_KINDS = [
  [
    'YAPIM_MUHENDISLIK',
    '4/10',
    '2.1.3.2.1',
    'Yapım işleriyle birlikte ifa edilen mühendislik-mimarlık ve etüt-proje hizmetleri',
  ],
  ['ETUT_PLAN_PROJE', '9/10', '2.1.3.2.2', 'Etüt, plan-proje, danışmanlık, denetim ve benzeri hizmetler'],
  [
    'BAKIM_ONARIM',
    '7/10',
    '2.1.3.2.3',
    'Makine, teçhizat, demirbaş ve taşıtlara ait tadil, bakım ve onarım hizmetleri',
  ],
  ['YEMEK_ORGANIZASYON', '5/10', '2.1.3.2.4', 'Yemek servis ve organizasyon hizmetleri'],
  ['ISGUCU_TEMIN', '9/10', '2.1.3.2.5', 'İşgücü temin hizmetleri (özel güvenlik dâhil)'],
  ['YAPI_DENETIM', '9/10', '2.1.3.2.6', 'Yapı denetim hizmetleri'],
  [
    'FASON_TEKSTIL',
    '7/10',
    '2.1.3.2.7',
    'Fason tekstil ve konfeksiyon işleri, çanta ve ayakkabı dikim işleri',
  ],
  [
    'TURISTIK_MUSTERI',
    '9/10',
    '2.1.3.2.8',
    'Turistik mağazalara verilen müşteri bulma ve götürme hizmetleri',
  ],
  ['SPOR_KULUBU', '9/10', '2.1.3.2.9', 'Spor kulüplerinin yayın, reklam ve isim hakkı gelirleri'],
  ['TEMIZLIK_BAHCE', '9/10', '2.1.3.2.10', 'Temizlik, çevre ve bahçe bakım hizmetleri'],
  ['YUK_TASIMA', '2/10', '2.1.3.2.11', 'Yük taşımacılığı hizmeti'],
  ['SERVIS_TASIMA', '5/10', '2.1.3.2.11', 'Servis taşımacılığı hizmeti'],
  ['BASKI_BASIM', '7/10', '2.1.3.2.12', 'Her türlü baskı ve basım hizmetleri'],
  ['DIGER_HIZMET', '5/10', '2.1.3.2.13', 'Diğer hizmetler'],
  ['TICARI_REKLAM', '3/10', '2.1.3.2.15', 'Ticari reklam hizmetleri'],
  ['KULCE_METAL', '7/10', '2.1.3.3.1', 'Külçe metal teslimleri'],
  ['BAKIR_CINKO', '7/10', '2.1.3.3.2', 'Bakır, çinko, alüminyum ve kurşun ürünlerinin teslimi'],
  ['HURDA_ATIK', '7/10', '2.1.3.3.3', 'Hurda ve atık teslimi'],
  ['HURDADAN_HAMMADDE', '9/10', '2.1.3.3.4', 'Hurda ve atıklardan elde edilen hammadde teslimi'],
  ['PAMUK_TIFTIK', '9/10', '2.1.3.3.5', 'Pamuk, tiftik, yün, yapağı ile ham post ve deri teslimleri'],
  ['AGAC_ORMAN', '5/10', '2.1.3.3.6', 'Ağaç ve orman ürünleri teslimi'],
  ['DIGER_TESLIM', '2/10', '2.1.3.3.7', 'Diğer teslimler'],
  ['DEMIR_CELIK', '5/10', '2.1.3.3.8', 'Demir-çelik ürünlerinin teslimi'],
] as const;

/**
 * The general rate and the list II rate change on the same day: 2023-07-09 still has 0.18 and
 * 0.08, 2023-07-10 has 0.20 and 0.10. The 6900 limit is given as a pair of first and last day
 * because it began in March 2024; 9900 follows on the next day, the start of 2025. In the date and
 * years series the first argument is the value itself, so 2030-12-31 is the closing day and not a
 * start.
 */
export const VAT_SEEDS = category('kdv', [
  rate(
    'KDV_ORANI_GENEL',
    'KDV genel oranı',
    RATES,
    confirmed('0.18'),
    confirmed('0.20', '2023-07-10', DECISION_7346),
  ),
  rate(
    'KDV_ORANI_LISTE_2',
    'KDV oranı — (II) sayılı liste',
    RATES,
    confirmed('0.08'),
    confirmed('0.10', '2023-07-10', DECISION_7346),
  ),
  rate('KDV_ORANI_LISTE_1', 'KDV oranı — (I) sayılı liste', RATES, confirmed('0.01')),
  lira(
    'KDV_TEVKIFAT_ALT_SINIRI',
    'KDV tevkifatı yapılmayan bedel sınırı (KDV dahil)',
    'KDVGUT I/C-2.1.3.4.1',
    unconfirmed('2000', '2021-07-01', '36 Seri No.lu Tebliğ'),
    confirmed('6900', ['2024-03-01', '2024-12-31'], COMMUNIQUE_50),
    confirmed('9900', 2025, COMMUNIQUE_50),
    confirmed('12000', 2026, COMMUNIQUE_50),
  ),
  lira(
    'KDV_TEVKIFAT_YAPIM_SINIRI',
    'Yapım işlerinde KDV mükelleflerinin tevkifat yaptığı bedel (KDV dahil)',
    'KDVGUT I/C-2.1.3.2.1',
    confirmed('5000000', '2021-03-01'),
  ),
  lira(
    'KDV_IADE_ALT_SINIRI',
    'İndirimli oranda iade edilmeyecek tutar',
    'KDVK md. 29/2; KDVGUT III/B-3',
    confirmed('25700', 2022),
    confirmed('57300', 2023),
    confirmed('90800', 2024),
    confirmed('130700', 2025),
    confirmed('164000', 2026),
  ),
  lira(
    'KDV_IADE_ASGARI_TALEP',
    'Tek başına değerlendirilmeyen KDV iadesinin üst sınırı',
    'KDVK md. 32; KDVGUT IV/A-1.7',
    confirmed('2000', '2023-02-01', '6775 sayılı Cumhurbaşkanı Kararı'),
    confirmed('10000', '2025-04-01', '9582 sayılı Cumhurbaşkanı Kararı'),
  ),
  rate(
    'KDV_IADE_IMALATCI_IHRACAT_ORANI',
    'İmalatçının ihracat bedeline göre isteyebileceği KDV iadesinin oranı',
    'KDVK md. 32; KDVGUT II/A-1.1.4.2',
    confirmed('0.10'),
  ),
  date(
    'KDV_TECIL_TERKIN_SON_TARIH',
    'Dahilde işlemede tecil-terkin uygulamasının son günü',
    'KDVK geçici md. 17',
    confirmed('2030-12-31'),
  ),
  years(
    'KDV_ISTISNA_MAKINE_ELDE_TUTMA_YIL',
    'KDV istisnasıyla alınan makinenin elde tutulacağı takvim yılı sayısı',
    'KDVK md. 13/m',
    unconfirmed('3'),
  ),
  ...WITHHOLDING_KINDS.map(([kind, share, section, name]) =>
    rate(`KDV_TEVKIFAT_${kind}`, `KDV tevkifatı — ${name}`, `KDVGUT I/C-${section}`, confirmed(share)),
  ),
]);
