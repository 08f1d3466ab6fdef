/*
 * Describes each kind of document that users bring in as plain data: its name, its file
 * extensions, the words that hint at it, and the module and operation it belongs to. The ordered
 * list of keys is the root: the union type is derived from it, and the table of definitions is
 * keyed by that union. Nothing here reads a file or decides its type. One helper looks up a type's
 * operation in the table, the other walks the list in order to gather the extensions.
 */
import type { ModuleId } from '../access/modules.ts';

/** The documents that users bring in, in the order in which they are offered. */
export const BELGE_TURLERI = [
  'mizan',
  'mali_tablo',
  'beyanname',
  'efatura_listesi',
  'efatura_xml',
  'banka_ekstresi',
  'banka_listesi',
  'musteri_ekstresi',
  'defter',
] as const;
/**
 * Derived from the list, so a new key there widens this union, and the table below stops compiling
 * until it has an entry for it.
 */
export type BelgeTuru = (typeof BELGE_TURLERI)[number];

export interface BelgeTuruTanimi {
  /**
   * Keeps its Turkish letters ("Bilanço"), unlike the folded hints below ("bilanco").
   */
  ad: string;
  /**
   * Lower case and without the dot. An extension alone doesn't settle the type: "xml" stands under
   * both beyanname and efatura_xml.
   */
  uzantilar: readonly string[];
  /** Words of file names, folded. */
  adIpuclari: readonly string[];
  /** Words of the first lines, folded. */
  baslikIpuclari: readonly string[];
  /**
   * Several types may share a module: mizan, mali_tablo and defter all have "analiz".
   */
  modul: ModuleId;
  /** The operation that opens the file; dialogs name it, too. */
  akis: string;
}

/**
 * Some entries spread this list and add to it, others hold this very array, so changing it in
 * place would change them together. banka_listesi spells out its own list without "txt" and
 * doesn't follow changes made here.
 */
const TABLES = ['xlsx', 'xls', 'csv', 'txt'];

/**
 * An operation doesn't lead back to one type: mizan and mali_tablo both open with
 * "analizYukleme.dosyaAc".
 */
export const BELGE_TURU_TANIMLARI: Readonly<Record<BelgeTuru, BelgeTuruTanimi>> = {
  mizan: {
    ad: 'Mizan',
    uzantilar: [...TABLES, 'pdf'],
    adIpuclari: ['mizan', 'mizani'],
    baslikIpuclari: ['mizan', 'hesap kodu', 'hesap adi', 'borc bakiyesi', 'alacak bakiyesi', 'borc bakiye'],
    modul: 'analiz',
    akis: 'analizYukleme.dosyaAc',
  },
  mali_tablo: {
    ad: 'Bilanço veya gelir tablosu',
    uzantilar: [...TABLES, 'pdf'],
    adIpuclari: ['bilanco', 'bilancosu', 'gelir tablosu', 'mali tablo', 'mali tablolar', 'spread'],
    baslikIpuclari: [
      'bilanco',
      'bilancosu',
      'gelir tablosu',
      'donen varliklar',
      'ozkaynaklar',
      'oz kaynaklar',
    ],
    modul: 'analiz',
    akis: 'analizYukleme.dosyaAc',
  },
  beyanname: {
    ad: 'Beyanname',
    uzantilar: ['pdf', 'xml'],
    adIpuclari: ['beyanname', 'beyannamesi', 'kdv', 'muhtasar', 'gecici', 'kurumlar'],
    baslikIpuclari: ['beyannamesi', 'vergi dairesi', 'vergilendirme donemi', 'matrah'],
    modul: 'uyum',
    akis: 'beyanname.ayristir',
  },
  efatura_listesi: {
    ad: 'e-Fatura / e-Arşiv listesi',
    uzantilar: TABLES,
    adIpuclari: ['efatura', 'e fatura', 'earsiv', 'e arsiv', 'fatura', 'faturalar'],
    baslikIpuclari: [
      'fatura no',
      'fatura numarasi',
      'ettn',
      'gonderici',
      'alici',
      'senaryo',
      'fatura tarihi',
      // The tax office's lists of deducted VAT and of sales.
      'alis faturasinin tarihi',
      'alis faturasinin serisi',
      'alis faturasinin sira no',
      'saticinin vergi kimlik numarasi',
      'satis faturasinin tarihi',
      'satis faturasinin serisi',
      'satis faturasinin sira no',
      'alicinin vergi kimlik numarasi',
    ],
    modul: 'uyum',
    akis: 'mutabakat.dosyaSec',
  },
  efatura_xml: {
    ad: 'e-Fatura (XML)',
    uzantilar: ['xml'],
    adIpuclari: ['efatura', 'e fatura', 'earsiv', 'e arsiv', 'fatura'],
    baslikIpuclari: ['ubl', 'invoice', 'cbc', 'cac'],
    modul: 'uyum',
    akis: 'efaturaXml.dosyaSec',
  },
  banka_ekstresi: {
    ad: 'Banka ekstresi',
    uzantilar: [...TABLES, 'mt940', 'sta'],
    adIpuclari: ['ekstre', 'ekstresi', 'hesap hareketleri', 'hesap ozeti', 'mt940'],
    baslikIpuclari: ['iban', 'hesap hareketleri', 'islem tarihi', 'valor', 'dekont no', 'sube'],
    modul: 'nakit',
    akis: 'statementImport.open',
  },
  banka_listesi: {
    ad: 'Banka limit, DBS, akreditif veya ödeme planı listesi',
    uzantilar: ['xlsx', 'xls', 'csv'],
    adIpuclari: ['limit', 'limitler', 'dbs', 'akreditif', 'odeme plani', 'kredi'],
    baslikIpuclari: ['limit', 'kullanilabilir limit', 'akreditif no', 'taksit', 'taksit no', 'anapara'],
    modul: 'banka',
    akis: 'bankImport.open',
  },
  musteri_ekstresi: {
    ad: 'Muavin, yevmiye veya müşteri listesi',
    uzantilar: TABLES,
    adIpuclari: ['muavin', 'yevmiye', 'cari', 'cariler', 'musteri', 'musteriler', 'alicilar'],
    baslikIpuclari: ['cari kodu', 'cari unvan', 'musteri', 'evrak no', 'vade tarihi', 'fis no'],
    modul: 'musteri',
    akis: 'musteri.ledgerUpload',
  },
  defter: {
    ad: 'Gelir / gider kayıt listesi',
    uzantilar: TABLES,
    adIpuclari: ['gelir gider', 'gelirler', 'giderler', 'defter beyan', 'isletme defteri'],
    baslikIpuclari: [
      'gelir kayit turu',
      'gider kayit turu',
      'kayit turu',
      'belge turu',
      'kayit alt turu',
      'makbuz no',
      'makbuz tarihi',
      'brut ucret',
      'stopaj',
    ],
    modul: 'analiz',
    akis: 'defter.dosyaSec',
  },
};

/** The operation that opens files of the type. */
export const belgeTuruAkisKimligi = (tur: BelgeTuru): string => BELGE_TURU_TANIMLARI[tur].akis;

/**
 * The set drops repeats and keeps the order of first appearance: mizan gives xlsx, xls, csv, txt
 * and pdf, beyanname adds xml, and banka_ekstresi adds mt940 and sta. Each call builds a new
 * array, so a caller may change its result without touching the table.
 */
export const tumBelgeUzantilari = (): string[] => [
  ...new Set(BELGE_TURLERI.flatMap((tur) => BELGE_TURU_TANIMLARI[tur].uzantilar)),
];
