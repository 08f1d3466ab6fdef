// What the length of a run's period and the periods beside it mean for its figures, in words.

import {
  annualizationText,
  isInterimPeriod,
  periodDaysOf,
  periodDaysText,
  periodMonthsOf,
} from '../sirket/periods/period-length.ts';
import { LONG_TERM_WORK_NOTE } from './long-term-work.ts';
import type { OpenBooks } from './snapshot/amounts.ts';

/** The periods of a run as it keeps them. */
export interface StoredPeriodBasis {
  periodMonths: number;
  annualized: boolean;
  openingPeriodId: string | null;
  openingLabel: string | null;
  comparativePeriodId: string | null;
  comparativeLabel: string | null;
  /** The comparison period has the same length. */
  comparable: boolean;
}

export interface PeriodBasisView {
  periodMonths: number;
  periodDays: number;
  annualized: boolean;
  openingPeriodId: string | null;
  openingPeriodLabel: string | null;
  comparativePeriodId: string | null;
  comparativePeriodLabel: string | null;
  comparable: boolean;
  /** One line for the head of a screen. */
  summary: string;
  notes: string[];
  /** The run was made by rules that no longer hold. */
  rerunSuggested: boolean;
}

/** What a run keeps of its periods; older ones only know one previous period. */
export interface RunPeriods {
  periodBasis?: StoredPeriodBasis | undefined;
  previousLabel?: string | null | undefined;
  snapshot?: { profitBeforeTax?: unknown; open?: OpenBooks | undefined } | undefined;
  longTermWork?: boolean | undefined;
  profitEstimateNote?: string | null | undefined;
  incomeReason?: string | null | undefined;
}

/** Why the period's result, and each ratio that rests on it, tells less than it seems to. */
export const resultNotesOf = ({
  longTermWork,
  profitEstimateNote,
  incomeReason,
}: Pick<RunPeriods, 'longTermWork' | 'profitEstimateNote' | 'incomeReason'>): string[] => [
  ...(incomeReason ? [incomeReason] : []),
  ...(profitEstimateNote ? [profitEstimateNote] : []),
  ...(longTermWork ? [LONG_TERM_WORK_NOTE] : []),
];

export const LEGACY_EBIT_NOTE =
  'Bu çalıştırmada vergi öncesi kâr ayrı saklanmadığı için faiz ve vergi öncesi kâra dayanan oranlar güncel kuralla hesaplanmadı. Güncel hesap için analizi yeniden çalıştırın.';
const WITHOUT_BASIS_NOTE =
  'Bu çalıştırma 1.9.0 öncesinde yapıldı: açılış bilançosu ile karşılaştırma dönemi ayrılmadan tek önceki dönem kullanıldı ve ara dönem oranları yıllıklandırılmadı. Güncel hesap için analizi yeniden çalıştırın.';

/** `months` is the length of the run's fiscal period; a short one may be a whole fiscal year all the same. */
export function periodBasisView(result: RunPeriods, months: number, closesYear = false): PeriodBasisView {
  const { periodBasis: stored, previousLabel = null, snapshot } = result;
  const periodMonths = periodMonthsOf(stored?.periodMonths ?? months);
  const hasOldProfit = snapshot !== undefined && !('profitBeforeTax' in snapshot);
  const view = {
    periodMonths,
    periodDays: periodDaysOf(periodMonths).toNumber(),
    annualized: stored?.annualized ?? false,
    openingPeriodId: stored?.openingPeriodId ?? null,
    openingPeriodLabel: stored ? stored.openingLabel : previousLabel,
    comparativePeriodId: stored?.comparativePeriodId ?? null,
    comparativePeriodLabel: stored ? stored.comparativeLabel : previousLabel,
    comparable: stored?.comparable ?? true,
  };
  return {
    ...view,
    summary: summaryOf(view, closesYear),
    notes: [
      ...lengthNotes(view, closesYear),
      ...Object.values(snapshot?.open ?? {}),
      ...(stored ? relatedNotes(view) : [WITHOUT_BASIS_NOTE]),
      ...(hasOldProfit ? [LEGACY_EBIT_NOTE] : []),
      ...resultNotesOf(result),
    ],
    rerunSuggested: !stored || hasOldProfit,
  };
}

