/*
 * Supplies the revaluation rates, the yearly consumer price change and the monthly producer price
 * index as series of one category. Most of the work is for the index: a compact table with a line
 * of figures for each year is unfolded into one version a month, each with its own closed span.
 * The quarterly rates get their spans from the same date helper.
 */
import { isoFromUtcMs } from '../../../dates/iso-date.ts';
import { category, confirmed, factor, rate, type Span, unconfirmed } from '../series.ts';

const REVALUATION = 'VUK mükerrer md. 298/B';

/** From January on. */
const PRODUCER_PRICES = {
  2005: '114.83 114.81 117.25 119.62 119.23 119.64 119.33 121.40 123.40 124.22 121.40 121.14',
  2006: '123.51 123.83 124.14 126.54 130.05 135.28 136.45 135.43 135.11 135.73 135.33 135.16',
  2007: '135.09 136.37 137.70 138.80 139.34 139.19 139.28 140.47 141.90 141.71 142.98 143.19',
  2008: '143.80 147.48 152.16 159.00 162.37 162.90 164.93 161.07 159.63 160.54 160.49 154.80',
  2009: '155.16 156.97 157.43 158.45 158.37 159.86 158.74 159.40 160.38 160.84 162.92 163.98',
  2010: '164.94 167.68 170.94 174.96 172.95 172.08 171.81 173.79 174.67 176.78 176.23 178.54',
  2011: '182.75 185.90 188.17 189.32 189.61 189.62 189.57 192.91 195.89 199.03 200.32 202.33',
  2012: '203.10 202.91 203.64 203.81 204.89 201.83 201.20 201.71 203.79 204.15 207.54 207.29',
  2013: '206.91 206.65 208.33 207.27 209.34 212.39 214.50 214.59 216.48 217.97 219.31 221.74',
  2014: '229.10 232.27 233.98 234.18 232.96 233.09 234.79 235.78 237.79 239.97 237.65 235.84',
  2015: '236.61 239.46 241.97 245.42 248.15 248.78 247.99 250.43 254.25 253.74 250.13 249.31',
  2016: '250.67 250.16 251.17 252.47 256.21 257.27 257.81 258.01 258.77 260.94 266.16 274.09',
  2017: '284.99 288.59 291.58 293.79 295.31 295.52 297.65 300.18 300.90 306.04 312.21 316.48',
  2018: '319.60 328.17 333.21 341.88 354.85 365.60 372.06 396.62 439.78 443.78 432.55 422.94',
  2019: '424.86 425.26 431.98 444.85 456.74 457.16 452.63 449.96 450.55 451.31 450.97 454.08',
  2020: '462.42 464.64 468.69 474.69 482.02 485.37 490.33 501.85 515.13 533.44 555.18 568.27',
  2021: '583.38 590.52 614.93 641.63 666.79 693.54 710.61 730.28 741.58 780.45 858.43 1022.25',
  2022: '1129.03 1210.60 1321.90 1423.27 1548.01 1652.75 1738.21 1780.05 1865.09 2011.13 2026.08 2021.19',
  2023: '2105.17 2138.04 2147.44 2164.94 2179.02 2320.72 2511.75 2659.60 2749.98 2803.29 2882.04 2915.02',
  2024: '3035.59 3149.03 3252.79 3369.98 3435.96 3483.25 3550.88 3610.51 3659.84 3707.10 3731.43 3746.52',
  2025: '3861.33 3943.01 4017.30 4128.19 4230.69 4334.94 4409.73 4518.89 4632.89 4708.20 4747.63 4783.04',
  2026: '4910.53 5029.76 5145.36 5308.46 5454.58 5552.52 5637.14 5781.74 5901.26 5998.51',
};
/**
 * Figures before this year are marked unconfirmed, so the 2009 line is the last such one; moving
 * the year changes the mark of whole years.
 */
const FIRST_CONFIRMED_YEAR = 2010;

/**
 * Months count from 1 here but from 0 in Date.UTC, hence first - 1. The end needs no such step:
 * day 0 of the following month is the last day of this one, so February 2024 gives 2024-02-01 to
 * 2024-02-29.
 */
const monthsOf = (year: number, first: number, last: number): Span => [
  isoFromUtcMs(Date.UTC(year, first - 1, 1)),
  isoFromUtcMs(Date.UTC(year, last, 0)),
];
/**
 * The third quarter runs from month 3 * 3 - 2 = 7 to month 9, so from 1 July to 30 September.
 */
const quarter = (year: number, number: number) => monthsOf(year, number * 3 - 2, number * 3);

