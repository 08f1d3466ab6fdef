/*
 * Takes one connection from typing to a source that may go on to discovery. What the form saves is
 * held here, and once there is a record the test appears below it, together with the reader step
 * for as long as the status isn't `hazir`. The last button stays disabled with a reason until that
 * status is reached, then hands the source to the caller.
 */
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { RoleLine } from '../ortam/role-line.tsx';
import { ReaderCard, TestCard } from './connection-panel.tsx';
import { loginKey, SourceForm } from './source-form.tsx';

interface Props {
  companyId: string;
  onDone(source: DataSource): void;
}

/** From a typed connection to a source whose login has proved that it can't write. */
export function NewSourceWizard({ companyId, onDone }: Props) {
  // Lets the later steps appear straight after a save, while the list doesn't have the new source
  // yet. Once the list has that id, its record is used instead.
  const [saved, setSaved] = useState<DataSource>();
  const { data: sources } = useApiQuery('kaynak.liste', { companyId });
  // The test and the reader step give the record new versions.
  const source = sources?.find(({ id }) => id === saved?.id) ?? saved;
  return (
    <div className="grid gap-4 *:min-w-0">
      <RoleLine />
      <SourceForm key={loginKey(source)} companyId={companyId} source={source} onSaved={setSaved} />
      {source && (
        <>
          <TestCard source={source} />
          {source.status !== 'hazir' && <ReaderCard source={source} />}
          <div>
            <ActionButton
              disabledReason={
                source.status === 'hazir' ? null : 'Önce bağlantı testini salt okunur bir kullanıcıyla geçin.'
              }
              onClick={() => onDone(source)}
            >
              Keşif ve eşlemeye geç
            </ActionButton>
          </div>
        </>
      )}
    </div>
  );
}
