/*
 * Estimates what an inflation adjustment would do to a trial balance, and reports whether one is
 * due and whether it has already been made. The legal status feeds the search for traces, and the
 * traces decide whether an estimate is still allowed. Separately, the lines are classed as
 * monetary or not, and the index coefficient less one becomes the factor applied to the
 * non-monetary ones. Net position, effect and ratios are built from these classes. Where a figure
 * cannot be given, the result holds a figure that says why, so its shape stays the same.
 */
import { groupFigure } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { lacksBalanceSheet, UNKNOWN_BALANCE } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { isUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney } from '#shared/money/decimal.ts';
import { estimated, type Figure, figure, missing } from '#shared/money/figure.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { applicationOf, type InflationApplication } from './application.ts';
import { type InflationCheck, inflationChecks } from './checks.ts';
import { LONG_TERM_CONSTRUCTION, MONETARY_CLASS_RULES } from './class-rules.ts';
import {
  type ClassGroup,
  type ClassifiedLine,
  classifyLines,
  groupsOf,
  isUnverified,
  totalOf,
} from './classes.ts';
import { type Coefficient, coefficientOf } from './coefficient.ts';
import { type NonMonetaryAmounts, type RatioRow, ratioRows, totalsFromLines } from './ratios.ts';
import type { InflationInput } from './records.ts';
import { looksAdjusted, type Traces, tracesOf } from './traces.ts';

export interface InflationAnalysis {
  application: InflationApplication;
  /**
   * When true, the estimated effect and the adjusted side of the ratios stay empty, as a second
   * adjustment would count the same price rise twice.
   */
  alreadyAdjusted: boolean;
  groups: ClassGroup[];
  lines: ClassifiedLine[];
  netMonetaryPosition: Figure;
  checks: InflationCheck[];
  coefficient: Coefficient;
  /** What 698 would be closed with: a gain is positive. */
  estimatedEffect: Figure;
  /** 648 less 658; none when neither has a balance. */
  recordedEffect: Figure | null;
  ratios: RatioRow[];
  unverifiedCount: number;
  note: string;
  disclaimer: string;
}

const DISCLAIMER =
  'Bu analiz enflasyon düzeltmesinin yerine geçmez. Düzeltme her kıymetin düzeltmeye esas tarihi ve tutarıyla, reel olmayan finansman maliyeti ayrıştırılarak yapılır; mizanda bu bilgiler yoktur. Tahminleri beyanda kullanmayın.';

export function enflasyonEtkiAnalizi(input: InflationInput): InflationAnalysis {
  const { period, parameters } = input;
  const application = applicationOf(period, parameters, input.naceCode);
  const traces = tracesOf(input, application);
  const alreadyAdjusted = looksAdjusted(traces);
  const lines = classifyLines(input.lines);
  const coefficient = coefficientOf(period, parameters);
  // The price rise alone: a coefficient of 1.5 gives 0.5. A missing index gives null, which is not
  // the same as a factor of zero for unchanged prices.
  const factor = coefficient.value.value?.minus(1) ?? null;
  const position = netMonetaryPosition(lines);
  const isUnknown = lacksBalanceSheet(input.lines);
  // Totals handed in by the caller take precedence; the lines are summed up only when there are
  // none.
  const totals = input.totals ?? totalsFromLines(input.lines);
  // For the effect, the order of the conditions matters: books already adjusted come first, then a
  // missing balance sheet, and only then the calculation, which deals with a missing coefficient
  // itself.
  return {
    application,
    alreadyAdjusted,
    groups: groupsOf(lines).map((group) => (isUnknown ? { ...group, total: UNKNOWN_BALANCE } : group)),
    lines,
    netMonetaryPosition: isUnknown ? UNKNOWN_BALANCE : position,
    checks: inflationChecks(traces),
    coefficient,
    estimatedEffect: alreadyAdjusted
      ? {
          ...missing('Mizan düzeltilmiş görünüyor; etki ikinci kez tahmin edilmedi.', [], [], 'para'),
          notCalculable: true,
        }
      : isUnknown
        ? UNKNOWN_BALANCE
        : estimatedEffect(lines, factor, coefficient.value),
    recordedEffect: traces.result.found ? groupFigure(traces.result) : null,
    ratios: ratioRows(totals, factor, nonMonetaryAmounts(lines), position.value, alreadyAdjusted),
    unverifiedCount: lines.filter(isUnverified).length,
    note: methodNote(traces),
    disclaimer: DISCLAIMER,
  };
}

