/*
 * Builds the stamp duty seeds: the ceiling for one paper, the proportional rates, and the fixed
 * amounts for returns and financial statements. The ceiling is written out, while the other three
 * groups are tables of tuples that are mapped to rate or lira series and spread into the same
 * category. Mapping puts DAMGA_ before the first element of a row, so these keys must be unique
 * across all three tables. The dates and sources of the fixed amounts stand in the mapping, not in
 * the rows, so the position of an amount decides when it applies.
 */
import { category, confirmed, lira, rate, unconfirmed } from '../series.ts';

const COMMUNIQUE_68 = '68 Seri No.lu Damga Vergisi Genel Tebliği (RG 30.12.2023)';
const COMMUNIQUE_71 = '71 Seri No.lu Damga Vergisi Genel Tebliği (RG 31.12.2025)';

/**
 * A row holds the key, the rate, the line of table (1) and the name. Rates are fractions of the
 * amount on the paper: 1000000 at 0.00948 gives 9480. A rate of 0 is a value in its own right, so
 * an exempt paper is told apart from one that has no entry.
 */
const PROPORTIONAL = [
  ['MUKAVELE', '0.00948', 'I/A-1', 'Mukavelename, taahhütname ve temlikname'],
  ['KIRA', '0.00189', 'I/A-2', 'Kira mukavelenamesi (sözleşme süresine göre kira bedeli üzerinden)'],
  ['KEFALET', '0.00948', 'I/A-3', 'Kefalet, teminat ve rehin senedi'],
  ['IKINCI_EL_ARAC', '0.00189', 'I/A-6', 'Tescilli ikinci el araç satış ve devir sözleşmesi'],
  ['GAYRIMENKUL_SATIS_VAADI', '0', 'I/A-8', 'Resmî şekilde düzenlenen gayrimenkul satış vaadi sözleşmesi'],
  [
    'IHALE_SOZLESME',
    '0.00948',
    'I/A-9',
    'Resmî dairelerin mal ve hizmet alım ihalelerinde düzenlenen sözleşme',
  ],
  ['KAT_KARSILIGI', '0', 'I/A-14', 'Kat karşılığı veya hasılat paylaşımı inşaat sözleşmesi'],
  ['YAPI_DENETIM_SOZLESME', '0', 'I/A-17', 'Yapı denetimi hizmet sözleşmesi'],
  ['IHALE_KARARI', '0.00569', 'II-2', 'İhale kararı'],
  [
    'RESMI_DAIRE_MAKBUZ',
    '0.00948',
    'IV/1-a',
    'Resmî dairelerin mal ve hizmet alımı ödemelerine ilişkin makbuz',
  ],
  ['UCRET', '0.00759', 'IV/1-b', 'Ücret ödemeleri (maaş, ikramiye, huzur hakkı, harcırah vb.)'],
  ['ODUNC_MAKBUZ', '0.00759', 'IV/1-c', 'Ödünç alınan paralar için verilen makbuz'],
] as const;

/**
 * The four amounts are those from the start of 2024, from 2025-01-01, from 2025-10-01 and from the
 * start of 2026. A VAT return thus costs 443.70 in September 2025 and 665.00 in October. The 2026
 * amount is the October one times 1.1895, cut down to a multiple of 0.10: 1350.00 gives 1605.825
 * and so 1605.80.
 */
const RETURNS = [
  ['GV_BEYANNAME', ['467.20', '672.40', '1000.00', '1189.50'], 'Yıllık gelir vergisi beyannamesi'],
  ['KV_BEYANNAME', ['624.10', '898.20', '1350.00', '1605.80'], 'Kurumlar vergisi beyannamesi'],
  ['KDV_BEYANNAME', ['308.30', '443.70', '665.00', '791.00'], 'Katma değer vergisi beyannamesi'],
  ['MUHTASAR', ['308.30', '443.70', '665.00', '791.00'], 'Muhtasar beyanname'],
  [
    'DIGER_BEYANNAME',
    ['308.30', '443.70', '665.00', '791.00'],
    'Diğer vergi beyannameleri (damga vergisi hariç)',
  ],
  ['GUMRUK_BEYANNAME', ['624.10', '898.20', '1350.00', '1605.80'], 'Gümrük idarelerine verilen beyanname'],
  [
    'BELEDIYE_BEYANNAME',
    ['228.80', '329.30', '495.00', '588.80'],
    'Belediye ve il özel idarelerine verilen beyanname',
  ],
  [
    'SGK_BILDIRGE',
    ['228.80', '329.30', '495.00', '588.80'],
    'Sosyal güvenlik kurumlarına verilen sigorta prim bildirgesi',
  ],
  ['MUHSGK', ['365.50', '526.00', '790.00', '939.70'], 'Muhtasar ve prim hizmet beyannamesi (MUHSGK)'],
] as const;

/**
 * Three amounts and not four, because 2025 is not split here. Swapping rows between this table and
 * the one above would shift amounts to other dates.
 */
const STATEMENTS = [
  ['BILANCO', ['360.10', '518.20', '616.30'], 'Bilanço'],
  ['GELIR_TABLOSU', ['171.90', '247.40', '294.20'], 'Gelir tablosu'],
  ['ISLETME_HESABI', ['171.90', '247.40', '294.20'], 'İşletme hesabı özeti'],
] as const;

/**
 * The 2026 ceiling follows from that of 2025 by the same factor: 24477478.90 times 1.1895, cut
 * down to a multiple of 0.10, is 29115961.10.
 */
export const STAMP_DUTY_SEEDS = category('damga_vergisi', [
  lira(
    'DAMGA_AZAMI_TUTAR',
    'Bir kâğıt için azami damga vergisi',
    'DVK md. 14',
    confirmed('10732371.80', 2023, '67 Seri No.lu Damga Vergisi Genel Tebliği (RG 30.12.2022)'),
    confirmed('17006516.30', 2024, COMMUNIQUE_68),
    unconfirmed('24477478.90', 2025),
    confirmed('29115961.10', 2026, COMMUNIQUE_71),
  ),
  ...PROPORTIONAL.map(([paper, value, line, name]) =>
    rate(`DAMGA_${paper}`, `Damga vergisi — ${name}`, `DVK (1) sayılı tablo ${line}`, confirmed(value)),
  ),
  ...RETURNS.map(([paper, [in2024, untilOctober2025, fromOctober2025, in2026], name]) =>
    lira(
      `DAMGA_${paper}`,
      `Damga vergisi — ${name}`,
      'DVK (1) sayılı tablo IV/2',
      unconfirmed(in2024, 2024, COMMUNIQUE_68),
      unconfirmed(untilOctober2025, '2025-01-01'),
      unconfirmed(fromOctober2025, '2025-10-01', '10364 sayılı Cumhurbaşkanı Kararı (RG 06.09.2025, 33009)'),
      confirmed(in2026, 2026, COMMUNIQUE_71),
    ),
  ),
  ...STATEMENTS.map(([paper, [in2024, in2025, in2026], name]) =>
    lira(
      `DAMGA_${paper}`,
      `Damga vergisi — ${name}`,
      'DVK (1) sayılı tablo III/2-b',
      unconfirmed(in2024, 2024, COMMUNIQUE_68),
      unconfirmed(in2025, 2025),
      confirmed(in2026, 2026, COMMUNIQUE_71),
    ),
  ),
]);
