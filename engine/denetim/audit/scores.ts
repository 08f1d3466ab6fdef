// A scenario that waits for data lowers a score's coverage, never its value.
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import {
  AUDIT_AGENCIES,
  AUDIT_FAMILIES,
  type AuditView,
  COMPLIANCE_FAMILY,
  gravestFirst,
  isInView,
  needsAttention,
} from '#shared/denetim/audit/labels.ts';
import {
  AUDIT_COMPLIANCE_BANDS,
  AUDIT_LEVEL_FACTORS,
  AUDIT_MIN_COVERAGE,
  AUDIT_SCORE_BANDS,
} from '#shared/denetim/audit/method.ts';
import type { AuditFinding, AuditRiskResult, ViewScore } from '#shared/denetim/audit/result.ts';
import { D, type Decimal, HUNDRED, roundTo, ZERO } from '#shared/money/decimal.ts';
import { figure, missing } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { graded } from './toolkit/outcomes.ts';
import { pct } from './toolkit/values.ts';

/**
 * Only the fields that scoring reads, so that a list of less than full findings can be scored too.
 */
type Scored = Pick<AuditFinding, 'code' | 'title' | 'family' | 'agencies' | 'level' | 'weight'>;

const weightOf = (findings: readonly Scored[]) => sumOf(findings, ({ weight }) => D(weight));

/**
 * Common part of both kinds of score: counts, coverage by weight, and the check whether there is
 * enough to score. With weights 5, 3 and 2, where the 2 is `eksik`, the computed weight is 8 and
 * the coverage 8/10 = 0.8. Coverage goes by weight, not by number, so one heavy waiting scenario
 * can hold back a score that many light ones would allow.
 */
function weigh(
  view: ViewScore['view'],
  findings: readonly Scored[],
  texts: { none: string; lacking: string },
) {
  const counts = { yuksek: 0, orta: 0, dusuk: 0, eksik: 0 };
  for (const { level } of findings) counts[level]++;
  const computedWeight = weightOf(findings.filter(({ level }) => level !== 'eksik'));
  // Without findings there is no weight to divide by, so coverage is set to zero.
  const coverage = findings.length ? computedWeight.div(weightOf(findings)) : ZERO;
  const base = {
    view,
    counts,
    total: findings.length,
    computed: findings.length - counts.eksik,
    coverage: coverage.toString(),
  };
  const note = findings.length
    ? `Hesaplanabilen senaryoların ağırlık payı ${pct(coverage)}; puan için en az ${pct(AUDIT_MIN_COVERAGE.value)} gerekir. ${counts.eksik} senaryo için bilgi bekleniyor.`
    : texts.none;
  // Coverage exactly at the minimum is scored. Below it the score is a missing figure, not 0,
  // which would read as a real result. With no findings the list of missing things stays empty, as
  // no further answer would change anything.
  const unscored: ViewScore | false = coverage.lt(AUDIT_MIN_COVERAGE.value) && {
    ...base,
    note,
    level: 'eksik',
    score: toFigureDto(missing(note, [], findings.length ? [texts.lacking] : [], 'puan')),
  };
  return {
    base,
    unscored,
    // Share of the computed weight on a scale of 100: 3 of 8 gives 37.5. Use it only once
    // `unscored` is false, since the computed weight may otherwise be zero.
    points: (weight: Decimal) => roundTo(weight.times(HUNDRED).div(computedWeight), 1),
  };
}

/**
 * A score with waiting scenarios is still given, but marked `kismi` and with their number as what
 * it lacks.
 */
const scoreOptions = (waiting: number, noun: string, note: string) =>
  ({
    unit: 'puan',
    note,
    status: waiting ? 'kismi' : 'kesin',
    missing: waiting ? [`${waiting} ${noun}`] : [],
  }) as const;

/**
 * Risk score of one view: higher is worse. Each computed finding adds its weight times the factor
 * of its level. If the factors were 1 for `yuksek` and 0 for `dusuk`, weights 5 and 3 at those
 * levels would give 5/8, or 62.5.
 */
