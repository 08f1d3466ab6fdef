/*
 * Builds the income tax tariff and the exemptions, limits and caps around it as dated seed items.
 * Limits that the law uses in more than one place are kept as shared version lists and spread into
 * each parameter, so one edit moves them together. Yearly amounts are bound to a calendar year,
 * while plain rates run on without an end. The seed test recomputes the running tax from these
 * rates and limits, so a wrong figure in the first four brackets shows there.
 */
import { GV_2023, GV_2024, GV_2025, GV_2026 } from '../citations.ts';
import { category, confirmed, lira, rate, unconfirmed } from '../series.ts';

const TARIFF = 'GVK md. 103';

// Two exemptions follow these limits of the tariff.
const SECOND_LIMIT = [
  unconfirmed('150000', 2023, GV_2023),
  confirmed('230000', 2024, GV_2024),
  confirmed('330000', 2025, GV_2025),
  confirmed('400000', 2026, GV_2026),
];
/**
 * Serves both the third limit of the wage tariff and GV_MESKEN_ISTISNASI_GELIR_SINIRI, the income
 * at which the rent exemption falls away. A change meant for one of them alone needs a list of its
 * own.
 */
const THIRD_WAGE_LIMIT = [
  unconfirmed('550000', 2023, GV_2023),
  confirmed('870000', 2024, GV_2024),
  confirmed('1200000', 2025, GV_2025),
  confirmed('1500000', 2026, GV_2026),
];

/**
 * The five rates become GV_TARIFE_ORAN_1 to GV_TARIFE_ORAN_5 from their position, so their order
 * must follow the brackets. Each has two versions with the same value: 2023 keeps its unverified
 * mark, and the confirmed one runs from 2024-01-01 without an end. The limits instead stop with
 * their year: after 2026-12-31 the rates still resolve but the limits do not, so a new year needs
 * a new version of each limit, including the shared lists.
 */
export const INCOME_TAX_SEEDS = category('gelir_vergisi', [
  ...['0.15', '0.20', '0.27', '0.35', '0.40'].map((value, index) =>
    rate(
      `GV_TARIFE_ORAN_${index + 1}`,
      `Gelir vergisi tarifesi ${index + 1}. dilim oranı`,
      TARIFF,
      unconfirmed(value, 2023),
      confirmed(value, '2024-01-01'),
    ),
  ),
  lira(
    'GV_TARIFE_DILIM_1',
    'Gelir vergisi tarifesi 1. dilim üst sınırı',
    TARIFF,
    unconfirmed('70000', 2023, GV_2023),
    confirmed('110000', 2024, GV_2024),
    confirmed('158000', 2025, GV_2025),
    confirmed('190000', 2026, GV_2026),
  ),
  lira('GV_TARIFE_DILIM_2', 'Gelir vergisi tarifesi 2. dilim üst sınırı', TARIFF, ...SECOND_LIMIT),
  lira(
    'GV_TARIFE_DILIM_3',
    'Gelir vergisi tarifesi 3. dilim üst sınırı',
    TARIFF,
    unconfirmed('370000', 2023, GV_2023),
    confirmed('580000', 2024, GV_2024),
    confirmed('800000', 2025, GV_2025),
    confirmed('1000000', 2026, GV_2026),
  ),
  lira(
    'GV_TARIFE_DILIM_3_UCRET',
    'Gelir vergisi ücret tarifesi 3. dilim üst sınırı',
    TARIFF,
    ...THIRD_WAGE_LIMIT,
  ),
  lira(
    'GV_TARIFE_DILIM_4',
    'Gelir vergisi tarifesi 4. dilim üst sınırı',
    TARIFF,
    unconfirmed('1900000', 2023, GV_2023),
    confirmed('3000000', 2024, GV_2024),
    confirmed('4300000', 2025, GV_2025),
    confirmed('5300000', 2026, GV_2026),
  ),
  lira(
    'GV_MESKEN_KIRA_ISTISNASI',
    'Mesken kira geliri istisnası',
    'GVK md. 21',
    confirmed('21000', 2023, GV_2023),
    confirmed('33000', 2024, GV_2024),
    confirmed('47000', 2025, GV_2025),
    confirmed('58000', 2026, GV_2026),
  ),
  lira(
    'GV_MESKEN_ISTISNASI_GELIR_SINIRI',
    'Mesken kira istisnasının kalktığı gayrisafi gelir',
    'GVK md. 21',
    ...THIRD_WAGE_LIMIT,
  ),
  rate('GV_GOTURU_GIDER_ORANI', 'Kira gelirinde götürü gider oranı', 'GVK md. 74', confirmed('0.15')),
  lira(
    'GV_GENC_GIRISIMCI_ISTISNASI',
    'Genç girişimci kazanç istisnası',
    'GVK mükerrer md. 20',
    ...SECOND_LIMIT,
  ),
  lira(
    'GV_DEGER_ARTISI_ISTISNASI',
    'Değer artışı kazancı istisnası',
    'GVK mükerrer md. 80',
    unconfirmed('120000', 2025, GV_2025),
    confirmed('150000', 2026, GV_2026),
  ),
  lira(
    'GV_ARIZI_KAZANC_ISTISNASI',
    'Arızi kazanç istisnası',
    'GVK md. 82',
    unconfirmed('280000', 2025, GV_2025),
    confirmed('350000', 2026, GV_2026),
  ),
  lira(
    'GV_BEYAN_SINIRI_TEVKIFATSIZ',
    'Tevkifatsız menkul ve gayrimenkul sermaye iradında beyan sınırı',
    'GVK md. 86/1-d',
    confirmed('22000', 2026, GV_2026),
  ),
  rate(
    'GV_UYUMLU_MUKELLEF_ORANI',
    'Vergiye uyumlu mükellef indirimi oranı',
    'GVK mükerrer md. 121',
    confirmed('0.05'),
  ),
  // Dated by the year in which the return is due: the income of 2025 takes the cap of 2026.
  lira(
    'GV_UYUMLU_MUKELLEF_TAVANI',
    'Vergiye uyumlu mükellef indirimi üst sınırı (beyannamenin verildiği yıl)',
    'GVK mükerrer md. 121',
    unconfirmed('4400000', 2023, GV_2023),
    unconfirmed('6900000', 2024, GV_2024),
    unconfirmed('9900000', 2025, GV_2025),
    confirmed('12000000', 2026, GV_2026),
  ),
  rate('GV_GECICI_VERGI_ORANI', 'Gelir geçici vergisi oranı', 'GVK mükerrer md. 120', confirmed('0.15')),
]);
