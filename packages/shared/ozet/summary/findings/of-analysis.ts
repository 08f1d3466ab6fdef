// Findings in the run's own figures.

import { findBand } from '../../../analiz/bands.ts';
import { D, type Decimal } from '../../../money/decimal.ts';
import { figure } from '../../../money/figure.ts';
import { storedTier } from '../../../oran/evaluation/profitability-tier.ts';
import { owesTradeAlone } from '../../../oran/evaluation/result.ts';
import { HEALTH_BAND_POINTS, HEALTH_COMPONENTS } from '../../../oran/health/components.ts';
import { meanwhile, type RunStanding, ratioGravity } from '../../../oran/health/ratio-gravity.ts';
import type { StressTarget } from '../../../oran/stres/break-even.ts';
import { EMPTY_VALUE, formatTRY } from '../../../text/display.ts';
import { figureText } from '../../../text/unit-text.ts';
import { type CompanySummaryInput, dataOf, type SectionData, type SummaryRatio } from '../input.ts';
import { ratioImpact } from '../ratio-gap.ts';
import { type AreaCode, areaOfGroup, SUMMARY_STRESS_NEAR } from '../rules.ts';
import { lowered, sectorText, spokenRange, statedValue } from '../sentences.ts';
import { absolute, byCode, type Candidate, restingOn } from './candidate.ts';

/**
 * Turns one ratio with a known value into the wording and severity of a finding, or null when
 * there is nothing to report. A ratio without a band can only be reported for a negative value,
 * and then carries no agirlik. A banded one is left to ratioGravity, which supplies both severity
 * and agirlik.
 */
function ratioJudgement(
  ratio: SummaryRatio,
  value: Decimal,
  standing: RunStanding,
): Pick<Candidate, 'title' | 'reason' | 'severity' | 'agirlik'> | null {
  const { name, unit, band, bandLabel } = ratio;
  const stated = statedValue(ratio, value);
  // Both conditions are needed here: a negative value is reported only where the ratio is marked
  // negativeIsCritical, and a zero value is not negative. The severity starts from 'kritik' and
  // goes through meanwhile with the run's standing.
  if (!band)
    return ratio.negativeIsCritical && value.lt(0)
      ? {
          severity: meanwhile(ratio.code, 'kritik', standing),
          title: `${name} negatif`,
          reason: `${stated}; bu gösterge eksiye düştüğünde kritik sayılır${sectorText(ratio)}.`,
        }
      : null;
  // The ratio itself holds a figure and no plain value, so the value is added to the copy that is
  // judged. A null result means the band calls for no finding.
  const gravity = ratioGravity({ ...ratio, value }, standing);
  if (!gravity) return null;
  const record = findBand(ratio, band);
  // The label stored with the ratio wins, then the label of the band record, and last the bare
  // band code, so the title never lacks a name.
  const label = bandLabel ?? record?.label ?? band;
  // Profitability without thresholds is banded by its trend, which has a meaning but no range.
  const trend = ratio.bands.length ? null : storedTier(band, value)?.meaning;
  // A trend meaning replaces the whole range phrase. Otherwise the range comes from the band
  // record, and EMPTY_VALUE stands in when no record was found for the band.
  const meaning = trend
    ? lowered(trend)
    : `"${label}" bant aralığı ${record ? spokenRange(unit, record) : EMPTY_VALUE}`;
  return {
    severity: gravity.oncelik,
    agirlik: gravity.agirlik,
    title: `${name}: "${label}" bant`,
    reason: `${stated}; ${meaning}${sectorText(ratio)}.`,
  };
}

export function ratioFindings({ ratios, workingCapitalDays, standing }: CompanySummaryInput): Candidate[] {
  // Collected from all ratios before the loop, because owesTradeAlone weighs one ratio against the
  // others. Ratios without a value stay in the list as null.
  const values = ratios.map(({ code, figure: { value } }) => ({ code, value }));
  return ratios.flatMap((ratio) => {
    if (owesTradeAlone(ratio.code, values)) return [];
    // A null value ends here and the ratio yields nothing. A Decimal is an object and therefore
    // truthy even at zero, so a ratio of exactly 0 is still judged.
    const judgement = ratio.figure.value && ratioJudgement(ratio, ratio.figure.value, standing);
    if (!judgement) return [];
    return {
      ...judgement,
      ...restingOn(ratio.figure),
      id: `oran:${ratio.code}`,
      category: 'oran',
      area: areaOfGroup(ratio.group),
      moneyImpact: ratioImpact(ratio, workingCapitalDays)?.figure,
      sourceLabel: `Oranlar ve Yorumlar · ${ratio.extended ? 'ek oranlar' : '28 oran'}`,
      screen: ratio.extended ? 'oranlar-ek' : 'oranlar',
    };
  });
}

