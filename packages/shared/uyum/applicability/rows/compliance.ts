/*
 * Builds one applicability row for each of five compliance tests, saying for every kind of books
 * whether the test applies and why. Each row joins a prefixed code, a title, the shared area and
 * route, a legal basis and a set of cells. Four tests rest on equity or balance sheet items and
 * use equityOnly; the deferral row uses partialOutsideBalance, since its ratio can still be worked
 * out from typed amounts.
 */
import { equityOnly, partialOutsideBalance, row } from '../row.ts';

/**
 * Shared by all the rows below, so a changed route moves them together. The const assertion keeps
 * the area a literal instead of a plain string.
 */
const UYUM = { area: 'uyum', routes: ['/uyum/uyum-testleri'] } as const;

/** The row of a compliance test. */
export const complianceApplicabilityCode = (test: string): string => `UYUM_${test}`;

/**
 * Codes go through complianceApplicabilityCode, so 'FGK' becomes 'UYUM_FGK'; a lookup must build
 * its key the same way. The legal basis strings carry their own leading "; ".
 */
export const UYUM_ROWS = [
  row(
    complianceApplicabilityCode('TTK376'),
    'TTK 376 sermaye kaybı ve borca batıklık',
    UYUM,
    '; TTK md. 376',
    equityOnly(
      'Sermaye, kanuni yedek ve özkaynak bilançodan okunur.',
      'TTK md. 376 sermaye şirketlerine özgüdür ve özkaynak kavramına dayanır; bu defter türünde sermaye ve özkaynak hesabı tutulmaz.',
    ),
  ),
  row(
    complianceApplicabilityCode('ORTULU_SERMAYE'),
    'Örtülü sermaye',
    UYUM,
    '; KVK md. 12',
    equityOnly(
      'Örtülü sermaye sınırı bilançodaki özkaynaktan hesaplanır.',
      'Örtülü sermaye sınırı özkaynağın katı olarak hesaplanır; bu defter türünde özkaynak tutulmadığı için test uygulanmaz.',
    ),
  ),
  row(
    complianceApplicabilityCode('FGK'),
    'Finansman gider kısıtlaması',
    UYUM,
    '; KVK md. 11/1-i, GVK md. 41/1-9',
    equityOnly(
      'Yabancı kaynak ve özkaynak bilançodan okunur.',
      'Kısıtlama yabancı kaynağın özkaynağı aşan kısmına isabet eden finansman giderine uygulanır; bu defter türünde özkaynak ve yabancı kaynak ayrımı tutulmaz.',
    ),
  ),
  row(
    complianceApplicabilityCode('IHALE_YETERLIK'),
    'Kamu ihalesi mali yeterlik (bilanço kriterleri)',
    UYUM,
    '; kamu ihale uygulama yönetmelikleri (bilanço yeterlik kriterleri)',
    equityOnly(
      'Cari oran, özkaynak oranı ve kısa vadeli banka borcu kriterleri bilançodan hesaplanır.',
      'Bilanço yeterlik kriterleri (cari oran, özkaynak oranı, kısa vadeli banka borcu) bilanço esasına göre düzenlenmiş bilanço ister; hesap özeti bu kriterlerin yerine geçmez.',
    ),
  ),
  row(
    complianceApplicabilityCode('TECIL_PUANI'),
    'Tecil değerlendirmesi',
    UYUM,
    '; Tahsilat Genel Tebliği (Seri: A Sıra No: 1)',
    partialOutsideBalance(
      'Tecil likidite oranı bilanço kalemlerinden hesaplanır.',
      'Tecil likidite oranı işletme formülüyle, elle girilen kasa, banka, alacak ve borç kalemlerinden hesap özeti ekranında hesaplanır.',
    ),
  ),
];
