// The dates are those of the accounting period.
import { category, confirmed, factor, LEDGER_START, rate, unconfirmed, years } from '../series.ts';

/**
 * Reductions marked "puan" are points to subtract: 0.05 takes a rate of 0.25 to 0.20, not to 95 %
 * of it. KV_URETIM_INDIRIMI is such a reduction and ends on 2026-12-31; from the next day
 * KV_URETIM_ORANI gives a full rate, 0.125, under another code, so a reader must treat the two
 * differently. GECICI_VERGI_DONEM_SAYISI shows an end set by the successor: 3 runs to 2024-12-31,
 * then 4 applies. The yearly TCMB_TICARI_KREDI_FAIZ has no value after 2025 until a version is
 * added.
 */
export const CORPORATE_TAX_SEEDS = category('kurumlar_vergisi', [
  rate(
    'KV_ORANI',
    'Kurumlar vergisi oranı',
    'KVK md. 32/1',
    confirmed('0.25', '2023-01-01', '7456 sayılı Kanun (RG 15.07.2023)'),
  ),
  rate(
    'KV_ORANI_FINANS',
    'Kurumlar vergisi oranı — banka ve finans kurumları',
    'KVK md. 32/1',
    confirmed('0.30', '2023-01-01', '7456 sayılı Kanun (RG 15.07.2023)'),
  ),
  rate(
    'KV_ORANI_YID_KOI',
    'Kurumlar vergisi oranı — yap-işlet-devret ve kamu-özel iş birliği şirketleri',
    'KVK md. 32/1',
    confirmed('0.30', '2025-01-01', '7524 sayılı Kanun md. 35'),
  ),
  factor(
    'GECICI_VERGI_DONEM_SAYISI',
    'Bir yıldaki geçici vergi dönemi sayısı',
    'GVK mükerrer md. 120',
    confirmed('3', '2022-01-01', '7338 sayılı Kanun md. 9'),
    confirmed('4', '2025-01-01', '7566 sayılı Kanun md. 2 (RG 19.12.2025)'),
  ),
  rate('KV_IHRACAT_INDIRIMI', 'İhracat kazancında oran indirimi (puan)', 'KVK md. 32/7', confirmed('0.05')),
  rate(
    'KV_URETIM_INDIRIMI',
    'Üretim kazancında oran indirimi (puan)',
    'KVK md. 32/8',
    unconfirmed('0.01', ['2022-01-01', '2026-12-31'], '7351 sayılı Kanun md. 15'),
  ),
  rate(
    'KV_URETIM_ORANI',
    'Üretim ve zirai kazançta kurumlar vergisi oranı',
    'KVK md. 32/8',
    confirmed('0.125', '2027-01-01', '7582 sayılı Kanun md. 8 (RG 04.06.2026, 33270)'),
  ),
  rate(
    'KV_HALKA_ARZ_INDIRIMI',
    'İlk halka arzda oran indirimi (puan)',
    'KVK md. 32/6',
    confirmed('0.02', LEDGER_START, '7256 sayılı Kanun md. 35'),
  ),
  rate(
    'AKV_ORANI',
    'Yurt içi asgari kurumlar vergisi oranı',
    'KVK md. 32/C',
    confirmed('0.10', '2025-01-01', '7524 sayılı Kanun md. 36'),
  ),
  factor(
    'AKV_MUAF_DONEM_SAYISI',
    'Yeni kurumda asgari vergi uygulanmayan dönem sayısı',
    'KVK md. 32/C-5',
    confirmed('3', '2025-01-01'),
  ),
  years('KV_ZARAR_MAHSUP_YILI', 'Geçmiş yıl zararlarının mahsup süresi', 'KVK md. 9', confirmed('5')),
  rate(
    'FGK_KKEG_ORANI',
    'Finansman gider kısıtlaması oranı',
    'KVK md. 11/1-i',
    unconfirmed('0.10', '2021-01-01', '3490 sayılı Cumhurbaşkanı Kararı'),
  ),
  factor('ORTULU_SERMAYE_KATI', 'Örtülü sermaye sınırı — öz sermayenin katı', 'KVK md. 12/1', confirmed('3')),
  rate(
    'NAKDI_SERMAYE_INDIRIM_ORANI',
    'Nakdi sermaye artışı faiz indirimi oranı',
    'KVK md. 10/1-ı',
    confirmed('0.50'),
  ),
  rate(
    'NAKDI_SERMAYE_INDIRIM_ORANI_YD',
    'Nakdi sermaye artışı faiz indirimi oranı — yurt dışından getirilen nakit',
    'KVK md. 10/1-ı',
    confirmed('0.75'),
  ),
  factor(
    'NAKDI_SERMAYE_DONEM_SAYISI',
    'Nakdi sermaye artışı indiriminin dönem sayısı',
    'KVK md. 10/1-ı',
    confirmed('5', LEDGER_START, '7417 sayılı Kanun md. 49'),
  ),
  rate(
    'TCMB_TICARI_KREDI_FAIZ',
    'TCMB ticari kredi faiz oranı (nakdi sermaye artışı indirimi)',
    'KVK md. 10/1-ı',
    unconfirmed('0.5311', 2023),
    confirmed('0.5558', 2024),
    confirmed('0.4534', 2025),
  ),
  rate(
    'KV_SINAI_MULKIYET_ISTISNASI',
    'Patentli buluş kazancı istisnası oranı',
    'KVK md. 5/B',
    confirmed('0.50'),
  ),
  rate(
    'KV_HIZMET_IHRACATI_INDIRIMI',
    'Hizmet ihracatı kazanç indirimi oranı',
    'KVK md. 10/1-ğ; GVK md. 89/13',
    unconfirmed('0.80', '2023-01-01', '7491 sayılı Kanun'),
    unconfirmed('1', '2026-01-01', '11257 sayılı Cumhurbaşkanı Kararı (RG 30.04.2026, 33239)'),
  ),
]);
