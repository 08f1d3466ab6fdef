/*
 * Wraps the list import for the upload screen: it asks for a period first, then runs the wizard,
 * then shows the finished page. The wizard is keyed by the period, so choosing another one in the
 * top bar starts it over.
 */
import { useState } from 'react';
import { useAppContext } from '../../../app/context/app-context.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { FinishedUpload } from '../../../veri/belge-yukle/finished-upload.tsx';
import type { BelgeAkisiProps } from '../../../veri/belge-yukle/flows.tsx';
import { DbsIceAktarma } from './dbs-ice-aktarma.tsx';

/** The import of a book's list, for a file that was picked on the upload screen. */
export function DefterAkisi({ companyId, onFinish, onAnaliz }: BelgeAkisiProps) {
  const { periodId } = useAppContext();
  // Checked before the period, so the finished page stays even if the period is deselected
  // afterwards.
  const [finished, setFinished] = useState(false);
  if (finished)
    return (
      <FinishedUpload
        title="Defter kayıtları yüklendi"
        result={{ label: 'Defter özetini aç', path: '/analiz/defter-ozeti' }}
        onFinish={onFinish}
      />
    );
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
      onImported={() => {
        // Swaps the wizard for the finished page; the caller's onAnaliz is optional and follows.
        setFinished(true);
        onAnaliz?.();
      }}
    />
  );
}
