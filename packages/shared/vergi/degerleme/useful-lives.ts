export type KiymetTuru = 'maddi' | 'gayrimaddi' | 'ozelMaliyet';

export interface FaydaliOmurSatiri {
  sira: string;
  ad: string;
  tur: KiymetTuru;
  /** Where the ledger keeps its life; without one the user types it. */
  omurKodu?: string;
  binek?: boolean;
}

const listed = (sira: string, ad: string, more: Partial<FaydaliOmurSatiri> = {}): FaydaliOmurSatiri => ({
  sira,
  ad: `${sira} ${ad}`,
  tur: 'maddi',
  omurKodu: `VUK_FAYDALI_OMUR_${sira.replaceAll('.', '_')}`,
  ...more,
});

/** The rows of the useful-life list (333 Sıra No.lu VUK Genel Tebliği) that the program carries, and two kinds beside it. */
export const FAYDALI_OMUR_LISTESI: readonly FaydaliOmurSatiri[] = [
  listed('1.1.1', 'Ticari ve idari binalar (beton, çelik)'),
  listed('1.2.1', 'Fabrika binaları (beton, çelik)'),
  listed('3.1', 'Büro mobilyası ve demirbaşları'),
  listed('3.3', 'Cep telefonları'),
  listed('4.1', 'Kişisel bilgisayarlar'),
  listed('4.3', 'Bilgisayar yazılımları', { tur: 'gayrimaddi' }),
  listed('6.1', 'Binek otomobiller', { binek: true }),
  { sira: 'gayrimaddi', ad: 'Başka bir gayrimaddi hak (ömrü siz yazın)', tur: 'gayrimaddi' },
  { sira: 'ozelMaliyet', ad: 'Özel maliyet (kira süresini siz yazın)', tur: 'ozelMaliyet' },
];

export const faydaliOmurSatiri = (sira: unknown): FaydaliOmurSatiri | undefined =>
  FAYDALI_OMUR_LISTESI.find((row) => row.sira === sira);
