/*
 * Builds the working capital rows and the sentences that explain them from two period snapshots
 * and the run's stored ratios. Ratios already stored are only wrapped, while the trade need and
 * the one-day amounts are computed from the snapshots. Both kinds pass through itemOf, which adds
 * the change since the previous period by way of differenceFigure. The sentences are written last,
 * from the finished rows, so they quote the same amounts as the table. Without a previous snapshot
 * the computed rows have neither an earlier value nor a change.
 */
import { BASE_AMOUNTS, type ExtendedRatioSnapshot, knownAmounts } from '../../analiz/snapshot/amounts.ts';
import { extendedSources } from '../../analiz/snapshot/extended-snapshot.ts';
import { tradeNeedKeys } from '../../analiz/snapshot/ratio-snapshot.ts';
import { toMoney, toRatio } from '../../money/decimal.ts';
import { type Figure, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { periodDaysOf, periodDaysText } from '../../sirket/periods/period-length.ts';
import { formatTRY } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import { figureUnitOf } from '../definitions/definition.ts';
import type { RatioResult } from '../evaluation/result.ts';

export interface WorkingCapitalItem {
  code: string;
  label: string;
  value: Figure;
  previous: Figure | null;
  change: Figure | null;
  /** The run's stored ratio, not a new computation. */
  reused: boolean;
}

interface WorkingCapitalInput {
  current: ExtendedRatioSnapshot;
  previous: ExtendedRatioSnapshot | null;
  /** The run's stored ratios. */
  ratios: readonly RatioResult[];
  /**
   * Marks the current period's one-day amounts as 'tahmini'; the trade need and the stored ratios
   * don't read it.
   */
  estimated: boolean;
}

/**
 * The order here is the order of the rows, whatever the order of the run's ratios.
 */
const REUSED = ['DSO', 'DIO', 'DPO', 'NAKIT_DONUSUM', 'NIS'];

/**
 * Null means there is no earlier period to compare with; a missing figure means there is one, but
 * a value is absent on either side. Zero is a Decimal object and so counts as a value: 120 after 0
 * is a change of 120. One estimated side makes the difference estimated.
 */
export function differenceFigure(current: Figure, previous: Figure | null, unit: FigureUnit): Figure | null {
  if (!previous) return null;
  const sources = [...current.sources, ...previous.sources];
  if (!current.value || !previous.value)
    return missing('Değişim hesaplanamadı; dönemlerden birinin değeri eksik.', sources, [], unit);
  const difference = current.value.minus(previous.value);
  const status = [current.status, previous.status].includes('tahmini') ? 'tahmini' : 'kesin';
  return figure(unit === 'para' ? toMoney(difference) : toRatio(difference), sources, { unit, status });
}

/**
 * Receivables plus stock less trade debts: 500 + 300 − 600 = 200. The result may be negative, when
 * suppliers finance more than the two assets hold. All three amounts must be known, as a missing
 * one isn't taken for zero.
 */
function tradeNeed(snapshot: ExtendedRatioSnapshot): Figure {
  const { dsoAlacak, ticariAlacak, dioStok, dpoBorc } = knownAmounts(snapshot.base);
  const { added, taken } = tradeNeedKeys(snapshot.base);
  const sources = extendedSources(snapshot, [...added, ...taken]);
  const receivables = dsoAlacak ?? ticariAlacak;
  return receivables && dioStok && dpoBorc
    ? figure(receivables.plus(dioStok).minus(dpoBorc), sources, { unit: 'para' })
    : missing('Stok ve ticari borç tutarları bu çalıştırmada kayıtlı değil.', sources, [], 'para');
}

/** The part of the period's sales or costs that falls on one of its days. */
export function perDay(snapshot: ExtendedRatioSnapshot, key: 'netSales' | 'smm', estimated = false): Figure {
  const { [key]: flow, periodMonths, open } = snapshot.base;
  const sources = extendedSources(snapshot, [key]);
  // Catches an absent flow as well as a zero or negative one, since the optional call yields
  // undefined and that negates to true.
  if (!flow?.gt(0))
    return missing(
      `Bir günün nakit etkisi için ${BASE_AMOUNTS[key]} gerekir.`,
      sources,
      [BASE_AMOUNTS[key]],
      'para',
    );
  // If the period counts 90 days, sales of 9.000 give 100 a day. Any entry in the snapshot's open
  // list makes the amount an estimate, even when the caller doesn't ask for one.
  return figure(toMoney(flow.dividedBy(periodDaysOf(periodMonths))), sources, {
    unit: 'para',
    status: estimated || open?.length ? 'tahmini' : 'kesin',
    note: [`${capitalized(BASE_AMOUNTS[key])} ÷ ${periodDaysText(periodMonths)} gün.`, open?.length]
      .filter(Boolean)
      .join(' '),
  });
}

const itemOf = (
  code: string,
  label: string,
  value: Figure,
  previous: Figure | null,
  reused = false,
): WorkingCapitalItem => ({
  code,
  label,
  value,
  previous,
  reused,
  change: differenceFigure(value, previous, value.unit ?? 'para'),
});

export function buildWorkingCapital({ current, previous, ratios, estimated }: WorkingCapitalInput) {
  // A code without a stored ratio simply has no row.
  const stored = REUSED.flatMap((code) => ratios.filter((ratio) => ratio.code === code)).map(
    ({ code, def, figure: value, prevValue }) => {
      // The unit comes from the definition and is set on both periods, because itemOf takes the
      // unit of the change from the current value, and that decides whether it is rounded as money
      // or as a ratio.
      const unit = figureUnitOf(def.unit);
      return itemOf(code, def.name, { ...value, unit }, prevValue && figure(prevValue, [], { unit }), true);
    },
  );
  // The estimated flag belongs to the current period; the earlier one's status follows from its
  // own open list.
  const oneDay = (code: string, label: string, key: 'netSales' | 'smm') =>
    itemOf(code, label, perDay(current, key, estimated), previous && perDay(previous, key));
  const need = itemOf(
    'TICARI_IHTIYAC',
    'Ticari işletme sermayesi ihtiyacı (alacak + stok − borç)',
    tradeNeed(current),
    previous && tradeNeed(previous),
  );
  // Kept by name because the closing sentence quotes it too. That sentence also needs dsoAlacak
  // above zero: without receivables, a shorter collection period frees no cash.
  const collection = oneDay('DSO_GUNLUK', 'Tahsil süresinde bir günün nakit etkisi', 'netSales');
  return {
    items: [
      ...stored,
      need,
      collection,
      oneDay('DIO_GUNLUK', 'Stok süresinde bir günün nakit etkisi', 'smm'),
      oneDay('DPO_GUNLUK', 'Ödeme süresinde bir günün nakit etkisi', 'smm'),
    ],
    comments: [
      ...needSentences(need),
      ...(collection.value.value && current.base.dsoAlacak?.greaterThan(0)
        ? [
            `Tahsil süresinin bir gün kısalması yaklaşık ${formatTRY(collection.value.value)} nakit serbest bırakır.`,
          ]
        : []),
    ],
  };
}

/**
 * A need of zero has no level to describe, but its change is still told. A need that went from 100
 * to −200 gives two sentences: trade debts exceed the assets by 200, and the need fell by 300.
 * Amounts are written without a sign, as the wording tells the direction.
 */
function needSentences({ value: { value: need }, change }: WorkingCapitalItem): string[] {
  if (!need) return [];
  const sentences = need.isZero()
    ? []
    : [
        need.lt(0)
          ? `Ticari borçlar, alacak ve stokları ${formatTRY(need.abs())} aşıyor; faaliyeti satıcılar finanse ediyor.`
          : `Alacak ve stokların ${formatTRY(need)} tutarındaki bölümü ticari borçlarla karşılanmıyor; özkaynak veya krediyle finanse edilir.`,
      ];
  const moved = change?.value;
  if (moved && !moved.isZero())
    sentences.push(
      `Ticari işletme sermayesi ihtiyacı önceki döneme göre ${formatTRY(moved.abs())} ${moved.gt(0) ? 'arttı; bu kadar nakit faaliyete bağlandı' : 'azaldı; bu kadar nakit serbest kaldı'}.`,
    );
  return sentences;
}
