/*
 * Edits the automatic check: its mode and its hour. Both fields are kept entries based on the
 * stored setting and its version, and they are saved in one request. If either entry reports that
 * it has been overtaken by a newer stored version, a notice lists the stored values and offers to
 * take them over.
 */
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DegisikliklerView } from '#shared/contracts/mevzuat/tarama.ts';
import { MEVZUAT_DENETIM_KIP_ADLARI, MEVZUAT_DENETIM_KIPLERI } from '#shared/mevzuat/tarama/denetim.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

/** Whether the program looks at the sources by itself, and from when on. */
export function CheckSetting({ ayar }: { ayar: DegisikliklerView['ayar'] }) {
  // Shared by both entries so that they follow the same version of the setting.
  const keeping = { shared: true, version: ayar.surum, toSave: 'otomatik tarama ayarı' };
  const [kip, setKip, ofKip] = useKeptEntries('mevzuat.tarama-ayari.kip', ayar.kip, keeping);
  const [saat, setSaat, ofSaat] = useKeptEntries('mevzuat.tarama-ayari.saat', ayar.saat, keeping);
  const save = useApiMutation('mevzuat.denetimAyarla', {
    onError: notifyError,
    onSuccess() {
      // After a save both fields begin again from their own current values; they were sent
      // together, so they are renewed together.
      ofKip.begin(kip);
      ofSaat.begin(saat);
      notifySuccess('Otomatik tarama ayarı kaydedildi.');
    },
  });
  // The select's value is looked up among the known modes, and an unknown one leaves the mode as
  // it was. Saving is possible only when the mode or the hour differs from the stored setting.
  return (
    <Card
      title="Otomatik tarama"
      description="Program seçtiğiniz saatten sonra günde bir kez Resmî Gazete’yi ve izlediğiniz kanunların özelgelerini okur."
    >
      {(ofKip.overtaken || ofSaat.overtaken) && (
        <NewerVersion
          differences={[
            `Tarama: ${MEVZUAT_DENETIM_KIP_ADLARI[ayar.kip]}`,
            ...(ayar.kip === 'kapali' ? [] : [`Saat: ${ayar.saat}`]),
          ]}
          onTake={() => {
            // Here the stored values replace what was typed, in both fields, even if only one was
            // overtaken; otherwise the form could mix an old entry with a new one.
            ofKip.begin(ayar.kip);
            ofSaat.begin(ayar.saat);
          }}
        />
      )}
      <form
        className="flex flex-wrap items-end gap-3"
        onSubmit={(event) => {
          event.preventDefault();
          // The hour is sent even when the mode is 'kapali' and its field is disabled. The version
          // of the setting goes along with the two values.
          save.mutate({ kip, saat, surum: ayar.surum });
        }}
      >
        <SelectField
          className="w-44"
          label="Tarama"
          value={kip}
          options={labelOptions(MEVZUAT_DENETIM_KIP_ADLARI)}
          onChange={(value) => setKip(MEVZUAT_DENETIM_KIPLERI.find((known) => known === value) ?? kip)}
        />
        <TextField
          className="w-32"
          label="Saat"
          type="time"
          value={saat}
          disabled={kip === 'kapali'}
          onChange={setSaat}
        />
        <ActionButton
          type="submit"
          variant="outline"
          permission="edit"
          module="uyum"
          disabled={save.isPending || (kip === ayar.kip && saat === ayar.saat)}
        >
          Ayarı kaydet
        </ActionButton>
      </form>
    </Card>
  );
}
