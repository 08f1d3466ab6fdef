/*
 * Small display pieces for a customer's status, a department's decision and an age in years, each
 * drawn from its props alone.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import {
  type CustomerStatus,
  MUSTERI_DECISION_LABELS,
  MUSTERI_STATUS_LABELS,
} from '#shared/musteri/dosya/codes.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';

export const CustomerStatusBadge = ({ status }: { status: CustomerStatus }) => (
  <StatusBadge label={MUSTERI_STATUS_LABELS[status]} tone={status === 'aktif' ? 'success' : 'neutral'} />
);

/**
 * A decision missing from this table has no tone; DecisionBadge then passes undefined to the
 * badge.
 */
const DECISION_TONES: Readonly<Record<string, Tone>> = {
  olumlu: 'success',
  sartli_olumlu: 'warning',
  incelemede: 'info',
  olumsuz: 'danger',
};

/**
 * An unlabelled decision is shown as its code. The score is compared with null, not tested for
 * truth, so a score of 4 reads '4/5' and a zero would still be shown.
 */
export const DecisionBadge = ({ decision, score }: { decision: string; score: number | null }) => (
  <span className="inline-flex items-center gap-2">
    <StatusBadge label={MUSTERI_DECISION_LABELS[decision] ?? decision} tone={DECISION_TONES[decision]} />
    {score !== null && (
      <span className="text-muted text-xs tabular-nums" title="Departman puanı (1–5)">{`${score}/5`}</span>
    )}
  </span>
);

/**
 * A null value goes to Figure as the whole object; a number such as 12 reads '12 yıl'.
 */
export const AgeCell = ({ age }: { age: FigureDto }) =>
  age.value === null ? (
    <Figure value={age} align="left" />
  ) : (
    <span className="tabular-nums">
      {age.value} <small className="text-muted">yıl</small>
    </span>
  );
