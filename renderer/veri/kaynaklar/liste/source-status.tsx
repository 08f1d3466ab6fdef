/*
 * Gives each source status a label and a tone in two tables with the same keys, shared by the
 * badge and the status column of the source table.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';

export const SOURCE_STATUS_LABELS = {
  taslak: 'Test edilmedi',
  hazir: 'Salt okunur doğrulandı',
  reddedildi: 'Reddedildi (yazma yetkisi)',
  arsiv: 'Arşivde',
};

export const SOURCE_STATUS_TONES = {
  taslak: 'warning',
  hazir: 'success',
  reddedildi: 'danger',
  arsiv: 'neutral',
} as const;

export const SourceStatusBadge = ({ status }: Pick<DataSource, 'status'>) => (
  <StatusBadge label={SOURCE_STATUS_LABELS[status]} tone={SOURCE_STATUS_TONES[status]} />
);
