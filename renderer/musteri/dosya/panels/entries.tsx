/*
 * Lists the dated notes of a customer and opens one drawer for adding and correcting them. The
 * panel owns the query, the archive toggle and the form, and hands them to FileRecordTable, which
 * calls back through onEdit. With openComment set, the drawer also opens by itself for a new
 * comment.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { todayLocal } from '#kit/fields/today.ts';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import { type CustomerEntry, musteriEntrySave } from '#shared/contracts/musteri/file-records.ts';
import { MUSTERI_ENTRY_KIND_LABELS } from '#shared/musteri/dosya/codes.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useArchive } from '../../common/actions.tsx';
import { FileRecordTable } from './record-table.tsx';

const column = columnsOf<CustomerEntry>();
/**
 * A kind that has no label is shown by its raw code instead of an empty cell.
 */
const COLUMNS: DataColumn<CustomerEntry>[] = [
  column.date('Tarih', ({ at }) => at),
  column.text('Tür', ({ kind }) => MUSTERI_ENTRY_KIND_LABELS[kind] ?? kind),
  {
    id: 'not',
    header: 'Not',
    // Gives the column a single text, such as "Ziyaret: Depo dolu", where the cell below draws
    // title and text on separate lines.
    accessorFn: ({ title, text }) => `${title}: ${text}`,
    meta: { wrap: true },
    cell: ({ title, text }) => (
      <>
        <span className="block font-medium">{title}</span>
        <span className="whitespace-pre-line">{text}</span>
      </>
    ),
  },
  column.text('Kaynak', ({ source }) => source),
  column.text('Yazan', ({ by }) => by),
];

export function EntriesPanel({ customer, openComment }: { customer: CustomerDetail; openComment: boolean }) {
  // Kept as the whole useState pair because the table needs both halves: it shows the flag and
  // sets it. The flag is part of the query's arguments, so the toggle asks for another list.
  const archived = useState(false);
  const list = useApiQuery('musteri.entryList', { customerId: customer.id, includeArchived: archived[0] });
  const archive = useArchive('musteri.entryStatus', 'Not');
  const form = useContractForm();
  // Called without a row it starts a new note. The kind only preselects the select field, and
  // today's date is worked out when the drawer opens, not when the module loads.
  const edit = (row?: CustomerEntry, kind = 'istihbarat') =>
    form.open({
      contract: musteriEntrySave,
      row,
      title: row ? 'Notu düzenle' : 'Not ekle',
      context: customer.title,
      saved: 'Not kaydedildi.',
      fixed: () => ({ customerId: customer.id }),
      fields: [
        {
          key: 'kind',
          label: 'Tür',
          kind: 'select',
          required: true,
          options: labelOptions(MUSTERI_ENTRY_KIND_LABELS),
          initial: kind,
        },
        { key: 'at', label: 'Tarih', kind: 'date', required: true, initial: todayLocal() },
        { key: 'title', label: 'Başlık', kind: 'text', required: true, wide: true },
        { key: 'text', label: 'Not', kind: 'textarea', required: true, wide: true },
        {
          key: 'source',
          label: 'Kaynak',
          kind: 'text',
          wide: true,
          hint: 'Bilginin kimden ya da nereden alındığı.',
        },
      ],
    });
  // An effect event sees the current customer and form without making them dependencies. As plain
  // dependencies they could run the effect again and reopen a drawer the user had closed.
  const writeComment = useEffectEvent(() => edit(undefined, 'yorum'));
  // Runs on mount and when openComment changes; going back to false does nothing.
  useEffect(() => {
    if (openComment) writeComment();
  }, [openComment]);

  return (
    <>
      <FileRecordTable
        {...{ customer, list, archived, archive }}
        caption="Notlar"
        columns={COLUMNS}
        addLabel="Not ekle"
        onEdit={edit}
      />
      {form.drawer}
    </>
  );
}
