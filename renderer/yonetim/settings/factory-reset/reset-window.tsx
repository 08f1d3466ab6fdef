/*
 * Runs the reset dialog from preview to start. The outer component keeps the lock that stops the
 * dialog from closing, while the inner one holds the form, loads the preview and sends the
 * request. Form and preview together give one blocking reason, which is both shown and checked
 * again before sending.
 */
import { useState } from 'react';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { errorMessage, queryErrorText } from '#kit/messages/error-text.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { bulutOnayiGerekli, FABRIKA_SIFIRLA_ONAY_METNI } from '#shared/yonetim/factory-reset/confirmation.ts';
import { FabrikaSifirlaOnayFormu } from './confirmation-form.tsx';
import { SIFIRLA_BASLANGIC_FORMU, sifirlaEngeli } from './form-state.ts';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
}

export function FabrikaSifirlaPenceresi({ open, onOpenChange }: Props) {
  /** After a start there is no way back. */
  const [locked, setLocked] = useState(false);
  return (
    <WideDialog
      dirty={false}
      open={open}
      onOpenChange={(next) => !locked && onOpenChange(next)}
      title="Fabrika ayarlarına sıfırla"
      description="Bu işlem geri alınamaz. Önce aşağıdaki üç bölümü okuyun; sonra parolanızı ve onay metnini yazın."
      width={760}
      showCloseButton={!locked}
    >
      {/* Drawn anew at each opening, so it starts empty. */}
      <ResetSteps onLock={setLocked} onClose={() => onOpenChange(false)} />
    </WideDialog>
  );
}

function ResetSteps({ onLock, onClose }: { onLock(locked: boolean): void; onClose(): void }) {
  const [form, setForm] = useState(SIFIRLA_BASLANGIC_FORMU);
  // Nothing is kept between openings, so the user decides on current facts and not on an earlier
  // preview.
  const preview = useApiQuery('fabrikaSifirla.onizleme', {}, { gcTime: 0, staleTime: 0 });
  const pick = useApiMutation('fabrikaSifirla.klasorSec', {
    onSuccess: ({ klasor, bulutta }) => {
      // Without a folder in the answer the form stays as it was. A new folder withdraws the
      // consent, which was given for the previous one.
      if (klasor)
        setForm((now) => ({
          ...now,
          yedekKlasoru: klasor,
          yedekKlasoruBulutta: bulutta,
          bulutOnay: false,
        }));
    },
  });
  const start = useApiMutation('fabrikaSifirla.baslat', {
    // The password is dropped once it has served. The lock stays on, as only a failure releases
    // it.
    onSuccess: () => setForm((now) => ({ ...now, parola: '' })),
    onError: () => onLock(false),
  });

  const { data } = preview;
  const needsConsent = data !== undefined && bulutOnayiGerekli(form, data);
  // Until the preview arrives the reset counts as unavailable, so it can't start on unknown facts.
  const engel = sifirlaEngeli(form, {
    kullanilabilir: data?.kullanilabilir ?? false,
    neden: data?.neden ?? null,
    bulutOnayiGerekli: needsConsent,
  });
  const begin = () => {
    if (engel) return;
    onLock(true);
    // Clears an old folder error, which would otherwise show as the failure while the reset runs.
    pick.reset();
    start.mutate({
      password: form.parola,
      confirm: FABRIKA_SIFIRLA_ONAY_METNI,
      yedekAl: form.yedekAl,
      yedekKlasoru: form.yedekAl ? form.yedekKlasoru : null,
      bulutOnay: needsConsent && form.bulutOnay,
    });
  };
  const failure = start.error ?? pick.error;
  return (
    <FabrikaSifirlaOnayFormu
      idOnEk="fabrika-sifirla"
      onizleme={data}
      onizlemeHatasi={queryErrorText(preview.error, 'Sıfırlama önizlemesi')}
      form={form}
      onChange={setForm}
      onKlasorSec={() => pick.mutate({})}
      engel={engel}
      mesgul={start.isPending ? busyText(form.yedekAl) : null}
      baslatHatasi={failure && errorMessage(failure)}
      sonuc={start.data}
      onVazgec={onClose}
      onSifirla={begin}
    />
  );
}

const busyText = (withBackup: boolean) =>
  withBackup
    ? 'Tam yedek alınıyor; veri büyükse birkaç dakika sürebilir. Lütfen bekleyin…'
    : 'Sıfırlama başlatılıyor…';
