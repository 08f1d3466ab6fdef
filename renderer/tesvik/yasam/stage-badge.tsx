/*
 * Turns the status of a stage into a badge with a Turkish label and a tone.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { StageStatus } from '#shared/tesvik/yatirim/yasam/events.ts';

/**
 * The Record type demands an entry for each status, so a new one fails the type check until it has
 * a label and tone.
 */
const STATUS: Readonly<Record<StageStatus, { label: string; tone: Tone }>> = {
  tamam: { label: 'Tamam', tone: 'success' },
  suruyor: { label: 'Sürüyor', tone: 'info' },
  onay_bekliyor: { label: 'Resmî onay bekliyor', tone: 'warning' },
  bekliyor: { label: 'Bekliyor', tone: 'neutral' },
  uygulanmaz: { label: 'Uygulanmaz', tone: 'neutral' },
};

export const StageBadge = ({ status }: { status: StageStatus }) => <StatusBadge {...STATUS[status]} />;
