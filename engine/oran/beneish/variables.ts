/*
 * Works out the variables of the score by comparing a period with the one before, and explains
 * each in words. For an index, the two ratios go through indexOf to a value or a reason why there
 * is none; the accruals need the current period alone and come from accrualDraft. Both take the
 * form of an Outcome, which finalize weighs with the coefficient and turns into a variable that is
 * calculated, neutral or missing. indexVariables calls finalize itself, whereas the draft of
 * accrualDraft has still to be passed to it.
 */
import { D, type Decimal, ONE, toRatio, ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import {
  annualizationFactor,
  annualizationText,
  isInterimPeriod,
} from '#shared/sirket/periods/period-length.ts';
import { formatPercent, formatRatio, formatTRY } from '#shared/text/display.ts';
import { ACCRUALS, BENEISH_INDICES } from './model.ts';
import type { BeneishPeriod } from './period.ts';

/**
 * “hesaplandi” has a value of its own, “notr” carries the neutral value in place of a missing one,
 * and “eksik” has neither value nor contribution.
 */
export const VARIABLE_STATES = ['hesaplandi', 'notr', 'eksik'] as const;

export interface BeneishVariable {
  code: string;
  name: string;
  formula: string;
  coefficient: Decimal;
  neutral: Decimal;
  state: (typeof VARIABLE_STATES)[number];
  value: Decimal | null;
  figure: Figure;
  /**
   * Coefficient times value, null only in the state “eksik”. An accrual ratio of 0.05 with a
   * coefficient of 4.679 gives about 0.234.
   */
  contribution: Decimal | null;
  /** By how much it moves the score away from that of a company without change. */
  deviation: Decimal | null;
  currentText: string;
  previousText: string;
  reason: string;
}

export interface BeneishInput {
  current: BeneishPeriod;
  comparative: BeneishPeriod | null;
  /** Why there is no comparative period. */
  comparativeReason: string;
  operatingCashflow: Decimal | null;
  operatingCashflowSources: readonly SourceRef[];
  operatingCashflowNote: string | null;
  /** False only when the cash flow is known to be exact. */
  operatingCashflowEstimated?: boolean;
}

interface Outcome {
  code: string;
  value: Decimal | null;
  note: string | null;
  currentText: string;
  previousText: string;
  sources: readonly SourceRef[];
  estimated: boolean;
  extraNote?: string | undefined;
  reasonOf: (value: Decimal) => string;
}

/** How a ratio of the period stands to that of the year before. */
export function indexOf(
  current: Decimal | null,
  comparative: Decimal | null,
  missingText: string,
): Pick<Outcome, 'value' | 'note'> {
  // Only null stops here: a Decimal of zero is an object and truthy, so it reaches the checks
  // below. A ratio of 0.30 after 0.24 then gives 1.25.
  if (!current || !comparative) return { value: null, note: missingText };
  if (!comparative.isZero()) return { value: toRatio(current.dividedBy(comparative)), note: null };
  // Zero after zero counts as no change and gets 1 along with a note, which finalize adds to the
  // figure. A rise from zero has no finite index and is left without a value.
  return current.isZero()
    ? { value: ONE, note: 'İki dönemde de oran sıfır; değişim yok (endeks 1).' }
    : { value: null, note: 'Önceki dönemde oran sıfır olduğu için endeks tanımsızdır.' };
}

export const indexVariables = (current: BeneishPeriod, comparative: BeneishPeriod): BeneishVariable[] =>
  BENEISH_INDICES.map(({ code, name, fields, ratio, text, missingText, growth, decline }) => {
    const [now, before] = [ratio(current), ratio(comparative)];
    // A known cause for lacking depreciation tells more than the general text. The current period
    // is looked at first, so its note wins if both have one.
    const lackingNote = fields.includes('depreciation')
      ? [current, comparative].flatMap(({ depreciation, depreciationNote }) =>
          !depreciation && depreciationNote ? [depreciationNote] : [],
        )[0]
      : undefined;
    return finalize({
      code,
      ...indexOf(now, before, lackingNote ?? missingText),
      currentText: now ? text(now) : 'Hesaplanamadı',
      previousText: before ? text(before) : 'Hesaplanamadı',
      sources: [current, comparative].flatMap(({ sources }) =>
        fields.flatMap((field) => sources[field] ?? []),
      ),
      estimated: current.estimated || comparative.estimated,
      // At exactly 1 neither text applies and the fallback says that nothing rose; the same holds
      // below 1 for an index that has no decline text.
      reasonOf: (value) => {
        const change = value.greaterThan(ONE) ? growth : value.lessThan(ONE) && decline;
        return `${name} ${formatRatio(value)}: ${change || 'önceki döneme göre artış yok'}.`;
      },
    });
  });

/** A loss has no part that could have become cash. */
function lossReason(ratio: Decimal, accrual: Decimal | null, cashflow: Decimal | null): string {
  const share = `Toplam tahakkuk / aktif oranı ${formatPercent(ratio)}`;
  // Accrual is profit less cash, so a loss of 100 with 150 of cash used gives 50: more cash went
  // out than was lost.
  if (ratio.greaterThan(0))
    return `${share}: faaliyetler dönem zararından ${formatTRY(accrual)} daha çok nakit tüketti; bu, M-skorunu yükseltiyor.`;
  // A loss of 100 with 20 of cash earned gives −120 and the first text. With 40 of cash used it
  // gives −60, the part of the loss that took no cash, shown without its sign.
  return cashflow?.greaterThan(0)
    ? `${share}: dönem zararına karşın faaliyetler ${formatTRY(cashflow)} nakit sağladı; bu, M-skorunu düşürüyor.`
    : `${share}: dönem zararının ${formatTRY(accrual?.abs())} tutarındaki kısmı nakit çıkışı doğurmadı; bu, M-skorunu düşürüyor.`;
}

export function accrualDraft({ current, ...input }: BeneishInput): Outcome {
  const { netProfit, totalAssets, months, sources } = current;
  const { operatingCashflow } = input;
  const interim = isInterimPeriod(months);
  const accrual = netProfit && operatingCashflow && netProfit.minus(operatingCashflow);
  // Shared by the returns below, so that a failed draft keeps the same texts and sources. A cash
  // flow whose exactness isn't stated counts as estimated, and so does an interim period.
  const outcome = (value: Decimal | null, note: string | null): Outcome => ({
    code: ACCRUALS.code,
    value,
    note,
    currentText: accrual
      ? `Net kâr ${formatTRY(netProfit)} − faaliyet nakdi ${formatTRY(operatingCashflow)} = ${formatTRY(accrual)}`
      : 'Tahakkuk hesaplanamadı',
    previousText: 'Tek dönemlik oran',
    sources: [
      ...(sources.netProfit ?? []),
      ...(sources.totalAssets ?? []),
      ...input.operatingCashflowSources,
    ],
    estimated: interim || current.estimated || input.operatingCashflowEstimated !== false,
    extraNote: interim
      ? `Ara dönem: tahakkuk ${annualizationText(months)} ile yıllıklandırıldı (Tahakkuk Oranı ile aynı).`
      : undefined,
    reasonOf: (ratio) =>
      netProfit?.lessThan(0)
        ? lossReason(ratio, accrual, operatingCashflow)
        : ratio.greaterThan(0)
          ? `Toplam tahakkuk / aktif oranı ${formatPercent(ratio)}: net kâr faaliyet nakdinden ${formatTRY(accrual)} yüksek. Kârın nakde dönüşmeyen kısmı büyüdükçe (alacak, stok artışı) M-skoru yükselir; katsayı 4,679 ile modelin en etkili değişkenidir.`
          : `Toplam tahakkuk / aktif oranı ${formatPercent(ratio)}: faaliyet nakdi net kârı karşılıyor; kâr nakde dayanıyor ve M-skorunu düşürüyor.`,
  });
  // The checks run from the profit to the cash flow to the assets, and the first one that fails
  // gives the note. Once the profit has passed, a null accrual can only mean that the cash flow is
  // missing.
  if (!netProfit) return outcome(null, 'Dönem net kârı güvenilir biçimde bulunamadı.');
  if (!accrual)
    return outcome(
      null,
      input.operatingCashflowNote ??
        'Faaliyetlerden nakit akışı (dolaylı nakit akış tablosu) yok; açılış bilançosu için önceki yılın yıllık dönemini analiz edin.',
    );
  if (!totalAssets?.greaterThan(0)) return outcome(null, 'Aktif toplamı pozitif değil.');
  // Only the ratio is annualized; the texts keep the accrual of the period itself. With a factor
  // of 2, an accrual of 50 on assets of 1,000 gives 0.10, while the text still says 50.
  const annual = interim ? accrual.times(annualizationFactor(months)) : accrual;
  return outcome(toRatio(annual.dividedBy(totalAssets)), null);
}

const DEFINITIONS = new Map(
  [...BENEISH_INDICES, ACCRUALS].map((definition) => [definition.code, definition]),
);

export function finalize({ code, value, note, sources, reasonOf, ...outcome }: Outcome): BeneishVariable {
  const { name, formula, neutralWhenMissing, ...definition } = DEFINITIONS.get(code) ?? ACCRUALS;
  const isAccrual = code === ACCRUALS.code;
  const coefficient = D(definition.coefficient);
  // An index of 1 means no change, whereas the accruals are a share of the assets and are neutral
  // at 0. The deviation is measured from here.
  const neutral = isAccrual ? ZERO : ONE;
  const unit = isAccrual ? 'yuzde' : 'kat';
  const { currentText, previousText } = outcome;
  const variable = { code, name, formula, coefficient, neutral, currentText, previousText };
  const weighed = (amount: Decimal) => toRatio(coefficient.times(amount));
  const cause = note ?? 'Girdi eksik.';
  if (value) {
    const status = outcome.estimated ? 'tahmini' : 'kesin';
    const notes = [note, outcome.extraNote].filter(Boolean).join(' ');
    return {
      ...variable,
      state: 'hesaplandi',
      value,
      reason: reasonOf(value),
      figure: figure(value, sources, { status, unit, note: notes }),
      contribution: weighed(value),
      deviation: weighed(value.minus(neutral)),
    };
  }
  // The neutral value still contributes, so a sum over the variables keeps this term, but its
  // deviation is zero.
  if (neutralWhenMissing) {
    const neutralText = neutral.toString().replace('.', ',');
    const neutralNote = `${name} hesaplanamadı: ${cause} Modelde nötr değer ${neutralText} kullanıldı.`;
    return {
      ...variable,
      state: 'notr',
      value: neutral,
      contribution: weighed(neutral),
      deviation: ZERO,
      figure: figure(neutral, sources, { status: 'tahmini', unit, note: neutralNote }),
      reason: `${name} hesaplanamadı (${cause.replace(/\.$/, '')}); nötr ${neutralText} kabul edildi, M-skoruna nötr şirketten farklı etkisi yok.`,
    };
  }
  const reason = `${name} hesaplanamadı: ${cause}`;
  return {
    ...variable,
    state: 'eksik',
    value: null,
    contribution: null,
    deviation: null,
    reason,
    figure: missing(reason, sources, [name], 'kat'),
  };
}
