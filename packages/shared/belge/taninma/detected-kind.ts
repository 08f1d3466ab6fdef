/** What an input was recognised as, in the words that users read. */
export const DETECTED_KIND_LABELS = {
  MIZAN: 'Mizan',
  BILANCO_CIKTISI: 'Bilanço çıktısı',
  DOGRUDAN_TABLO: 'Bilanço / gelir tablosu',
  BEYANNAME: 'Beyanname',
  ELLE: 'Elle giriş',
  DEFTER_OZETI: 'Defter özeti',
  NAKIT: 'Nakit akış tablosu',
  SMM: 'Satışların maliyeti tablosu',
  YEVMIYE: 'Yevmiye',
  MUAVIN: 'Muavin',
  BILINMIYOR: 'Tanınamayan dosya',
} as const;

export type DetectedKind = Exclude<keyof typeof DETECTED_KIND_LABELS, 'DEFTER_OZETI'>;

/** Kinds that hold the lines of a trial balance. */
export type MizanKind = Exclude<DetectedKind, 'NAKIT' | 'SMM' | 'YEVMIYE' | 'MUAVIN' | 'BILINMIYOR'>;
