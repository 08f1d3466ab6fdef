import {
  APPLICABILITY_STATUS_LABELS,
  APPLICABILITY_TONES,
  type ApplicabilityStatus,
} from '#shared/uyum/applicability/status.ts';
import { StatusBadge } from './status-badge.tsx';

interface Props {
  status: ApplicabilityStatus | null | undefined;
  reason?: string | null;
}

/** Marks a line item that doesn't fully concern the company's kind of books. */
export function DefterKalemRozeti({ status, reason }: Props) {
  if (!status || status === 'uygulanir') return null;
  return (
    <StatusBadge
      tone={APPLICABILITY_TONES[status]}
      label={APPLICABILITY_STATUS_LABELS[status]}
      description={reason ?? undefined}
    />
  );
}
