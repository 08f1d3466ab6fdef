/*
 * Builds the applicability rows for the seven sections of the general summary. Each goes through
 * the local section helper, which adds the GO_ prefix, the "Genel Özet: " title, the common route
 * and an empty legal basis, so an entry gives just its key, label and cells. The cells come from a
 * helper where one pattern fits, and are written out for profitability, where the reason differs
 * by kind of books.
 */
import {
  type ApplicabilityCells,
  allTypes,
  balanceSheetOnly,
  cell,
  ISLETME,
  partialOutsideBalance,
  row,
  SERBEST,
} from '../row.ts';

/** A section of the general summary. */
const section = (key: string, label: string, cells: ApplicabilityCells) =>
  row(`GO_${key}`, `Genel Özet: ${label}`, { area: 'genel_ozet', routes: ['/analiz/genel-ozet'] }, '', cells);

/**
 * Keys stay in lower case inside the code: 'likidite' gives 'GO_likidite', so a lookup must match
 * that case. The cash and bank sections use allTypes with a single reason, because their records
 * don't depend on the kind of books.
 */
export const GENEL_OZET_ROWS = [
  section(
    'likidite',
    'Likidite',
    partialOutsideBalance(
      'Likidite bölümü bilanço oranlarından hazırlanır.',
      'Cari oran ve asit-test hesaplanmaz; yalnız tecil likidite oranı elle girilen kalemlerle hesap özeti ekranında hesaplanır.',
    ),
  ),
  section('karlilik', 'Kârlılık', {
    bilanco: cell('uygulanir', 'Kârlılık bölümü gelir tablosu oranlarından hazırlanır.'),
    isletme: cell('uygulanir', 'Kârlılık hesap özetindeki kâr marjı ve gider dağılımından izlenir.', ISLETME),
    serbest_meslek: cell(
      'uygulanir',
      'Kârlılık serbest meslek kazanç özetindeki kâr marjı ve gider dağılımından izlenir.',
      SERBEST,
    ),
    basit_usul: cell('uygulanir', 'Kârlılık hesap özetinden izlenir.', ISLETME),
  }),
  section(
    'borcluluk',
    'Borçluluk ve finansman',
    balanceSheetOnly(
      'Borçluluk bölümü',
      'Özkaynak ve yabancı kaynak ayrımı tutulmadığı için borçluluk bölümü uygulanmaz.',
    ),
  ),
  section(
    'faaliyet',
    'Faaliyet etkinliği',
    balanceSheetOnly(
      'Faaliyet etkinliği bölümü',
      'Alacak, stok ve borç devir süreleri bilanço kalemlerine dayandığı için faaliyet bölümü uygulanmaz.',
    ),
  ),
  section(
    'nakit',
    'Nakit üretimi',
    allTypes('Nakit ve ödemeler modülündeki bakiye ve ödeme kayıtları defter türünden bağımsızdır.'),
  ),
  section(
    'vergi',
    'Vergi ve uyum',
    partialOutsideBalance(
      'Vergi bölümü uyum testleri ve vergi inceleme göstergelerinden hazırlanır.',
      'Bilanço tabanlı uyum testleri ve vergi riski göstergeleri uygulanmaz; KDV, geçici vergi ve stopaj değerlendirmesi hesap özetinden yapılır.',
    ),
  ),
  section(
    'banka',
    'Banka ilişkileri',
    allTypes('Limit, risk ve kovenant kayıtları defter türünden bağımsızdır.'),
  ),
];
