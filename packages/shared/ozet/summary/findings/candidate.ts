import type { Figure } from '../../../money/figure.ts';
import type { SourceRef } from '../../../money/source-ref.ts';
import type { SummarySeverity } from '../../../rapor/degerlendirme/labels.ts';
import type { AttentionPriority } from '../../../rapor/degerlendirme/summary.ts';
import { EMPTY_VALUE } from '../../../text/display.ts';
import { figureText } from '../../../text/unit-text.ts';
import type { SummaryScreenKey } from '../../screens.ts';
import type { AreaCode, SummaryCategory } from '../rules.ts';

/** A finding before it is ranked. It lives in the summary alone and is never stored. */
export interface Candidate {
  id: string;
  category: SummaryCategory;
  area: AreaCode;
  title: string;
  reason: string;
  severity: SummarySeverity;
  /** What it weighs for the report's level, where that is less than its severity says. */
  agirlik?: AttentionPriority;
  moneyImpact?: Figure | null | undefined;
  /** The screen and block from which it comes. */
  sourceLabel: string;
  sources: readonly SourceRef[];
  /** The value on which it rests. */
  figure?: Figure | null;
  screen: SummaryScreenKey;
  unverified?: boolean;
  /** What to do about it, where that isn't the same for the whole category. */
  action?: string;
  /** The debts exceed the assets: nothing else is as pressing. */
  insolvency?: boolean;
}

export const restingOn = (value: Figure | null) => ({ figure: value, sources: value?.sources ?? [] });

export const absolute = (amount: Figure | null): Figure | null =>
  amount?.value ? { ...amount, value: amount.value.abs() } : null;

export const textOrDash = (value: Figure): string => figureText(value) ?? EMPTY_VALUE;

/** The order of code units, the same in every language. */
export const byCode = (a: string, b: string): number => Number(a > b) - Number(a < b);
