import { defined } from '../../money/defined.ts';
import type { Figure } from '../../money/figure.ts';

/** The most pressing first. */
export const ATTENTION_PRIORITIES = ['kritik', 'yuksek', 'orta'] as const;
export type AttentionPriority = (typeof ATTENTION_PRIORITIES)[number];

export const ASSESSMENT_LEVELS = [...ATTENTION_PRIORITIES, 'iyi', 'eksik'] as const;
export type AssessmentLevel = (typeof ASSESSMENT_LEVELS)[number];

export const ASSESSMENT_LEVEL_LABELS: Readonly<Record<AssessmentLevel, string>> = {
  kritik: 'Kritik',
  yuksek: 'Yüksek',
  orta: 'İzlenmeli',
  iyi: 'İyi',
  eksik: 'Veri eksik',
};

/** Beside a score a bare "yüksek" would read as praise. */
export const LEVEL_LABELS_BESIDE_SCORE = { ...ASSESSMENT_LEVEL_LABELS, yuksek: 'Yüksek öncelikli' } as const;

export const ASSESSMENT_STAGES = ['on', 'taslak'] as const;
export type AssessmentStage = (typeof ASSESSMENT_STAGES)[number];

export const ASSESSMENT_STAGE_LABELS: Readonly<Record<AssessmentStage, string>> = {
  on: 'Ön değerlendirme',
  taslak: 'Taslak',
};

export const ASSESSMENT_LIMITS = defined(
  { attentionMax: 20, guidanceMax: 5 },
  'En çok on ağır madde, eksik kayıtların hepsiyle yan yana durur; kalanlar raporun gövdesindedir.',
  '2026-01-01',
);

/** Who is responsible for an item or a step. */
export const MALI_MUSAVIR = 'Mali müşavir';
export const FINANS = 'Finans sorumlusu';

/** Where to look. */
export interface SummaryTarget {
  rota: string;
  parametreler?: Readonly<Record<string, string>>;
  /** Key of the row to point at. */
  satir?: string;
  /** Names the place on paper. */
  referans?: string;
}

export interface GuidanceStep {
  adim: string;
  hedef?: SummaryTarget;
  sure?: string;
  sorumlu?: string;
}

export interface AttentionItem extends Omit<GuidanceStep, 'adim'> {
  oncelik: AttentionPriority;
  /** What it weighs for the report's level, where that is less than its priority says. */
  agirlik?: AttentionPriority | undefined;
  metin: string;
  /** In lira. */
  etki?: Figure;
  /** Stays when the list is cut. */
  zorunlu?: boolean;
  /** The text is a user's own explanation. */
  kullaniciAciklamasi?: boolean;
}

/** The general evaluation of what a screen or a report shows. */
export interface ExecutiveSummary {
  /** The report's code. */
  kod: string;
  /** Out of 100. */
  puan?: Figure;
  puanEtiketi?: string;
  /** None where too little was looked at to call the company good. */
  duzey: AssessmentLevel | null;
  yargi: string;
  /** The sentence of the verdict that counts the attention items, or says that there are none. */
  sayim?: string;
  dikkat: readonly AttentionItem[];
  yol: readonly GuidanceStep[];
  dayanak: readonly string[];
  kapsam: string;
  asama: AssessmentStage;
  uyarilar: readonly string[];
  /** The reader asked for no comments, so there is no guidance. */
  yorumKapali?: boolean;
  /** How many attention items there were before the cut. */
  toplamDikkat: number;
}
