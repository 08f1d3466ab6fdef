/*
 * Shows a switch for the daily automatic rate update and sends each change to the settings
 * mutation. Its position comes from the acik prop alone, so it moves when the caller's data is
 * renewed, not on the click itself.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Switch } from '#kit/primitives/choice.tsx';
import { Label } from '#kit/primitives/input.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';

export function KurOtomatikAnahtari({ acik }: { acik: boolean }) {
  // Null means that the user may edit; a text disables the switch and becomes its tooltip.
  const reason = usePermission().reasonFor('edit', 'yonetim');
  const update = useApiMutation('kur.updateSettings', {
    onSuccess: (_, { autoUpdate }) =>
      notifySuccess(
        autoUpdate
          ? 'Günlük otomatik kur güncellemesi açıldı.'
          : 'Günlük otomatik kur güncellemesi kapatıldı; kurları “Şimdi güncelle” ile alabilirsiniz.',
      ),
    onError: notifyError,
  });
  return (
    <Label title={reason ?? undefined} className="flex items-center gap-2.5 font-normal">
      <Switch
        data-testid="kur-otomatik-anahtari"
        checked={acik}
        disabled={update.isPending || reason !== null}
        onCheckedChange={(autoUpdate) => update.mutate({ autoUpdate })}
      />
      Günlük otomatik kur güncellemesi
    </Label>
  );
}
