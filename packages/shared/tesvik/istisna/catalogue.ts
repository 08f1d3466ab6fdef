// What the exemption tables of VAT, stamp duty and customs share.
import { defined } from '../../money/defined.ts';

/** Raised whenever an exemption table changes; every saved result keeps the one that it was made with. */
export const ISTISNA_KATALOG_SURUMU = 'istisna-2026.10';

export const ISTISNA_ERISIM_TARIHI = defined(
  '2026-10-29',
  'İstisna kataloglarının dayandığı mevzuat metinlerine erişim günü.',
  '2026-10-29',
);

/** Codes under which the ledger keeps what the exemptions read beside the tax rates. */
export const ISTISNA_KODLARI = {
  elde_tutma_yil: 'KDV_ISTISNA_MAKINE_ELDE_TUTMA_YIL',
  /** The exempt part of a wage, in gross minimum wages. */
  ucret_tavan_kati: 'ARGE_UCRET_TAVAN_KATI',
} as const;

/** What a user knows of a condition. An open question never grants an exemption. */
export const ANSWERS = ['evet', 'hayir', 'bilinmiyor'] as const;
export type Answer = (typeof ANSWERS)[number];

export const ANSWER_LABELS: Readonly<Record<Answer, string>> = {
  evet: 'Evet',
  hayir: 'Hayır',
  bilinmiyor: 'Bilinmiyor',
};

/** The kinds of exemption records whose status the one change of status sets. */
export const ISTISNA_TARGETS = [
  'kdv',
  'makine',
  'damga',
  'dosya',
  'kalem',
  'beyanname',
  'satir',
  'olay',
] as const;
export type IstisnaTarget = (typeof ISTISNA_TARGETS)[number];

export const ISTISNA_REPORT_CODE = 'tesvik.istisna';
export const ISTISNA_REPORT_TITLE = 'KDV, damga / harç ve gümrük raporu';

export const KDV_ISTISNA_PATH = '/tesvik/istisna/kdv';
export const DAMGA_HARC_PATH = '/tesvik/istisna/damga-harc';
export const GUMRUK_PATH = '/tesvik/istisna/gumruk';

export const EXEMPTION_FAMILIES = ['kdv', 'damga', 'gumruk'] as const;
export type ExemptionFamily = (typeof EXEMPTION_FAMILIES)[number];
export const EXEMPTION_FAMILY_LABELS: Readonly<Record<ExemptionFamily, string>> = {
  kdv: 'KDV istisnaları',
  damga: 'Damga ve harç istisnaları',
  gumruk: 'Gümrük istisnaları',
};
export const EXEMPTION_FAMILY_PATHS: Readonly<Record<ExemptionFamily, string>> = {
  kdv: KDV_ISTISNA_PATH,
  damga: DAMGA_HARC_PATH,
  gumruk: GUMRUK_PATH,
};

/** The report's parameter that leaves it with one family. */
export const EXEMPTION_FAMILY_PARAM = 'aile';
