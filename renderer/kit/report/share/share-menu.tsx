/*
 * Offers the ways to pass on a saved report: by e-mail, through WhatsApp, or by copying the file
 * or its summary. Copying runs at once and ends in a notice, while the other two open a dialog. A
 * single state value says which dialog is open, and the WhatsApp dialog can hand over to the guide
 * through it.
 */
import { ClipboardListIcon, CopyIcon, MailIcon, MessageCircleIcon, Share2Icon } from 'lucide-react';
import { useState } from 'react';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { notifyError, notifyInfo, notifySuccess } from '../../messages/toasts.ts';
import { ActionButton } from '../../page/action-button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../primitives/dropdown-menu.tsx';
import { usePermission } from '../../session/permission.ts';
import { EmailShareDialog } from './email-share-dialog.tsx';
import { isGuideHidden, ShareGuideDialog } from './share-guide-dialog.tsx';
import { type OpenedWhatsapp, WhatsAppShareDialog } from './whatsapp-share-dialog.tsx';

/** The ways in which a saved report is sent on. */
export function ShareMenu({ report }: { report: GeneratedReport }) {
  const { id: reportId, fileName, fileExists } = report;
  // A string names an open form, an object is the result of opening WhatsApp and stands for the
  // guide, and null is no dialog. One value for all three keeps two of them from being open
  // together.
  const [dialog, setDialog] = useState<'eposta' | 'whatsapp' | OpenedWhatsapp | null>(null);
  const refused = usePermission().reasonFor('export', 'rapor') !== null;
  const copy = useApiMutation('paylasim.pano', {
    onSuccess: ({ message }) => notifySuccess(message),
    onError: notifyError,
  });
  const onClose = () => setDialog(null);
  // Setting the result replaces 'whatsapp', so the form goes and the guide takes its place in one
  // step. If the user has hidden the guide, the result's message appears as a notice instead and
  // the dialog is closed.
  const guide = (result: OpenedWhatsapp) => {
    if (!isGuideHidden()) return setDialog(result);
    notifyInfo(result.message);
    onClose();
  };
  // Made once for both returns. It carries the same permission and module that `refused` is
  // computed from, so the two have to be changed together.
  const button = (
    <ActionButton
      variant="ghost"
      size="icon-sm"
      permission="export"
      module="rapor"
      aria-label={`Paylaş: ${fileName}`}
      title="Paylaş"
      data-share-menu={reportId}
      className="text-muted"
    >
      <Share2Icon />
    </ActionButton>
  );
  // Without the permission the button stands alone, with no menu around it that could still open.
  if (refused) return button;
  // The dialogs are siblings of the menu, because its content is removed when an entry is chosen
  // and would take a dialog inside it along. The entries that need the file are disabled when it
  // is gone; copying the summary stays possible.
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger asChild>{button}</DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem disabled={!fileExists} onSelect={() => setDialog('eposta')}>
            <MailIcon /> E-postayla gönder…
          </DropdownMenuItem>
          <DropdownMenuItem disabled={!fileExists} onSelect={() => setDialog('whatsapp')}>
            <MessageCircleIcon /> WhatsApp ile paylaş…
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem disabled={!fileExists} onSelect={() => copy.mutate({ reportId, what: 'dosya' })}>
            <CopyIcon /> Dosyayı panoya kopyala
          </DropdownMenuItem>
          <DropdownMenuItem onSelect={() => copy.mutate({ reportId, what: 'ozet' })}>
            <ClipboardListIcon /> Özeti panoya kopyala
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      {dialog === 'eposta' && <EmailShareDialog {...{ report, onClose }} />}
      {dialog === 'whatsapp' && <WhatsAppShareDialog {...{ report, onClose }} onOpened={guide} />}
      {dialog && typeof dialog === 'object' && (
        <ShareGuideDialog {...{ fileName, onClose }} result={dialog} />
      )}
    </>
  );
}
