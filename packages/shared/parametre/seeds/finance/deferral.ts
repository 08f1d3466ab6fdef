/*
 * Lists the interest, longest terms, unsecured limits and security rates for deferring public
 * debts, as series in one category. Codes with 48 and 48A keep the general rules apart from those
 * for compliant debtors, so a calculation must take its values from one group. Where a value
 * changed, the series has one version for each start day, oldest first.
 */
import { category, confirmed, factor, lira, months, rate, unconfirmed } from '../series.ts';

const ARTICLE_48 = '6183 sayılı Kanun md. 48';
const ARTICLE_48A = '6183 sayılı Kanun md. 48/A';
/**
 * Source of both the raised unsecured limit and the security rate, which therefore start on the
 * same day.
 */
const DECISION_11414 = '11414 sayılı Cumhurbaşkanı Kararı (RG 33279)';
const HARDSHIP = '2018/11284 sayılı BKK (RG 24.02.2018)';

/**
 * The special interest rate has a code of its own because its closed span lies within the time of
 * the 0.39 rate and would overlap it in one series. The unsecured limit of 1,000,000 starts nine
 * days before the 10,000,000 one; under the latter, a debt of 12,000,000 leaves 2,000,000 above
 * the limit, and at 0.50 the security is 1,000,000. The hardship ratios hold no direction: their
 * labels tell that cash and liquidity are upper bounds and leverage is a lower one.
 */
export const DEFERRAL_SEEDS = category('tecil', [
  rate(
    'TECIL_FAIZI_YILLIK',
    'Tecil faizi oranı (yıllık)',
    ARTICLE_48,
    confirmed('0.12', '2010-10-21', 'Tahsilat Genel Tebliği Seri C, Sıra No. 2'),
    confirmed('0.22', '2018-09-06', 'Tahsilat Genel Tebliği Seri C, Sıra No. 3'),
    confirmed('0.19', '2019-10-25', 'Tahsilat Genel Tebliği Seri C, Sıra No. 4'),
    confirmed('0.15', '2019-12-30', 'Tahsilat Genel Tebliği Seri C, Sıra No. 5'),
    confirmed('0.24', '2022-07-21', 'Tahsilat Genel Tebliği Seri C, Sıra No. 6'),
    confirmed('0.36', '2023-11-14', 'Tahsilat Genel Tebliği Seri C, Sıra No. 7'),
    confirmed('0.48', '2024-05-21', 'Tahsilat Genel Tebliği Seri C, Sıra No. 8'),
    confirmed('0.39', '2025-11-13', 'Tahsilat Genel Tebliği Seri C, Sıra No. 9'),
  ),
  rate(
    'TECIL_FAIZI_OZEL_YILLIK',
    'Bu tarihlerde yapılan başvurulara özel tecil faizi oranı (yıllık)',
    ARTICLE_48,
    confirmed('0.29', ['2026-06-16', '2026-08-31'], 'Tahsilat Genel Tebliği Seri B, Sıra No. 20 (RG 33282)'),
  ),
  months(
    'TECIL_48_AZAMI_SURE_AY',
    'Azami tecil süresi',
    ARTICLE_48,
    confirmed('36'),
    confirmed('72', '2026-06-04', '7582 sayılı Kanun md. 1'),
  ),
  lira(
    'TECIL_48_TEMINATSIZ_TUTAR',
    'Teminatsız tecil edilebilecek tutar',
    ARTICLE_48,
    confirmed('1000000', '2026-06-04', '7582 sayılı Kanun md. 1'),
    confirmed('10000000', '2026-06-13', DECISION_11414),
  ),
  rate(
    'TECIL_48_TEMINAT_ORANI',
    'Teminatsız tutarı aşan kısım için teminat oranı',
    ARTICLE_48,
    confirmed('0.50', '2026-06-13', DECISION_11414),
  ),
  months(
    'TECIL_48A_AZAMI_SURE_AY',
    'Uyumlu borçlularda azami tecil süresi',
    ARTICLE_48A,
    confirmed('36', '2018-01-01'),
  ),
  months(
    'TECIL_48A_UZATILABILIR_SURE_AY',
    'Uyumlu borçlularda kararla çıkarılabilecek tecil süresi',
    ARTICLE_48A,
    confirmed('60', '2018-01-01'),
  ),
  lira(
    'TECIL_48A_TEMINATSIZ_TUTAR',
    'Uyumlu borçlularda teminatsız tecil edilebilecek tutar',
    ARTICLE_48A,
    confirmed('500000', '2018-01-01'),
  ),
  rate(
    'TECIL_48A_TEMINAT_ORANI',
    'Uyumlu borçlularda aşan kısım için teminat oranı',
    ARTICLE_48A,
    confirmed('0.25', '2018-01-01'),
  ),
  factor(
    'TECIL_48A_NAKIT_ORANI_ESIK',
    'Çok zor durum — en çok nakit oranı',
    ARTICLE_48A,
    unconfirmed('0.1', '2018-01-01', HARDSHIP),
  ),
  factor(
    'TECIL_48A_LIKIDITE_ORANI_ESIK',
    'Çok zor durum — en çok likidite oranı',
    ARTICLE_48A,
    unconfirmed('0.7', '2018-01-01', HARDSHIP),
  ),
  factor(
    'TECIL_48A_KALDIRAC_ORANI_ESIK',
    'Çok zor durum — en az kaldıraç oranı',
    ARTICLE_48A,
    unconfirmed('0.7', '2018-01-01', HARDSHIP),
  ),
]);
