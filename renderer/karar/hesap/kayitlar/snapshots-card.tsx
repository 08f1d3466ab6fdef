/*
 * Shows the stored revisions of one calculation and lets the user add another by recomputing it.
 * The button opens a dialog for a reason; on confirmation the mutation runs and its `diff` is used
 * twice, as lines under the list and as the success message. Those lines live in component state
 * and are gone after unmounting, whereas the `diffSummary` of a revision comes with the query.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { uyumHesapYenidenHesapla } from '#shared/contracts/karar/hesap.ts';
import { figureText } from '#shared/karar/hesap/result.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { CardSection, NoteList } from '../../form/fields.tsx';

/**
 * Derived from the contract, so a change to the result's shape surfaces here at compile time.
 */
type SnapshotDiff = ResultOf<typeof uyumHesapYenidenHesapla>['diff'];

/**
 * Keyed by a parameter's `kind` in the diff; the texts follow the code and date, and `diffLines`
 * adds the full stop.
 */
const CHANGES = {
  degisti: 'değeri veya durumu değişti',
  eklendi: 'sürümü artık kullanılıyor',
  kalkti: 'sürümü artık kullanılmıyor',
} as const;

/**
 * Figures come first, then parameters. A parameter is dated by its new version, or by the old one
 * when there is no new; a reason from the legislation is added only if present.
 */
const diffLines = ({ figures, parameters }: SnapshotDiff): string[] => [
  ...figures.map(
    ({ label, format = 'number', currency = null, before, after, beforeStatus, afterStatus }) => {
      // Both sides share the figure's format and currency and differ in value and status, so a
      // change of status alone can show too.
      const text = (value: string | null, status: typeof beforeStatus) =>
        figureText({ value, status }, format, currency);
      return `${label}: ${text(before, beforeStatus)} → ${text(after, afterStatus)}`;
    },
  ),
  ...parameters.map(
    ({ code, kind, before, after, mevzuatGerekcesi }) =>
      `${code} (${formatDate((after ?? before)?.validFrom)}) ${CHANGES[kind]}.${
        mevzuatGerekcesi ? ` ${mevzuatGerekcesi.ozet}` : ''
      }`,
  ),
];

/** The revisions of a saved calculation, and the way to the next. */
export function SnapshotsCard({ calculationId }: { calculationId: string }) {
  const list = useApiQuery('uyum.hesapAnlikGoruntuler', { calculationId });
  const recompute = useApiMutation('uyum.hesapYenidenHesapla');
  const [changes, setChanges] = useState<string[]>([]);
  const action = useReasonAction<string, SnapshotDiff>({
    title: () => 'Güncel parametrelerle yeniden hesapla',
    description: () => 'Kayıt değişmez; yeni sonuç, farkıyla birlikte yeni bir revizyon olarak saklanır.',
    confirmLabel: 'Yeniden hesapla',
    // Reads the summary from what `run` returns, which is why `run` must hand back the diff.
    success: (_, { summary }) => summary,
    async run(id, reason) {
      const { diff } = await recompute.mutateAsync({ calculationId: id, reason });
      // Comes after the await, so a failed recomputation leaves the earlier lines standing. A new
      // success replaces them rather than adding to them.
      setChanges(diffLines(diff));
      return diff;
    },
  });
  // In a revision's second line, empty parts are filtered out before joining, so a missing name or
  // reason leaves no stray separator.
  return (
    <CardSection
      title="Revizyonlar"
      description="Her revizyon, sonucu ve dayandığı parametre sürümlerini değişmeden saklar."
      actions={
        <ActionButton
          size="sm"
          variant="outline"
          permission="edit"
          module="uyum"
          onClick={() => action.ask(calculationId)}
        >
          Yeniden hesapla
        </ActionButton>
      }
    >
      {list.error && <QueryErrorNotice error={list.error} what="Revizyonlar" onRetry={list.refetch} />}
      <ol className="grid gap-2 text-sm">
        {list.data?.snapshots.map(
          ({ id, revision, createdAt, createdByName, reason, headline, diffSummary, parameters }) => (
            <li key={id}>
              <span className="font-medium">{revision}. revizyon</span>
              {headline &&
                ` · ${headline.label}: ${figureText(headline.figure, headline.format, headline.currency)}`}
              <p className="text-muted">
                {[
                  formatDateTime(createdAt),
                  createdByName,
                  reason,
                  diffSummary,
                  ...parameters.map(({ code, stateLabel }) => `${code}: ${stateLabel}`),
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
            </li>
          ),
        )}
      </ol>
      <NoteList notes={changes} />
      {action.dialog}
    </CardSection>
  );
}
