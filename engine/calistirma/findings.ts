// The findings of an analysis run. A check that passed makes none.
import { BAND_CODE_LABELS } from '#shared/analiz/bands.ts';
import type { FindingSource } from '#shared/bulgu/sources.ts';
import { thresholdSourceName } from '#shared/oran/definitions/threshold-source.ts';
import { owesTradeAlone } from '#shared/oran/evaluation/result.ts';
import { isUntold } from '#shared/oran/evaluation/untold.ts';
import { bandSeverity, judgedBand } from '#shared/oran/health/judged-band.ts';
import { type FindingItem, type Judgement, rated, type SeverityMap, satirlar } from '../bulgu/item.ts';
import type { AnalysisRecords, FindingRecord } from './records/analysis-records.ts';
import type { RatioRecord } from './records/ratios.ts';

// The general summary rates the same matters the same way.
const ONEM_UYUM: SeverityMap = { RISKLI: 'yuksek', DIKKAT: 'orta' };
/**
 * Both maps name just the levels that deserve a finding. A new level of risk or of check must be
 * entered here before it can be rated.
 */
const ONEM_VERGI_RISKI: SeverityMap = { YUKSEK: 'yuksek', ORTA: 'orta' };
const ONEM_VERI_KALITESI: SeverityMap = { ERROR: 'yuksek', WARNING: 'orta' };

/** A weak ratio; none for one that is in order. */
function yorumBulgusu(
  { code, title, durum, neden, etki, aksiyon }: FindingRecord,
  { name, group, band, thresholds, detail }: RatioRecord,
): FindingItem[] {
  // The judging functions expect the name "bands", while the stored ratio calls them thresholds.
  // These are the bands of this run, so a sector's limits count here as well.
  const banded = { group, band, bands: thresholds };
  const judged = judgedBand(banded);
  const severity = bandSeverity(banded);
  // A ratio can lack a judged band, or have one that carries no severity; in both cases its
  // comment stays a comment and makes no finding.
  if (!judged || !severity) return [];
  // The label is looked up by the stored band, so the wording of the run's own thresholds comes
  // first. The general label of the judged band fills in when they have none.
  const label = thresholds.find((entry) => entry.band === band)?.label ?? BAND_CODE_LABELS[judged];
  // An array of one, because the caller uses flatMap and an empty array stands for no finding.
  // Empty parts of the comment are filtered out, so the description has no blank paragraphs.
  return [
    {
      anahtar: code,
      severity,
      title: `${title}: "${label}" bant`,
      description: [durum, neden, etki].filter(Boolean).join('\n\n'),
      action: aksiyon,
      basis: thresholdSourceName(detail.thresholdSource),
      figures: [{ label: name, figure: detail.figure }],
      sourceRef: `analysis_findings:${code}`,
    },
  ];
}

/**
 * The title itself is the key, since a contradiction has no code. Rewording one therefore gives it
 * a new key.
 */
const contradictionKey = (title: string) => `celiski:${title}`;
/**
 * Items and unjudged entries build their keys with the same function; if the two differed, a
 * matter could not be recognised from one list to the other.
 */
const complianceKey = ({ code }: { code: string }) => `uyum:${code}`;
const taxRiskKey = ({ code }: { code: string }) => `vergi-riski:${code}`;

/** By source type, in the order in which they are written. */
export function analizBulgulari({
  findings,
  ratios,
  contradictions,
  untoldContradictions,
  compliance,
  taxRisks,
  checks,
}: AnalysisRecords) {
  // A comment finds its ratio by code. It is dropped when no such ratio was stored, and also when
  // owesTradeAlone holds for the ratio, which needs the whole list to decide.
  const oran = findings.flatMap((comment) => {
    const ratio = ratios.find(({ code }) => code === comment.code);
    return ratio && !owesTradeAlone(ratio.code, ratios) ? yorumBulgusu(comment, ratio) : [];
  });
  // Contradictions come as bare titles, so severity, description and action are the same for each.
  const genel = contradictions.map(
    (title): FindingItem => ({
      anahtar: contradictionKey(title),
      severity: 'orta',
      title,
      description: 'Genel değerlendirmede birbirine ters yönü gösteren göstergeler var.',
      action:
        'İlgili kalemleri Bilanço, Gelir ve Nakit Akım ile Oranlar ve Yorumlar ekranlarında birlikte inceleyin.',
      basis: null,
      sourceRef: 'analysis_runs',
    }),
  );
  // The title has two wordings, for the two statuses that ONEM_UYUM rates. A third status in that
  // map would read "dikkat gerekiyor" until it gets its own word here.
  const uyum = compliance.flatMap(({ code, name, status, resultText, detailLines, action, basis }) =>
    rated(ONEM_UYUM, status, {
      action,
      basis,
      anahtar: complianceKey({ code }),
      sourceRef: `compliance_results:${code}`,
      title: `${name}: ${status === 'RISKLI' ? 'riskli' : 'dikkat gerekiyor'}`,
      description: satirlar(resultText, ...detailLines),
    }),
  );
  const vergiRiski = taxRisks.flatMap(
    ({ code, name, riskLevel, valueText, message, recommendation, basis, figure }) =>
      rated(ONEM_VERGI_RISKI, riskLevel, {
        basis,
        anahtar: taxRiskKey({ code }),
        sourceRef: `tax_risk_results:${code}`,
        title: `${name}: ${valueText}`,
        description: message,
        action: recommendation,
        figures: [{ label: name, figure }],
      }),
  );
  // Severity belongs to the kind of check and stays set when it passes. Passing null instead
  // keeps, for example, a GT_BILANCO_UYUMU that passed as WARNING from being rated.
  const veriKalitesi = checks.flatMap(({ checkCode, severity, passed, message }) =>
    rated(ONEM_VERI_KALITESI, passed ? null : severity, {
      basis: null,
      anahtar: `kontrol:${checkCode}`,
      sourceRef: `data_quality_checks:${checkCode}`,
      title: message,
      description: 'Analiz bu uyarı kabul edilerek yapıldı; sonuçlar etkilenmiş olabilir.',
      action: 'Mizanı düzeltip analizi yeniden çalıştırın.',
    }),
  );
  // Each source type is returned even when it has no items. The unjudged keys name what this run
  // could not decide; a matter that is in order stands in neither list. Ratios use their bare code
  // there, because that is also the key of their findings. Data checks leave the list empty, as
  // each has either passed or not.
  return [
    { sourceType: 'oran', items: oran, unjudged: ratios.filter(isUntold).map(({ code }) => code) },
    { sourceType: 'genel', items: genel, unjudged: untoldContradictions.map(contradictionKey) },
    {
      sourceType: 'uyum',
      items: uyum,
      unjudged: compliance.filter(({ status }) => status === 'HESAPLANAMADI').map(complianceKey),
    },
    {
      sourceType: 'vergi_riski',
      items: vergiRiski,
      unjudged: taxRisks.filter(({ riskLevel }) => riskLevel === 'VERI_YOK').map(taxRiskKey),
    },
    { sourceType: 'veri_kalitesi', items: veriKalitesi, unjudged: [] },
  ] as const satisfies readonly (Judgement & { sourceType: FindingSource })[];
}