type Periods = Omit<PeriodBasisView, 'summary' | 'notes' | 'rerunSuggested'>;

/** "8 aylık hesap dönemi" */
export const lengthText = (months: number, closesYear: boolean): string =>
  `${months} aylık ${closesYear ? 'hesap dönemi' : 'ara dönem'}`;

function summaryOf(
  { periodMonths, openingPeriodLabel, comparativePeriodLabel }: Periods,
  closesYear: boolean,
): string {
  const interim = `${lengthText(periodMonths, closesYear)} (${periodDaysText(periodMonths)} gün)`;
  return [
    `Açılış: ${openingPeriodLabel ?? 'yok'}`,
    `Karşılaştırma: ${comparativePeriodLabel ?? 'yok'}`,
    ...(isInterimPeriod(periodMonths) ? [interim] : []),
  ].join(' · ');
}

function lengthNotes({ periodMonths, annualized }: Periods, closesYear: boolean): string[] {
  if (!isInterimPeriod(periodMonths)) return [];
  const length = lengthText(periodMonths, closesYear);
  return [
    annualized
      ? `${length}: gün oranları ${periodDaysText(periodMonths)} günlük dönemle hesaplandı; kârlılık ve devir oranları yıllıklandırıldı (${annualizationText(periodMonths)}) ve tahmini işaretlendi.`
      : `${length}: bu çalıştırmada kârlılık ve devir oranları yıllıklandırılmadı.`,
  ];
}

function relatedNotes({ comparable, comparativePeriodLabel, openingPeriodLabel }: Periods): string[] {
  const notes: string[] = [];
  if (!comparable && comparativePeriodLabel)
    notes.push(
      `Karşılaştırma dönemi (${comparativePeriodLabel}) farklı uzunlukta olduğu için büyüme oranları ve gelir tablosu kıyası hesaplanmadı (karşılaştırılamaz).`,
    );
  if (!openingPeriodLabel)
    notes.push(
      'Açılış bilançosu (önceki yıl sonu) bulunamadığı için nakit akış tablosu ve dönem amortismanı hesaplanmadı.',
    );
  return notes;
}

export interface ScopeEntry {
  label: string;
  value: string;
}

export const PERIOD_BASIS_SCOPE_LABEL = 'Dönem esası';
const PERIOD_SCOPE_LABEL = 'Dönem';

/** The line that tells the readers of a report what its periods mean. */
export function periodBasisScope(basis: PeriodBasisView): ScopeEntry {
  const { summary, periodMonths, annualized, comparable, comparativePeriodLabel, rerunSuggested } = basis;
  const parts = [
    summary,
    annualized && `kârlılık ve devir oranları yıllıklandırıldı (${annualizationText(periodMonths)}; tahmini)`,
    !comparable && comparativePeriodLabel && 'karşılaştırma dönemi farklı uzunlukta',
    rerunSuggested && 'eski çalıştırma: güncel hesap için analizi yeniden çalıştırın',
  ];
  return { label: PERIOD_BASIS_SCOPE_LABEL, value: parts.filter(Boolean).join(' · ') };
}

/** The scope of a report with that line below the period; a scope that has it stays as it is. */
export function scopeWithBasis(scope: readonly ScopeEntry[], entry: ScopeEntry): readonly ScopeEntry[] {
  if (scope.some(({ label }) => label === entry.label)) return scope;
  const period = scope.findIndex(({ label }) => label === PERIOD_SCOPE_LABEL);
  return scope.toSpliced(period < 0 ? scope.length : period + 1, 0, entry);
}