/**
 * Reports each health component whose score lies under the floor of the weak band. A run without a
 * health record yields no findings.
 */
export function healthFindings({ health }: CompanySummaryInput): Candidate[] {
  if (!health) return [];
  const floor = HEALTH_BAND_POINTS.value.ZAYIF;
  return health.components.flatMap(({ code, label, score, effectiveWeight }) => {
    // The comparison is strict: a score equal to the floor is not reported, while a score of 0 is.
    // Null means the component has no score and is passed over.
    if (score === null || score >= floor) return [];
    // These ids narrow the sources of the overall health figure to the ratios of this component. A
    // code that is not among the components gives an empty list, so the finding remains but
    // without sources.
    const ratios = HEALTH_COMPONENTS.value.find((component) => component.code === code)?.ratios ?? [];
    return {
      id: `saglik:${code}`,
      category: 'saglik',
      area: areaOfGroup(code),
      severity: 'orta',
      title: `Sağlık puanı: ${label} bileşeni zayıf`,
      reason: `${label} bileşeni ${score}/100 puan (etkin ağırlık %${effectiveWeight}); "Zayıf" bant puanı ${floor}'in altında.`,
      sourceLabel: 'Sağlık ve Güven Skoru · bileşen kırılımı',
      sources: health.figure.sources.filter(({ id }) => ratios.includes(id)),
      figure: figure(score, [], { unit: 'puan' }),
      screen: 'saglik',
    };
  });
}

type Stress = SectionData['stress'];

/** The size of the first preset that shocks this driver alone. */
export function presetMagnitude(
  presets: Stress['presets'],
  driver: string,
): { magnitude: Decimal; name: string } | null {
  // The first match in the order of the presets wins. A shock of { a: '-0.20' } gives 0.20 for
  // driver a, while { a: '-0.20', b: '0.10' } is passed over because two drivers move at once.
  // Zero shocks are passed over too, which keeps the later division by this magnitude from
  // dividing by zero.
  for (const { name, shock } of presets) {
    const magnitude = D(shock[driver] ?? 0).abs();
    if (Object.keys(shock).length === 1 && !magnitude.isZero()) return { magnitude, name };
  }
  return null;
}

/**
 * The type demands an area for each StressTarget, so a target added there does not compile until
 * it is given one here.
 */
const STRESS_TARGET_AREAS: Readonly<Record<StressTarget, AreaCode>> = {
  ZARAR: 'karlilik',
  CARI_KRITIK: 'likidite',
  FAIZ_ZAYIF: 'borcluluk',
  DSCR_KRITIK: 'borcluluk',
};

/**
 * Yields at most one finding for a target, from the driver that comes nearest to breaking it.
 * Nearness is the break-even shock divided by the preset's shock: a break-even of 0.10 against a
 * preset of 0.20 gives 0.5, so lower means closer.
 */
function breakEvenFindings({ breakEven, presets }: Stress): Candidate[] {
  const near = breakEven
    .flatMap((cell) => {
      const preset = presetMagnitude(presets, cell.driver);
      // Cells without a found break-even, a value or a single-driver preset cannot be measured and
      // drop out. Both sizes are absolute, so the direction of the shock plays no part.
      return cell.status === 'bulundu' && cell.value && preset
        ? { ...cell, preset, nearness: cell.value.abs().dividedBy(preset.magnitude) }
        : [];
    })
    .filter(({ nearness }) => nearness.lte(SUMMARY_STRESS_NEAR.medium))
    .sort((a, b) => byCode(a.target, b.target) || a.nearness.comparedTo(b.nearness));
  // Relies on the sort above, which puts equal targets side by side with the smallest nearness
  // first. Of X 0.4, X 0.9 and Y 0.7 this keeps X 0.4 and Y 0.7. The first row has no predecessor
  // and always stays.
  return near
    .filter(({ target }, index) => target !== near[index - 1]?.target)
    .map(({ target, targetLabel, driverLabel, text, preset, nearness }) => {
      // Decides severity and wording together. The sentence says that the preset exceeds the
      // break-even or is more than half of it, so these words and the two limits in
      // SUMMARY_STRESS_NEAR have to change together.
      const within = nearness.lte(SUMMARY_STRESS_NEAR.high);
      return {
        id: `stres:${target}`,
        category: 'stres',
        area: STRESS_TARGET_AREAS[target],
        severity: within ? 'yuksek' : 'orta',
        title: `Kırılma noktası: ${targetLabel}`,
        reason: `${driverLabel}: ${text} Varsayılan stres setindeki "${preset.name}" senaryosu bu büyüklüğün ${within ? 'üzerindedir' : 'yarısından fazlasıdır'}.`,
        sourceLabel: 'Stres Testleri · kırılma noktaları (tahmini)',
        sources: [],
        screen: 'stres',
      };
    });
}

