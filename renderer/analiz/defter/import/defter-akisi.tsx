import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { useAppContext } from '../../../app/context/app-context.ts';
import type { BelgeAkisiProps } from '../../../veri/belge-yukle/flows.tsx';
import { AddPeriod } from '../../../yonetim/periods/add-period.tsx';
import { DbsIceAktarma } from './dbs-ice-aktarma.tsx';

/** The import of a book's list, for a file that was picked on the upload screen. */
export function DefterAkisi({ companyId, onFinish }: BelgeAkisiProps) {
  const { periodId: chosen, periods } = useAppContext();
  const [added, setAdded] = useState<string>();
  const periodId = chosen ?? added;
  if (!periodId)
    return (
      <div className="grid gap-3">
        <Notice tone="warning">
          {periods.length
            ? 'Kayıtların yazılacağı dönemi üst çubuktan seçin.'
            : 'Bu şirkette dönem yok; önce kayıtların dönemini ekleyin.'}
        </Notice>
        {!periods.length && <AddPeriod days={null} onAdded={setAdded} />}
      </div>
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
