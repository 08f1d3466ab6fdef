import type { Figure } from '../../money/figure.ts';
import { formatInteger } from '../../text/display.ts';
import {
  ASSESSMENT_LEVEL_LABELS,
  ASSESSMENT_LIMITS,
  type AssessmentLevel,
  type AssessmentStage,
  ATTENTION_PRIORITIES,
  type AttentionItem,
  type ExecutiveSummary,
  type GuidanceStep,
} from './summary.ts';

export interface ExecutiveSummaryInput {
  kod: string;
  /** What the verdict speaks of: "Oran analizi". */
  konu: string;
  puan?: Figure;
  puanEtiketi?: string;
  /** Follows from the items when absent. */
  duzey?: AssessmentLevel;
  duzeyAdi?: string;
  /** The report looks at a few things only: without an item it judges nothing. */
  dar?: boolean;
  /** Why nothing could be judged. */
  eksikNeden?: string;
  yargiEk?: string;
  bulgular: readonly AttentionItem[];
  yol?: readonly GuidanceStep[];
  dayanak: readonly string[];
  kapsam: string;
  asama?: AssessmentStage;
  uyarilar?: readonly string[];
}

export const NO_ATTENTION = 'Öne çıkan bir dikkat maddesi yok.';
export const NO_LEVEL =
  'Bu rapor şirketin genel durumunu derecelendirmez; baktığı noktalarda bir uyarı çıkmadı.';

const PRIORITY_WORDS = { kritik: 'kritik', yuksek: 'yüksek', orta: 'orta' } as const;

export function buildExecutiveSummary(input: ExecutiveSummaryInput): ExecutiveSummary {
  const { attentionMax, guidanceMax } = ASSESSMENT_LIMITS.value;
  const { kod, puan, puanEtiketi, yol = [], dayanak, kapsam, asama = 'on', uyarilar = [] } = input;
  const items = sortAttention(input.bulgular);
  const duzey = levelOf(input, items);
  return {
    kod,
    ...(puan && { puan }),
    ...(puanEtiketi && { puanEtiketi }),
    duzey,
    yargi: composeVerdict(input, duzey, items),
    dikkat: limitAttention(items, attentionMax),
    yol: yol.slice(0, guidanceMax),
    dayanak,
    kapsam,
    asama,
    uyarilar,
    toplamDikkat: items.length,
  };
}

const sortAttention = (items: readonly AttentionItem[]): AttentionItem[] =>
  ATTENTION_PRIORITIES.flatMap((priority) => items.filter(({ oncelik }) => oncelik === priority));

const levelFromFindings = ([gravest]: readonly AttentionItem[]): AssessmentLevel => gravest?.oncelik ?? 'iyi';

function levelOf(
  { eksikNeden, duzey, puan, dar }: ExecutiveSummaryInput,
  items: readonly AttentionItem[],
): AssessmentLevel | null {
  if (eksikNeden) return 'eksik';
  if (dar && !items.length) return null;
  return duzey ?? (puan?.value === null ? 'eksik' : levelFromFindings(items));
}

export const puanMetni = (score: Figure | undefined): string | null =>
  score?.value ? formatInteger(score.value) : null;

function composeVerdict(
  input: ExecutiveSummaryInput,
  level: AssessmentLevel | null,
  items: readonly AttentionItem[],
): string {
  const { konu, eksikNeden, yargiEk } = input;
  if (level === 'eksik')
    return `${konu} için genel değerlendirme yapılamadı: ${eksikNeden || 'puan hesaplanamadı.'}`;
  const tail = countText(items) || (level ? NO_ATTENTION : NO_LEVEL);
  return [verdictHead(input, level), tail, yargiEk].filter(Boolean).join(' ');
}

function verdictHead(
  { konu, duzeyAdi, puan, puanEtiketi }: ExecutiveSummaryInput,
  level: AssessmentLevel | null,
): string {
  if (!level) return `${konu}:`;
  const name = (duzeyAdi ?? ASSESSMENT_LEVEL_LABELS[level]).toLocaleLowerCase('tr');
  const score = puanMetni(puan);
  if (score) return `${puanEtiketi || `${konu} puanı`} ${score} / 100: düzey ${name}.`;
  return level === 'kritik' || level === 'yuksek' ? `${konu}: ${name} düzey.` : `${konu}:`;
}

export function countText(items: readonly AttentionItem[]): string {
  if (!items.length) return '';
  const parts = ATTENTION_PRIORITIES.flatMap((priority) => {
    const { length } = items.filter(({ oncelik }) => oncelik === priority);
    return length ? [`${length} ${PRIORITY_WORDS[priority]}`] : [];
  });
  return `${items.length} dikkat maddesi var (${parts.join(', ')}).`;
}

/** Mandatory items tell of gaps in the data: they stay even where graver ones go. */
export function limitAttention(items: readonly AttentionItem[], limit: number): AttentionItem[] {
  const byRight = [...items.filter(({ zorunlu }) => zorunlu), ...items.filter(({ zorunlu }) => !zorunlu)];
  const kept = new Set(byRight.slice(0, limit));
  return items.filter((item) => kept.has(item));
}
