/** The fields of an entry that a column can fill, in the order in which headings are matched. */
export const BOOK_IMPORT_COLUMNS = [
  'date',
  'documentNo',
  'documentType',
  'kind',
  'expenseCategory',
  'counterparty',
  'description',
  'amount',
  'expenseAmount',
  'vatRate',
  'vatWithheld',
  'withholding',
  'vat',
  'expenseVat',
  'collected',
] as const;
/**
 * Taken from the array's literals, which its `as const` keeps from widening to string. A name
 * added there fails to compile until the labels and the synonyms below have it too, since both are
 * full records; the mapping is partial and needs nothing. The place in the array matters as well:
 * the folded heading “gelir gider turu” belongs to kind but also contains “gider turu” of
 * expenseCategory, and kind is tried first.
 */
export type BookImportColumn = (typeof BOOK_IMPORT_COLUMNS)[number];

/** Columns by their index from 0; a field that is absent isn't read. */
export type BookImportMapping = Partial<Record<BookImportColumn, number>>;

/**
 * The two expense columns carry their condition in the label: they are for lists that keep income
 * and costs in separate columns. Their synonyms below are empty, so no heading leads to them
 * through that table. A list with one amount column leaves expenseAmount undefined, which differs
 * from 0, the first column.
 */
export const BOOK_IMPORT_COLUMN_LABELS: Readonly<Record<BookImportColumn, string>> = {
  date: 'Tarih',
  documentNo: 'Belge no',
  documentType: 'Belge türü',
  kind: 'Kayıt türü',
  expenseCategory: 'Gider türü',
  counterparty: 'Karşı taraf',
  description: 'Açıklama',
  amount: 'Tutar (KDV hariç)',
  expenseAmount: 'Gider tutarı (gelir başka sütundaysa)',
  vatRate: 'KDV oranı',
  vatWithheld: 'Tevkif edilen KDV',
  withholding: 'Stopaj',
  vat: 'KDV tutarı',
  expenseVat: 'Giderin KDV tutarı (gelirinki başka sütundaysa)',
  collected: 'Tahsil edildi',
};

/** Folded headings; one of several words also counts within a longer heading. */
export const BOOK_IMPORT_HEADER_SYNONYMS: Readonly<Record<BookImportColumn, readonly string[]>> = {
  date: ['tarih', 'tarihi', 'belge tarihi', 'kayit tarihi', 'fatura tarihi', 'evrak tarihi', 'islem tarihi'],
  documentNo: [
    'belge no',
    'belge numarasi',
    'belge sira no',
    'fatura no',
    'fatura numarasi',
    'evrak no',
    'makbuz no',
  ],
  documentType: ['belge turu', 'belge tipi', 'evrak turu'],
  kind: ['kayit turu', 'islem turu', 'gelir gider', 'gelir gider turu', 'tur', 'turu'],
  expenseCategory: ['gider turu', 'gider kategorisi', 'gider cesidi', 'kategori'],
  counterparty: [
    'unvan',
    'unvani',
    'ad soyad',
    'adi soyadi',
    'alici satici',
    'karsi taraf',
    'cari',
    'musteri',
    'satici',
  ],
  description: ['aciklama', 'aciklamalar', 'izahat', 'mal hizmet cinsi'],
  amount: [
    'tutar',
    'matrah',
    'kdv haric tutar',
    'tutar kdv haric',
    'kdvsiz tutar',
    'net tutar',
    'kdv matrahi',
    'mal hizmet tutari',
  ],
  expenseAmount: [],
  vatRate: ['kdv orani', 'kdv orani %', 'kdv %', 'oran'],
  vatWithheld: ['tevkifat', 'tevkif edilen kdv', 'kdv tevkifati', 'tevkifat tutari'],
  withholding: ['stopaj', 'stopaj tutari', 'gelir vergisi stopaji', 'gelir vergisi tevkifati'],
  vat: ['kdv', 'kdv tutari', 'hesaplanan kdv', 'indirilecek kdv'],
  expenseVat: [],
  collected: ['tahsil', 'tahsilat', 'tahsil edildi', 'tahsil durumu'],
};
