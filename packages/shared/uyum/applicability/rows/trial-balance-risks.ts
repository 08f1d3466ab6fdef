// What is read from the accounts of a trial balance, one by one.
import { balanceSheetOnly, row } from '../row.ts';

/** The indicators of the tax inspection risk. */
const TAX_RISKS = [
  ['ORTAKLARDAN_ALACAKLAR', 'Ortaklardan alacaklar'],
  ['ORTULU_SERMAYE', 'Örtülü sermaye'],
  ['FINANSMAN_GIDER_KISITI', 'Finansman gider kısıtlaması'],
  ['DEVREDEN_KDV', 'Devreden KDV'],
  ['ZARAR_BEYANI', 'Zarar beyanı'],
  ['SERMAYE_KAYBI', 'Sermaye kaybı (TTK md. 376)'],
  ['SIPARIS_AVANSLARI', 'Alınan Sipariş Avansları'],
  ['SUPHELI_ALACAKLAR', 'Şüpheli alacaklar'],
  ['KARLILIK_GOSTERGESI', 'Kârlılık göstergesi'],
  ['BANKA_MUTABAKATI', 'Banka mutabakatı'],
] as const;

/**
 * Union of the first elements of TAX_RISKS. A new pair there widens it, and the records keyed by
 * this type stop compiling until they get an entry too.
 */
export type TaxRiskCode = (typeof TAX_RISKS)[number][0];

/**
 * ORTULU_SERMAYE becomes VR_ORTULU_SERMAYE, which keeps it apart from the compliance test
 * UYUM_ORTULU_SERMAYE.
 */
export const taxRiskApplicabilityCode = (taxRiskCode: TaxRiskCode): string => `VR_${taxRiskCode}`;

/**
 * Has no VR_ prefix, since the scan isn't one of the TAX_RISKS.
 */
export const HESAP_RISK_APPLICABILITY_CODE = 'HESAP_RISK';

/**
 * The name serves twice, as the row title and in quotes within the cell text.
 */
const taxRiskRow = ([code, name]: readonly [TaxRiskCode, string]) =>
  row(
    taxRiskApplicabilityCode(code),
    name,
    { area: 'vergi', routes: ['/uyum/denetim-riski'] },
    '',
    balanceSheetOnly(`"${name}" göstergesi`, 'Gösterge mizan hesaplarından okunduğu için uygulanmaz.'),
  );

/**
 * Ten rows in the order of TAX_RISKS, then the account scan with its own area and route.
 */
export const TRIAL_BALANCE_RISK_ROWS = [
  ...TAX_RISKS.map(taxRiskRow),
  row(
    HESAP_RISK_APPLICABILITY_CODE,
    'Hesap risk taraması',
    { area: 'denetim', routes: ['/analiz/hesap-risk-taramasi'] },
    '',
    balanceSheetOnly('Hesap risk taraması', 'Tarama mizandaki hesapları puanladığı için uygulanmaz.'),
  ),
];
