/*
 * Supplies the table shared by the record panels, with its add button, archive toggle, row menu
 * and archive dialog. It holds no state: the caller brings the query, the toggle pair and the
 * archive helper, and opens its own form when onEdit is called.
 */
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import { AddAction, ARCHIVE_LABELS, type useArchive } from '../../common/actions.tsx';

interface Props<Row> {
  customer: CustomerDetail;
  caption: string;
  list: Parameters<typeof tabloDurumu>[0] & { data: Row[] | undefined };
  columns: readonly DataColumn<Row>[];
  /**
   * Has the shape of a useState pair. The caller owns it because the flag also belongs in its
   * query.
   */
  archived: readonly [shown: boolean, show: (shown: boolean) => void];
  archive: ReturnType<typeof useArchive>;
  addLabel: string;
  /** Without a row a new one is written. */
  onEdit(row?: Row): void;
}

/** One kind of a file's records, to be added, corrected and archived. */
export function FileRecordTable<Row extends { id: string; version: number; status: 'aktif' | 'arsiv' }>({
  customer,
  caption,
  list,
  columns,
  archived: [showsArchived, showArchived],
  archive,
  addLabel,
  onEdit,
}: Props<Row>) {
  // The status column appears only together with archived rows. An archived row offers just its
  // archive action, an active one can be edited as well. The add button wraps onEdit in an arrow
  // function so that no click argument can be taken for a row.
  return (
    <>
      <DataTable
        {...tabloDurumu(list)}
        data={list.data}
        getRowId={idOf}
        caption={caption}
        exportScope={customer.title}
        exportCompanyIds={[customer.companyId]}
        columns={
          showsArchived
            ? [...columns, columnsOf<Row>().status(ARCHIVE_LABELS, ({ status }) => status, 'Kayıt')]
            : columns
        }
        actions={<AddAction size="sm" label={addLabel} onClick={() => onEdit()} />}
        toolbar={<ArchiveToggle checked={showsArchived} onChange={showArchived} />}
        rowActions={(row) => [
          ...(row.status === 'aktif' ? [rowAction<Row>('Düzenle', onEdit, archive.editReason)] : []),
          archive.action(row),
        ]}
        emptyState={
          <EmptyState compact title="Henüz kayıt yok" description={`İlk kaydı “${addLabel}” ile girin.`} />
        }
      />
      {archive.dialog}
    </>
  );
}
