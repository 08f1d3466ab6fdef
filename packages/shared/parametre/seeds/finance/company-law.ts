/*
 * Lists the company law thresholds, minimum capitals and tender ratios as one category of
 * parameter series. A series gives its code, label and legal basis, then its versions with a value
 * and, where stated, a start day and a source of their own.
 */
import { category, confirmed, date, factor, lira, rate, unconfirmed } from '../series.ts';

const DECISION_7887 = '7887 sayılı Cumhurbaşkanı Kararı';
const TENDERS = '4734 sayılı Kanunun uygulama yönetmelikleri';

/**
 * The two capital loss thresholds are fractions because 2/3 has no finite decimal form. In
 * ASGARI_SERMAYE_SON_TARIH the first date is the value, the deadline itself, and the second is the
 * day from which that deadline applies.
 */
export const COMPANY_LAW_SEEDS = category('ticaret', [
  rate('TTK376_YARI_ESIK', 'Sermaye kaybında ilk eşik', 'TTK md. 376/1', confirmed('1/2')),
  rate('TTK376_UCTEIKI_ESIK', 'Sermaye kaybında ikinci eşik', 'TTK md. 376/2', confirmed('2/3')),
  date(
    'TTK376_GECICI_MADDE_SON_TARIH',
    'Kur farkı zararlarının sermaye kaybı hesabı dışında tutulabileceği son gün',
    'TTK 376 Tebliği geçici md. 1 (RG 10.12.2025, 33103)',
    confirmed('2026-12-31'),
  ),
  lira(
    'ASGARI_SERMAYE_AS',
    'Anonim şirkette en az sermaye',
    'TTK md. 332',
    confirmed('250000', '2024-01-01', DECISION_7887),
  ),
  lira(
    'ASGARI_SERMAYE_AS_KAYITLI',
    'Kayıtlı sermaye sisteminde en az başlangıç sermayesi',
    'TTK md. 332',
    confirmed('500000', '2024-01-01', DECISION_7887),
  ),
  lira(
    'ASGARI_SERMAYE_LTD',
    'Limited şirkette en az sermaye',
    'TTK md. 580',
    confirmed('50000', '2024-01-01', DECISION_7887),
  ),
  date(
    'ASGARI_SERMAYE_SON_TARIH',
    'En az sermayeye ulaşmak için son gün',
    'TTK geçici md. 15',
    confirmed('2026-12-31', '2024-05-29', '7511 sayılı Kanun'),
  ),
  factor('IHALE_CARI_ORAN_MIN', 'İhalede en az cari oran', TENDERS, unconfirmed('0.75')),
  factor('IHALE_OZKAYNAK_ORAN_MIN', 'İhalede en az öz kaynak oranı', TENDERS, unconfirmed('0.15')),
  factor(
    'IHALE_KV_BANKA_ORAN_MAX',
    'İhalede kısa vadeli banka borçlarının öz kaynağa oranı üst sınırı',
    TENDERS,
    unconfirmed('0.50'),
  ),
]);
