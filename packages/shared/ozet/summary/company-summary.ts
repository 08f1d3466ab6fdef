/*
 * Assembles the summary of one company from a single input object. `buildCompanySummary` builds
 * the glance figures and ranks the findings first, because later parts depend on them: the
 * diagnosis and treatment take the full ranking, and the quality notes read the status of the
 * glance figures. Gaps are worked out from the input alone and tell which parts have no data and
 * where to go for them.
 */
import { buildDiagnosis } from './diagnosis/diagnosis.ts';
import { rankFindings } from './findings/ranking.ts';
import { buildGlance, type GlanceItem } from './glance.ts';
import { type AbsentSection, type CompanySummaryInput, dataOf, type SectionData } from './input.ts';
import { SUMMARY_DISCLAIMER, SUMMARY_LIMITS, SUMMARY_VERSION } from './rules.ts';
import { buildTreatment } from './treatment.ts';

/**
 * INFO has no label, so `buildQuality` must drop such checks before it looks one up here.
 */
const CHECK_LABELS = { ERROR: 'Hata', WARNING: 'Uyarı' } as const;

/** What several lack for one reason is said once. */
function estimatedItems(glance: readonly GlanceItem[]): string[] {
  // The note loses its outer spaces and one final full stop, then gets a full stop after the
  // bracket. Notes that differ just in that way therefore fall into the same group.
  const items = glance.flatMap(({ label, figure: { status, note } }) => {
    if (status !== 'tahmini' && status !== 'kismi') return [];
    const why = note ? ` (${note.trim().replace(/\.$/, '')})` : '';
    return { label, text: `${status === 'tahmini' ? 'tahmini değer' : 'kısmi toplam'}${why}.` };
  });
  // Groups keep the order of first appearance. If A and B are both `tahmini` with the note "Eksik
  // ay.", the result is one line: "A, B: tahmini değer (Eksik ay).".
  return [...Map.groupBy(items, ({ text }) => text)].map(
    ([text, same]) => `${same.map(({ label }) => label).join(', ')}: ${text}`,
  );
}

export function buildQuality(
  { quality, stress, contradictions }: CompanySummaryInput,
  glance: readonly GlanceItem[],
) {
  const { unverifiedParameters, incomeEstimated, warningsAccepted, warningReason, failedChecks } = quality;
  // `contradictions` is copied, so the result doesn't share its array with the input. A count of
  // zero unverified parameters gives null, not a sentence with 0. The stress test line depends on
  // that section having data, whatever the glance says.
  return {
    contradictions: [...contradictions],
    unverifiedParameters: unverifiedParameters
      ? `Analizde ${unverifiedParameters} yasal parametre "Doğrulanmalı" durumunda; Mevzuat > Hesaplayıcılar > Parametreler ekranında onaylanmadıkça bunlara dayanan uyum sonuçları kesin sayılmaz.`
      : null,
    estimatedItems: [
      ...estimatedItems(glance),
      ...(incomeEstimated
        ? [
            'Gelir tablosu tahminidir (dönem sonucu bilançodan türetildi veya yıllıklandırıldı); kârlılık oranları tahmini işaretlidir.',
          ]
        : []),
      ...(dataOf(stress)
        ? ['Stres testi sonuçları ve kırılma noktaları varsayıma dayalı tahminlerdir.']
        : []),
    ],
    checks: failedChecks.flatMap(({ severity, message }) =>
      severity === 'INFO' ? [] : `${CHECK_LABELS[severity]}: ${message}`,
    ),
    notes: [
      ...quality.ratioNotes,
      ...(warningsAccepted
        ? [
            `Analiz, veri kalitesi uyarıları gerekçeyle kabul edilerek çalıştırıldı${warningReason ? `: "${warningReason}"` : ''}.`,
          ]
        : []),
    ],
  };
}

export interface SummaryGap extends AbsentSection {
  section: string;
  label: string;
}

/**
 * Pairs an input key with the name and label shown for it, as the two names differ (`riskChain` is
 * reported as `risk`). Gaps of sections follow this order.
 */
const SECTIONS: readonly (readonly [key: keyof SectionData, section: string, label: string])[] = [
  ['stress', 'stres', 'Stres testleri'],
  ['riskChain', 'risk', 'Risk zinciri'],
  ['compliance', 'uyum', 'Uyum testleri'],
  ['taxRisk', 'vergi', 'Vergi inceleme göstergeleri'],
  ['crossCheck', 'capraz', 'Çapraz kontrol'],
  ['limits', 'limit', 'Banka limitleri'],
  ['covenants', 'kovenant', 'Kovenantlar'],
  ['cash', 'nakit', 'Nakit tahmini'],
  ['incentives', 'tesvik', 'Teşvik ve destekler'],
  ['alerts', 'uyari', 'Uyarılar'],
];

const NO_RATIOS: SummaryGap = {
  section: 'oranlar',
  label: 'Oranlar',
  state: 'bekliyor',
  reason: 'Bu çalıştırmada hesaplanmış oran yok; mizanı yükleyip analizi yeniden çalıştırın.',
  where: 'veri-merkezi',
};

const NO_HEALTH: SummaryGap = {
  section: 'saglik',
  label: 'Sağlık puanı',
  state: 'bekliyor',
  reason: 'Sağlık puanı kaydı bulunamadı; analizi yeniden çalıştırın.',
  where: 'saglik',
};

/**
 * One ratio with a value is enough to leave out `NO_RATIOS`. A computed zero counts as a value,
 * since a `Decimal` object is truthy.
 */
export const buildGaps = (input: CompanySummaryInput): SummaryGap[] => [
  ...(input.ratios.some((ratio) => ratio.figure.value) ? [] : [NO_RATIOS]),
  ...(input.health ? [] : [NO_HEALTH]),
  ...SECTIONS.flatMap(([key, section, label]) => {
    // A section that the input doesn't carry gives no gap. One present in a state other than `var`
    // is reported with its own state, reason and target.
    const found = input[key];
    return found && found.state !== 'var' ? { ...found, section, label } : [];
  }),
];

export function buildCompanySummary(input: CompanySummaryInput) {
  const glance = buildGlance(input);
  // The full ranking stays in use after `findings` is cut to its limit: `findingCount` counts all
  // of it, and an area's `findingIds` may name findings beyond the cut.
  const ranked = rankFindings(input);
  return {
    version: SUMMARY_VERSION,
    glance,
    findings: ranked.slice(0, SUMMARY_LIMITS.topFindings),
    findingCount: ranked.length,
    diagnosis: buildDiagnosis(input, ranked),
    treatment: buildTreatment(input, ranked),
    quality: buildQuality(input, glance),
    gaps: buildGaps(input),
    disclaimer: SUMMARY_DISCLAIMER,
  };
}
