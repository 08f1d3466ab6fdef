import { Notice } from '#kit/fields/notice.tsx';
import { useAppContext } from '../../../app/context/app-context.ts';
import type { BelgeAkisiProps } from '../../../veri/belge-yukle/flows.tsx';
import { DbsIceAktarma } from './dbs-ice-aktarma.tsx';

/** The import of a book's list, for a file that was picked on the upload screen. */
export function DefterAkisi({ companyId, onFinish }: BelgeAkisiProps) {
  const { periodId } = useAppContext();
  if (!periodId) return <Notice tone="warning">Kayıtların yazılacağı dönemi üst çubuktan seçin.</Notice>;
  return (
    <DbsIceAktarma
      key={periodId}
      companyId={companyId}
      periodId={periodId}
      filePicked
      onImported={onFinish}
    />
  );
}
