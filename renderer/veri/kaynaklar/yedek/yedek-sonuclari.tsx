/*
 * Shows how a batch of restores went: a count of those that gained a source, then a row for each
 * backup with a badge and a line of detail. An outcome either carries an error or describes the
 * copy and its source.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { BackupOutcome } from './backup-flow.ts';

/**
 * An error outranks the source's status. Whatever is not 'hazir', a missing source included, asks
 * to be checked instead of counting as ready.
 */
function badgeOf({ error, source }: BackupOutcome) {
  if (error) return { label: 'Eklenemedi', tone: 'danger' } as const;
  return source?.status === 'hazir'
    ? ({ label: 'Hazır', tone: 'success' } as const)
    : ({ label: 'Denetlenmeli', tone: 'warning' } as const);
}

/**
 * An error replaces the whole line. Otherwise the last connection test speaks, with a fixed text
 * when there was none.
 */
const detailOf = ({ error, companyName, backup, source }: BackupOutcome) =>
  error ??
  `${companyName} · kopya ${backup?.databaseName} · ${source?.lastTest?.message ?? 'Bağlantı testi yapılmadı.'}`;

export const YedekSonuclari = ({ outcomes }: { outcomes: readonly BackupOutcome[] }) => (
  <div className="grid gap-1 text-sm">
    <p role="status" className="font-medium">
      {outcomes.filter(({ source }) => source).length} / {outcomes.length} yedek salt okunur kopya olarak geri
      yüklendi.
    </p>
    <ul aria-label="Geri yükleme sonuçları" className="wrap-anywhere divide-y">
      {outcomes.map((outcome) => (
        <li key={outcome.token} className="grid gap-1 py-2">
          <p className="flex items-center justify-between gap-3 font-medium">
            {outcome.fileName}
            <StatusBadge {...badgeOf(outcome)} />
          </p>
          <p className="text-muted">{detailOf(outcome)}</p>
          {outcome.backup?.message && <p className="text-warning">{outcome.backup.message}</p>}
        </li>
      ))}
    </ul>
  </div>
);
