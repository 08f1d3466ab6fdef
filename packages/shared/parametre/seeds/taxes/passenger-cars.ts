// The purchase limits are those of the year of acquisition, so they reach back as far as a car is still depreciated.
import { GV_2023, GV_2024, GV_2025, GV_2026 } from '../citations.ts';
import { category, confirmed, lira, rate, unconfirmed, years } from '../series.ts';

/**
 * These three citations back the 2020, 2021 and 2022 values of the four lira limits below. From
 * 2023 on the limits cite the shared GV_ constants, so a new year needs a constant there and not
 * another one here.
 */
const GV_310 = '310 Seri No.lu Gelir Vergisi Genel Tebliği';
const GV_313 = '313 Seri No.lu Gelir Vergisi Genel Tebliği';
const GV_317 = '317 Seri No.lu Gelir Vergisi Genel Tebliği';
/**
 * Stands as the legal basis of two series, the useful life and the normal rate, and not as the
 * source of a single value.
 */
const USEFUL_LIVES = '333 Sıra No.lu VUK Genel Tebliği, liste sırası 6.1';

/**
 * The four limits run from 2020 to 2026 without a gap, so a new year adds one entry to each. A car
 * bought in 2022, for example, keeps 230000 without taxes or 430000 with them in later years too.
 * The expense rate is 0.70 in both of its entries; the split at 2025 marks where the value becomes
 * confirmed, not a change. Useful life and normal rate must agree: 1 / 5 years = 0.20.
 */
export const PASSENGER_CAR_SEEDS = category('binek_otomobil', [
  lira(
    'BINEK_AYLIK_KIRA_HADDI',
    'Binek otomobil aylık kira haddi',
    'GVK md. 40/1 ve 68/5',
    unconfirmed('5500', 2020, GV_310),
    unconfirmed('6000', 2021, GV_313),
    unconfirmed('8000', 2022, GV_317),
    unconfirmed('17000', 2023, GV_2023),
    unconfirmed('26000', 2024, GV_2024),
    confirmed('37000', 2025, GV_2025),
    confirmed('46000', 2026, GV_2026),
  ),
  lira(
    'BINEK_OTV_KDV_HADDI',
    'Binek otomobilde gider yazılabilecek ÖTV ve KDV haddi',
    'GVK md. 40/1 ve 68/5',
    unconfirmed('140000', 2020, GV_310),
    unconfirmed('150000', 2021, GV_313),
    unconfirmed('200000', 2022, GV_317),
    unconfirmed('440000', 2023, GV_2023),
    unconfirmed('690000', 2024, GV_2024),
    confirmed('990000', 2025, GV_2025),
    confirmed('1200000', 2026, GV_2026),
  ),
  lira(
    'BINEK_AMORTISMAN_HADDI_VERGISIZ',
    'Binek otomobil amortisman haddi — ÖTV ve KDV hariç',
    'GVK md. 40/7 ve 68/4',
    unconfirmed('160000', 2020, GV_310),
    unconfirmed('170000', 2021, GV_313),
    unconfirmed('230000', 2022, GV_317),
    unconfirmed('500000', 2023, GV_2023),
    unconfirmed('790000', 2024, GV_2024),
    confirmed('1100000', 2025, GV_2025),
    confirmed('1380000', 2026, GV_2026),
  ),
  lira(
    'BINEK_AMORTISMAN_HADDI_VERGILI',
    'Binek otomobil amortisman haddi — ÖTV ve KDV dahil veya ikinci el',
    'GVK md. 40/7 ve 68/4',
    unconfirmed('300000', 2020, GV_310),
    unconfirmed('320000', 2021, GV_313),
    unconfirmed('430000', 2022, GV_317),
    unconfirmed('950000', 2023, GV_2023),
    unconfirmed('1500000', 2024, GV_2024),
    confirmed('2100000', 2025, GV_2025),
    confirmed('2600000', 2026, GV_2026),
  ),
  rate(
    'BINEK_GIDER_INDIRIM_ORANI',
    'Binek otomobil cari gider indirim oranı',
    'GVK md. 40/5 ve 68/5',
    unconfirmed('0.70', '2020-01-01'),
    confirmed('0.70', '2025-01-01'),
  ),
  years('BINEK_FAYDALI_OMUR', 'Binek otomobil faydalı ömrü', USEFUL_LIVES, unconfirmed('5', '2020-01-01')),
  rate(
    'BINEK_AMORTISMAN_ORANI',
    'Binek otomobil normal amortisman oranı',
    USEFUL_LIVES,
    unconfirmed('0.20', '2020-01-01'),
  ),
]);
