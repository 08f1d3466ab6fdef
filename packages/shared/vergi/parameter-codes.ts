// The codes under which the ledger keeps what the tax tools read.

import { TCMB_AVANS_FAIZ_KODU } from '../parametre/codes.ts';
import { MTV_TARIFELERI, mtvSatirKodlari } from '../parametre/mtv-tariffs.ts';
import { PAYROLL_CODES } from '../parametre/payroll-codes.ts';
import { financeByActivity, type KurumTuru } from './corporation-kinds.ts';
import { DAMGA_KAGITLARI } from './damga/papers.ts';
import { FAYDALI_OMUR_LISTESI } from './degerleme/useful-lives.ts';
import { KDV_TEVKIFAT_TURLERI, kdvTevkifatKodu } from './kdv/withholding-kinds.ts';
import { INCENTIVE_PARAMETER_CODES } from './tesvik/parameter-codes.ts';
import type { VergiAraci } from './tools.ts';

/**
 * Counts from 1, not 0: numbered('GV_TARIFE_ORAN_', 5) runs from GV_TARIFE_ORAN_1 to
 * GV_TARIFE_ORAN_5, so the code that ends in n stands at index n - 1.
 */
const numbered = (stem: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${stem}${index + 1}`);

/**
 * Spread into GECICI_VERGI_KODLARI and passed whole to the lists of `kurumlar` and `indirimliKv`,
 * so a code added here opens to those three tools at once.
 */
export const KV_KODLARI = {
  genelOran: 'KV_ORANI',
  finansOran: 'KV_ORANI_FINANS',
  yidKoiOran: 'KV_ORANI_YID_KOI',
  ihracatIndirimi: 'KV_IHRACAT_INDIRIMI',
  uretimIndirimi: 'KV_URETIM_INDIRIMI',
  /** Where it is in force, it takes the place of the cut. */
  uretimOrani: 'KV_URETIM_ORANI',
  halkaArzIndirimi: 'KV_HALKA_ARZ_INDIRIMI',
  asgariOran: 'AKV_ORANI',
} as const;

/**
 * The key type makes a new kind of corporation fail to compile until it has a rate code. The
 * `tesvik` list takes this table instead of the whole of KV_KODLARI.
 */
export const KV_TEMEL_ORAN_KODU: Readonly<Record<KurumTuru, string>> = {
  genel: KV_KODLARI.genelOran,
  finans: KV_KODLARI.finansOran,
  yidKoi: KV_KODLARI.yidKoiOran,
};

/** Under which a corporation's own rate stands; none where its activity leaves open which it pays. */
export const ownRateCode = (naceCode: string | null | undefined) =>
  (({ evet: KV_KODLARI.finansOran, hayir: KV_KODLARI.genelOran, belirsiz: null }) as const)[
    financeByActivity(naceCode)
  ];

/**
 * `gencGirisimci` repeats the string in GV_KODLARI. Both must change together, or the yearly and
 * the provisional calculation read different entries.
 */
export const GECICI_VERGI_KODLARI = {
  ...KV_KODLARI,
  /** For a year's earlier periods, when a new rate applies only to returns due from some day on. */
  geciciGecisOrani: 'KV_ORANI_GECICI_VERGI',
  finansGeciciGecisOrani: 'KV_ORANI_FINANS_GECICI_VERGI',
  donemSayisi: 'GECICI_VERGI_DONEM_SAYISI',
  gelirOrani: 'GV_GECICI_VERGI_ORANI',
  gencGirisimci: 'GV_GENC_GIRISIMCI_ISTISNASI',
} as const;

/**
 * Leads from a base rate's code to that of its transitional rate. KV_ORANI_YID_KOI has no entry,
 * so looking it up gives undefined and a caller has to allow for that.
 */
export const GECIS_KODU_OF: Readonly<Record<string, string>> = {
  [KV_KODLARI.genelOran]: GECICI_VERGI_KODLARI.geciciGecisOrani,
  [KV_KODLARI.finansOran]: GECICI_VERGI_KODLARI.finansGeciciGecisOrani,
};

/**
 * Five rates go with four band limits, since the top band is open. `dilim3Ucret` is the third
 * limit as it stands for wages. Lists and single codes may be mixed here because codesOf flattens
 * both.
 */
export const GV_KODLARI = {
  tarifeOranlari: numbered('GV_TARIFE_ORAN_', 5),
  dilim1: 'GV_TARIFE_DILIM_1',
  dilim2: 'GV_TARIFE_DILIM_2',
  dilim3: 'GV_TARIFE_DILIM_3',
  dilim3Ucret: 'GV_TARIFE_DILIM_3_UCRET',
  dilim4: 'GV_TARIFE_DILIM_4',
  meskenIstisnasi: 'GV_MESKEN_KIRA_ISTISNASI',
  meskenGelirSiniri: 'GV_MESKEN_ISTISNASI_GELIR_SINIRI',
  goturuGiderOrani: 'GV_GOTURU_GIDER_ORANI',
  gencGirisimci: 'GV_GENC_GIRISIMCI_ISTISNASI',
  engellilikIndirimi: numbered('GV_ENGELLILIK_INDIRIMI_', 3),
  degerArtisi: 'GV_DEGER_ARTISI_ISTISNASI',
  arizi: 'GV_ARIZI_KAZANC_ISTISNASI',
  tevkifatsizSinir: 'GV_BEYAN_SINIRI_TEVKIFATSIZ',
  /** Of the minimum wage, whose tax every wage earner is spared. */
  asgariUcret: PAYROLL_CODES.minimumWage,
  isciPrimi: PAYROLL_CODES.sgkEmployeeRate,
  isciIssizlikPrimi: PAYROLL_CODES.unemploymentEmployeeRate,
  uyumIndirimOrani: 'GV_UYUMLU_MUKELLEF_ORANI',
  uyumIndirimTavani: 'GV_UYUMLU_MUKELLEF_TAVANI',
} as const;

/**
 * The number in a key is the rate, not the list: `indirimli10` reads LISTE_2 and `indirimli1`
 * reads LISTE_1.
 */
export const KDV_ORAN_KODLARI = {
  genel: 'KDV_ORANI_GENEL',
  indirimli10: 'KDV_ORANI_LISTE_2',
  indirimli1: 'KDV_ORANI_LISTE_1',
} as const;

/**
 * Not handed to a tool as a whole: the first two codes go into WITHHOLDING, the other three are
 * named singly under `kdvIade`. A new entry reaches no tool until it is added to one of these.
 */
export const KDV_KODLARI = {
  tevkifatSiniri: 'KDV_TEVKIFAT_ALT_SINIRI',
  yapimTevkifatSiniri: 'KDV_TEVKIFAT_YAPIM_SINIRI',
  indirimliOranIadeSiniri: 'KDV_IADE_ALT_SINIRI',
  imalatciIhracatIadesi: 'KDV_IADE_IMALATCI_IHRACAT_ORANI',
  asgariIade: 'KDV_IADE_ASGARI_TALEP',
} as const;

export const STOPAJ_KODLARI = {
  serbestMeslek: 'STOPAJ_SERBEST_MESLEK_ORANI',
  telif: 'STOPAJ_TELIF',
} as const;

/**
 * Holds just the codes that don't depend on a paper; the `damga` list adds one from damgaKodu for
 * each paper.
 */
export const DAMGA_KODLARI = {
  azamiTutar: 'DAMGA_AZAMI_TUTAR',
  asgariUcretBrut: 'ASGARI_UCRET_BRUT',
} as const;
/** Of a paper's rate, or of its fixed amount. */
export const damgaKodu = (kagit: string): string => `DAMGA_${kagit}`;

export const MTV_KODLARI = {
  elektrikliOrani: 'MTV_ELEKTRIKLI_ORANI',
  motosikletAltKw: 'MTV_ELEKTRIKLI_MOTOSIKLET_ALT_KW',
  panelVanKw: 'MTV_ELEKTRIKLI_PANELVAN_KW',
  engelliEsigi: 'MTV_ENGELLI_ISTISNA_ORANI',
} as const;

export const BINEK_KODLARI = {
  aylikKiraHaddi: 'BINEK_AYLIK_KIRA_HADDI',
  giderIndirimOrani: 'BINEK_GIDER_INDIRIM_ORANI',
  otvKdvHaddi: 'BINEK_OTV_KDV_HADDI',
  vergisizHad: 'BINEK_AMORTISMAN_HADDI_VERGISIZ',
  vergiliHad: 'BINEK_AMORTISMAN_HADDI_VERGILI',
  amortismanOrani: 'BINEK_AMORTISMAN_ORANI',
  faydaliOmur: 'BINEK_FAYDALI_OMUR',
} as const;

/**
 * KATKI_KODLARI borrows `oran`, so the incentive tools read the same revaluation rate.
 */
export const YENIDEN_DEGERLEME_KODLARI = {
  oran: 'YENIDEN_DEGERLEME_ORANI',
  gecici32Vergisi: 'YENIDEN_DEGERLEME_GECICI_32_VERGISI',
} as const;

export const FGK_ORAN_KODU = 'FGK_KKEG_ORANI';
export const DOGRUDAN_GIDER_KODU = 'VUK_DOGRUDAN_GIDER_SINIRI';
export const TRANSFER_GENEL_RAPOR_KODU = 'TRANSFER_GENEL_RAPOR_SINIRI';

/**
 * Region n stands at index n - 1: region 6 is TESVIK_2012_YKO_B6, at index 5.
 */
export const TESVIK_KODLARI = {
  digerKazancDonemi: 'TESVIK_DIGER_KAZANC_DONEM',
  /** Decree 2012/3305, by region. */
  eskiKatkiOranlari: numbered('TESVIK_2012_YKO_B', 6),
  eskiIndirimOranlari: numbered('TESVIK_2012_INDIRIM_B', 6),
} as const;

/** What else bounds the contribution to an investment: the rates of some earnings, and the yearly revaluation. */
export const KATKI_KODLARI = {
  yenidenDegerleme: YENIDEN_DEGERLEME_KODLARI.oran,
  geciciYenidenDegerleme: 'YENIDEN_DEGERLEME_ORANI_GECICI',
  ihracatIndirimi: KV_KODLARI.ihracatIndirimi,
  uretimIndirimi: KV_KODLARI.uretimIndirimi,
  uretimOrani: KV_KODLARI.uretimOrani,
} as const;

/**
 * Readonly throughout, because the `as const` tables would not be assignable to mutable lists. It
 * refers to itself so that tables may be nested.
 */
type CodeTable = { readonly [name: string]: string | readonly string[] | CodeTable };

/**
 * Object.values opens a list as well as a table, so one recursion handles both and ends at the
 * strings; TESVIK_KODLARI gives 1 + 6 + 6 = 13 codes. The Set drops repeats and keeps the first
 * place of each: for `indirimliKv`, KV_IHRACAT_INDIRIMI comes both from KV_KODLARI and by way of
 * KATKI_KODLARI, but is listed once.
 */
const codesOf = (...tables: readonly (string | readonly string[] | CodeTable)[]): string[] => [
  ...new Set(
    tables.flatMap((table) => (typeof table === 'string' ? table : codesOf(...Object.values(table)))),
  ),
];

/**
 * Takes `digerKazancDonemi` alone from TESVIK_KODLARI, so the regional rates of the 2012 decree
 * are not added here.
 */
export const TESVIK_BASLANGIC_KODLARI: readonly string[] = codesOf(
  INCENTIVE_PARAMETER_CODES,
  TESVIK_KODLARI.digerKazancDonemi,
  KATKI_KODLARI,
);

/**
 * Shared by `kdv` and `makbuz`, so both see the same withholding codes. It has to stand below
 * codesOf, a const that can't be called before its line has run.
 */
const WITHHOLDING = codesOf(
  KDV_TEVKIFAT_TURLERI.map(({ kod }) => kdvTevkifatKodu(kod)),
  KDV_KODLARI.tevkifatSiniri,
  KDV_KODLARI.yapimTevkifatSiniri,
);

/** A tool sees no other code of the ledger. */
export const VERGI_PARAMETRE_KODLARI: Readonly<Record<VergiAraci, readonly string[]>> = {
  kurumlar: codesOf(KV_KODLARI),
  gelir: codesOf(GV_KODLARI),
  kdv: codesOf(KDV_ORAN_KODLARI, WITHHOLDING),
  damga: codesOf(
    DAMGA_KODLARI,
    DAMGA_KAGITLARI.map(({ kod }) => damgaKodu(kod)),
  ),
  mtv: codesOf(
    MTV_KODLARI,
    ...Object.values(MTV_TARIFELERI).flatMap((tarife) => [mtvSatirKodlari(tarife), tarife.kwKodu ?? []]),
  ),
  yenidenDegerleme: codesOf(YENIDEN_DEGERLEME_KODLARI),
  finansman: [FGK_ORAN_KODU],
  binekOto: codesOf(BINEK_KODLARI, KDV_ORAN_KODLARI),
  tesvik: codesOf(KV_TEMEL_ORAN_KODU, INCENTIVE_PARAMETER_CODES, TESVIK_KODLARI, KATKI_KODLARI),
  makbuz: codesOf(STOPAJ_KODLARI, KDV_ORAN_KODLARI, WITHHOLDING),
  adat: codesOf(TCMB_AVANS_FAIZ_KODU, KDV_ORAN_KODLARI),
  geciciVergi: codesOf(GECICI_VERGI_KODLARI),
  kdvIade: codesOf(KDV_ORAN_KODLARI, [
    KDV_KODLARI.indirimliOranIadeSiniri,
    KDV_KODLARI.imalatciIhracatIadesi,
    KDV_KODLARI.asgariIade,
  ]),
  amortisman: codesOf(
    DOGRUDAN_GIDER_KODU,
    FAYDALI_OMUR_LISTESI.flatMap(({ omurKodu }) => omurKodu ?? []),
  ),
  reeskont: [TCMB_AVANS_FAIZ_KODU],
  transferFiyat: [TRANSFER_GENEL_RAPOR_KODU],
  indirimliKv: codesOf(KV_KODLARI, TESVIK_BASLANGIC_KODLARI),
};
