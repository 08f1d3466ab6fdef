/*
 * Turns the legal figures for research centres, technoparks, the venture capital duty, employee
 * shares and service centres into one flat list of dated seed items. Each entry names a code, a
 * label and a legal basis, then its versions, oldest first; rate, factor, lira and text fix the
 * value type and unit. The helper category gives each version its own record and closes an open
 * one on the day before its successor begins. The citation constants are more than labels, because
 * the article and the document type are read out of their wording.
 */
import {
  category,
  confirmed,
  factor,
  LEDGER_START,
  lira,
  rate,
  type Span,
  text,
  unconfirmed,
} from '../series.ts';

/**
 * The wording matters: articleOf takes the text from "md." up to a semicolon, so research('3/1')
 * yields the article "md. 3/1". The word "Kanun" makes the document type a law wherever a version
 * has no source of its own.
 */
const research = (article: string) => `5746 sayılı Kanun md. ${article}`;
/**
 * The word before "md." belongs to the article, which here comes out as "geçici md. 2".
 */
const TECHNOPARK = '4691 sayılı Kanun geçici md. 2';
const SERVICE_CENTRE = '4875 sayılı Kanun ek md. 1';
/**
 * Two laws share this basis. The article is cut at the semicolon, so the items carry only "md.
 * 3/2" as their article while the basis keeps both citations.
 */
const REMOTE = `${research('3/2')}; ${TECHNOPARK}`;
const VENTURE_DUTY = `${research('3/14')}; 4691 sayılı Kanun ek md. 3`;
/**
 * As a version's source this decides the document type in place of the basis. "Cumhurbaşkanı
 * Kararı" is matched before the plainer "Karar", which gives cb_karari and not diger.
 */
const DECISION_5806 = '5806 sayılı Cumhurbaşkanı Kararı';
const DECISIONS_7103 = '7103 ve 8004 sayılı Cumhurbaşkanı Kararı';

/** Both laws run out with 2028. */
const TERM: Span = [LEDGER_START, '2028-12-31'];

/**
 * The threshold, the rate and the cap of the duty change on the same days, so the dates stand here
 * once. For the threshold the result is 1000000 from 2022-01-01 to 2023-12-31, 2000000 from
 * 2024-01-01 to 2025-12-31, and 5000000 from 2026-01-01 with no end. A figure that stays the same
 * is still passed again, as the rate 0.03 is, because the last version has its own source.
 */
const ventureDuty = (from2022: string, from2024: string, from2026: string) => [
  confirmed(from2022, '2022-01-01'),
  unconfirmed(from2024, '2024-01-01'),
  unconfirmed(from2026, '2026-01-01', '10803 sayılı Cumhurbaşkanı Kararı (RG 31.12.2025)'),
];

/**
 * Keeps the exemption multiple and the claw-back scale in step: the first version of both ends on
 * 2026-06-03, the day before the second begins. Days before 2024-08-02 have no version.
 */
const employeeShares = (from2024: string, from2026: string) => [
  confirmed(from2024, '2024-08-02', '7524 sayılı Kanun md. 2'),
  confirmed(from2026, '2026-06-04', '7582 sayılı Kanun md. 3'),
];

/**
 * An explicit end is kept as written, even when another version follows. Whoever adds a version
 * after one dated with TERM must first shorten that span, or the two overlap and the seed test
 * fails. Leaving the end open lets the next version set it: in ARGE_UZAKTAN_BILISIM 0.75 ends on
 * 2023-03-31 and the first 1 on 2024-12-31. ARGE_UZAKTAN_DIGER is closed by hand on 2024-12-31 and
 * has no value after that. In the claw-back text, semicolons part the steps and "|" parts years
 * from share, so "6|0.75" means 0.75 up to six years.
 */
