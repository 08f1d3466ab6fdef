/*
 * Imports a parameter package in two steps: one mutation picks a file and yields a preview, the
 * other applies it by that preview's token. The preview state links them: while it is null the
 * import button carries a reason not to be used and its handler does nothing. A successful import
 * reports its counts and closes the dialog.
 */
import { useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { DialogFooter } from '#kit/primitives/dialog.tsx';
import type { PackagePreview } from '#shared/contracts/parametre/paket.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { alreadyImportedText, PackagePreviewView } from './package-preview.tsx';

export function PackageImportDialog({ onClose }: { onClose(): void }) {
  const [preview, setPreview] = useState<PackagePreview | null>(null);
  const pick = useApiMutation('uyum.paketSec', {
    // A pick that ends without a file leaves an earlier preview standing, so that package can
    // still be imported.
    onSuccess: (picked) =>
      picked.status === 'ok' ? setPreview(picked.preview) : notifyInfo('Dosya seçilmedi.'),
    // After a failed pick the old preview must go; otherwise the error would stand above a package
    // that the button still imports.
    onError: () => setPreview(null),
  });
  const apply = useApiMutation('uyum.paketIceAktar', {
    onSuccess({ package: { version }, addedParameters, addedCalendar, conflicts }) {
      // Zero conflicts add nothing to the message. With 2 it ends in “ 2 çakışma eklenmedi.”, the
      // leading space parting it from the sentence before.
      const left = conflicts ? ` ${conflicts} çakışma eklenmedi.` : '';
      notifySuccess(
        `Paket ${version} içe aktarıldı: ${addedParameters} yeni parametre sürümü, ${addedCalendar} takvim kalemi.${left}`,
      );
      onClose();
    },
    onError: notifyError,
  });
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title="Paket içe aktar"
      description="İmzalı .zvparam dosyasını seçin. Paket yalnız yeni sürüm ekler; defterdeki hiçbir değeri değiştirmez."
    >
      {pick.error && <Notice tone="danger">{errorMessage(pick.error)}</Notice>}
      {preview && <PackagePreviewView preview={preview} />}
      <DialogFooter>
        <Button variant="outline" disabled={pick.isPending} onClick={() => pick.mutate({})}>
          Dosya seç
        </Button>
        <ActionButton
          disabled={apply.isPending}
          disabledReason={preview ? alreadyImportedText(preview) : 'Önce paket dosyasını seçin.'}
          onClick={() => preview && apply.mutate({ token: preview.token })}
        >
          İçe aktar
        </ActionButton>
      </DialogFooter>
    </WideDialog>
  );
}
