/*
 * Shows in a user table which ways of recovery each user has: a badge for the key's status and a
 * second one if an address is stored. The list query behind it is exported, so the administrator's
 * drawer reads the same cached answer as the cells.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { KEY_STATUS_TONES } from '#renderer/giris/recovery-signals.ts';
import { RECOVERY_KEY_STATUS_LABELS } from '#shared/access/sign-in.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

/**
 * Cells that mount within 30 seconds of an answer reuse it instead of asking again.
 */
const FRESH_MS = 30_000;

/** The ways back into his account that a user has; one request serves every row. */
export const useRecoveryList = () => useApiQuery('users.recoveryList', {}, { staleTime: FRESH_MS });

export function RecoveryCell({ userId }: { userId: string }) {
  const { data } = useRecoveryList();
  // A list that is still loading, one that failed and a user who isn't in it all end in the same
  // empty value; the cell reports no error of its own.
  const recovery = data?.find((row) => row.userId === userId);
  if (!recovery) return EMPTY_VALUE;
  const { status } = recovery.key;
  return (
    <span className="flex gap-1">
      <StatusBadge
        hideSymbol
        label={`Anahtar: ${RECOVERY_KEY_STATUS_LABELS[status]}`}
        tone={KEY_STATUS_TONES[status]}
      />
      {recovery.recoveryEmail && (
        <StatusBadge hideSymbol label="E-posta" tone="info" description="Kurtarma e-postası kayıtlı." />
      )}
    </span>
  );
}
