/*
 * Small display pieces for the test screens: a badge that turns a compliance status into a tone
 * and a label, and a compact bulleted list.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { COMPLIANCE_STATUS_LABELS, type ComplianceStatus } from '#shared/uyum/compliance/status.ts';

const TONES: Readonly<Record<ComplianceStatus, Tone>> = {
  UYGUN: 'success',
  DIKKAT: 'warning',
  RISKLI: 'danger',
  HESAPLANAMADI: 'neutral',
};

export const ComplianceBadge = ({ status }: { status: ComplianceStatus }) => (
  <StatusBadge tone={TONES[status]} label={COMPLIANCE_STATUS_LABELS[status]} />
);

/**
 * No lines gives false, which React renders as nothing. The text doubles as the key, so lines must
 * be distinct.
 */
export const SmallList = ({ lines }: { lines: readonly string[] }) =>
  lines.length > 0 && (
    <ul className="list-disc pl-4 text-muted text-xs">
      {lines.map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );
