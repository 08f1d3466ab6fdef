/*
 * Lets the user write an e-mail around a saved report and sends it through the chosen channel.
 * `ShareDialog` loads the draft and the settings and mounts the form only then, so the form can
 * take them as initial state. On submit the channel is stored first if the user asked for that,
 * then the mail is handed over. Refused input and failed sending leave the dialog open with
 * everything typed; other outcomes close it.
 */
import { useState } from 'react';
import type { ShareSettingsView } from '#shared/contracts/rapor/paylasim.ts';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { EMAIL_CHANNELS, type EmailChannel } from '#shared/rapor/sharing/channels.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { ChoiceField } from '../../fields/choice-field.tsx';
import { CheckField, TextAreaField, TextField } from '../../fields/controlled-fields.tsx';
import { Notice } from '../../form/notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '../../messages/toasts.ts';
import { useFieldIssues } from '../../messages/use-field-issues.ts';
import { Button } from '../../primitives/button.tsx';
import { usePermission } from '../../session/permission.ts';
import { AddressField, addressesOf } from './address-field.tsx';
import { ShareDialog, ShareForm, type ShareProposal } from './share-dialog.tsx';

const CHANNEL_LABELS: Readonly<Record<EmailChannel, string>> = {
  smtp: 'Programdan gönder (SMTP)',
  istemci: 'Posta programım',
};

/** Without a password field, so that the stored one stays. */
function settingsInputWithChannel(
  { version, whatsappMode, smtp }: ShareSettingsView,
  emailChannel: EmailChannel,
) {
  // The fields are picked by name because the view also holds some that aren't settings to send
  // back, such as `configured`.
  const { fromName, fromAddress, host, port, security, username } = smtp;
  return {
    version,
    emailChannel,
    whatsappMode,
    smtp: { fromName, fromAddress, host, port, security, username },
  };
}

interface Props {
  report: GeneratedReport;
  onClose(): void;
}

export const EmailShareDialog = (props: Props) => (
  <ShareDialog title="E-postayla gönder" {...props}>
    {(proposal) => <EmailForm {...props} {...proposal} />}
  </ShareDialog>
);

function EmailForm({ report, onClose, draft, settings }: Props & ShareProposal) {
  // Fixed when the form mounts. Once the choice is remembered the settings may come back with a
  // channel, and a value computed on each render would then take the field away from a dialog that
  // is still open.
  const [asksChannel] = useState(!settings?.emailChannel);
  // The stored channel wins. Without one, SMTP is proposed if it is configured, and the user's own
  // mail program if not.
  const [channel, setChannel] = useState<EmailChannel>(
    settings?.emailChannel ?? (settings?.smtp.configured ? 'smtp' : 'istemci'),
  );
  const [remember, setRemember] = useState(false);
  const [to, setTo] = useState('');
  /** null while the field is hidden. */
  const [cc, setCc] = useState<string | null>(null);
  // The draft gives only the first value of the subject and the text; a draft that is fetched
  // again doesn't overwrite what the user has written.
  const [subject, setSubject] = useState(draft.subject);
  const [body, setBody] = useState(draft.body);
  const { errorOf, clear, refuse } = useFieldIssues();
  // A null reason means that nothing forbids it. The settings must have been read too, because
  // saving the channel sends the other values back along with it.
  const mayRemember = usePermission().reasonFor('manageUsers', 'yonetim') === null && settings !== undefined;
  const saveSettings = useApiMutation('paylasim.ayarlarKaydet');
  const send = useApiMutation('paylasim.eposta', {
    onError: refuse,
    // The call can succeed although the mail didn't: status 'hata' is then shown as an error and
    // the early return keeps the dialog open. For 'gonderildi' the message is a success, for any
    // other status just information, and the dialog closes.
    onSuccess({ status, message }) {
      if (status === 'hata') return notifyError(new ZvError('IC_HATA', message));
      (status === 'gonderildi' ? notifySuccess : notifyInfo)(message);
      onClose();
    },
  });

  // Messages from the previous attempt are cleared first, so a corrected field doesn't keep its
  // old error.
  async function submit() {
    clear();
    // A failure to store the choice is reported and then passed over: the `catch` settles the
    // promise, so the mail is still sent.
    if (remember && settings)
      await saveSettings.mutateAsync(settingsInputWithChannel(settings, channel)).catch(notifyError);
    // The typed lines become lists only here. A hidden CC field is null and gives an empty list,
    // just like one left blank.
    send.mutate({
      reportId: report.id,
      channel,
      to: addressesOf(to),
      cc: addressesOf(cc ?? ''),
      subject,
      body,
    });
  }
  const suggestions = draft.emailContacts;
  return (
    <ShareForm
      submitLabel={channel === 'smtp' ? 'Gönder' : 'Posta programında aç'}
      busy={send.isPending || saveSettings.isPending}
      onSubmit={submit}
    >
      {draft.sizeWarning && <Notice tone="warning">{draft.sizeWarning}</Notice>}
      <AddressField
        label="Kime"
        value={to}
        onChange={setTo}
        suggestions={suggestions}
        error={errorOf('to')}
      />
      {cc === null ? (
        <Button variant="link" size="sm" className="h-auto justify-self-start p-0" onClick={() => setCc('')}>
          Bilgi (CC) ekle
        </Button>
      ) : (
        <AddressField
          label="Bilgi (CC)"
          value={cc}
          onChange={setCc}
          suggestions={suggestions}
          error={errorOf('cc')}
        />
      )}
      <TextField label="Konu" value={subject} onChange={setSubject} error={errorOf('subject')} />
      <TextAreaField label="İleti" rows={6} value={body} onChange={setBody} error={errorOf('body')} />
      {asksChannel && (
        <div className="grid items-end gap-3 sm:grid-cols-2">
          <ChoiceField
            label="Gönderim yolu"
            values={EMAIL_CHANNELS}
            labels={CHANNEL_LABELS}
            value={channel}
            onChange={setChannel}
          />
          {mayRemember && (
            <CheckField
              label="Bu seçimi hatırla"
              checked={remember}
              onChange={setRemember}
              className="pb-2"
            />
          )}
        </div>
      )}
    </ShareForm>
  );
}
