/** The five ways in which the books of a company and period are checked against each other. */
export const KARSILASTIRMA_TURLERI = [
  'mizan_yevmiye',
  'beyan_muavin',
  'ekstre_102',
  'efatura_muavin',
  'mali_tablo_mizan',
] as const;

/**
 * Read off the list, so a kind is added in one place. KARSILASTIRMA_TUR_BILGISI then fails to
 * compile until the new kind has its texts.
 */
export type KarsilastirmaTuru = (typeof KARSILASTIRMA_TURLERI)[number];

/**
 * Turkish display text for one kind. `solEtiket` and `sagEtiket` keep the order of the two books
 * in `ad`: "Beyanname ↔ Muavin" has "Beyanname" on the left and "Muavin" on the right. Swapping
 * one without the other would put amounts under the wrong heading.
 */
interface KindInfo {
  ad: string;
  /**
   * Names the amounts compared and, where it matters, the level: main account for `mizan_yevmiye`,
   * month for `beyan_muavin`, bank account for `ekstre_102`.
   */
  aciklama: string;
  solEtiket: string;
  sagEtiket: string;
  /** What its finding advises. */
  eylem: string;
}

/**
 * Readonly holds at compile time and for the entries alone; the object is shared by its importers
 * and isn't frozen.
 */
export const KARSILASTIRMA_TUR_BILGISI: Readonly<Record<KarsilastirmaTuru, KindInfo>> = {
  mizan_yevmiye: {
    ad: 'Mizan ↔ Yevmiye',
    aciklama: 'Mizanın borç ve alacak toplamları, ana hesap bazında yevmiye satırlarıyla karşılaştırılır.',
    solEtiket: 'Mizan',
    sagEtiket: 'Yevmiye',
    eylem:
      'Mizanın ve yevmiyenin aynı tarihte alındığını doğrulayın; gerekirse ikisini de muhasebe programından yeniden aktarın.',
  },
  beyan_muavin: {
    ad: 'Beyanname ↔ Muavin',
    aciklama: 'Verilmiş KDV-1 ve muhtasar tutarları, ilgili hesapların aylık hareketiyle karşılaştırılır.',
    solEtiket: 'Beyanname',
    sagEtiket: 'Muavin',
    eylem:
      'Fark çıkan ayın beyannamesini muavin hareketleriyle karşılaştırın; açıklanamayan farkta kaydı ya da beyanı düzeltin.',
  },
  ekstre_102: {
    ad: 'Banka ekstresi ↔ 102',
    aciklama:
      'Her banka hesabının giriş ve çıkışları, eşlendiği 102 alt hesabının hareketleriyle karşılaştırılır.',
    solEtiket: 'Ekstre',
    sagEtiket: '102 muavini',
    eylem: 'Ekstrede olup muhasebeye işlenmemiş ya da başka hesaba yazılmış hareketleri bulun.',
  },
  efatura_muavin: {
    ad: 'e-Fatura ↔ Muavin',
    aciklama: 'e-Fatura listelerinin toplamı, matrahı ve KDV’si muavinle karşılaştırılır.',
    solEtiket: 'e-Fatura',
    sagEtiket: 'Muavin',
    eylem:
      'Listeyi Mutabakat ekranında belge bazında eşleştirin; eksik faturayı ya da hatalı kaydı düzeltin.',
  },
  mali_tablo_mizan: {
    ad: 'Mali tablo ↔ Mizan',
    aciklama:
      'Son analizin bilanço ve gelir tablosu kalemleri, güncel mizandaki hesaplarıyla karşılaştırılır.',
    solEtiket: 'Mali tablo',
    sagEtiket: 'Mizan',
    eylem: 'Mizan analizden sonra değiştiyse analizi yenileyin.',
  },
};

/**
 * The two one-sided states use the same left and right as `solEtiket` and `sagEtiket`, so what
 * they mean depends on the kind of the comparison.
 */
export const KARSILASTIRMA_SATIR_DURUMLARI = [
  'fark',
  'yalniz_sol',
  'yalniz_sag',
  'karsilastirilamadi',
  'uyumlu',
] as const;
export type KarsilastirmaSatirDurumu = (typeof KARSILASTIRMA_SATIR_DURUMLARI)[number];

/** Books are compared in lira; nothing is converted for it. */
export const CROSS_CHECK_CURRENCY = 'TRY';
