// Codes under which the legal parameter ledger keeps the rates and limits that calculations read.
import { defined } from '../money/defined.ts';

/** Limits of VUK article 177: above them a merchant keeps balance-sheet books. */
export const YASAL_HAD_KODLARI = {
  vuk177Alis: 'VUK_177_ALIS_HADDI',
  vuk177Satis: 'VUK_177_SATIS_HADDI',
  vuk177Hasilat: 'VUK_177_HASILAT_HADDI',
  vuk177Birlesik: 'VUK_177_BIRLESIK_HADDI',
} as const;

export const VUK_177_BIRLESIK_CARPANI = defined(
  5,
  'VUK md. 177/3: birinci ve ikinci bentteki işlerin birlikte yapılmasında, ikinci bentteki iş hasılatının beş katı ile yıllık satış tutarının toplamı.',
  '1961-01-01',
);

/** The central bank's yearly rate for advances, as a fraction: the usual arm's-length rate of an adat. */
export const TCMB_AVANS_FAIZ_KODU = 'TCMB_AVANS_FAIZ_YILLIK';

/** Up to it a claim is doubtful without lawsuit and enforcement (VUK md. 323/2). */
export const SUPHELI_ALACAK_SINIRI_KODU = 'VUK_SUPHELI_ALACAK_SINIRI';

export const CAPITAL_PARAM_CODES = [
  'TTK376_YARI_ESIK',
  'TTK376_UCTEIKI_ESIK',
  'ORTULU_SERMAYE_KATI',
  'ASGARI_SERMAYE_AS',
  'ASGARI_SERMAYE_AS_KAYITLI',
  'ASGARI_SERMAYE_LTD',
  'ASGARI_SERMAYE_SON_TARIH',
  'NAKDI_SERMAYE_INDIRIM_ORANI',
  'NAKDI_SERMAYE_INDIRIM_ORANI_YD',
  'TCMB_TICARI_KREDI_FAIZ',
  'KV_ORANI',
] as const;

/** Deferral of public debts, Law 6183 articles 48 and 48/A. */
export const TECIL_PARAM_CODES = {
  tecilYokEsik: 'TECIL_48_LIKIDITE_TECIL_YOK_ESIK',
  sureBantlari: 'TECIL_48_SURE_BANTLARI',
  azamiSure: 'TECIL_48_AZAMI_SURE_AY',
  nakitEsik: 'TECIL_48A_NAKIT_ORANI_ESIK',
  likiditeEsik: 'TECIL_48A_LIKIDITE_ORANI_ESIK',
  kaldiracEsik: 'TECIL_48A_KALDIRAC_ORANI_ESIK',
  likiditeDerece: 'TECIL_48A_LIKIDITE_DERECE',
  kaldiracDerece: 'TECIL_48A_KALDIRAC_DERECE',
  sureFaiz: 'TECIL_48A_SURE_FAIZ_TABLOSU',
} as const;

export const COMPLIANCE_PARAM_CODES: readonly string[] = [
  ...new Set([
    'TTK376_YARI_ESIK',
    'TTK376_UCTEIKI_ESIK',
    'ORTULU_SERMAYE_KATI',
    'FGK_KKEG_ORANI',
    'IHALE_CARI_ORAN_MIN',
    'IHALE_OZKAYNAK_ORAN_MIN',
    'IHALE_KV_BANKA_ORAN_MAX',
    ...Object.values(TECIL_PARAM_CODES),
    ...CAPITAL_PARAM_CODES,
  ]),
];

/** What whoever rents a place of business from a person withholds of the rent. */
export const RENT_WITHHOLDING_CODE = 'STOPAJ_KIRA';