export const RESEARCH_SEEDS = category('arge', [
  rate('ARGE_INDIRIM_ORANI', 'Ar-Ge ve tasarım indirimi oranı', research('3/1'), confirmed('1', TERM)),
  rate(
    'ARGE_ARTIS_INDIRIM_ORANI',
    'Harcama artışında ek indirim oranı',
    research('3/1'),
    confirmed('0.50', TERM),
  ),
  rate(
    'ARGE_GOSTERGE_ARTIS_ESIGI',
    'Ek indirim için göstergede aranan artış',
    '2016/9092 sayılı BKK',
    unconfirmed('0.20'),
  ),
  factor(
    'ARGE_MERKEZI_ASGARI_PERSONEL',
    'Ar-Ge merkezinde en az personel',
    research('2 ve 4/6'),
    unconfirmed('15', LEDGER_START, '2016/9093 sayılı BKK'),
  ),
  factor(
    'ARGE_MERKEZI_ASGARI_PERSONEL_TASIT',
    'Ar-Ge merkezinde en az personel — bazı taşıt sektörleri',
    research('2 ve 4/6'),
    unconfirmed('30', LEDGER_START, '2016/9093 sayılı BKK'),
  ),
  factor(
    'TASARIM_MERKEZI_ASGARI_PERSONEL',
    'Tasarım merkezinde en az personel',
    research('2/k'),
    confirmed('10'),
  ),
  rate(
    'ARGE_STOPAJ_DOKTORA',
    'Gelir vergisi stopajı teşviki — doktora veya program alanında yüksek lisans',
    research('3/2'),
    confirmed('0.95', TERM),
  ),
  rate(
    'ARGE_STOPAJ_YUKSEK_LISANS',
    'Gelir vergisi stopajı teşviki — yüksek lisans veya program alanında lisans',
    research('3/2'),
    confirmed('0.90', TERM),
  ),
  rate(
    'ARGE_STOPAJ_DIGER',
    'Gelir vergisi stopajı teşviki — diğer personel',
    research('3/2'),
    confirmed('0.80', TERM),
  ),
  rate('TGB_STOPAJ_ORANI', 'Teknokentte gelir vergisi stopajı teşviki', TECHNOPARK, confirmed('1', TERM)),
  factor(
    'ARGE_UCRET_TAVAN_KATI',
    'Stopaj teşviki ve damga istisnasında ücret tavanı — brüt asgari ücretin katı',
    '7555 sayılı Kanun md. 11 ve 19',
    confirmed('40', '2025-08-01'),
  ),
  rate(
    'ARGE_SGK_ISVEREN_PAYI',
    'Bütçeden karşılanan işveren primi payı',
    research('3/3'),
    confirmed('0.50', TERM),
  ),
  rate('ARGE_DESTEK_PERSONELI_ORANI', 'Destek personeli üst sınırı', research('4/2'), confirmed('0.10')),
  rate(
    'TGB_DESTEK_PERSONELI_ORANI',
    'Teknokentte destek personeli üst sınırı',
    TECHNOPARK,
    confirmed('0.10'),
  ),
  rate(
    'TGB_DESTEK_PERSONELI_ORANI_KUCUK',
    'Teknokentte destek personeli üst sınırı — küçük firma',
    TECHNOPARK,
    confirmed('0.20'),
  ),
  factor(
    'TGB_KUCUK_FIRMA_PERSONEL',
    'Teknokentte küçük firmanın en çok personeli',
    TECHNOPARK,
    confirmed('15'),
  ),
  rate('TGB_KAZANC_ISTISNASI_ORANI', 'Teknokent kazanç istisnası oranı', TECHNOPARK, confirmed('1', TERM)),
  rate(
    'ARGE_UZAKTAN_KANUNI',
    'Merkez veya bölge dışında çalışma payı — karar yokken',
    REMOTE,
    confirmed('0.20'),
  ),
  rate(
    'ARGE_UZAKTAN_BILISIM',
    'Merkez veya bölge dışında çalışma payı — bilişim personeli',
    REMOTE,
    confirmed('0.75', '2022-07-21', DECISION_5806),
    confirmed('1', '2023-04-01', DECISIONS_7103),
    unconfirmed('1', 2025, '9368 sayılı Cumhurbaşkanı Kararı'),
    unconfirmed('1', 2026, '10766 sayılı Cumhurbaşkanı Kararı'),
  ),
  rate(
    'ARGE_UZAKTAN_DIGER',
    'Merkez veya bölge dışında çalışma payı — diğer personel',
    REMOTE,
    confirmed('0.75', '2022-07-21', DECISION_5806),
    confirmed('0.75', ['2023-04-01', '2024-12-31'], DECISIONS_7103),
  ),
  lira(
    'GIRISIM_YUKUMLULUK_ESIGI',
    'Girişim sermayesi yükümlülüğünün başladığı tutar',
    VENTURE_DUTY,
    ...ventureDuty('1000000', '2000000', '5000000'),
  ),
  rate(
    'GIRISIM_YUKUMLULUK_ORANI',
    'Girişim sermayesi yükümlülüğü oranı',
    VENTURE_DUTY,
    ...ventureDuty('0.02', '0.03', '0.03'),
  ),
  lira(
    'GIRISIM_YUKUMLULUK_TAVANI',
    'Girişim sermayesi yükümlülüğünün yıllık üst sınırı',
    VENTURE_DUTY,
    ...ventureDuty('20000000', '100000000', '100000000'),
  ),
  rate(
    'GIRISIM_YAPTIRIM_ORANI',
    'Yatırım yapılmadığında kaybedilen indirim veya istisna payı',
    VENTURE_DUTY,
    confirmed('0.20', '2022-01-01'),
  ),
  rate(
    'GIRISIM_YATIRIMCI_KAZANC_SINIRI',
    'Sermaye desteği indiriminin kazanca oranı üst sınırı',
    research('3/5'),
    confirmed('0.10'),
  ),
  rate(
    'GIRISIM_YATIRIMCI_OZSERMAYE_SINIRI',
    'Sermaye desteği indiriminin öz sermayeye oranı üst sınırı',
    research('3/5'),
    confirmed('0.20'),
  ),
  lira(
    'GIRISIM_YATIRIMCI_YILLIK_TAVAN',
    'Sermaye desteği indiriminin kanundaki yıllık üst sınırı',
    research('3/5'),
    confirmed('500000'),
  ),
  factor(
    'GIRISIM_PAY_ISTISNA_KATI',
    'Teknogirişim çalışanına verilen payda istisna — yıllık brüt ücretin katı',
    'GVK md. 17',
    ...employeeShares('1', '2'),
  ),
  text(
    'GIRISIM_PAY_GERI_ALMA',
    'Pay erken satılırsa geri alınan vergi (yıla kadar|oran)',
    'GVK md. 17',
    ...employeeShares('3|1;6|0.75;12|0.25', '2|1;4|0.75;6|0.25'),
  ),
  factor(
    'NITELIKLI_HIZMET_ASGARI_ULKE',
    'Nitelikli hizmet merkezinde en az ülke sayısı',
    SERVICE_CENTRE,
    confirmed('3', '2026-06-04', '7582 sayılı Kanun md. 6'),
  ),
  rate(
    'NITELIKLI_HIZMET_YURTDISI_HASILAT_ORANI',
    'Nitelikli hizmet merkezinde aranan yurt dışı ilişkili hasılat oranı',
    SERVICE_CENTRE,
    confirmed('0.80', '2026-06-04', '7582 sayılı Kanun md. 6'),
  ),
]);
