/*
 * Checks the suggestion against a small set of limits on one day, 31 December 2025. The first
 * table covers the three outcomes with their reasons, the other two the text on changing over: at
 * the edges of the tolerance and where a figure is missing.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { type BookTypeFigures, defterTuruOnerisi177 } from './book-type-suggestion.ts';

const limit = (code: string, value: string, validFrom = '2025-01-01'): ParameterVersion => ({
  code,
  value,
  validFrom,
  basis: 'VUK md. 177',
  status: 'ONAYLI',
});
/**
 * The limit of receipts starts in 2026, so on the tested day it is missing: “diger” can't be
 * computed and the third reference reads YOK.
 */
const LIMITS = [
  limit('VUK_177_ALIS_HADDI', '2000000'),
  limit('VUK_177_SATIS_HADDI', '2800000'),
  limit('VUK_177_BIRLESIK_HADDI', '700000'),
  limit('VUK_177_HASILAT_HADDI', '1000000', '2026-01-01'),
];

type Case = [BookTypeFigures['isTuru'], (number | null)[], string, string];

// Amounts stand in the order purchases, sales, receipts. A limit reached isn't exceeded, one lira
// more is; 0 counts as a given figure, null doesn't. For “birlikte”, 100.000 × 5 + 300.000 =
// 800.000.
test.each<Case>([
  ['alim_satim', [2_000_000, 2_799_999, null], 'asmiyor', 'hadleri aşılmadı'],
  ['alim_satim', [null, 2_800_001, null], 'asiyor', '(yıllık satış 2.800.001,00 ₺ > 2.800.000,00 ₺)'],
  ['alim_satim', [0, 0, null], 'asmiyor', 'hadleri aşılmadı'],
  ['alim_satim', [null, null, 5], 'hesaplanamadi', 'Yıllık alış veya satış tutarı girilmediği'],
  ['birlikte', [null, 300_000, 100_000], 'asiyor', 'iş hasılatı × 5 + satış 800.000,00 ₺ > 700.000,00 ₺'],
  ['diger', [null, null, 5], 'hesaplanamadi', '(VUK_177_HASILAT_HADDI) 2025 yılı için tanımlı değil'],
])('%s with %j: %s', (isTuru, amounts, durum, gerekce) => {
  const [yillikAlis = null, yillikSatis = null, isHasilati = null] = amounts.map((n) =>
    n === null ? n : D(n),
  );
  const figures = { isTuru, yillikAlis, yillikSatis, isHasilati };
  const suggestion = defterTuruOnerisi177(figures, LIMITS, '2025-12-31');
  expect(suggestion).toMatchObject({ durum, gerekce: expect.stringContaining(gerekce) });
  expect(suggestion.parameterRefs.map(({ status }) => status)).toEqual(['ONAYLI', 'ONAYLI', 'YOK', 'ONAYLI']);
});

// A fifth beyond 2.000.000 is 2.400.000: that much still has to recur, one lira more changes the
// books in the next period.
test.each([
  [2_400_000, 'ancak iki dönem üst üste'],
  [2_400_001, 'izleyen hesap döneminde bilanço'],
  [2_000_000, 'üç dönem üst üste altında'],
])('purchases of %d beside a limit of 2.000.000: %s', (purchases, gecis) => {
  const figures = {
    isTuru: 'alim_satim',
    yillikAlis: D(purchases),
    yillikSatis: null,
    isHasilati: null,
  } as const;
  expect(defterTuruOnerisi177(figures, LIMITS, '2025-12-31').gecis).toContain(gecis);
});

test.each([
  ['alim_satim', 'Yıllık alış girilmedi'],
  ['birlikte', 'İş hasılatı girilmedi'],
] as const)('sales below their limit don’t decide alone: %s', (isTuru, gecis) => {
  const figures = { isTuru, yillikAlis: null, yillikSatis: D(1), isHasilati: null };
  expect(defterTuruOnerisi177(figures, LIMITS, '2025-12-31').gecis).toContain(gecis);
});
