/*
 * Turns a report's findings, score and notes into one executive summary. The items are sorted by
 * priority first, since the level, the count sentence and the verdict are all worked out from that
 * sorted list, each step using the one before. The list shown is cut to its limit last, so the
 * counts still cover every item.
 */
import type { Figure } from '../../money/figure.ts';
import { formatInteger } from '../../text/display.ts';
import { kisalt } from './items.ts';
import {
  ASSESSMENT_LEVEL_LABELS,
  ASSESSMENT_LIMITS,
  type AssessmentLevel,
  type AssessmentStage,
  ATTENTION_PRIORITIES,
  type AttentionItem,
  type ExecutiveSummary,
  type GuidanceStep,
  LEVEL_LABELS_BESIDE_SCORE,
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
  /** The report has nothing to judge. */
  bos?: boolean;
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
const NO_LEVEL = 'Bu rapor şirketin genel durumunu derecelendirmez; baktığı noktalarda bir uyarı çıkmadı.';

const NO_RECORD = 'Bu raporda henüz kayıt yok; değerlendirilecek bir şey bulunmuyor.';

/**
 * The limit given to kisalt for the item quoted in the verdict, so that one long finding doesn't
 * swamp the sentence.
 */
const DECISIVE_LENGTH = 160;

const PRIORITY_WORDS = { kritik: 'kritik', yuksek: 'yüksek', orta: 'orta' } as const;

export function buildExecutiveSummary(input: ExecutiveSummaryInput): ExecutiveSummary {
  const { attentionMax, guidanceMax } = ASSESSMENT_LIMITS.value;
  const { kod, puan, puanEtiketi, yol = [], dayanak, kapsam, asama = 'on', uyarilar = [] } = input;
  const items = sortAttention(input.bulgular);
  const duzey = levelOf(input, items);
  // Returned on its own as well as inside the verdict: temelTutarlilikUygula searches the verdict
  // for this exact sentence to replace it with a new count.
  const sayim = countSentence(input, duzey, items);
  return {
    kod,
    ...(puan && { puan }),
    ...(puanEtiketi && { puanEtiketi }),
    duzey,
    yargi: composeVerdict(input, duzey, items, sayim),
    sayim,
    dikkat: limitAttention(items, attentionMax),
    yol: yol.slice(0, guidanceMax),
    dayanak,
    kapsam,
    asama,
    uyarilar,
    toplamDikkat: items.length,
  };
}

/**
 * Items of equal priority keep the order in which they came.
 */
const sortAttention = (items: readonly AttentionItem[]): AttentionItem[] =>
  ATTENTION_PRIORITIES.flatMap((priority) => items.filter(({ oncelik }) => oncelik === priority));

/**
 * An item's weight moves the level without changing its place or its count; without one, its
 * priority serves for both.
 */
const weightOf = ({ oncelik, agirlik = oncelik }: AttentionItem) => agirlik;

const levelFromFindings = (items: readonly AttentionItem[]): AssessmentLevel =>
  ATTENTION_PRIORITIES.find((priority) => items.some((item) => weightOf(item) === priority)) ?? 'iyi';

function levelOf(
  { eksikNeden, duzey, puan, dar, bos }: ExecutiveSummaryInput,
  items: readonly AttentionItem[],
): AssessmentLevel | null {
  // The order matters: a stated reason wins over everything, and a narrow or empty report without
  // items gets no level even if one was given. After that a given level beats the score. A score
  // whose value is null means 'eksik', while a report with no score at all is judged by its items.
  if (eksikNeden) return 'eksik';
  if ((dar || bos) && !items.length) return null;
  return duzey ?? (puan?.value === null ? 'eksik' : levelFromFindings(items));
}

/**
 * The truth test tells a missing value from a present one, and a score of 0 has to print as "0".
 * It would be lost if the value were a plain number.
 */
export const puanMetni = (score: Figure | undefined): string | null =>
  score?.value ? formatInteger(score.value) : null;

function composeVerdict(
  input: ExecutiveSummaryInput,
  level: AssessmentLevel | null,
  items: readonly AttentionItem[],
  sayim: string,
): string {
  const { konu, eksikNeden, yargiEk } = input;
  // Neither the count nor the addition enters this verdict, though the summary still carries the
  // count sentence separately.
  if (level === 'eksik')
    return `${konu} için genel değerlendirme yapılamadı: ${eksikNeden || 'puan hesaplanamadı.'}`;
  return [verdictHead(input, level, items), sayim, yargiEk].filter(Boolean).join(' ');
}

function countSentence(
  { bos }: ExecutiveSummaryInput,
  level: AssessmentLevel | null,
  items: readonly AttentionItem[],
): string {
  const nothing = bos ? NO_RECORD : NO_LEVEL;
  // Without items the count is empty and falls through: a report with a level says that nothing
  // stands out, one without a level says why it doesn't judge.
  return countText(items) || (level ? NO_ATTENTION : nothing);
}

const isGrave = (level: AssessmentLevel) => level === 'kritik' || level === 'yuksek';

function verdictHead(
  { konu, duzeyAdi, puan, puanEtiketi }: ExecutiveSummaryInput,
  level: AssessmentLevel | null,
  items: readonly AttentionItem[],
): string {
  if (!level) return `${konu}:`;
  const score = puanMetni(puan);
  if (!score) {
    // The Turkish locale turns "İ" into a plain "i"; default lowercasing would leave a combining
    // dot behind it.
    const name = (duzeyAdi ?? ASSESSMENT_LEVEL_LABELS[level]).toLocaleLowerCase('tr');
    // A milder level isn't named here, so the sentence goes straight on to the count: "Oran
    // analizi: 1 dikkat maddesi var (1 kritik)."
    return isGrave(level) ? `${konu}: ${name} düzey.` : `${konu}:`;
  }
  const name = (duzeyAdi ?? LEVEL_LABELS_BESIDE_SCORE[level]).toLocaleLowerCase('tr');
  const head = `${puanEtiketi || `${konu} puanı`} ${score} / 100: ${level === 'yuksek' ? '' : 'düzey '}${name}.`;
  // A score alone doesn't explain a grave level, and a good one seems to contradict it.
  const decisive = isGrave(level) && items.find((item) => weightOf(item) === level);
  const reason = decisive && kisalt(decisive.metin, DECISIVE_LENGTH);
  // Adds a full stop unless the quoted text already ends with one or with an ellipsis, because the
  // count sentence follows directly.
  return reason ? `${head} Düzeyi belirleyen: ${reason.replace(/(?<![.…])$/, '.')}` : head;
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
  // Mandatory items go first only to choose who stays; the filter below restores the given order.
  // With a limit of 2, the items a, b and a mandatory c leave a and c.
  const byRight = [...items.filter(({ zorunlu }) => zorunlu), ...items.filter(({ zorunlu }) => !zorunlu)];
  const kept = new Set(byRight.slice(0, limit));
  return items.filter((item) => kept.has(item));
}
