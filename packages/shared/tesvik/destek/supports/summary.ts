/*
 * Turns the supports of a company into one summary in which gains are added up by bucket and
 * everything else stands apart. Archived supports drop out first. Each remaining support then
 * becomes a line whose counted figure carries its own certainty: missing, estimated or settled.
 * Lines of the summed buckets feed the bucket figures, and those feed the overall total, so an
 * unknown amount or an estimate stays visible up to the top. Lines refused by their decision
 * remain in the list but are kept out of the sums and counts.
 */
import { combineSum } from '../../../money/combine.ts';
import { ZERO } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../../money/figure.ts';
import { minorToDecimal } from '../../../money/minor.ts';
import { src } from '../../../money/source-ref.ts';
import { BENEFIT_KIND_BY_CODE, countsTaxEffect } from '../benefit-kinds.ts';
import {
  type AmountState,
  type BenefitKind,
  EXCLUDED_DECISIONS,
  SUMMARY_BUCKET_LABELS,
  SUMMED_BUCKETS,
  type SummaryBucket,
  type SummedBucket,
  type SupportDecision,
} from '../support-records.ts';

export interface SupportLine {
  id: string;
  label: string;
  kind: BenefitKind;
  decision: SupportDecision;
  amountState: AmountState;
  amountMinor: number | null;
  taxEffectMinor: number | null;
  status: string;
}

export interface SummaryLine {
  id: string;
  label: string;
  kind: BenefitKind;
  bucket: SummaryBucket;
  counted: Figure;
  /** The base or exempt value behind a tax effect. */
  basisMinor: number | null;
  excludedReason: string | null;
  decisionExcluded: boolean;
}

export interface ExcludedKind {
  kind: BenefitKind;
  label: string;
  reason: string;
  total: Figure;
}

export interface SupportSummary {
  lines: SummaryLine[];
  buckets: Record<SummedBucket, Figure | null>;
  benefitTotal: Figure | null;
  excluded: ExcludedKind[];
  unknownCount: number;
  estimateCount: number;
  bucketLabels: typeof SUMMARY_BUCKET_LABELS;
}

/** The amount of one support, as sure as its state and decision let it be. `what` names the amount. */
export function amountFigure(
  minor: number | null,
  state: AmountState,
  decision: SupportDecision,
  label: string,
  what: string,
): Figure {
  // This check comes before any conversion, so an unknown amount never turns into zero. A state of
  // 'bilinmiyor' wins even when a number has been entered.
  if (minor === null || state === 'bilinmiyor')
    return missing(
      `${what} henüz bilinmiyor; sıfır sayılmadı. Karar ya da ön hesap geldiğinde girin.`,
      [],
      [`${label}: ${what}`],
      'para',
    );
  const amount = minorToDecimal(minor);
  const sources = [src('girdi', label, `${label} · ${what}`, { amount })];
  // The state is tested before the decision: a preliminary amount on an application gets the note
  // about the preliminary calculation, not the one about the application.
  if (state === 'on_hesap')
    return estimated(amount, sources, `Ön hesap: ${what} henüz kesinleşmedi.`, 'para');
  if (decision === 'basvuru')
    return estimated(
      amount,
      sources,
      'Başvuru aşamasında; karar çıkana kadar kesinleşmiş destek sayılmaz.',
      'para',
    );
  return figure(amount, sources, { unit: 'para' });
}

function countedOf(line: SupportLine): Figure {
  const { label, kind, decision, amountState, amountMinor, taxEffectMinor } = line;
  // Tested before the amount, so a refused support with no amount yields a known zero instead of a
  // missing figure.
  if (EXCLUDED_DECISIONS.includes(decision))
    return figure(ZERO, [], {
      unit: 'para',
      note: 'Karar nedeniyle toplamlara girmiyor; gerçek sıfırdır.',
    });
  // For a kind that counts by tax effect, the amount is only the base or exemption. With a base of
  // 400 and a tax effect of 100, 100 is counted and 400 goes to `basisMinor`.
  return countsTaxEffect(kind)
    ? amountFigure(
        taxEffectMinor,
        amountState,
        decision,
        label,
        'Vergi etkisi (normal ve destekli hesabın farkı)',
      )
    : amountFigure(amountMinor, amountState, decision, label, 'Tutar');
}

function summaryLine(line: SupportLine): SummaryLine {
  const { id, label, kind, decision, amountMinor } = line;
  const { bucket, excludedReason } = BENEFIT_KIND_BY_CODE[kind];
  return {
    id,
    label,
    kind,
    bucket,
    counted: countedOf(line),
    basisMinor: countsTaxEffect(kind) ? amountMinor : null,
    excludedReason,
    decisionExcluded: EXCLUDED_DECISIONS.includes(decision),
  };
}

/**
 * Null means that there was nothing to add, which differs from a sum of zero. A single part is
 * passed on as it is unless a label is wanted, since the label needs a combined figure.
 */
const totalOf = (parts: readonly Figure[], label?: string): Figure | null => {
  const [only, ...others] = parts;
  if (!only) return null;
  return others.length || label ? combineSum(parts, 'para', label) : only;
};

/** Sums supports by what they are; what is no gain is listed apart with its reason. */
export function summarizeSupports(supports: readonly SupportLine[]): SupportSummary {
  const lines = supports.filter(({ status }) => status === 'aktif').map(summaryLine);
  // Both the sums and the two counts below rest on this list, while the returned `lines` still
  // contain the refused supports.
  const valid = lines.filter(({ decisionExcluded }) => !decisionExcluded);
  const bucket = (wanted: SummedBucket) =>
    totalOf(valid.flatMap((line) => (line.bucket === wanted ? line.counted : [])));
  const buckets = {
    hibe: bucket('hibe'),
    vergi: bucket('vergi'),
    sgk: bucket('sgk'),
    finansman_destegi: bucket('finansman_destegi'),
  };
  // Grouped by kind because the label and the reason for exclusion belong to the kind, not to the
  // single support.
  const apart = Map.groupBy(
    valid.filter((line) => line.bucket === 'haric'),
    ({ kind }) => kind,
  );
  return {
    lines,
    buckets,
    benefitTotal: totalOf(
      SUMMED_BUCKETS.flatMap((name) => buckets[name] ?? []),
      'Destek toplamı',
    ),
    excluded: [...apart].map(([kind, own]) => ({
      kind,
      label: BENEFIT_KIND_BY_CODE[kind].label,
      reason: BENEFIT_KIND_BY_CODE[kind].excludedReason ?? '',
      total: combineSum(
        own.map(({ counted }) => counted),
        'para',
      ),
    })),
    unknownCount: valid.filter(({ counted }) => counted.value === null).length,
    estimateCount: valid.filter(({ counted }) => counted.status === 'tahmini').length,
    bucketLabels: SUMMARY_BUCKET_LABELS,
  };
}
