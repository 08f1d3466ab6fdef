// What a GMS.NET backup holds: a ZIP archive with one XML file for each table.
// Only the identity file and the firm table are known by name. The rest is assumed here, and nowhere else.

export const GMS_KUNYE_DOSYASI = 'YedekBilgiV2.xml';

export const GMS_TABLOLARI = {
  firmaDetay: 'T_BIL_FIRMA_DETAY',
  fisBaslik: 'T_MUH_FIS',
  fisSatir: 'T_MUH_FIS_DETAY',
  hesapPlani: 'T_MUH_HESAP_PLANI',
  fisTipi: 'T_MUH_FIS_TIP',
} as const;

/** The likely names of each column of the voucher tables. An empty cell is left out of its row. */
export const GMS_SUTUNLARI = {
  fisNo: ['FIS_NO', 'NO', 'YEVMIYE_NO'],
  fisTipi: ['FIS_TIP_ID', 'FIS_TIPI_ID', 'TIP_ID'],
  fis: ['FIS_ID', 'MUH_FIS_ID', 'BASLIK_ID'],
  hesap: ['HESAP_ID', 'HESAP_PLANI_ID', 'HESAP_PLAN_ID'],
  hesapKodu: ['HESAP_KODU', 'HESAP_KOD'],
  borc: ['BORC', 'BORC_TUTAR', 'BORC_TUTARI'],
  alacak: ['ALACAK', 'ALACAK_TUTAR', 'ALACAK_TUTARI'],
  aciklama: ['ACIKLAMA'],
  belgeNo: ['EVRAK_NO', 'BELGE_NO'],
} as const;

/** Database, firm number, year (for a year's table only) and table: "GMS_2025_F1_2025_T_MUH_FIS.xml". */
const AD_DESENI = /^(.+?)[._-]F(\d+)(?:[._-](\d{4}))?[._-](T_\w+)\.xml$/i;

const MB = 2 ** 20;

export const GMS_SINIRLAR = {
  zipBayt: 2048 * MB,
  girdiSayisi: 100_000,
  girdiBayt: 4096 * MB,
  /** Of a table that is held as one text: all but the voucher lines. */
  metinBayt: 200 * MB,
  toplamAcilanBayt: 32_768 * MB,
  enFazlaSatir: 2_500_000,
} as const;

export interface GmsDosyaAdi {
  veritabani: string;
  firmaKodu: string;
  yil: number | null;
  tablo: string;
}

const lastPart = (name: string) => name.slice(name.lastIndexOf('/') + 1);

export function gmsDosyaAdiAyristir(name: string): GmsDosyaAdi | null {
  const [, veritabani, firma, yil, tablo] = AD_DESENI.exec(lastPart(name)) ?? [];
  if (!veritabani || !tablo) return null;
  return { veritabani, firmaKodu: `F${firma}`, yil: yil ? Number(yil) : null, tablo: tablo.toUpperCase() };
}

export const isFirmTable = ({ tablo }: GmsDosyaAdi): boolean => tablo.startsWith('T_BIL_');

export const gmsXmlYedegiMi = (names: readonly string[]): boolean =>
  names.some((name) => lastPart(name).toLowerCase() === GMS_KUNYE_DOSYASI.toLowerCase()) &&
  names.flatMap((name) => gmsDosyaAdiAyristir(name) ?? []).some(isFirmTable);
