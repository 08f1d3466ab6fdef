/*
 * Lists the sales of the open file in a table with paging, and starts from there what can be done
 * to a sale. The sales come from useOpenFile; the tab's own state holds the id of the sale shown
 * in the side sheet, and the state of the local form. Adding and correcting a sale go through that
 * SaleForm, changes of state through useSaleStates, payments and archiving through
 * useRecordActions. The dialogs of both hooks are rendered at the end of the tab.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { DdIslem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import {
  DD_HEDEF_DURUMLAR,
  DD_ISLEM_DURUMU_ADLARI,
  DD_ISLEM_TURU_ADLARI,
  DD_SATIS_SAYFASI,
  isDuzeltilebilir,
} from '#shared/parametre/doviz/islem-turleri.ts';
import { saleName, useRecordActions, useSaleStates } from '../actions.tsx';
import { paymentForm } from '../formlar/record-forms.ts';
import { SaleForm } from '../formlar/sale-form.tsx';
import { RECORD_STATUS_LABELS, useOpenFile } from '../screen.ts';
import { paymentReason, SaleSheet } from './sale-sheet.tsx';

/**
 * The key is the union of sale states, so a state added to the contract fails to compile here
 * until it has a tone.
 */
const STATE_TONES: Readonly<Record<DdIslem['state'], Tone>> = {
  simulasyon: 'neutral',
  hazirlik: 'info',
  gerceklesti: 'success',
  iptal: 'neutral',
  iade: 'warning',
  reddedildi: 'danger',
};
const LIMIT_LABELS = { yeterli: 'Sığıyor', asiyor: 'Aşıyor', bilinmiyor: 'Bilinmiyor' } as const;
/**
 * Keyed by plain string, unlike STATE_TONES, so a state may be left out: 'bilinmiyor' has a label
 * above but no tone here.
 */
const LIMIT_TONES: Readonly<Record<string, Tone>> = { yeterli: 'success', asiyor: 'danger' };

/**
 * One row mixes two currencies. This builder takes the sale's own currency and serves the sold
 * amount; the support and the lira value go through inLira.
 */
const inCurrency = columnsOf<DdIslem>(({ currency }) => currency);
const inLira = columnsOf<DdIslem>();
/**
 * Paid support turns 0 into null, so a sale on which nothing was paid hands the cell no value
 * instead of a zero amount.
 */
const COLUMNS = [
  inLira.date('Tarih', ({ saleDate }) => saleDate),
  inLira.text('Tür', ({ kind }) => DD_ISLEM_TURU_ADLARI[kind]),
  inLira.status(DD_ISLEM_DURUMU_ADLARI, ({ state }) => state, 'Durum', STATE_TONES),
  inCurrency.money('Tutar', ({ amountMinor }) => amountMinor),
  inLira.figure('TL karşılığı', ({ calculation }) => calculation.request.saleTl, { givesWay: true }),
  inLira.figure('Net destek', ({ calculation }) => calculation.request.netSupport),
  inLira.status(LIMIT_LABELS, ({ calculation }) => calculation.limitState, 'Limit', LIMIT_TONES),
  inLira.money('Ödenen destek', ({ paidSupportMinor }) => paidSupportMinor || null, { givesWay: true }),
  inLira.text('Referans', ({ reference }) => reference),
];

/** A sale of which the limits keep a trace stays in sight. */
const KEPT: readonly DdIslem['state'][] = ['gerceklesti', 'iptal', 'iade'];

export function HistoryTab() {
  const { screen, selected } = useOpenFile();
  const { transactions, transactionTotal, file } = selected;
  const records = useRecordActions();
  const states = useSaleStates();
  // Holds the id and not the sale, so after a change the sheet shows the record from the newly
  // loaded list and not an old copy.
  const [openedId, setOpenedId] = useState<string | null>(null);
  const [form, setForm] = useState<{ sale: DdIslem | null; open: boolean; opening: number } | null>(null);
  // The counter becomes the key of SaleForm: the first opening gives 1, the next 2, and React then
  // builds the form anew from the given sale, without the last draft. Closing changes the open
  // flag alone, so the key stays. A null sale means a new one.
  const edit = (sale: DdIslem | null) => setForm({ sale, open: true, opening: (form?.opening ?? 0) + 1 });
  // Finds nothing when the sale has left the loaded list, for instance after paging, and the sheet
  // then goes away.
  const opened = transactions.find(({ id }) => id === openedId);
  // Where two rules can refuse an action, the reason of the record comes first and that of the
  // sale's state second, because ?? takes the first one that is not null. Archiving gets its
  // refusal as an argument, for the states in KEPT. Its separatorBefore stands after the spread so
  // that it wins over what archiveAction returns.
  const rowActions = (sale: DdIslem): RowAction<DdIslem>[] => [
    { label: 'Ayrıntıyı aç', onSelect: () => setOpenedId(sale.id) },
    ...DD_HEDEF_DURUMLAR.map((target) => states.action(sale, target)),
    {
      label: 'Düzelt',
      separatorBefore: true,
      disabledReason:
        records.editReason(sale) ??
        (isDuzeltilebilir(sale.state) ? null : 'Gerçekleşmiş, iptal veya iade edilmiş işlem düzeltilemez.'),
      onSelect: edit,
    },
    {
      label: 'Destek ödemesi kaydet',
      disabledReason: records.editReason(sale) ?? paymentReason(sale),
      onSelect: () => records.openForm(paymentForm(screen.companyId, sale)),
    },
    {
      ...records.archiveAction<DdIslem>(
        'islem',
        sale,
        saleName(sale),
        KEPT.includes(sale.state)
          ? 'Gerçekleşen, iptal veya iade edilen işlem arşive alınamaz; limit geçmişi korunur.'
          : null,
      ),
      separatorBefore: false,
    },
  ];
  // The pager also stays when the offset is above 0, even if the total has shrunk to one page.
  // Without that second test a user on a later page would have no way back.
  return (
    <div className="grid min-w-0 gap-3">
      <DataTable
        caption="Döviz satışları"
        storageKey="tesvik.doviz-satislar"
        data={transactions}
        columns={
          screen.includeArchived
            ? [...COLUMNS, inLira.status(RECORD_STATUS_LABELS, ({ status }) => status, 'Kayıt durumu')]
            : COLUMNS
        }
        getRowId={({ id }) => id}
        exportCompanyIds={[screen.companyId]}
        onRowOpen={({ id }) => setOpenedId(id)}
        rowActions={rowActions}
        actions={
          <ActionButton
            size="sm"
            permission="create"
            module="uyum"
            disabledReason={records.writeReason}
            onClick={() => edit(null)}
          >
            <PlusIcon />
            İşlem ekle
          </ActionButton>
        }
        emptyState={
          <EmptyState
            compact
            title="Henüz döviz satışı yok"
            description="Satışı başvuru hazırlığı olarak ekleyin; bankanın dekontu gelince gerçekleşti olarak kaydedin."
          />
        }
      />
      {(transactionTotal > DD_SATIS_SAYFASI || screen.offset > 0) && (
        <Pager
          offset={screen.offset}
          shown={transactions.length}
          total={transactionTotal}
          pageSize={DD_SATIS_SAYFASI}
          onOffset={screen.setOffset}
        />
      )}
      {opened && <SaleSheet sale={opened} onClose={() => setOpenedId(null)} />}
      {form && (
        <SaleForm
          key={form.opening}
          open={form.open}
          onClose={() => setForm({ ...form, open: false })}
          companyId={screen.companyId}
          fileId={file.id}
          sale={form.sale}
        />
      )}
      {states.dialog}
      {records.dialogs}
    </div>
  );
}
