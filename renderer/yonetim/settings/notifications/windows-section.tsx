/*
 * Reads the setting for Windows notifications and writes it as soon as the switch is turned,
 * without a save button. The switch shows what the query holds, not a state of its own.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { AyarlarKart } from '../settings-card.tsx';
import { SwitchRow } from '../switch-row.tsx';

/** The master switch of desktop notifications for everybody at this computer. */
export function WindowsSection() {
  // Until this answer is there, the switch stands on but is disabled, so the assumed `true` can't
  // be mistaken for a stored value and toggled. It is disabled during a save too, which keeps two
  // changes from overlapping.
  const { data } = useApiQuery('bildirim.settings', {});
  const update = useApiMutation('bildirim.updateSettings', {
    onSuccess: ({ windows }) =>
      notifySuccess(windows ? 'Windows bildirimleri açıldı.' : 'Windows bildirimleri kapatıldı.'),
    onError: notifyError,
  });
  return (
    <AyarlarKart
      title="Windows bildirimleri"
      description="Bu bilgisayardaki tüm kullanıcılar için Windows bildirimlerinin ana anahtarıdır."
      note="Kapalıyken hiçbir bildirim Windows bildirimi olarak gösterilmez; bildirimler bildirim merkezinde görünmeye devam eder."
    >
      <SwitchRow
        id="windows-bildirimleri"
        label="Bu bilgisayarda Windows bildirimi göster"
        spokenLabel="Windows bildirimleri"
        checked={data?.windows ?? true}
        disabled={!data || update.isPending}
        disabledReason={usePermission().reasonFor('edit', 'yonetim')}
        onChange={(windows) => update.mutate({ windows })}
      />
    </AyarlarKart>
  );
}
