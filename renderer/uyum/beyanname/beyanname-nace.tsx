/*
 * Shows a button that asks for an activity code read from the declaration of the given run, then
 * puts the answer up for confirmation. The proposal's mutation result is the component's whole
 * state: it holds either a suggestion or a reason, and resetting it on confirm or cancel takes the
 * box away again.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { NaceOnerisi } from '../../yonetim/companies/form/nace-suggestion-box.tsx';

/** Offers the activity code of the run's declaration for the company card. */
export function BeyannameNace({ runId, companyId }: { runId: string; companyId: string }) {
  const proposal = useApiMutation('sektor.beyannameNaceOnerisi', { onError: notifyError });
  const { suggestion, reason } = proposal.data ?? {};
  // Stays off until a suggestion exists, since the company is read for the version that the
  // confirmation box needs.
  const company = useApiQuery('companies.get', { id: companyId }, { enabled: Boolean(suggestion) });
  // The box needs both the suggestion and the company, so a failed company read shows an error
  // with a retry instead.
  return (
    <div className="grid gap-2">
      <div className="flex items-center gap-3">
        <ActionButton
          data-beyanname-nace-oner
          size="sm"
          variant="outline"
          permission="read"
          module="uyum"
          disabled={proposal.isPending}
          onClick={() => proposal.mutate({ runId })}
        >
          Şirket kartına NACE öner
        </ActionButton>
        <p className="text-muted text-xs">
          Beyannamede okunan faaliyet kodunu öneri olarak gösterir; onayınız olmadan şirket kartı değişmez.
        </p>
      </div>
      {reason && <Notice tone="warning">{reason}</Notice>}
      <QueryErrorNotice error={company.error} what="Şirket kartı" onRetry={() => void company.refetch()} />
      {suggestion && company.data && (
        <div data-nace-oneri={suggestion.code}>
          <NaceOnerisi
            companyId={companyId}
            companyVersion={company.data.version}
            suggestion={suggestion}
            onConfirmed={proposal.reset}
            onCancel={proposal.reset}
          />
        </div>
      )}
    </div>
  );
}
