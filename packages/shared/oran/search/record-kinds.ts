/** The kinds of records that the program's search finds. */
export const SEARCH_KINDS = [
  'banka',
  'urun',
  'cek',
  'musteri',
  'teminat',
  'surec',
  'tesvik_belgesi',
  'yatirim_degerlendirmesi',
  'arge_merkezi',
  'destek_proje',
  'arge_personeli',
  'tubitak_dosyasi',
  'teknokent',
  'girisim_finansman',
  'fikri_hak',
  'kurulus',
  'gumruk_dosya',
  'doviz_dosya',
] as const;

/**
 * Derived from the array, whose `as const` keeps each entry a literal type; without it the union
 * would widen to plain string and the label table below would no longer be checked key by key.
 */
export type SearchKind = (typeof SEARCH_KINDS)[number];

/**
 * A kind added to the list does not compile until it has a label here, and a label for a kind
 * outside the list is refused too.
 */
export const SEARCH_KIND_LABELS: Readonly<Record<SearchKind, string>> = {
  banka: 'Banka',
  urun: 'Kredi ürünü',
  cek: 'Çek',
  musteri: 'Müşteri',
  teminat: 'Teminat',
  surec: 'Banka süreci',
  tesvik_belgesi: 'Teşvik belgesi',
  yatirim_degerlendirmesi: 'Yatırım değerlendirmesi',
  arge_merkezi: 'Ar-Ge / tasarım merkezi',
  destek_proje: 'Destek projesi',
  arge_personeli: 'Ar-Ge personeli',
  tubitak_dosyasi: 'TÜBİTAK dosyası',
  teknokent: 'Teknokent projesi',
  girisim_finansman: 'Finansman ve yatırımcı kaydı',
  fikri_hak: 'Fikrî hak',
  kurulus: 'Kuruluş süreci',
  gumruk_dosya: 'Gümrük muafiyeti dosyası',
  doviz_dosya: 'Döviz dönüşüm dosyası',
};
