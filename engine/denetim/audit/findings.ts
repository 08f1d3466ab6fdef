// From a scenario's outcome to its finding.
import type { AuditScenario } from '#shared/denetim/audit/catalogue/scenario.ts';
import { AUDIT_INPUT_META, type AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import type { AuditFinding, ThresholdRef } from '#shared/denetim/audit/result.ts';
import type { ThresholdCode } from '#shared/denetim/audit/thresholds.ts';
import { D } from '#shared/money/decimal.ts';
import { missing } from '#shared/money/figure.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { TaxRiskItem } from '../../uyum/tax-risk/item.ts';
import { need, notComputable, type ScenarioOutcome } from './toolkit/outcomes.ts';
import { FIGURE_UNIT, formatThreshold } from './toolkit/values.ts';

/**
 * The value travels as text and is turned into a decimal with D where it is needed; null means
 * that no limit is defined.
 */
export type Threshold = ThresholdRef & { code: ThresholdCode };

function thresholdText(thresholds: readonly Threshold[]): string {
  const parts = thresholds.map(({ code, value, status }) =>
    value === null
      ? `${code}: tanımlı değil`
      : `${formatThreshold(code, D(value))} (${code}, ${status === 'onayli' ? 'onaylı' : 'doğrulanmalı'})`,
  );
  // An empty threshold list joins to an empty string, which is what brings in this fallback
  // sentence.
  return parts.join(' · ') || 'Senaryonun ayrı bir sayısal eşiği yok; seviye yanıt veya koşuldan belirlenir.';
}

const labelsOf = (kinds: readonly AuditInputKind[]) => kinds.map((kind) => AUDIT_INPUT_META[kind].label);

function missingReason(kinds: readonly AuditInputKind[], note?: string): string {
  // The set names a shared upload place once: two inputs with the same place give two labels but
  // one location. With no kinds the text is empty, and only the note remains.
  const where = [...new Set(kinds.map((kind) => AUDIT_INPUT_META[kind].where))].join('; ');
  return [note, where && `Bilgi bekleniyor: ${labelsOf(kinds).join(', ')}. Nereden yüklenir: ${where}.`]
    .filter(Boolean)
    .join(' ');
}

/**
 * Common part of every finding; callers add level, reason, value and valueText. Catalogue arrays
 * are copied so that editing a finding can't alter the scenario row, while the thresholds array is
 * passed on as it is.
 */
const baseFinding = (row: AuditScenario, thresholds: Threshold[]) => ({
  code: row.code,
  title: row.title,
  family: row.family,
  weight: row.weight,
  remedy: row.remedy,
  whatItChecks: row.whatItChecks,
  agencies: [...row.agency],
  evidence: [...row.evidence],
  documents: [...row.documents],
  inputs: [...row.inputs],
  sources: [...row.sources],
  missingInputs: [],
  thresholds,
  thresholdText: thresholdText(thresholds),
  origin: row.taxRiskCode ? ('vergi_riski' as const) : ('senaryo' as const),
});

/**
 * Callers spread this result and then override single fields, so their own fields must come after
 * the spread.
 */
const unrated = (
  row: AuditScenario,
  thresholds: Threshold[],
  reason: string,
  names: readonly string[] = [],
): AuditFinding => ({
  ...baseFinding(row, thresholds),
  level: 'eksik',
  reason,
  value: toFigureDto(missing(reason, [], names, FIGURE_UNIT[row.unit])),
  valueText: BILGI_BEKLENIYOR,
});

export function findingFromOutcome(
  row: AuditScenario,
  outcome: ScenarioOutcome,
  thresholds: Threshold[],
): AuditFinding {
  // missingInputs stays empty here, because what is lacking is a parameter and not an upload; the
  // codes are named in the figure instead.
  if (outcome.kind === 'esik_yok') {
    const reason = `Dikkat eşiği tanımlı değil: ${outcome.codes.join(', ')}. Eşiği Parametreler'e ekleyin (Mevzuat > Hesaplayıcılar > Parametreler); eklenene kadar bu senaryo puana katılmaz.`;
    return unrated(row, thresholds, reason, outcome.codes);
  }
  if (outcome.kind === 'eksik')
    return {
      ...unrated(row, thresholds, missingReason(outcome.missing, outcome.note), labelsOf(outcome.missing)),
      missingInputs: [...outcome.missing],
    };
  // Out of scope rates as low, not as missing, though its figure still holds no value.
  if (outcome.kind === 'kapsam_disi')
    return {
      ...unrated(row, thresholds, outcome.reason),
      level: 'dusuk',
      valueText: 'Kapsam dışı',
    };
  const { level, value, valueText, vars } = outcome;
  // With vars.oran set to "12", "{oran}" becomes "12"; a name not in vars stays visible in braces.
  // The pattern takes only ASCII letters, digits and underscores, so a name such as {eşik} is
  // never filled. Using a function keeps a "$" in a value literal.
  const reason = row.reasonTemplate.replace(
    /\{(\w+)\}/g,
    (placeholder, name: string) => vars[name] ?? placeholder,
  );
  return { ...baseFinding(row, thresholds), level, valueText, reason, value: toCappedFigureDto(value) };
}

export const retiredReasonOf = (row: AuditScenario): string =>
  row.retiredReason ?? 'Bu senaryo analiz dönemi için kaldırılmıştır.';

/**
 * The level stays 'eksik' as set by unrated; only the shown text tells a retired scenario from one
 * that waits for data.
 */
export const retiredFinding = (row: AuditScenario, thresholds: Threshold[]): AuditFinding => ({
  ...unrated(row, thresholds, retiredReasonOf(row)),
  valueText: 'Uygulanmaz',
});

/**
 * Two signal levels fall together into 'eksik'; reasonOfSignal tells them apart again by the
 * original riskLevel.
 */
const SIGNAL_LEVELS = {
  YUKSEK: 'yuksek',
  ORTA: 'orta',
  DUSUK: 'dusuk',
  BILGI: 'eksik',
  VERI_YOK: 'eksik',
} as const;

function reasonOfSignal({
  code,
  riskLevel,
  message,
  awaitsBooks,
}: TaxRiskItem): Pick<AuditFinding, 'reason' | 'missingInputs'> {
  if (riskLevel === 'BILGI') return { reason: missingReason(['sektor'], message), missingInputs: ['sektor'] };
  if (riskLevel !== 'VERI_YOK') return { reason: message, missingInputs: [] };
  // Bank reconciliation never asks for the trial balance, whatever awaitsBooks says; its message
  // points to another scenario instead. Other signals without data ask for it only if awaitsBooks
  // is set.
  if (code !== 'BANKA_MUTABAKATI') return { reason: message, missingInputs: awaitsBooks ? ['mizan'] : [] };
  return {
    reason: `${message} Kayıtlı bakiye ile fiili bakiye karşılaştırması “Kayıtlı banka bakiyesi fiili bakiyeden farklı” senaryosunda yapılır.`,
    missingInputs: [],
  };
}

export function findingFromTaxRisk(
  row: AuditScenario,
  items: readonly TaxRiskItem[] | null,
  thresholds: Threshold[],
): AuditFinding {
  const item = items?.find(({ code }) => code === row.taxRiskCode);
  // Null items mean there were no books, so the finding asks for 'mizan'. A list that lacks the
  // code means the signal was not computed, and no upload is requested.
  if (!item)
    return findingFromOutcome(
      row,
      items ? notComputable('Vergi İnceleme Riski göstergesi hesaplanmadı.') : need('mizan'),
      thresholds,
    );
  const base = baseFinding(row, thresholds);
  const level = SIGNAL_LEVELS[item.riskLevel];
  // reasonOfSignal must follow base, whose empty missingInputs it replaces. An 'eksik' signal that
  // does have a figure keeps its own text; without one it shows the waiting text. Empty threshold
  // or recommendation texts fall back to the scenario's own.
  return {
    ...base,
    ...reasonOfSignal(item),
    level,
    value: toCappedFigureDto(item.figure),
    valueText: level === 'eksik' && !item.figure.value ? BILGI_BEKLENIYOR : item.valueText,
    thresholdText: item.thresholdText || base.thresholdText,
    remedy: item.recommendation || row.remedy,
  };
}
