/*
 * Shows one document in a dialog, as an image, in a frame or as a message with a download button.
 * DocumentPreviewDialog draws the heading from the row it was given, and Preview asks the server
 * for an address by document id. Downloading is left to the parent through onDownload.
 */
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { CustomerDocument } from '#shared/contracts/musteri/documents.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { joinFacts } from '../common/actions.tsx';

interface Props {
  document: CustomerDocument;
  onClose(): void;
  onDownload(): void;
}

/**
 * Mounted with the dialog, so the request starts on opening. gcTime 0 drops the address once the
 * preview is gone, and the infinite staleTime keeps it from counting as stale and being replaced
 * while the document is being read.
 */
function Preview({ document: { id, title }, onDownload }: Omit<Props, 'onClose'>) {
  // An address is short-lived: each opening asks for its own.
  const { data, error, isPending } = useApiQuery(
    'musteri.documentPreview',
    { id },
    { gcTime: 0, staleTime: Infinity },
  );
  if (isPending) return <Skeleton className="h-[60vh]" />;
  // Images are tested first; any other kind that has an address goes into the frame below.
  if (data?.url && data.kind === 'image')
    return (
      <img
        src={data.url}
        alt={title || 'Belge görüntüsü'}
        className="mx-auto max-h-[60vh] max-w-full object-contain"
      />
    );
  if (data?.url)
    return (
      <iframe
        // The viewer's own buttons would save the file without the right to export it.
        src={`${data.url}#toolbar=0`}
        title={title || 'Belge önizleme'}
        className="h-[60vh] w-full rounded-md border"
      />
    );
  // Reached without an address. The server's own reason comes first, then the request error, then
  // a general sentence.
  return (
    <EmptyState
      compact
      title={data?.reason ?? (error ? errorMessage(error) : 'Önizleme hazırlanamadı.')}
      action={
        <ActionButton permission="export" module="musteri" onClick={onDownload}>
          Belgeyi indir
        </ActionButton>
      }
    />
  );
}

/**
 * Takes onClose out and passes the rest on, since Preview has no way to close the dialog.
 */
export function DocumentPreviewDialog({ onClose, ...preview }: Props) {
  const { title, originalName, sizeBytes, customerTitle } = preview.document;
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title={title || 'Belge önizleme'}
      description={joinFacts(originalName, formatFileSize(sizeBytes), customerTitle)}
    >
      <Preview {...preview} />
      <p className="text-muted text-xs">
        Önizleme süresi sınırlıdır ve yalnız bu pencerede geçerlidir. Belge gösterilmiyorsa İndir ile kaydedip
        ilgili programda açın.
      </p>
    </WideDialog>
  );
}
