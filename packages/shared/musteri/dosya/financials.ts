/*
 * Reads a period's financial items from JSON and derives total assets and three ratios from them.
 * Parsing keeps only known codes with usable amounts; the derivation then wraps each item in a
 * figure that names its source, or in a missing one, and leaves it to the combining functions to
 * work with either.
 */
import { combineRatio, combineSum } from '../../money/combine.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { parseJson } from '../../wire/parse-json.ts';
import { MUSTERI_FINANCIAL_ITEM_LABELS, MUSTERI_FINANCIAL_ITEMS } from './codes.ts';

/** Kuruş by item; null for one that is known to be empty. */
export type FinancialItems = Record<string, number | null>;

export function parseFinancialItems(json: string): FinancialItems {
  const stored = parseJson(json);
  if (typeof stored !== 'object' || stored === null) return {};
  // Fractions, texts and integers too large to be exact are dropped and later count as not
  // entered.
  return Object.fromEntries(
    Object.entries(stored).filter(
      ([code, value]) =>
        MUSTERI_FINANCIAL_ITEMS.includes(code) && (value === null || Number.isSafeInteger(value)),
    ),
  );
}

export function deriveFinancial(
  { id, periodLabel }: { id: string; periodLabel: string },
  items: FinancialItems,
) {
  function item(code: string): Figure {
    const label = MUSTERI_FINANCIAL_ITEM_LABELS[code] ?? code;
    // An absent code and a stored null both end as missing, while 0 remains a real amount.
    const minor = items[code] ?? null;
    if (minor === null) return missing(`${label} girilmediği için hesaplanamadı.`, [], [label], 'para');
    const amount = fromMinor(minor);
    return figure(
      amount,
      [src('girdi', id, `${periodLabel} · ${label}`, { table: 'customer_financials', amount })],
      { unit: 'para' },
    );
  }
  // The equity ratio divides by this sum, which contains equity itself: with liabilities of 30 and
  // 20 and equity of 50 it is 50 ÷ 100.
  const funds = combineSum(['kv_yabanci_kaynaklar', 'uv_yabanci_kaynaklar', 'ozkaynaklar'].map(item), 'para');
  return {
    totalAssets: combineSum(['donen_varliklar', 'duran_varliklar'].map(item), 'para', 'Toplam varlık'),
    currentRatio: combineRatio(item('donen_varliklar'), item('kv_yabanci_kaynaklar'), 'kat', 'Cari oran'),
    equityRatio: combineRatio(item('ozkaynaklar'), funds, 'yuzde', 'Özkaynak oranı'),
    netMargin: combineRatio(item('net_kar'), item('net_satislar'), 'yuzde', 'Net kâr marjı'),
  };
}
