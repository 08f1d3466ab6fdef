/*
 * Lists and edits the amounts that are taken out of the group's balance sheet for dealings between
 * its own companies, for one period. The table and the form work on the same records: the header
 * button opens an empty form, while a row's actions open it with that record or change its status.
 * Company ids are stored in the records and turned into names only for display. The form drawer
 * and the status dialog are drawn beside the table, and without them opening either would show
 * nothing.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type Elimination,
  konsolidasyonEliminasyonDurum,
  konsolidasyonEliminasyonKaydet,
} from '#shared/contracts/kapanis/konsolidasyon.ts';
import { periodKeyLabel, RECORD_STATUS_LABELS } from '#shared/kapanis/grup/names.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useGroup } from './group-parts.tsx';
import { useRecordActions } from './use-record-actions.ts';

export function Eliminations({ periodKey, day }: { periodKey: string; day: string | null }) {
  // Part of the query's input, so switching it asks for the list again instead of filtering the
  // loaded rows.
  const [includeArchived, setIncludeArchived] = useState(false);
  const list = useApiQuery('konsolidasyon.eliminasyonlar', { periodKey, includeArchived });
  const { options, nameOf } = useGroup();
  const form = useContractForm();
  // Serves both adding and editing: without a row the title says "ekle" and the form starts from
  // the field defaults. The balance day suggests day first, then the day of the last loaded
  // record, and stays blank if there is neither. With day null and a last record on 2025-12-31,
  // the suggestion is 2025-12-31.
  const edit = (row?: Elimination) =>
    form.open({
      contract: konsolidasyonEliminasyonKaydet,
      title: row ? 'Eliminasyonu düzenle' : 'Eliminasyon ekle',
      context: periodKeyLabel(periodKey),
      saved: 'Eliminasyon kaydedildi.',
      row,
      // The period comes from the page and has no field, so a record cannot be moved to another
      // period through this form.
      fixed: () => ({ periodKey }),
      fields: [
        { key: 'fromCompanyId', label: 'Birinci şirket', kind: 'select', required: true, options },
        { key: 'toCompanyId', label: 'İkinci şirket', kind: 'select', required: true, options },
        {
          key: 'accountCode',
          label: 'Hesap kodu',
          kind: 'text',
          required: true,
          hint: 'Mizanlarda yazdığı gibi.',
        },
        { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true },
        {
          key: 'balanceDay',
          label: 'Bilanço günü',
          kind: 'date',
          required: true,
          initial: day ?? list.data?.at(-1)?.balanceDay ?? undefined,
          hint: 'Tutar, grubun bu günkü bilançosunda düşülür.',
        },
        { key: 'reason', label: 'Açıklama', kind: 'textarea', required: true, wide: true },
      ],
    });
  // Receives edit so that a row's menu opens the same form as the header button. The two messages
  // are keyed by the status the record changes to.
  const { rowActions, dialog } = useRecordActions<Elimination>(
    konsolidasyonEliminasyonDurum,
    { arsiv: 'Eliminasyon arşive alındı.', aktif: 'Eliminasyon yeniden etkinleştirildi.' },
    edit,
  );
  const column = columnsOf<Elimination>();
  // The header button calls edit through an arrow function. Passed directly, edit would take the
  // click event for a row and open in editing mode.
  return (
    <Card
      title={`Grup içi bakiyeler · ${periodKeyLabel(periodKey)}`}
      description="Bir kayıt tek hesabı azaltır; alacağı borçla mahsup etmek için iki kayıt girin. Grup içi temettüde (640, 641) tek kayıt yeter: tutar geçmiş yıllar kârına döner. Gruptan alınıp henüz satılmayan malda satanın kârı stokta kalır; nasıl düşüleceği yardımda yazar."
      actions={
        <ActionButton variant="outline" permission="create" module="analiz" onClick={() => edit()}>
          Eliminasyon ekle
        </ActionButton>
      }
    >
      <DataTable
        {...tabloDurumu(list)}
        caption="Eliminasyon kayıtları"
        exportScope={periodKeyLabel(periodKey)}
        data={list.data}
        getRowId={({ id }) => id}
        rowActions={rowActions}
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        emptyState={<EmptyState compact title="Bu dönem için eliminasyon yok" />}
        columns={[
          column.text('Hesap', (row) => row.accountCode),
          column.text('Birinci şirket', (row) => nameOf(row.fromCompanyId)),
          column.text('İkinci şirket', (row) => nameOf(row.toCompanyId)),
          column.money('Tutar', (row) => row.amountMinor),
          column.date('Bilanço günü', (row) => row.balanceDay),
          column.text('Açıklama', (row) => row.reason),
          column.status(RECORD_STATUS_LABELS, (row) => row.status),
        ]}
      />
      {form.drawer}
      {dialog}
    </Card>
  );
}
