/*
 * Shows the automatic backup settings as one form and saves them together. The loaded settings
 * fill the form, and the switch, the folder picker and the day fields change only its values until
 * the form is submitted. Submitting turns the day fields into numbers, sends everything through
 * `yedek.saveSettings` and puts a failure back on the form. The form's dirty state links the
 * parts: it enables the save button and feeds the warning about leaving with unsaved changes.
 */
import { useForm } from 'react-hook-form';
import { NumberInputField } from '#kit/form/bound-fields.tsx';
import { useOpenForm } from '#kit/form/open-forms.ts';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { BackupOverview } from '#shared/contracts/yedek/yedek.ts';
import { BACKUP_KEEP_MINIMUM } from '#shared/yedek/settings.ts';
import { AyarlarKart } from '../settings/settings-card.tsx';
import { SwitchRow } from '../settings/switch-row.tsx';

/**
 * Fields that are sent as numbers and can carry a server error of their own. A further day field
 * must be listed here as well as drawn below.
 */
const DAYS = ['retentionLocalDays', 'retentionSecondaryDays', 'reminderDays'] as const;
/**
 * Turns the interval into hours for the switch's description: 360 minutes read as 6.
 */
const MINUTES_PER_HOUR = 60;

export function AutomaticBackupCard({
  overview: { settings, intervalMinutes },
}: {
  overview: BackupOverview;
}) {
  // `values` rather than `defaultValues`, so the form follows the overview: when other settings
  // arrive, they replace the form's content and become the new state that dirtiness is measured
  // against.
  const form = useForm({ values: settings });
  const { reasonFor } = usePermission();
  // Null means the user may change the settings; otherwise it is the reason shown on the switch,
  // and it disables both folder buttons.
  const refusal = reasonFor('manageUsers', 'yonetim');
  const save = useApiMutation('yedek.saveSettings', {
    onSuccess: () => notifySuccess('Yedek ayarları kaydedildi.'),
  });
  // Picking a folder saves nothing. The path goes into the form and is kept only once the form is
  // submitted.
  const pickFolder = useApiMutation('yedek.pickFolder', {
    // Without a folder in the answer, the present choice stays. `shouldDirty` is needed because
    // `setValue` does not mark a change by default, and the save button would stay disabled.
    onSuccess: ({ folder }) => folder && form.setValue('secondaryDir', folder, { shouldDirty: true }),
    onError: notifyError,
  });
  const { isDirty, isSubmitting } = form.formState;
  useOpenForm(isDirty, {
    unsaved: 'Yedek ayarlarında kaydetmediğiniz değişiklikler var. Ayrılırsanız kaybolurlar.',
    lostBy: 'ekran',
  });
  // These two have no registered input, so watching them is what redraws the switch and the folder
  // line after `setValue`.
  const { autoEnabled, secondaryDir } = form.watch();
  const submit = form.handleSubmit(async (values) => {
    // Builds an object of just the day fields, so a text such as '30' is sent as the number 30.
    const days = Object.fromEntries(DAYS.map((name) => [name, Number(values[name])]));
    try {
      // `days` is spread last so that its numbers replace the raw values of the same names.
      // Awaiting the call keeps `isSubmitting` true and the button disabled until the answer
      // comes.
      await save.mutateAsync({ ...values, ...days });
    } catch (error) {
      // The save mutation has no `onError`; its failures are handled here, where those naming a
      // day field can be shown beside it.
      applyServerErrors(error, form.setError, DAYS);
    }
  });
  return (
    <AyarlarKart
      title="Otomatik yedek"
      note={`Son iki günün bütün yedekleri, son haftanın her gününden ve daha öncesinin her haftasından birer yedek saklanır; süresi dolan silinir. Her klasörde en yeni ${BACKUP_KEEP_MINIMUM} yedek her zaman kalır.`}
    >
      <form noValidate onSubmit={submit} className="grid gap-4">
        <SwitchRow
          id="otomatik-yedek"
          label="Otomatik yedek al"
          description={`Program açıkken ${intervalMinutes / MINUTES_PER_HOUR} saatte bir ve program kapanırken; son yedekten beri bir şey değişmediyse alınmaz.`}
          checked={autoEnabled}
          disabledReason={refusal}
          onChange={(checked) => form.setValue('autoEnabled', checked, { shouldDirty: true })}
        />
        <div className="grid gap-1.5">
          <span className="font-medium text-sm">İkinci konum</span>
          <div className="flex flex-wrap items-center gap-2">
            <span className="min-w-0 flex-1 basis-48 text-muted wrap-anywhere text-sm">
              {secondaryDir ?? 'Seçilmedi. Başka bir diskteki klasör, disk arızasında yedeklerinizi korur.'}
            </span>
            <Button
              variant="outline"
              size="sm"
              disabled={refusal !== null || pickFolder.isPending}
              onClick={() => pickFolder.mutate({})}
            >
              Klasör seç…
            </Button>
            {secondaryDir && (
              <Button
                variant="ghost"
                size="sm"
                disabled={refusal !== null}
                onClick={() => form.setValue('secondaryDir', null, { shouldDirty: true })}
              >
                Kaldır
              </Button>
            )}
          </div>
        </div>
        <div className="grid gap-4 sm:grid-cols-3">
          <NumberInputField form={form} name="retentionLocalDays" label="Saklama (gün)" min={1} />
          <NumberInputField form={form} name="retentionSecondaryDays" label="İkinci konumda (gün)" min={1} />
          <NumberInputField form={form} name="reminderDays" label="Hatırlatma (gün)" min={1} />
        </div>
        <ActionButton
          type="submit"
          permission="manageUsers"
          module="yonetim"
          disabled={!isDirty || isSubmitting}
          className="justify-self-start"
        >
          Kaydet
        </ActionButton>
      </form>
    </AyarlarKart>
  );
}
