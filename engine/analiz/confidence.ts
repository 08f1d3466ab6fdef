/*
 * Turns a few facts about how the data of an analysis was read into a score, the steps that add up
 * to it and the actions that would raise it. The breakdown and the boosts read their points from
 * one rules object, so a changed value moves the score and the promised gains together. The score
 * is the rounded and clamped sum of the breakdown's deltas; the boosts come from the same input
 * but don't enter that sum. Nothing is kept between calls.
 */
import { defined } from '#shared/money/defined.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { formatInteger } from '#shared/text/display.ts';

/** From what the analysed lines were read. */
export type AnalysisSource = 'PDF' | 'ELLE' | 'XLSX' | 'XLS' | 'CSV' | 'SPREAD' | 'SQL';

interface ConfidenceRules {
  /**
   * The Record type asks for a base for each source, so a source added to AnalysisSource doesn't
   * compile until it has one here.
   */
  base: Readonly<Record<AnalysisSource, number>>;
  incomeStatement: number;
  previousPeriod: number;
  syntheticPnl: number;
  /**
   * Penalties are negative and get added. Code that shows one as a gain has to turn its sign, as
   * boostsOf does for OCR.
   */
  perWarning: number;
  /**
   * The lowest that all warnings together can bring: at -3 each, the fifth warning reaches -15 and
   * further ones cost nothing.
   */
  maxWarningPenalty: number;
  /**
   * This many skipped rows are still free: 5 cost nothing, 6 cost the flat penalty, and so do 600.
   */
  skippedRowsLimit: number;
  skippedRowsPenalty: number;
  ocrPenalty: number;
  min: number;
  max: number;
}

export const CONFIDENCE_RULES = defined<ConfidenceRules>(
  {
    base: { SQL: 65, XLSX: 60, XLS: 60, CSV: 60, SPREAD: 55, PDF: 50, ELLE: 45 },
    incomeStatement: 20,
    previousPeriod: 15,
    syntheticPnl: -10,
    perWarning: -3,
    maxWarningPenalty: -15,
    skippedRowsLimit: 5,
    skippedRowsPenalty: -5,
    ocrPenalty: -15,
    min: 0,
    max: 100,
  },
  'Zevra kuralı: kaynak ne kadar yapılandırılmışsa okuma hatası o kadar azdır; gelir tablosu ve önceki dönem sonuçların sınanmasını sağlar.',
  '2026-10-17',
);

export interface ConfidenceInput {
  sourceType: AnalysisSource;
  hasIncomeStatement: boolean;
  /** Nothing was earned yet: no other trial balance has an income statement. */
  spendsBeforeIncome: boolean;
  hasPreviousPeriod: boolean;
  hasSyntheticPnl: boolean;
  warningCount: number;
  skippedRowCount: number;
  /** The text was read from images. */
  ocr: boolean;
}

export interface ConfidenceRecord {
  score: number;
  /**
   * The first entry is the base of the source; the others are added to it in this order.
   */
  breakdown: { label: string; delta: number }[];
  /** What the user can do for a higher score. */
  boosts: { action: string; gain: number; unlocks: string }[];
  figure: Figure;
}

/** How far the data of an analysis can be trusted, in points. */
export function computeConfidence(input: ConfidenceInput): ConfidenceRecord {
  const { min, max } = CONFIDENCE_RULES.value;
  const breakdown = breakdownOf(input);
  const sum = breakdown.reduce((total, { delta }) => total + delta, 0);
  // With the present values the sum stays within the bounds by itself: SQL with both bonuses gives
  // 65 + 20 + 15 = 100, and ELLE with every penalty gives 45 - 10 - 15 - 5 - 15 = 0. The clamp
  // keeps the range when a rule changes.
  const score = Math.min(max, Math.max(min, Math.round(sum)));
  return {
    score,
    breakdown,
    boosts: boostsOf(input),
    figure: figure(score, [], {
      unit: 'puan',
      note: 'Kural tabanlı veri güven puanı; kırılım breakdown alanındadır.',
    }),
  };
}

function sourceLabel(sourceType: AnalysisSource): string {
  if (sourceType === 'PDF') return 'Kaynak türü: PDF (metin katmanlı beyanname/bilanço — orta-yüksek güven)';
  if (sourceType === 'ELLE') return 'Kaynak türü: elle giriş';
  // Whatever isn't named above ends up here, so a new source that is no spreadsheet needs its own
  // branch.
  return `Kaynak türü: ${sourceType} (yapılandırılmış elektronik tablo)`;
}

function breakdownOf(input: ConfidenceInput): ConfidenceRecord['breakdown'] {
  const rules = CONFIDENCE_RULES.value;
  const { warningCount, skippedRowCount } = input;
  // Labels and deltas are worked out for all rows, also for those that don't apply; the last line
  // drops them. Math.max picks the milder of two negative numbers: 2 warnings give -6, 7 give -15
  // and not -21.
  const steps: readonly (readonly [applies: boolean, label: string, delta: number])[] = [
    [true, sourceLabel(input.sourceType), rules.base[input.sourceType]],
    [input.hasIncomeStatement, 'Gelir tablosu hesapları mevcut', rules.incomeStatement],
    [input.hasPreviousPeriod, 'Önceki dönem karşılaştırması yapıldı', rules.previousPeriod],
    [input.hasSyntheticPnl, 'Dönem kârı açık hesaplardan türetildi (tahmini)', rules.syntheticPnl],
    [
      warningCount > 0,
      `${warningCount} veri kalite uyarısı`,
      Math.max(rules.maxWarningPenalty, warningCount * rules.perWarning),
    ],
    [
      skippedRowCount > rules.skippedRowsLimit,
      `${formatInteger(skippedRowCount)} satır veri dışı bırakıldı`,
      rules.skippedRowsPenalty,
    ],
    [input.ocr, 'Metin OCR ile okundu (tanıma hatası olasılığı)', rules.ocrPenalty],
  ];
  return steps.flatMap(([applies, label, delta]) => (applies ? [{ label, delta }] : []));
}

function boostsOf(input: ConfidenceInput): ConfidenceRecord['boosts'] {
  const rules = CONFIDENCE_RULES.value;
  // Each gain is the amount that breakdownOf would add, or stop taking off, once the action is
  // done. While spendsBeforeIncome holds, no income statement is asked for, because there is none
  // to upload yet.
  const boosts: readonly (readonly [wanted: boolean, action: string, gain: number, unlocks: string])[] = [
    [
      !input.hasIncomeStatement && !input.spendsBeforeIncome,
      'Kapanış ÖNCESİ (6’lı hesapları dolu) mizanı yükleyin',
      rules.incomeStatement,
      'Gelir tablosu + marjlar, devir hızları, nakit dönüşüm süresi ve faiz karşılama hesaplanabilir olur',
    ],
    [
      !input.hasPreviousPeriod,
      'Önceki dönemin mizanını yükleyin',
      rules.previousPeriod,
      'Dönemsel değişim, 3 büyüme oranı, dolaylı nakit akış tablosu ve 2 nakit akışı oranı açılır',
    ],
    [
      input.ocr,
      'Metin katmanlı (e-beyanname) PDF ya da mizan yükleyin',
      -rules.ocrPenalty,
      'OCR kaynaklı belirsizlik kalkar',
    ],
  ];
  return boosts.flatMap(([wanted, action, gain, unlocks]) => (wanted ? [{ action, gain, unlocks }] : []));
}
