/*
 * Lists the processes of the chosen company, or of the scope the query gives when companyId is
 * undefined, and hands an opened row to the caller. One query feeds the rows, the headline in the
 * toolbar and the text of the empty state. Row actions and the dialog come from a single
 * useProcessActions call, so the dialog has to be drawn beside the table for those actions to have
 * somewhere to appear.
 */
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { KurulusSureclerView } from '#shared/contracts/tesvik/kurulus/processes.ts';
import { KURULUS_PHASE_LABELS } from '#shared/tesvik/kurulus/vocabulary.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useProcessActions } from './process-actions.tsx';

type Row = KurulusSureclerView['processes'][number];

/**
 * The three phases still under way share one tone, so colour sets apart just the finished and the
 * abandoned; the label tells the rest.
 */
const PHASE_TONES = {
  hazirlik: 'info',
  tescil: 'info',
  tescil_sonrasi: 'info',
  tamamlandi: 'success',
  vazgecildi: 'neutral',
} as const;

const column = columnsOf<Row>();

/**
 * A function rather than a constant, because the title cell depends on which process is open.
 */
const columnsWith = (openId: string | undefined) => [
  {
    ...column.text('Süreç', ({ process }) => process.title),
    // Replaces only the drawing. What column.text built from the plain title stays, so the bold
    // type and the archive badge add nothing to that text.
    cell: ({ process }: Row) => (
      <>
        <span className={process.id === openId ? 'font-semibold' : undefined}>{process.title}</span>
        {process.status === 'arsiv' && <StatusBadge label="Arşivde" className="ml-2" />}
      </>
    ),
    meta: { wrap: true, alwaysShown: true },
  },
  column.text('Şirket', ({ companyName }) => companyName, { givesWay: true }),
  column.text('Tür', ({ kindLabel }) => kindLabel),
  column.status(KURULUS_PHASE_LABELS, ({ process }) => process.phase, 'Aşama', PHASE_TONES),
  column.count('Kapanan', ({ closed }) => closed),
  column.count('Açık adım', ({ open }) => open),
  column.count('Açık soru', ({ devamOpen }) => devamOpen),
];

interface Props {
  companyId: string | undefined;
  includeArchived: boolean;
  openId: string | undefined;
  onOpen(row: Row): void;
}

export function ProcessList({ companyId, includeArchived, openId, onOpen }: Props) {
  // Until data arrives the optional chain yields undefined, and a Set of undefined is empty, so no
  // company ids go to the export. Rows of companies A, A, B give [A, B].
  const query = useApiQuery('kurulus.surecler', { companyId, includeArchived });
  const { data } = query;
  const { rowActions, dialog } = useProcessActions();
  return (
    <>
      <DataTable
        {...tabloDurumu(query)}
        caption="Süreçler"
        storageKey="tesvik.kurulus-surecleri"
        data={data?.processes}
        columns={columnsWith(openId)}
        getRowId={({ process }) => process.id}
        exportCompanyIds={[...new Set(data?.processes.map(({ process }) => process.companyId))]}
        onRowOpen={onOpen}
        rowActions={({ process }) => rowActions(process)}
        toolbar={data?.processes.length ? <p className="text-muted text-sm">{data.headline}</p> : undefined}
        emptyState={<EmptyState compact title="Henüz süreç yok" description={data?.headline} />}
      />
      {dialog}
    </>
  );
}
