/*
 * Gives each summary area a status, a few sentences, causes and notes. `buildDiagnosis` sends tax
 * and bank areas to `diagnoseItems`, which works from findings and counts, and the others to
 * `diagnoseRatioArea`, which works from ratio bands. Both hand their observations to `conclude`,
 * which alone picks the status and cuts the sentences. An area without a usable status or sentence
 * becomes `bilgi_bekleniyor` with a reason and a screen to visit.
 */
import type { BandCode } from '../../../analiz/bands.ts';
import type { SummaryAreaStatus } from '../../../rapor/degerlendirme/labels.ts';
import type { SummaryScreenKey } from '../../screens.ts';
import type { Candidate } from '../findings/candidate.ts';
import { bankFindings, complianceFindings, taxRiskFindings } from '../findings/of-records.ts';
import type { SummaryFinding } from '../findings/ranking.ts';
import {
  type CompanySummaryInput,
  dataOf,
  ratioOf,
  reasonOf,
  type SummaryRatio,
  type SummarySection,
} from '../input.ts';
import { effectiveBand } from '../ratio-gap.ts';
import {
  type AreaCode,
  SUMMARY_AREAS,
  SUMMARY_LIMITS,
  SUMMARY_SEVERITIES,
  type SummaryArea,
  URGENT_WEEKS,
} from '../rules.ts';
import { firstWeek, ratioSentence, type Sentence } from '../sentences.ts';
import { type Cause, ratioCauses } from './causes.ts';
import { supplementSentences } from './supplements.ts';

export interface AreaDiagnosis {
  area: AreaCode;
  label: string;
  status: SummaryAreaStatus;
  sentences: Sentence[];
  causes: Cause[];
  missing: { reason: string; where: SummaryScreenKey } | null;
  note: string | null;
  findingIds: string[];
}
type Diagnosed = Omit<AreaDiagnosis, 'findingIds'>;

/**
 * The order is the rule: `conclude` takes the first of these that occurs, so moving one changes
 * which status wins.
 */
const WORST_FIRST = ['sorunlu', 'izlenmeli', 'iyi'] as const;
type Status = (typeof WORST_FIRST)[number];

/**
 * `ASIRI` counts as `iyi`, so a ratio in that band is never listed as weak and gets no cause.
 */
const BAND_STATUS: Readonly<Record<BandCode, Status>> = {
  KRITIK: 'sorunlu',
  ZAYIF: 'izlenmeli',
  KABUL: 'iyi',
  IYI: 'iyi',
  ASIRI: 'iyi',
};

/**
 * A ratio without a band yields null, which says nothing about the area and can't make it good.
 */
function ratioStatus(ratio: SummaryRatio): Status | null {
  const band = effectiveBand(ratio);
  return band && BAND_STATUS[band];
}

const NO_BANDS =
  'Bu alanın göstergeleri hesaplandı ancak değerlendirme eşiği (bant) bulunmadığı için durum belirlenemedi; sektör verisi girildiğinde değerlendirilir.';
const NO_INCOME =
  'Gelir tablosu üretilmediği için marj oranları hesaplanmadı; yansıtma kayıtları tamamlanmış mizan veya beyanname yüklendiğinde tamamlanır.';

interface Observations {
  statuses: readonly (Status | null)[];
  /** The most telling first. */
  candidates: readonly Sentence[];
  causes?: Cause[];
  note: string | null;
}

function conclude(
  { code, label, missingText, where }: SummaryArea,
  { statuses, candidates, causes = [], note }: Observations,
): Diagnosed {
  // The worst status wins: null, `iyi` and `izlenmeli` give `izlenmeli`. Nulls alone give
  // undefined, which leads to the missing branch below.
  const status = WORST_FIRST.find((one) => statuses.includes(one));
  // Repeats are removed before the cut, or a sentence offered twice would use up two places. The
  // first occurrence stays, so callers set priority by order.
  const sentences = candidates
    .filter(({ text }, index) => candidates.findIndex((other) => other.text === text) === index)
    .slice(0, SUMMARY_LIMITS.sentencesPerArea);
  const area = { area: code, label, note };
  if (status && sentences.length)
    return { ...area, status, sentences, causes: status === 'iyi' ? [] : causes, missing: null };
  // Sentences without a status mean that values exist but no band judges them, so the reason is
  // `NO_BANDS`. Without sentences the area's own text and screen are used.
  return {
    ...area,
    status: 'bilgi_bekleniyor',
    sentences: [],
    causes: [],
    missing: sentences.length ? { reason: NO_BANDS, where: 'sektor' } : { reason: missingText, where },
  };
}

function cashStatuses({
  cash: section,
  statements: { operatingCashflow },
}: CompanySummaryInput): (Status | null)[] {
  const cash = dataOf(section);
  const forecast = cash?.forecast30.value;
  const first = cash && firstWeek(cash.negativeWeeks);
  // A forecast of exactly zero is `iyi`; below zero it is `sorunlu`. A negative week up to
  // `URGENT_WEEKS` is `sorunlu` and a later one `izlenmeli`, while having none gives null, not
  // `iyi`. Negative operating cash flow alone goes no further than `izlenmeli`.
  return [
    forecast ? (forecast.lt(0) ? 'sorunlu' : 'iyi') : null,
    first ? (first.week <= URGENT_WEEKS ? 'sorunlu' : 'izlenmeli') : null,
    operatingCashflow.value && (operatingCashflow.value.lt(0) ? 'izlenmeli' : 'iyi'),
  ];
}

