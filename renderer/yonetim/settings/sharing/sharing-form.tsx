/*
 * Edits the e-mail and WhatsApp settings for sharing as one form with one save. The typed values
 * live in a single SharingState, made from the stored settings by stateOf and turned into the
 * operation's input by settingsInput. SmtpFields and the choice lists show that state and hand
 * changes back, while errors holds messages by field path, whether they come from the check in
 * submit or from a failed save. Whether the form is dirty decides the save button, the test button
 * and the report to the settings screen.
 */
import { type FormEvent, useState } from 'react';
import { isConflict } from '#kit/messages/conflict.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { ShareSettingsView } from '#shared/contracts/rapor/paylasim.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { ChoiceList } from '../choice-list.tsx';
import { AyarlarKart } from '../settings-card.tsx';
import { useAyarlarDegisiklik } from '../unsaved.ts';
import { losesPassword, type SharingState, settingsInput, stateOf } from './form-state.ts';
import { PASSWORD_NEEDED, SmtpFields } from './smtp-fields.tsx';
import { SmtpTest } from './smtp-test.tsx';

/**
 * 'sor' exists only in the list: the state holds null for it, and the form translates both ways.
 */
const EMAIL_CHOICES = [
  { value: 'sor', label: 'Her seferinde sor' },
  { value: 'smtp', label: 'Programdan gönder (SMTP)' },
  { value: 'istemci', label: 'Posta programım' },
] as const;

const WHATSAPP_CHOICES = [
  { value: 'sor', label: 'Her seferinde sor' },
  { value: 'uygulama', label: 'WhatsApp uygulaması' },
  { value: 'web', label: 'WhatsApp Web' },
] as const;

export function PaylasimFormu({ stored }: { stored: ShareSettingsView }) {
  // The initial value is taken at mount only. Settings that arrive later do not reach the fields
  // unless the parent mounts the form anew, which it does by the version.
  const [state, setState] = useState(() => stateOf(stored));
  const [errors, setErrors] = useState<ReadonlyMap<string, string>>(new Map());
  const readOnly = usePermission().reasonFor('manageUsers', 'yonetim') !== null;
  // Compares texts, so the order of keys matters; spreading the old state first keeps it. With a
  // stored channel of null, picking 'smtp' makes the form dirty and going back to 'sor' makes it
  // equal again.
  const dirty = JSON.stringify(state) !== JSON.stringify(stateOf(stored));
  useAyarlarDegisiklik('paylasim', dirty);
  const save = useApiMutation('paylasim.ayarlarKaydet', {
    onSuccess(saved) {
      setState(stateOf(saved));
      notifySuccess('Paylaşım ayarları kaydedildi.');
    },
    // Field messages go to the fields, and a conflict gets a text that says what to do. Other
    // errors are announced only when no field message explains them, so the user is not told
    // twice. If a path occurs twice, its last message stays.
    onError(error) {
      const issues = fieldIssuesOf(error);
      setErrors(new Map(issues.map(({ path, message }) => [path, message])));
      if (isConflict(error))
        notifyError(
          new ZvError(
            'SURUM_CAKISMASI',
            'Paylaşım ayarları başka bir oturumda değişti. Sayfayı yenileyip yeniden deneyin.',
          ),
        );
      else if (!issues.length) notifyError(error);
    },
  });
  // Merges into the state of this render. Fields that change together belong in one call, as a
  // second call in the same event would undo the first.
  const change = (fields: Partial<SharingState>) => setState({ ...state, ...fields });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Repeats the button's condition, so that a submit event by itself cannot save unchanged
    // values or start a second save.
    if (!dirty || save.isPending) return;
    // Where the stored password would be lost, the user must type a new one or choose to delete
    // the old one. Otherwise nothing is sent, and the message appears under the path from which
    // SmtpFields reads the password's error.
    if (losesPassword(state, stored.smtp) && !state.password && !state.clearPassword)
      return setErrors(new Map([['smtp.password', PASSWORD_NEEDED]]));
    setErrors(new Map());
    // Passes the version these edits started from; onError has the text for a conflict.
    save.mutate(settingsInput(state, stored.version));
  };
  // With noValidate the browser's own checks stay out of the way and submit runs, so messages
  // appear at the fields.
  return (
    <form noValidate aria-busy={save.isPending} onSubmit={submit} className="grid gap-4">
      <AyarlarKart
        id="paylasim-eposta"
        title="E-posta"
        badge={!stored.smtp.configured && <StatusBadge label="Ayarlı değil" />}
        description="Raporları program kendi SMTP hesabıyla gönderir ya da posta programınızda yeni bir ileti açar."
        helpTopic="yonetim-ayarlar-paylasim--e-posta"
      >
        <ChoiceList
          label="E-posta kanalı"
          choices={EMAIL_CHOICES}
          value={state.emailChannel ?? 'sor'}
          disabled={readOnly}
          onChange={(channel) => change({ emailChannel: channel === 'sor' ? null : channel })}
        />
        <SmtpFields
          state={state}
          stored={stored.smtp}
          errors={errors}
          disabled={readOnly}
          onChange={setState}
        />
        <SmtpTest smtp={stored.smtp} dirty={dirty} />
      </AyarlarKart>
      <AyarlarKart
        id="paylasim-whatsapp"
        title="WhatsApp"
        description="Program sohbeti açar ve raporu panoya koyar; iletiyi siz gönderirsiniz."
        helpTopic="yonetim-ayarlar-paylasim--whatsapp"
      >
        <ChoiceList
          label="WhatsApp nasıl açılsın"
          choices={WHATSAPP_CHOICES}
          value={state.whatsappMode}
          disabled={readOnly}
          onChange={(whatsappMode) => change({ whatsappMode })}
        />
      </AyarlarKart>
      <div>
        <ActionButton
          type="submit"
          permission="manageUsers"
          module="yonetim"
          disabled={!dirty || save.isPending}
        >
          Kaydet
        </ActionButton>
      </div>
    </form>
  );
}