/**
 * Integer-like keys are listed in ascending order, so the versions come out oldest first whatever
 * the order of the table's lines.
 */
const producerPrices = Object.entries(PRODUCER_PRICES).flatMap(([key, indices]) => {
  const year = Number(key);
  const mark = year < FIRST_CONFIRMED_YEAR ? unconfirmed : confirmed;
  // The place in the line is the month. A figure left out would shift the later ones a month back,
  // and a double space would add an empty value; a year in progress simply ends early, as 2026
  // does after October.
  return indices.split(' ').map((value, index) => mark(value, monthsOf(year, index + 1, index + 1)));
});

/**
 * Rates are fractions, so 1.2293 means 122.93%. The quarterly ones rise within the year and must
 * not be added up: 2025 goes 0.033, 0.0923, 0.166 and 0.2549, and the last equals that year's
 * yearly rate.
 */
export const INDEX_SEEDS = category('endeks', [
  // Dated by the year that it is declared for; it raises the next year's amounts.
  rate(
    'YENIDEN_DEGERLEME_ORANI',
    'Yeniden değerleme oranı',
    REVALUATION,
    unconfirmed('0.0558', 2015),
    unconfirmed('0.0383', 2016),
    unconfirmed('0.1447', 2017),
    unconfirmed('0.2373', 2018),
    unconfirmed('0.2258', 2019),
    unconfirmed('0.0911', 2020, '521 Sıra No.lu VUK Genel Tebliği (RG 28.11.2020)'),
    unconfirmed('0.362', 2021),
    unconfirmed('1.2293', 2022, '542 Sıra No.lu VUK Genel Tebliği'),
    confirmed('0.5846', 2023, '554 Sıra No.lu VUK Genel Tebliği'),
    confirmed('0.4393', 2024, '574 Sıra No.lu VUK Genel Tebliği'),
    confirmed('0.2549', 2025, '585 Sıra No.lu VUK Genel Tebliği (RG 27.11.2025, 33090)'),
    confirmed('0.2783', 2026, '599 Sıra No.lu VUK Genel Tebliği (RG 24.11.2026, 33440)'),
  ),
  rate(
    'YENIDEN_DEGERLEME_ORANI_GECICI',
    'Geçici vergi dönemi yeniden değerleme oranı',
    REVALUATION,
    unconfirmed('0.3363', quarter(2022, 1), '59 sayılı Kurumlar Vergisi Sirküleri'),
    unconfirmed('0.6112', quarter(2022, 2), '60 sayılı Kurumlar Vergisi Sirküleri'),
    unconfirmed('0.9293', quarter(2022, 3), '61 sayılı Kurumlar Vergisi Sirküleri'),
    confirmed('0.0877', quarter(2023, 1), '62 sayılı Kurumlar Vergisi Sirküleri'),
    unconfirmed('0.1895', quarter(2023, 2), '63 sayılı Kurumlar Vergisi Sirküleri'),
    unconfirmed('0.348', quarter(2023, 3)),
    unconfirmed('0.0755', quarter(2024, 1), '65 sayılı Kurumlar Vergisi Sirküleri'),
    unconfirmed('0.222', quarter(2024, 2)),
    unconfirmed('0.3414', quarter(2024, 3)),
    unconfirmed('0.033', quarter(2025, 1)),
    unconfirmed('0.0923', quarter(2025, 2)),
    unconfirmed('0.166', quarter(2025, 3)),
    unconfirmed('0.2549', quarter(2025, 4), '71 sayılı Kurumlar Vergisi Sirküleri'),
    unconfirmed('0.0419', quarter(2026, 1)),
    unconfirmed('0.1151', quarter(2026, 2)),
    unconfirmed('0.1964', quarter(2026, 3)),
    unconfirmed('0.2783', quarter(2026, 4), '599 Sıra No.lu VUK Genel Tebliği'),
  ),
  rate(
    'TUFE_YILLIK',
    'Yıllık TÜFE değişimi',
    'TÜİK Tüketici Fiyat Endeksi, önceki yılın aynı ayına göre',
    unconfirmed('0.6477', '2023-12-01'),
    unconfirmed('0.4438', '2024-12-01'),
    unconfirmed('0.3089', '2025-12-01'),
    confirmed('0.2977', ['2026-10-01', '2026-12-31']),
  ),
  factor(
    'YI_UFE',
    'Yurt içi üretici fiyat endeksi (2003=100)',
    'TÜİK Yurt İçi Üretici Fiyat Endeksi',
    ...producerPrices,
  ),
]);
