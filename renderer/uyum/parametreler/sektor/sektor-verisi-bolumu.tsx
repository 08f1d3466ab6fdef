/*
 * Lists the sector data sets, loads new ones from a file and retires single ones. The archive
 * toggle's state is part of the list query's payload, so flipping it asks for a different list.
 * Retiring starts at a row action, which opens a dialog for the reason; once confirmed, run sends
 * the mutation. That dialog is rendered beside the table and must stay there, or the row action
 * would have nothing to show.
 */
import { UploadIcon } from 'lucide-react';
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { SectorDatasetDto } from '#shared/contracts/oran/sektor-kiyas.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { SECTOR_SET_COLUMNS } from './sector-set-columns.tsx';

/** Loads sector files and lists their sets. */
export function SektorVerisiBolumu() {
  const [includePassive, setIncludePassive] = useState(false);
  // Gives the reason why the user may not delete in this module. The row action asks for it only
  // when the set isn't passive already, so a passive set names its own state whatever the user's
  // rights are.
  const { reasonFor } = usePermission();
  const list = useApiQuery('sektor.veriSetleri', { includePassive });
  const passivation = useApiMutation('sektor.veriPasifeAl');
  const passivate = useReasonAction<SectorDatasetDto>({
    title: ({ naceCode, year, scaleLabel }) =>
      `NACE ${naceCode}, ${year}, ${scaleLabel} seti pasife alınsın mı?`,
    description: () =>
      'Set artık kıyasta ve yeni analizlerin bantlarında kullanılmaz. Yapılmış analizler bantlarını korur.',
    confirmLabel: 'Pasife al',
    destructive: true,
    success: 'Sektör veri seti pasife alındı.',
    // mutateAsync returns a promise, which lets the reason dialog wait for the outcome; mutate
    // would return nothing. The version goes along with the id, telling the server which state of
    // the set the user was looking at.
    run: ({ id, version }, reason) => passivation.mutateAsync({ id, version, reason }),
  });
  return (
    <div className="grid min-w-0 gap-4">
      <DataTable
        caption="Sektör veri setleri"
        storageKey="uyum.sektor-verisi"
        data={list.data}
        columns={SECTOR_SET_COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        actions={<LoadButton />}
        toolbar={
          <div className="flex flex-wrap items-center gap-4">
            <ArchiveToggle
              label="Pasif setleri göster"
              checked={includePassive}
              onChange={setIncludePassive}
            />
          </div>
        }
        rowActions={({ status }) => [
          {
            label: 'Pasife al',
            disabledReason: status === 'pasif' ? 'Bu set zaten pasif.' : reasonFor('delete', 'uyum'),
            onSelect: passivate.ask,
          },
        ]}
        emptyState={
          <EmptyState
            title="Sektör verisi yüklenmemiş"
            description="Program sektör istatistiğiyle birlikte gelmez. TCMB Sektör Bilançoları’ndan hazırlanmış JSON dosyasını “Sektör verisi yükle” ile seçin; dosyanın biçimi bu ekranın yardımında anlatılır."
          />
        }
      />
      {passivate.dialog}
    </div>
  );
}

/**
 * A component of its own, so that the pending state of a load rerenders the button and not the
 * table.
 */
function LoadButton() {
  const load = useApiMutation('sektor.veriYukle', {
    onSuccess(result) {
      // A cancelled load ends without any message. The check also narrows the result to the
      // variant that carries the counts.
      if (result.status === 'iptal') return;
      const { fileName, added, replaced, skipped } = result;
      // An empty file name falls back to “Dosya”, which is why this is || and not ??. Zero counts
      // are spelled out as well, so loading a known file again still tells the user that its sets
      // were skipped.
      notifySuccess(
        `${fileName || 'Dosya'}: ${added} yeni set eklendi, ${replaced} set güncellendi (eskisi pasife alındı), ${skipped} set zaten yüklüydü.`,
      );
    },
    onError: notifyError,
  });
  return (
    <ActionButton
      size="sm"
      permission="import"
      module="uyum"
      disabled={load.isPending}
      onClick={() => load.mutate({})}
    >
      <UploadIcon aria-hidden />
      {load.isPending ? 'Yükleniyor…' : 'Sektör verisi yükle'}
    </ActionButton>
  );
}
