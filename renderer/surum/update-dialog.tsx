/*
 * Shows the offered version with its notes and leads the user from the download to the install.
 * What is visible follows from the status query: an offer gives the dialog its content, progress
 * or a pending download brings the progress line and the cancel button, and a ready download
 * brings the install button. The footer makes the cancel and install calls itself, while the
 * download call stays in the dialog, because its pending state also drives the polling.
 */
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { mayLeave } from '#kit/form/open-forms.ts';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { UpdateOffer, UpdateStatus } from '#shared/contracts/yonetim/guncelleme.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { ReleaseNoteBlocks } from './note-blocks.tsx';
import { parseReleaseNoteBlocks } from './release-notes.ts';

const PROGRESS_POLL_MS = 500;

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** Where a user agrees to download a new version, and then to install it. */
export function UpdateDialog({ open, onOpenChange }: Props) {
  const download = useApiMutation('guncelleme.download', {
    onSuccess: ({ message }) => notifyInfo(message),
    onError: notifyError,
  });
  const { data: status } = useApiQuery(
    'guncelleme.status',
    {},
    {
      // Polls from the click on, since the status may not report progress yet, and goes on while
      // it does. Otherwise the value is false, which turns polling off.
      refetchInterval: ({ state }) =>
        (download.isPending || Boolean(state.data?.progress)) && PROGRESS_POLL_MS,
    },
  );
  const offer = status?.offer;
  // Covers both a status that has not loaded and one without an offer, so the code below can read
  // the status without a check.
  if (!offer) return null;
  // Before the first progress arrives only the pending call tells that a download runs, and the
  // line gets null as its value. Later a percent of 40 reaches it as 0.4.
  const downloading = download.isPending || status.progress !== null;
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent data-testid="guncelleme-diyalogu" className="max-w-[min(40rem,calc(100vw-2rem))]">
        <DialogHeader>
          <DialogTitle>Yeni sürüm: Zevra {offer.version}</DialogTitle>
          <DialogDescription>{detailsOf(offer, status)}</DialogDescription>
        </DialogHeader>
        {offer.releaseNotes && (
          <div className="max-h-[45vh] overflow-y-auto">
            <ReleaseNoteBlocks blocks={parseReleaseNoteBlocks(offer.releaseNotes)} />
          </div>
        )}
        {downloading && (
          <ProgressLine value={status.progress && status.progress.percent / 100} label="İndiriliyor" />
        )}
        {status.ready && (
          <p>
            Yeni sürüm indirildi ve doğrulandı. Kurulum için program kapanıp yeniden açılır; kaydetmediğiniz
            değişiklikleri önce kaydedin.
          </p>
        )}
        <Actions
          ready={status.ready}
          downloading={downloading}
          onDownload={() => download.mutate({})}
          onClose={() => onOpenChange(false)}
        />
      </DialogContent>
    </Dialog>
  );
}

/**
 * Parts that the offer does not know are filtered out, so without a date and a size only the
 * installed version is left, with no stray separator.
 */
const detailsOf = ({ releaseDate, sizeBytes }: UpdateOffer, { currentVersion }: UpdateStatus): string =>
  [
    `Kurulu sürüm ${currentVersion}`,
    releaseDate && `yayım tarihi ${formatDate(releaseDate)}`,
    sizeBytes && `indirme boyutu ${formatFileSize(sizeBytes)}`,
  ]
    .filter(Boolean)
    .join(' · ');

interface ActionsProps {
  ready: boolean;
  downloading: boolean;
  onDownload(): void;
  onClose(): void;
}

/**
 * Installing first asks mayLeave about unsaved entries and calls nothing when the answer is no.
 * The button also stays disabled after a successful call, so a second click cannot start another
 * install while the program closes.
 */
function Actions({ ready, downloading, onDownload, onClose }: ActionsProps) {
  const cancel = useApiMutation('guncelleme.cancel', { onError: notifyError });
  const install = useApiMutation('guncelleme.install', { onError: notifyError });
  const forManagers = { permission: 'edit', module: 'yonetim' } as const;
  return (
    <DialogFooter>
      {downloading ? (
        <Button variant="outline" disabled={cancel.isPending} onClick={() => cancel.mutate({})}>
          İndirmeyi iptal et
        </Button>
      ) : (
        <Button variant="outline" onClick={onClose}>
          Daha sonra
        </Button>
      )}
      {ready && (
        <ActionButton
          {...forManagers}
          disabled={install.isPending || install.isSuccess}
          onClick={() => void mayLeave('oturum').then((leaves) => leaves && install.mutate({}))}
        >
          Kur ve yeniden başlat
        </ActionButton>
      )}
      {!ready && !downloading && (
        <ActionButton {...forManagers} onClick={onDownload}>
          İndir
        </ActionButton>
      )}
    </DialogFooter>
  );
}
