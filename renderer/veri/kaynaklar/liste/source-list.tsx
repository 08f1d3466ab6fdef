/*
 * Lists the data sources in a table and offers a card for each way to add one. The table leaves
 * opening to its caller, naming a tab when the user asks for a transfer, and archives a source
 * itself after asking for a reason. The cards count the sources by category and report which
 * window to open. Both take their categories from source-summary, so the type column and the cards
 * agree.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { PlusIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { SOURCE_STATUS_LABELS, SOURCE_STATUS_TONES } from './source-status.tsx';
import {
  KATEGORI_ADLARI,
  KATEGORI_KARTLARI,
  type KategoriKarti,
  kaynakKategorisi,
  sonAktarimMetni,
  zamanlamaMetni,
} from './source-summary.ts';

const column = columnsOf<DataSource>();

/**
 * Kept outside the component because these need nothing from it, whereas the transfer column needs
 * onOpen. The last transfer is marked as not giving way.
 */
const COLUMNS = [
  column.text('Kaynak', ({ name }) => name),
  column.status(SOURCE_STATUS_LABELS, ({ status }) => status, 'Durum', SOURCE_STATUS_TONES),
  column.text('Son aktarım', sonAktarimMetni, { givesWay: false }),
  column.text('Tür', (source) => KATEGORI_ADLARI[kaynakKategorisi(source)]),
  column.text('Zamanlama', zamanlamaMetni),
  column.text('Sunucu grubu', ({ programGroup }) => programGroup?.label),
];

interface Props {
  /**
   * The whole query and not just its rows, since tabloDurumu derives the state of the table from
   * it.
   */
  list: UseQueryResult<DataSource[]>;
  toolbar: ReactNode;
  /**
   * Without `tab` the caller decides where to start; a click on the row gives none.
   */
  onOpen(source: DataSource, tab?: string): void;
}

export function SourceTable({ list, toolbar, onOpen }: Props) {
  const { reasonFor } = usePermission();
  const archive = useApiMutation('kaynak.arsivle');
  // The row's action only calls `ask`; the mutation runs from the dialog, once there is a reason.
  const archiving = useReasonAction<DataSource>({
    title: ({ name }) => `${name} arşive alınsın mı?`,
    description: () => 'Kaynak artık okunmaz. Senkron geçmişi ile alınmış mizan ve yevmiyeler kalır.',
    confirmLabel: 'Arşive al',
    success: 'Kaynak arşive alındı.',
    // The version sent is that of the row as it was listed, together with its id.
    run: ({ id, version }, reason) => archive.mutateAsync({ id, version, reason }),
  });
  const transfer: DataColumn<DataSource> = {
    id: 'aktar',
    header: <span className="sr-only">Aktarım</span>,
    // An archived source is not read any more, so its cell stays empty.
    cell: (source) =>
      source.status !== 'arsiv' && (
        <Button
          variant="link"
          size="sm"
          onClick={(event) => {
            // Keeps the click from reaching the row as well, whose own opening names no tab and
            // would compete with this one.
            event.stopPropagation();
            // An SQL source without a profile has to be mapped before it can be synced, so it
            // opens at 'kesif'. A file source has no mapping and goes to 'senkron' at once, as
            // does an SQL source with a profile.
            onOpen(source, source.kind === 'sql' && !source.profileId ? 'kesif' : 'senkron');
          }}
        >
          Şimdi aktar
        </Button>
      ),
    meta: { exportable: false, alwaysShown: true },
  };
  // The dialog of `archiving` is rendered beside the table; left out, “Arşive al” would have
  // nothing to show. Archived rows have no actions, and a user without the right to delete sees
  // the action with the reason why it is closed.
  return (
    <>
      <DataTable
        caption="Kaynaklar"
        storageKey="veri.kaynaklar"
        data={list.data}
        columns={[...COLUMNS, transfer]}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        toolbar={toolbar}
        onRowOpen={(source) => onOpen(source)}
        rowActions={({ status }) =>
          status === 'arsiv'
            ? []
            : [{ label: 'Arşive al', onSelect: archiving.ask, disabledReason: reasonFor('delete') }]
        }
        emptyState={
          <EmptyState
            compact
            title="Henüz kaynak yok"
            description="Aşağıdaki yollardan biriyle ilk kaynağı ekleyin."
          />
        }
      />
      {archiving.dialog}
    </>
  );
}

interface CardsProps {
  sources: readonly DataSource[];
  /**
   * Passes on the window and not the category: the cards 'yedek' and 'gms' both ask for the window
   * 'yedek'.
   */
  onAdd(pencere: KategoriKarti['pencere']): void;
}

export const CategoryCards = ({ sources, onAdd }: CardsProps) => (
  <ul aria-label="Kaynak türleri" className="grid grid-cols-[repeat(auto-fit,minmax(18rem,1fr))] gap-3">
    {KATEGORI_KARTLARI.map(({ kod, ad, aciklama, pencere, ekleEtiketi }) => {
      // Counts by the derived category, as the type column does, and at 0 the badge is left out.
      // The sources given may include archived ones, which are not filtered here.
      const count = sources.filter((source) => kaynakKategorisi(source) === kod).length;
      return (
        <li key={kod} className="flex flex-col items-start gap-2 rounded-md border bg-surface p-3">
          <div className="flex items-center gap-2 font-medium">
            {ad}
            {count > 0 && <StatusBadge hideSymbol label={`${count} kaynak`} />}
          </div>
          <p className="grow text-muted text-sm">{aciklama}</p>
          <ActionButton
            permission={pencere === 'yeni' ? 'create' : 'import'}
            variant="outline"
            size="sm"
            onClick={() => onAdd(pencere)}
          >
            <PlusIcon />
            {ekleEtiketi}
          </ActionButton>
        </li>
      );
    })}
  </ul>
);