/** Assets less what stands on the other side, each side as one step of the calculation. */
function netOf(
  lines: readonly ClassifiedLine[],
  assetsLabel: string,
  othersLabel: string,
): { value: Decimal; sources: SourceRef[] } {
  const assets = totalOf(lines.filter(({ side }) => side === 'aktif'));
  const others = totalOf(lines.filter(({ side }) => side === 'pasif'));
  // The other side is subtracted in the value and shown negated in the sources, so the steps add
  // up to the result: 100 and −500 give −400.
  return {
    value: assets.minus(others),
    sources: [
      src('hesap', 'aktif', assetsLabel, { amount: assets }),
      src('hesap', 'pasif', othersLabel, { amount: others.negated() }),
    ],
  };
}

function netMonetaryPosition(lines: readonly ClassifiedLine[]): Figure & { value: Decimal } {
  const monetary = lines.filter(({ monetaryClass }) => monetaryClass === 'parasal');
  const { value, sources } = netOf(monetary, 'Parasal varlıklar', 'Parasal yükümlülükler');
  // Every unconfirmed account outside equity casts doubt, also one classed as non-monetary,
  // because a different class would move it into this sum.
  const inDoubt = lines.some((line) => isUnverified(line) && !isUnder(line.code, ['5']));
  const position = inDoubt
    ? estimated(
        value,
        sources,
        'Sınıfı doğrulanması gereken hesaplar varsayılan sınıflarıyla hesaba katıldı.',
        'para',
      )
    : figure(value, sources, { unit: 'para' });
  // Sets the value again so that the type guarantees a number, which the ratios need.
  return { ...position, value };
}

/** Adjusting an asset credits 698; adjusting a liability or equity debits it. */
function estimatedEffect(
  lines: readonly ClassifiedLine[],
  factor: Decimal | null,
  coefficient: Figure,
): Figure {
  // Hands on the coefficient's own figure, so the reader learns which index is missing; only the
  // unit changes to money. A factor of zero is still an object and passes, giving an effect of
  // zero.
  if (!factor) return { ...coefficient, unit: 'para' };
  // Monetary items keep their nominal amount and the period's own result is not adjusted, so
  // neither takes part. Long-term construction is left out as well. With assets of 900, deferred
  // income of 100 and capital of 300, a factor of 0.5 gives 250.
  const adjusted = lines.filter(
    ({ monetaryClass, code }) =>
      (monetaryClass === 'parasal_olmayan' && !isConstruction(code)) || monetaryClass === 'ozkaynak',
  );
  const { value, sources } = netOf(
    adjusted,
    'Düzeltilen varlıklar',
    'Düzeltilen yükümlülükler ve özkaynaklar',
  );
  return estimated(
    toMoney(value.times(factor)),
    [...sources, ...coefficient.sources],
    '(Parasal olmayan varlıklar − parasal olmayan yükümlülükler − özkaynaklar) × (katsayı − 1); bütün kalemler dönem başından beri elde sayıldı. Artı tutar düzeltme kârı, eksi tutar zararıdır.',
    'para',
  );
}

const isConstruction = (code: string) => isUnder(code, LONG_TERM_CONSTRUCTION);

/**
 * Splits the non-monetary accounts by the first digit of their code, which in this chart of
 * accounts tells current from non-current and assets from liabilities. Equity needs no entry, as
 * it comes out of the ratios as the remainder.
 */
function nonMonetaryAmounts(lines: readonly ClassifiedLine[]): NonMonetaryAmounts {
  const ofClass = (digit: string) =>
    totalOf(
      lines.filter(
        ({ monetaryClass, code }) => monetaryClass === 'parasal_olmayan' && code.startsWith(digit),
      ),
    );
  return {
    nmCurrentAssets: ofClass('1'),
    nmNonCurrentAssets: ofClass('2'),
    nmCurrentLiabilities: ofClass('3'),
    nmNonCurrentLiabilities: ofClass('4'),
  };
}

/**
 * The caveat depends on the duty: a first adjustment reaches back to the dates of acquisition, so
 * the true difference may be far larger than one period's factor suggests. Otherwise the note
 * warns that earlier years left unadjusted are not included.
 */
function methodNote({ duty }: Traces): string {
  const reach =
    duty === 'ilk'
      ? 'İlk düzeltme kıymetlerin edinildiği tarihlerden yapılır; gerçek fark bu tahminden çok daha büyük olabilir.'
      : 'Düzeltme yapılmamış önceki yılların birikmiş etkisi tahmine dahil değildir.';
  return `Tahmin tek katsayıyla yapılır ve yalnız bu dönemin fiyat artışını kapsar; dönem içinde edinilen kıymetlerin, özellikle stokların farkı gerçekte daha küçüktür. ${reach} Sınıfların dayanağı: ${MONETARY_CLASS_RULES.basis}`;
}
