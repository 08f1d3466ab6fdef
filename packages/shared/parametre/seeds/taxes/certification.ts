/*
 * Lists the thresholds, time limits and penalties for certification reports as dated seed items.
 * Most amounts are tied to one calendar year and lapse with it, while the time limits stay open
 * until a later version.
 */
import { category, confirmed, days, lira, months, rate, text, unconfirmed } from '../series.ts';

/**
 * "Tebliği" is matched before "Kanun", so the items count as a communiqué. There is no "md." in
 * the text, which leaves their article null.
 */
const COMMUNIQUE_49 = '3568 sayılı Kanun 49 Sıra No.lu Genel Tebliği (RG 30.12.2025)';

export const CERTIFICATION_SEEDS = category('ymm_tasdik', [
  lira(
    'TEBLIG49_ESIK_KALEM',
    'Tasdik eşiği — tek istisna veya indirim',
    COMMUNIQUE_49,
    unconfirmed('500000', 2025),
  ),
  lira(
    'TEBLIG49_ESIK_TOPLAM',
    'Tasdik eşiği — istisna ve indirimlerin toplamı',
    COMMUNIQUE_49,
    unconfirmed('1000000', 2025),
  ),
  lira(
    'TEBLIG49_ESIK_32_INDIRIM',
    'Tasdik eşiği — KVK md. 32/6, 7 ve 8 vergi indirimi',
    COMMUNIQUE_49,
    unconfirmed('200000', 2025),
  ),
  months(
    'TEBLIG49_RAPOR_SURESI_AY',
    'Tasdik raporunun beyanname süresinden sonra verilme süresi',
    COMMUNIQUE_49,
    unconfirmed('2', '2025-01-01'),
  ),
  days(
    'VUK_TASDIK_EK_SURE_GUN',
    'Verilmeyen tasdik raporu için tanınan ek süre',
    'VUK mükerrer md. 227',
    confirmed('60'),
  ),
  rate(
    'VUK_TASDIK_RAPORU_CEZA_ORANI',
    'Geç verilen tasdik raporunda ceza oranı',
    'VUK md. 353/11',
    confirmed('0.05', 2026),
  ),
  // The code names another article than the one that holds the penalty.
  text(
    'VUK_MUK355_TASDIK_RAPORU_CEZASI',
    'Geç verilen tasdik raporunda cezanın alt ve üst sınırı',
    'VUK md. 353/11',
    confirmed('400000|4000000', 2026),
  ),
]);
