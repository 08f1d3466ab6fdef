/*
 * Edits the note on one row: a text and a status, saved together through mevzuat.notKaydet. Both
 * fields are held as kept entries under a key made of target and row, starting from the stored
 * note and tagged with its version. When either is marked as overtaken, the stored note is
 * offered, and taking it resets both fields. A successful save begins both entries again from what
 * the fields hold.
 */
import { SaveIcon } from 'lucide-react';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Label, Textarea } from '#kit/primitives/input.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { SatirNotu } from '#shared/contracts/mevzuat/arastirma.ts';
import {
  MEVZUAT_SATIR_NOT_DURUM_ADLARI,
  MEVZUAT_SATIR_NOT_DURUMLARI,
  type SatirNotuDurumu,
} from '#shared/mevzuat/arastirma/satir-notu.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

/**
 * The type check demands a tone for each state; yok has one although the badge is left out for it.
 */
const DURUM_TON: Readonly<Record<SatirNotuDurumu, Tone>> = {
  yok: 'neutral',
  not_alindi: 'info',
  ilgisiz: 'neutral',
  gorev: 'accent',
};

const LONGEST = 2000;

interface Props {
  hedefTuru: 'arastirma' | 'ozelge';
  hedefId: string;
  satirRef: string;
  not: SatirNotu | null;
}

/** The user's note on a source of a research, or on a ruling. */
export function NotKutusu({ hedefTuru, hedefId, satirRef, not }: Props) {
  const { can, canModule } = usePermission();
  const entries = `mevzuat.not.${hedefId}.${satirRef}`;
  // Version 0 stands for a row that has no note yet.
  const keeping = { shared: true, version: not?.surum ?? 0, toSave: 'mevzuat notu' };
  // Without a note the status starts at not_alindi, so writing text alone is enough to save a
  // first note under it.
  const stored = { metin: not?.metin ?? '', durum: not?.durum ?? 'not_alindi' };
  const [metin, setMetin, ofMetin] = useKeptEntries(`${entries}.metin`, stored.metin, keeping);
  const [durum, setDurum, ofDurum] = useKeptEntries(`${entries}.durum`, stored.durum, keeping);
  const save = useApiMutation('mevzuat.notKaydet', {
    onError: notifyError,
    // Runs only on success; after a failure begin isn't called and the user sees the error as a
    // toast.
    onSuccess() {
      ofMetin.begin(metin);
      ofDurum.begin(durum);
      notifySuccess('Not kaydedildi; rapora işlenecek.');
    },
  });
  // Drops what isn't an ASCII letter, digit, underscore or hyphen, so the id holds no spaces or
  // slashes: a1 and 2/3 give not-a1-23. The label finds its text area by it.
  const id = `not-${`${hedefId}-${satirRef}`.replace(/[^\w-]/g, '')}`;
  // Typing needs both the edit right and access to the module; lacking one of them is enough to
  // lock the fields.
  const readOnly = !can('edit') || !canModule('uyum');
  return (
    <form
      data-testid="mevzuat-not-kutusu"
      className="grid gap-2 border-t pt-3"
      onSubmit={(event) => {
        event.preventDefault();
        // Text made of blanks only is sent as null. surum goes along only when a note exists, so a
        // first save carries no version.
        save.mutate({
          hedefTuru,
          hedefId,
          satirRef,
          durum,
          metin: metin.trim() || null,
          ...(not && { surum: not.surum }),
        });
      }}
    >
      {(ofMetin.overtaken || ofDurum.overtaken) && (
        <NewerVersion
          differences={[stored.metin || 'Not boş', ...(not ? [not.durumAdi] : [])]}
          onTake={() => {
            // Text and status are taken together, so the form can't end up with half of each
            // version.
            ofMetin.begin(stored.metin);
            ofDurum.begin(stored.durum);
          }}
        />
      )}
      <div className="flex flex-wrap items-center gap-2">
        <Label htmlFor={id}>Notum</Label>
        {not && not.durum !== 'yok' && (
          <span data-testid="mevzuat-not-rozet" className="inline-flex">
            <StatusBadge label={not.durumAdi} tone={DURUM_TON[not.durum]} />
          </span>
        )}
        <div className="ml-auto w-36">
          <OptionSelect
            id={`${id}-durum`}
            testId="mevzuat-not-durum"
            label="Satır durumu"
            size="sm"
            value={durum}
            disabled={readOnly}
            options={labelOptions(MEVZUAT_SATIR_NOT_DURUM_ADLARI)}
            onChange={(value) =>
              setDurum(MEVZUAT_SATIR_NOT_DURUMLARI.find((state) => state === value) ?? durum)
            }
          />
        </div>
        <ActionButton
          type="submit"
          variant="outline"
          size="sm"
          permission="edit"
          module="uyum"
          data-testid="mevzuat-not-kaydet"
          disabled={save.isPending || (metin === stored.metin && durum === stored.durum)}
        >
          <SaveIcon />
          Notu kaydet
        </ActionButton>
      </div>
      <Textarea
        id={id}
        data-testid="mevzuat-not-metin"
        rows={2}
        maxLength={LONGEST}
        placeholder="Bu satır için notunuz (rapora işlenir)"
        disabled={readOnly}
        value={metin}
        onChange={(event) => setMetin(event.target.value)}
      />
    </form>
  );
}
