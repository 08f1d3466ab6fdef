/*
 * Sets how often a source syncs by itself, which period that writes to and, for local backups,
 * which folder is watched. Each change is sent at once with the source's id and version; there is
 * no separate save button. The record that comes back goes to the owner through onChanged, and the
 * card draws its state from the source prop it then receives.
 */
import { Card } from '#kit/fields/card.tsx';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { KAYNAK_SCHEDULE_LABELS } from '#shared/kaynak/programs.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

interface Props {
  source: DataSource;
  /** The period that a new schedule writes to. */
  periodId: string | null;
  /** Names the one that the saved schedule writes to. */
  scheduledPeriod: string | undefined;
  /**
   * The owner should pass the new record back in as source: the next change sends the version
   * found there.
   */
  onChanged?: ((source: DataSource) => void) | undefined;
}

export function ScheduleCard({ source, periodId, scheduledPeriod, onChanged }: Props) {
  const { id: sourceId, version, schedule, watchFolderLabel } = source;
  // The choice field has no permission prop of its own, so it is disabled by hand; the action
  // buttons take theirs directly.
  const mayChange = usePermission().can('import');
  const save = useApiMutation('kaynak.zamanlama', {
    onSuccess(saved) {
      notifySuccess('Zamanlama kaydedildi.');
      onChanged?.(saved);
    },
    onError: notifyError,
  });
  const watch = useApiMutation('kaynak.klasorSec', {
    // An answer with another status changes nothing and shows no message, as nothing was stored to
    // report.
    onSuccess: (answer) => answer.status === 'ok' && onChanged?.(answer.source),
    onError: notifyError,
  });
  // The selected period goes with every choice, even when the schedule is switched off. Calling
  // this with the current frequency therefore changes just the period, which is what the button
  // for the selected period does.
  const setSchedule = (chosen: DataSource['schedule']) =>
    save.mutate({ sourceId, version, schedule: chosen, periodId });
  // The period line and button make sense for an active schedule. With a schedule stored for
  // period A and B selected, the line still names A and the button offers to move it to B.
  const isOn = schedule !== 'kapali';
  return (
    <Card
      title="Zamanlanmış senkron"
      description="Zevra açıkken çalışır; profilin Excel mizanıyla doğrulanmış olması gerekir."
    >
      <div className="flex flex-wrap items-end gap-3 text-sm">
        <ChoiceField
          className="w-48"
          label="Sıklık"
          values={['kapali', 'saatlik', 'gunluk']}
          labels={KAYNAK_SCHEDULE_LABELS}
          value={schedule}
          disabled={!mayChange || save.isPending}
          onChange={setSchedule}
        />
        {isOn && scheduledPeriod && <p className="pb-1.5 text-muted">{scheduledPeriod} dönemine yazılır.</p>}
        {isOn && periodId !== source.schedulePeriodId && (
          <ActionButton permission="import" variant="outline" onClick={() => setSchedule(schedule)}>
            Seçili döneme yaz
          </ActionButton>
        )}
      </div>
      {source.accessMode === 'yedek_yerel' && (
        <div className="flex flex-wrap items-center gap-2 text-sm">
          <p className="mr-auto">
            {watchFolderLabel
              ? `İzlenen yedek klasörü: ${watchFolderLabel}. Senkrondan önce en yeni yedek geri yüklenir.`
              : 'Programın yedek klasörü izlenirse her zamanlanmış senkron en yeni yedeği okur.'}
          </p>
          <ActionButton
            permission="import"
            variant="outline"
            disabled={watch.isPending}
            onClick={() => watch.mutate({ sourceId, version, clear: false })}
          >
            Klasör seç
          </ActionButton>
          {watchFolderLabel && (
            <ActionButton
              permission="import"
              variant="ghost"
              onClick={() => watch.mutate({ sourceId, version, clear: true })}
            >
              İzlemeyi kapat
            </ActionButton>
          )}
        </div>
      )}
    </Card>
  );
}