/**
 * Reports only the scenario with the largest need: shortfalls of 0, 300 and 500 give one finding
 * for 500. Equal amounts are settled by code, which keeps the choice independent of the input
 * order.
 */
const shortfallFindings = ({ scenarios }: Stress): Candidate[] =>
  scenarios
    .flatMap((scenario) =>
      scenario.shortfall.value?.gt(0) ? { ...scenario, amount: scenario.shortfall.value } : [],
    )
    .sort((a, b) => b.amount.comparedTo(a.amount) || byCode(a.code, b.code))
    .slice(0, 1)
    .map(({ name, shortfall, amount }) => ({
      ...restingOn(shortfall),
      id: 'stres:ek-finansman',
      category: 'stres',
      area: 'nakit',
      severity: 'orta',
      title: 'Stres senaryosunda ek finansman ihtiyacı',
      reason: `"${name}" senaryosunda nakit yetmediği için ${formatTRY(amount)} ek kısa vadeli finansman ihtiyacı doğar.`,
      moneyImpact: shortfall,
      sourceLabel: 'Stres Testleri · senaryo sonuçları (tahmini)',
      screen: 'stres',
    }));

/**
 * Joins both kinds of stress finding and sets agirlik for them in one place, since neither helper
 * fills it. An absent stress section gives an empty list.
 */
export function stressFindings(input: CompanySummaryInput): Candidate[] {
  const stress = dataOf(input.stress);
  const supposed = stress ? [...breakEvenFindings(stress), ...shortfallFindings(stress)] : [];
  return supposed.map((finding) => ({ ...finding, agirlik: 'orta' }));
}

/** The chain's standard findings are the weak ratios, which are findings already. */
export const riskChainFindings = ({ riskChain, ratios }: CompanySummaryInput): Candidate[] =>
  (dataOf(riskChain)?.findings ?? []).flatMap(
    ({ id, origin, item, title, level, ...finding }): Candidate[] => {
      if (origin === 'standart') return [];
      const reason = finding.reason.trim();
      // The base that each branch spreads first and then overrides, so fields written after the
      // spread win. The reconciliation branch depends on this to replace category, reason and
      // screen.
      const shared = {
        ...restingOn(finding.figure),
        id: `risk:${id}`,
        title,
        reason,
        severity: level,
        category: 'risk',
        screen: 'risk',
      } as const;
      if (origin === 'nakit')
        // Several of them bear one title.
        return [
          {
            ...shared,
            area: 'nakit',
            action: reason,
            sourceLabel: 'Risk Kuralları · nakit akışı kalitesi',
          },
        ];
      // The rule's item is compared with the name of a ratio, not its code. When no ratio bears
      // that name, areaOfGroup receives undefined.
      if (origin === 'kullanici')
        return [
          {
            ...shared,
            area: areaOfGroup(ratios.find(({ name }) => name === item)?.group),
            sourceLabel: 'Risk Kuralları · kullanıcı kuralı',
          },
        ];
      // Only 'mutabakat' is left at this point, so a new origin would land here unless it gets a
      // branch above. The difference is added to the reason when there is a figure, and the money
      // impact takes its absolute size.
      const difference = finding.figure && figureText(finding.figure);
      return [
        {
          ...shared,
          category: 'mutabakat',
          area: 'vergi',
          reason: difference ? `${reason} Fark: ${difference}.` : reason,
          moneyImpact: absolute(finding.figure),
          sourceLabel: 'Risk Kuralları · mutabakat testleri',
          screen: 'mutabakat',
        },
      ];
    },
  );
