/*
 * Builds the income tax withholding seeds, all of them rates written as fractions. Rent,
 * self-employment, royalties, construction and dividends come first, followed by bank deposits.
 * Lira deposits are split into three series by maturity that share their start dates, so a new
 * decision has to be entered in each of them.
 */
import { category, confirmed, rate, unconfirmed } from '../series.ts';

const DEPOSITS = 'GVK geçici md. 67; 2006/10731 sayılı BKK';
/**
 * One citation for both decisions, since the values that use it run through a single period from
 * 2025-07-09 to 2026-12-31.
 */
const DEPOSIT_DECISIONS = '10041 (RG 09.07.2025) ve 11444 (RG 20.06.2026) sayılı Cumhurbaşkanı Kararı';

/**
 * On each date the longer maturity has the lower lira rate, as with 0.15, 0.12 and 0.10 from
 * 2025-02-01. A six-month deposit opened on 2025-01-31 takes 0.10, one opened a day later 0.15.
 * The longest maturity repeats 0.10 from 2025-07-09 because its source and confirmation change
 * there, though the rate does not.
 */
export const WITHHOLDING_SEEDS = category('stopaj', [
  rate('STOPAJ_KIRA', 'İş yeri kirası stopajı', 'GVK md. 94/5-a; 2009/14592 sayılı BKK', confirmed('0.20')),
  rate(
    'STOPAJ_SERBEST_MESLEK_ORANI',
    'Serbest meslek stopajı',
    'GVK md. 94/2-b; 2009/14592 sayılı BKK',
    confirmed('0.20'),
  ),
  rate(
    'STOPAJ_TELIF',
    'Telif kazancı stopajı (GVK md. 18)',
    'GVK md. 94/2-a; 2009/14592 sayılı BKK',
    unconfirmed('0.17'),
  ),
  rate(
    'STOPAJ_YILLARA_YAYGIN_INSAAT',
    'Yıllara yaygın inşaat stopajı',
    'GVK md. 94/3; KVK md. 15/1-a',
    unconfirmed('0.05', '2021-03-01'),
  ),
  rate(
    'STOPAJ_KAR_PAYI',
    'Kâr payı stopajı',
    'GVK md. 94/6-b',
    unconfirmed('0.10', '2021-12-22'),
    confirmed('0.15', '2024-12-22', '9286 sayılı Cumhurbaşkanı Kararı (RG 22.12.2024)'),
  ),
  // A deposit takes the rate of the day on which it was opened or renewed.
  rate(
    'STOPAJ_MEVDUAT_TL_6AY',
    'TL mevduat stopajı — 6 aya kadar vadeli',
    DEPOSITS,
    unconfirmed('0.05'),
    confirmed('0.075', '2024-05-01'),
    confirmed('0.10', '2024-11-01'),
    unconfirmed('0.15', '2025-02-01'),
    confirmed('0.175', ['2025-07-09', '2026-12-31'], DEPOSIT_DECISIONS),
  ),
  rate(
    'STOPAJ_MEVDUAT_TL_1YIL',
    'TL mevduat stopajı — 1 yıla kadar vadeli',
    DEPOSITS,
    unconfirmed('0.03'),
    confirmed('0.05', '2024-05-01'),
    confirmed('0.075', '2024-11-01'),
    unconfirmed('0.12', '2025-02-01'),
    confirmed('0.15', ['2025-07-09', '2026-12-31'], DEPOSIT_DECISIONS),
  ),
  rate(
    'STOPAJ_MEVDUAT_TL_UZUN',
    'TL mevduat stopajı — 1 yıldan uzun vadeli',
    DEPOSITS,
    unconfirmed('0'),
    confirmed('0.025', '2024-05-01'),
    confirmed('0.05', '2024-11-01'),
    unconfirmed('0.10', '2025-02-01'),
    confirmed('0.10', ['2025-07-09', '2026-12-31'], DEPOSIT_DECISIONS),
  ),
  rate(
    'STOPAJ_MEVDUAT_DOVIZ',
    'Döviz mevduatı stopajı',
    'GVK geçici md. 67',
    unconfirmed('0.25', '2024-05-01'),
  ),
]);
