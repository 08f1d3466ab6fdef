/*
 * Fetches the newest rates and the coin list and hands both to the converter inside a dialog. A
 * skeleton stands in while either answer is missing, and the converter mounts only once both are
 * there.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { Converter } from './converter.tsx';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
}

export function DonusturucuPenceresi({ open, onOpenChange }: Props) {
  const rates = useApiQuery('kur.latestAll', {});
  const coins = useApiQuery('kripto.liste', {});
  // One notice is shown at a time, and the rates' error goes first. An error does not hide the
  // converter where both queries still hold earlier data.
  const error = rates.error ?? coins.error;
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent data-testid="donusturucu" className="max-w-[min(36rem,calc(100vw-2rem))]">
        <DialogHeader>
          <DialogTitle>Dönüştürücü</DialogTitle>
          <DialogDescription>Kayıtlı en yeni kurlarla çevirir; hiçbir kaydı değiştirmez.</DialogDescription>
        </DialogHeader>
        {error && <QueryErrorNotice error={error} what="Kurlar" />}
        {!error && (!rates.data || !coins.data) && <Skeleton className="h-64" />}
        {rates.data && coins.data && <Converter rates={rates.data} coins={coins.data} />}
      </DialogContent>
    </Dialog>
  );
}
