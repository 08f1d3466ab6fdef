/*
 * Lists the rates of the two levies on loans, BSMV and KKDF, as series of one category, split by
 * kind of loan, currency and term. Each series holds its rate as a fraction, and a rate that
 * changed has a further version with a later start.
 */
import { category, confirmed, rate, unconfirmed } from '../series.ts';

const FUND = '88/12944 sayılı Karar';

/**
 * Zero rates are written out because a code without a version would be reported as missing by
 * ParameterReader instead of being read as no levy. The foreign currency loans from abroad form
 * bands by average term: below one year 0.03, below two 0.01, below three 0.005, from three on 0.
 * An average of 18 months thus belongs to KKDF_YURTDISI_DOVIZ_2YIL.
 */
export const LOAN_TAX_SEEDS = category('kredi_vergileri', [
  rate(
    'BSMV_TICARI',
    'BSMV — ticari kredi faizi ve masrafları',
    '6802 sayılı Kanun md. 33; 98/11591 sayılı BKK',
    unconfirmed('0.05'),
  ),
  rate(
    'BSMV_TUKETICI',
    'BSMV — tüketici kredisi',
    '6802 sayılı Kanun md. 33',
    unconfirmed('0.15', '2023-07-07', '7345 sayılı Cumhurbaşkanı Kararı (RG 32241)'),
  ),
  rate('BSMV_KONUT', 'BSMV — konut kredisi', '6802 sayılı Kanun md. 29/y', unconfirmed('0')),
  rate(
    'BSMV_KAMBIYO',
    'BSMV — döviz satışı',
    '6802 sayılı Kanun md. 33',
    confirmed('0.002', '2020-09-30', '3031 sayılı Cumhurbaşkanı Kararı'),
  ),
  rate('KKDF_TUKETICI', 'KKDF — tüketici kredisi', FUND, confirmed('0.15')),
  rate('KKDF_TICARI', 'KKDF — TL ticari kredi', FUND, confirmed('0')),
  rate('KKDF_KONUT', 'KKDF — konut kredisi', FUND, unconfirmed('0')),
  rate(
    'KKDF_TICARI_DOVIZ',
    'KKDF — yurt içi döviz ve altın ticari kredisi',
    FUND,
    confirmed('0'),
    confirmed('0.01', '2025-07-19', '10094 sayılı Cumhurbaşkanı Kararı (RG 18.07.2025, 32959)'),
  ),
  rate('KKDF_YURTDISI_TL_1YIL', 'KKDF — yurt dışından TL kredi, 1 yıla kadar', FUND, unconfirmed('0.01')),
  rate('KKDF_YURTDISI_TL_UZUN', 'KKDF — yurt dışından TL kredi, 1 yıldan uzun', FUND, unconfirmed('0')),
  rate(
    'KKDF_YURTDISI_DOVIZ_1YIL',
    'KKDF — yurt dışından döviz kredisi, ortalama vade 1 yıldan kısa',
    FUND,
    unconfirmed('0.03'),
  ),
  rate(
    'KKDF_YURTDISI_DOVIZ_2YIL',
    'KKDF — yurt dışından döviz kredisi, ortalama vade 2 yıldan kısa',
    FUND,
    unconfirmed('0.01'),
  ),
  rate(
    'KKDF_YURTDISI_DOVIZ_3YIL',
    'KKDF — yurt dışından döviz kredisi, ortalama vade 3 yıldan kısa',
    FUND,
    unconfirmed('0.005'),
  ),
  rate(
    'KKDF_YURTDISI_DOVIZ_UZUN',
    'KKDF — yurt dışından döviz kredisi, ortalama vade 3 yıl ve üstü',
    FUND,
    unconfirmed('0'),
  ),
  rate('KKDF_VADELI_ITHALAT', 'KKDF — vadeli ithalat', FUND, unconfirmed('0.06')),
]);
