/*
 * Collects a phone number and a message for a generated report and asks the API to open WhatsApp
 * with them. The dialog calls its child function with the proposal, and the form inside takes its
 * first values from that draft and those settings. Submitting clears the old field errors and
 * sends one request. A rejected call goes to `refuse`, a 'hata' answer becomes a toast, and a
 * prepared one is handed to the parent.
 */
import { useId, useState } from 'react';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import type { WhatsappShare } from '#shared/contracts/rapor/share.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  WHATSAPP_TARGET_LABELS,
  WHATSAPP_TARGETS,
  type WhatsappTarget,
} from '#shared/rapor/sharing/channels.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { ChoiceField } from '../../fields/choice-field.tsx';
import { TextAreaField } from '../../fields/controlled-fields.tsx';
import { FormField } from '../../form/form-field.tsx';
import { PhoneInput } from '../../form/plain-fields.tsx';
import { notifyError } from '../../messages/toasts.ts';
import { useFieldIssues } from '../../messages/use-field-issues.ts';
import { ShareDialog, ShareForm, type ShareProposal } from './share-dialog.tsx';

/**
 * The answer narrowed to its 'hazirlandi' case, so that the receiver needn't check the status
 * again.
 */
export type OpenedWhatsapp = Extract<WhatsappShare, { status: 'hazirlandi' }>;

interface Props {
  report: GeneratedReport;
  onClose(): void;
  /** In place of `onClose`. */
  onOpened(result: OpenedWhatsapp): void;
}

export const WhatsAppShareDialog = ({ report, onClose, onOpened }: Props) => (
  <ShareDialog title="WhatsApp ile paylaş" {...{ report, onClose }}>
    {(proposal) => <WhatsappForm {...{ report, onOpened }} {...proposal} />}
  </ShareDialog>
);

function WhatsappForm({ report, onOpened, draft, settings }: Omit<Props, 'onClose'> & ShareProposal) {
  const phoneId = useId();
  // Missing settings count as 'sor', so the user gets to choose.
  const preferred = settings?.whatsappMode ?? 'sor';
  // 'sor' is no target itself, so the choice starts at 'uygulama'. With a stored preference the
  // field below stays away and that preference is sent. The value is taken on the first draw only;
  // later settings don't move it.
  const [mode, setMode] = useState<WhatsappTarget>(preferred === 'sor' ? 'uygulama' : preferred);
  const [phone, setPhone] = useState('');
  const [message, setMessage] = useState(draft.whatsappMessage);
  const { errorOf, clear, refuse } = useFieldIssues();
  const open = useApiMutation('paylasim.whatsapp', {
    onError: refuse,
    // The call can succeed and still report a failure in its status. `onOpened` is then not
    // called.
    onSuccess: (result) =>
      result.status === 'hata' ? notifyError(new ZvError('IC_HATA', result.message)) : onOpened(result),
  });
  const submit = () => {
    clear();
    // The phone is optional: '  ' is sent as null and ' 555 ' as '555'. The message goes as typed.
    open.mutate({ reportId: report.id, phone: phone.trim() || null, message, mode });
  };
  return (
    <ShareForm submitLabel="WhatsApp’ı aç" busy={open.isPending} onSubmit={submit}>
      <FormField label="Telefon" htmlFor={phoneId}>
        <PhoneInput
          id={phoneId}
          value={phone}
          onChange={setPhone}
          suggestions={draft.phoneContacts}
          error={errorOf('phone')}
        />
      </FormField>
      <TextAreaField
        label="Mesaj"
        rows={5}
        value={message}
        onChange={setMessage}
        error={errorOf('message')}
        hint="Dosya panoya kopyalanır; gönderimi WhatsApp’ta siz tamamlarsınız."
      />
      {preferred === 'sor' && (
        <ChoiceField
          label="Nerede açılsın"
          values={WHATSAPP_TARGETS}
          labels={WHATSAPP_TARGET_LABELS}
          value={mode}
          onChange={setMode}
        />
      )}
    </ShareForm>
  );
}
