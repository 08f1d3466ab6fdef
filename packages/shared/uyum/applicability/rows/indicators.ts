/*
 * Builds the applicability rows of the financial indicators: profitability, liquidity, the
 * deferral liquidity ratio and indebtedness. Rows whose reasons differ by kind of books spell out
 * four cells; the others let a helper make the cells from two texts. Profitability applies to all
 * four kinds, while the current and acid-test ratios apply to the balance sheet kind alone.
 */
import { balanceSheetOnly, cell, ISLETME, partialOutsideBalance, row, SERBEST } from '../row.ts';

/**
 * The route list is empty, so these rows name no screen of their own.
 */
const GOSTERGE = { area: 'gosterge', routes: [] } as const;

/**
 * Shared by the isletme and serbest_meslek cells of LIKIDITE. The basit_usul cell has a slightly
 * different sentence of its own, so a change of meaning must be made in both places.
 */
const CURRENT_ITEMS_NOT_KEPT =
  'Dönen varlık ve kısa vadeli borç kalemleri defterde tutulmadığı için cari oran ve asit-test oranı hesaplanmaz; yalnız tecil likidite oranı elle girilen kalemlerle hesaplanır.';

/**
 * The basit_usul cells pass ISLETME as their third argument, as the isletme cells do; the bilanco
 * cells pass none.
 */
export const GOSTERGE_ROWS = [
  row(
    'KARLILIK',
    'Kârlılık (brüt ve net kâr marjı, gider dağılımı, aylık hasılat, mevsimsellik)',
    GOSTERGE,
    '; GVK md. 39, 67',
    {
      bilanco: cell('uygulanir', 'Kârlılık gelir tablosundan hesaplanır.'),
      isletme: cell(
        'uygulanir',
        'Kârlılık satışlar, emtia düzeltmeli satılan emtia maliyeti ve giderlerden hesap özetinde hesaplanır.',
        ISLETME,
      ),
      serbest_meslek: cell(
        'uygulanir',
        'Kârlılık tahsil edilen hasılat ve giderlerden hesaplanır; stopaj mahsubu ayrıca gösterilir.',
        SERBEST,
      ),
      basit_usul: cell('uygulanir', 'Kârlılık hesap özetindeki satış ve giderlerden hesaplanır.', ISLETME),
    },
  ),
  row('LIKIDITE', 'Likidite oranları (cari oran, asit-test)', GOSTERGE, '', {
    bilanco: cell('uygulanir', 'Cari oran ve asit-test oranı bilanço kalemlerinden hesaplanır.'),
    isletme: cell('uygulanmaz', CURRENT_ITEMS_NOT_KEPT, ISLETME),
    serbest_meslek: cell('uygulanmaz', CURRENT_ITEMS_NOT_KEPT, SERBEST),
    basit_usul: cell(
      'uygulanmaz',
      'Dönen varlık ve kısa vadeli borç kalemleri tutulmadığı için cari oran ve asit-test oranı hesaplanmaz; yalnız tecil likidite oranı elle girilen kalemlerle hesaplanır.',
      ISLETME,
    ),
  }),
  row(
    'TECIL_LIKIDITE',
    'Tecil likidite oranı',
    GOSTERGE,
    '; Tahsilat Genel Tebliği (Seri: A Sıra No: 1)',
    partialOutsideBalance(
      'Tecil likidite oranı bilanço kalemlerinden hesaplanır.',
      'Kasa, banka, kısa vadeli alacak ve borç kalemleri Defter-Beyan Sisteminde bulunmaz; dönem özeti ekranında elle girildiğinde oran hesaplanır.',
    ),
  ),
  row(
    'BORCLULUK',
    'Borçluluk, kaldıraç ve özkaynak analizleri',
    GOSTERGE,
    '',
    balanceSheetOnly(
      'Borçluluk, kaldıraç ve özkaynak analizleri',
      'Özkaynak ve yabancı kaynak ayrımı tutulmadığı için bu analizler uygulanmaz.',
    ),
  ),
];
