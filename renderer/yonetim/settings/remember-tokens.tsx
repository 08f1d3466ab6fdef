/*
 * Lists the remember-me records of the signed-in user in a table that is only read. One query
 * brings the records, and `tokenState` turns each into the label and tone of its badge. An error,
 * the loading and an empty list each have their own text in place of the table.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { REMEMBER_REVOKE_REASON_LABELS } from '#shared/access/sign-in.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';

type Token = OperationOutput<'auth.rememberTokens'>[number];

/**
 * Being active is decided first, so a revoke reason counts only for a record that is no longer
 * valid. An inactive record without a reason is taken as expired. An active record of another
 * computer gives 'Geçerli', and an inactive one gets the neutral tone even if it belongs to this
 * computer.
 */
function tokenState({ active, thisDevice, revokeReason }: Token): { label: string; tone: Tone } {
  if (active) return { label: thisDevice ? 'Bu bilgisayar' : 'Geçerli', tone: 'success' };
  return {
    label: revokeReason ? REMEMBER_REVOKE_REASON_LABELS[revokeReason] : 'Süresi doldu',
    tone: 'neutral',
  };
}

/** The computers that the signed-in user asked to remember him. */
export function OwnRememberTokens() {
  // The empty default lets the length be tested before anything has loaded. That alone can't tell
  // loading from having no records, hence `isPending` for the text below. An error suppresses that
  // text, or a failed load would claim that there are no records.
  const { data: tokens = [], isPending, error, refetch } = useApiQuery('auth.rememberTokens', {});
  return (
    <section className="grid gap-2">
      <h3 className="font-medium">Hatırlama kayıtlarınız</h3>
      <QueryErrorNotice error={error} what="Hatırlama kayıtlarınız" onRetry={refetch} />
      {tokens.length ? (
        <PlainTable
          caption="Oturumdaki kullanıcının hatırlama kayıtları"
          headers={['Bilgisayar', 'Oluşturma', 'Geçerlilik sonu', 'Son kullanım', 'Durum']}
          className="max-h-72 overflow-y-auto"
        >
          {tokens.map((token) => (
            <tr key={token.id} className="whitespace-nowrap tabular-nums">
              <th scope="row">{token.deviceLabel}</th>
              <td>{formatDateTime(token.createdAt)}</td>
              <td>{formatDate(token.expiresAt)}</td>
              <td>{formatDateTime(token.lastUsedAt)}</td>
              <td>
                <StatusBadge {...tokenState(token)} />
              </td>
            </tr>
          ))}
        </PlainTable>
      ) : (
        !error && (
          <p className="text-muted text-sm">
            {isPending
              ? 'Hatırlama kayıtlarınız okunuyor.'
              : 'Henüz "Beni hatırla" ile giriş yapmadınız; hatırlama kaydınız yok.'}
          </p>
        )
      )}
    </section>
  );
}
