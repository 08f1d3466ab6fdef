import { useAppContext } from '../../../app/context/app-context.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import type { BelgeAkisiProps } from '../../../veri/belge-yukle/flows.tsx';
import { DbsIceAktarma } from './dbs-ice-aktarma.tsx';

/** The import of a book's list, for a file that was picked on the upload screen. */
export function DefterAkisi({ companyId, onFinish }: BelgeAkisiProps) {
  const { periodId } = useAppContext();
  if (!periodId)
    return (
      <ScopeNeeded
        title="Bir mali dönem seçin"
        description="Kayıtların yazılacağı dönemi üst çubuktan seçin."
      />
    );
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