export function diagnoseRatioArea(area: SummaryArea, input: CompanySummaryInput): Diagnosed {
  const ratios = area.ratios.flatMap((code) => ratioOf(input, code) ?? []);
  // Worst first, and in the area's own order within a status: A `ZAYIF`, B `KRITIK`, C `ZAYIF`
  // become B, A, C.
  const weak = ['sorunlu', 'izlenmeli'].flatMap((status) =>
    ratios.filter((ratio) => ratioStatus(ratio) === status),
  );
  const told = (some: readonly SummaryRatio[]) => some.flatMap((ratio) => ratioSentence(ratio) ?? []);
  const ofCash = area.code === 'nakit';
  // The candidates repeat ratios on purpose: the area's leading ratio and its weakest come first,
  // then the supplements, then the whole list fills what room is left. `conclude` drops the
  // repeats.
  return conclude(area, {
    statuses: [...ratios.map(ratioStatus), ...(ofCash ? cashStatuses(input) : [])],
    candidates: [
      ...told(ratios.slice(0, 1)),
      ...told(weak.slice(0, 1)),
      ...supplementSentences(area.code, input),
      ...told(ratios),
    ],
    causes: ratioCauses(weak.slice(0, SUMMARY_LIMITS.sentencesPerArea)),
    note: ofCash
      ? reasonOf(input.cash)
      : area.code === 'karlilik' && !input.incomeAvailable
        ? NO_INCOME
        : null,
  });
}

/** An area without ratios names its worst items, then says how many were measured. Nothing measured is never good. */
function diagnoseItems(
  area: SummaryArea,
  findings: readonly Candidate[],
  measured: Readonly<Record<string, number>>,
  sections: readonly (SummarySection<unknown> | undefined)[],
  /** What the measured lacks. */
  gaps: readonly (string | undefined)[] = [],
): Diagnosed {
  // Names with a zero count are left out, so 12 and 0 read "12 uyum testi değerlendirildi",
  // without a "0" part.
  const counts = Object.entries(measured).flatMap(([name, count]) => (count ? `${count} ${name}` : []));
  const tally = `${counts.join(' ve ')} değerlendirildi; ${findings.length ? `${findings.length} tanesi dikkat gerektiriyor` : 'dikkat gerektiren yok'}.`;
  const worst = SUMMARY_SEVERITIES.flatMap((level) => findings.filter(({ severity }) => severity === level));
  // Anything measured adds `iyi`, which a finding's worse status overrides. With nothing measured
  // there are no candidates, so the area waits for data even if findings exist. The note joins
  // distinct reasons and is null when there are none.
  return conclude(area, {
    statuses: [
      ...worst.map(({ severity }): Status => (severity === 'orta' ? 'izlenmeli' : 'sorunlu')),
      counts.length ? 'iyi' : null,
    ],
    candidates: counts.length
      ? [
          ...worst.map(({ title, reason, sources }) => ({ text: `${title}. ${reason}`, sources })),
          { text: tally, sources: [] },
        ]
      : [],
    note: [...new Set([...sections.map(reasonOf), ...gaps])].filter(Boolean).join(' ') || null,
  });
}

/**
 * Tests marked `HESAPLANAMADI` and indicators without a value don't count as measured. A section
 * without data counts as 0.
 */
const diagnoseTax = (area: SummaryArea, input: CompanySummaryInput): Diagnosed =>
  diagnoseItems(
    area,
    [...complianceFindings(input), ...taxRiskFindings(input)],
    {
      'uyum testi': dataOf(input.compliance)?.filter(({ status }) => status !== 'HESAPLANAMADI').length ?? 0,
      'vergi inceleme göstergesi':
        dataOf(input.taxRisk)?.filter((indicator) => indicator.figure.value).length ?? 0,
    },
    [input.compliance, input.taxRisk],
  );

/**
 * A usage row without a bank name isn't counted as a limit, but if it is `kismi` its note still
 * reaches the area's note.
 */
const diagnoseBank = (area: SummaryArea, input: CompanySummaryInput): Diagnosed =>
  diagnoseItems(
    area,
    bankFindings(input),
    {
      'banka limiti':
        dataOf(input.limits)?.usage.filter(({ bankName, usage }) => bankName && usage.value).length ?? 0,
      kovenant: dataOf(input.covenants)?.items.filter(({ value }) => value.value).length ?? 0,
    },
    [input.limits, input.covenants],
    dataOf(input.limits)?.usage.map(({ bankName, usage }) =>
      !bankName && usage.status === 'kismi' ? usage.note : undefined,
    ),
  );

const DIAGNOSERS: Partial<Record<AreaCode, typeof diagnoseTax>> = { vergi: diagnoseTax, banka: diagnoseBank };

/**
 * `findingIds` keep the order of the ranking, as filtering doesn't reorder them.
 */
export const buildDiagnosis = (
  input: CompanySummaryInput,
  findings: readonly SummaryFinding[],
): AreaDiagnosis[] =>
  SUMMARY_AREAS.map((area) => ({
    ...(DIAGNOSERS[area.code] ?? diagnoseRatioArea)(area, input),
    findingIds: findings.filter((finding) => finding.area === area.code).map(({ id }) => id),
  }));
