// The rows that the screen and the report both show.
import type { ThinCapView } from '../../contracts/uyum/tests.ts';

/**
 * Follows the calculation from top to bottom: equity, limit, the debts that count, then the
 * excess. The first label includes the equity basis, so it changes with the data and can't serve
 * as a fixed key.
 */
export const thinCapRows = (detail: ThinCapView) => [
  { label: `Eşikte kullanılan özkaynak — ${detail.equityBasisLabel}`, value: detail.equity },
  { label: 'Dönem sonu özkaynak (karşılaştırma)', value: detail.periodEndEquity },
  { label: 'Eşik = özkaynak × kat', value: detail.limit },
  { label: '331 / 431 ortaklara borç', value: detail.partnerDebt },
  {
    label: 'İştirak, bağlı ortaklık ve işaretli ilişkili taraf borçları (banka kredisinin yarısı)',
    value: detail.markedDebt,
  },
  { label: 'Eşikle karşılaştırılan ilişkili kişi borcu', value: detail.relatedDebt },
  { label: 'Eşiği aşan kısım', value: detail.excess },
];

/**
 * Pairs a label with a field name, not a value; the reader looks the value up, so the names must
 * match the fields of its object.
 */
export const GROUP_DEBT_ROWS = [
  ['Grup şirketlerine borç', 'groupDebt'],
  ['İlişkili borç, alt sınır', 'lowerBound'],
  ['İlişkili borç, üst sınır', 'upperBound'],
  ['Eşiği aşan kısım, alt sınır', 'excessLower'],
  ['Eşiği aşan kısım, üst sınır', 'excessUpper'],
] as const;
