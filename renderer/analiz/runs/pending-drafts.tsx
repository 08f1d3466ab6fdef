/*
 * Draws one warning for each trial balance that still waits for its analysis, with a button to
 * analyse it and one to reject it. Starting the analysis is left to the parent through onAnalyse,
 * while the rejection runs through useDraftRejection. With no drafts, no warnings are drawn.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { TrialBalanceSummary } from '#shared/contracts/belge/analiz-yukleme.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useDraftRejection } from '../../veri/mizan/use-draft-rejection.ts';

interface Props {
  drafts: readonly TrialBalanceSummary[];
  /**
   * Disables the analyse button of every draft at once, so a second analysis can't be started from
   * this list meanwhile. Rejecting stays possible.
   */
  busy: boolean;
  onAnalyse(trialBalanceId: string): void;
}

/** Trial balances that were left without an analysis: they are analysed here, or rejected. */
export function PendingDrafts({ drafts, busy, onAnalyse }: Props) {
  // One rejection serves the whole list: ask names the draft concerned, and the dialog is drawn
  // once, after the notices, instead of once per draft.
  const rejection = useDraftRejection();
  return (
    <>
      {drafts.map((draft) => (
        <Notice key={draft.id} tone="warning">
          <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
            <span className="min-w-0 flex-1">
              {`${draft.periodLabel} döneminde analiz bekleyen mizan var: ${draft.sourceLabel ?? 'elle giriş'} (${formatDateTime(draft.createdAt)}).`}
            </span>
            <span className="flex gap-2">
              <ActionButton
                size="sm"
                variant="outline"
                permission="import"
                module="analiz"
                disabled={busy}
                onClick={() => onAnalyse(draft.id)}
              >
                Analiz et
              </ActionButton>
              <ActionButton
                size="sm"
                variant="outline"
                permission="import"
                module="analiz"
                onClick={() => rejection.ask(draft)}
              >
                Reddet
              </ActionButton>
            </span>
          </div>
        </Notice>
      ))}
      {rejection.dialog}
    </>
  );
}