export function computeViewScore(all: readonly Scored[], view: AuditView): ViewScore {
  const findings = all.filter((finding) => isInView(finding, view));
  const { base, unscored, points } = weigh(view, findings, {
    none: 'Bu bakışta değerlendirilecek senaryo yok.',
    lacking: 'Hesaplanabilen senaryo payı yetersiz',
  });
  if (unscored) return unscored;
  // `eksik` adds nothing here and is left out of the divisor in `points` too; leaving it out of
  // only one of them would shift the score.
  const value = points(
    sumOf(findings, ({ level, weight }) =>
      level === 'eksik' ? ZERO : D(weight).times(AUDIT_LEVEL_FACTORS.value[level]),
    ),
  );
  const {
    computed,
    total,
    coverage,
    counts: { eksik },
  } = base;
  const note = eksik
    ? `Puan ${computed} hesaplanan senaryodan üretildi (ağırlık payı ${pct(coverage)}); ${eksik} senaryo için bilgi bekleniyor ve bu senaryolar puanı düşürmedi.`
    : `Puan ${total} senaryonun tamamından üretildi.`;
  const sources = findings.filter(needsAttention).map(({ code, title }) => src('hesap', code, title));
  // A single `yuksek` finding keeps the level at `orta` or above: a score of 12 below both bands
  // would still be graded `orta`.
  const { yuksek, orta } = AUDIT_SCORE_BANDS.value;
  return {
    ...base,
    note,
    // What an inspector would find isn't made up for by what he wouldn't.
    level: graded(value.gte(yuksek), value.gte(orta) || base.counts.yuksek > 0),
    score: toFigureDto(figure(value, sources, scoreOptions(eksik, 'senaryo', note))),
  };
}

/**
 * Runs the other way from the view scores: it is the share of conditions met, so higher is better
 * and the bands are tested with `lt`. Below the `orta` band the risk level is `yuksek`, below the
 * `dusuk` band it is `orta`, otherwise `dusuk`. The `orta` band has to be the smaller of the two,
 * or the middle level can't occur.
 */
export function computeComplianceScore(all: readonly Scored[]): ViewScore {
  const findings = all.filter(({ family }) => family === COMPLIANCE_FAMILY);
  const { base, unscored, points } = weigh('UYUM', findings, {
    none: 'Uyum şartı senaryosu yok.',
    lacking: 'Uyum şartı yanıtları',
  });
  if (unscored) return unscored;
  // Only `dusuk` counts as met, with its full weight; `orta` earns no part of it. Met weight 4
  // beside unmet weight 1 gives 80.
  const value = points(weightOf(findings.filter(({ level }) => level === 'dusuk')));
  const { dusuk: met, eksik } = base.counts;
  const note = `${base.total} şartın ${met} tanesi sağlanıyor${eksik ? `, ${eksik} şart için bilgi bekleniyor` : ''}.`;
  const { dusuk, orta } = AUDIT_COMPLIANCE_BANDS.value;
  return {
    ...base,
    note,
    level: graded(value.lt(orta), value.lt(dusuk)),
    score: toFigureDto(figure(value, [], scoreOptions(eksik, 'şart', note))),
  };
}

/**
 * `adjust` gets each finished score, also one that was left unscored, so it must cope with a
 * missing figure.
 */
export const scoresOf = (
  findings: readonly Scored[],
  adjust = (score: ViewScore) => score,
): AuditRiskResult['scores'] => ({
  VDK: adjust(computeViewScore(findings, 'VDK')),
  GIB: adjust(computeViewScore(findings, 'GIB')),
  UYUM: adjust(computeComplianceScore(findings)),
});

export const heatmap = (findings: readonly Scored[]): AuditRiskResult['heatmap'] =>
  AUDIT_FAMILIES.flatMap((family) =>
    AUDIT_AGENCIES.map((agency) => {
      // A finding with two agencies lands in both cells, so the counts of a family's row can add
      // up to more than its findings.
      const own = findings.filter(
        (finding) => finding.family === family && finding.agencies.includes(agency),
      );
      // An empty cell also reads `eksik`; its count of 0 tells it from one whose scenarios wait
      // for data. Sorting works on a copy, so the codes keep the order of the findings.
      return {
        family,
        agency,
        level: own.toSorted(gravestFirst)[0]?.level ?? 'eksik',
        count: own.length,
        codes: own.map(({ code }) => code),
      };
    }),
  );
