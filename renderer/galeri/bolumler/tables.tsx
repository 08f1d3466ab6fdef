/*
 * Shows the table components of the kit on made-up loans: full, long, loading, empty, failed and
 * selectable tables, with the simpler lists and the pager beside them. The rows come from demoRows
 * and are built once at module level, then shared by the samples. COLUMNS describes a loan for the
 * DataTable samples and for RecordSection, while the table object carries the props that the
 * DataTable samples spread. Selection lives in a store held by SelectableTable, which hands it to
 * both the checkbox column and the bulk bar.
 */
import { ArchiveIcon } from 'lucide-react';
import { useState } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { notifyInfo } from '#kit/messages/toasts.ts';
import type { FilterValues } from '#kit/page/filter-bar.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { BulkBar } from '#kit/selection/bulk-bar.tsx';
import { selectionColumn } from '#kit/selection/selection-column.tsx';
import { SelectionStore } from '#kit/selection/selection-store.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { LongList } from '#kit/table/long-list.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { Demo, type DemoRow, demoRows } from '../demo.tsx';

/**
 * Kept outside the components so that the array stays the same object between renders. The
 * accessors return raw values and the cell functions format them for the screen.
 */
const COLUMNS: readonly DataColumn<DemoRow>[] = [
  { id: 'bank', header: 'Banka', accessorFn: ({ bank }) => bank },
  { id: 'product', header: 'Ürün', accessorFn: ({ product }) => product },
  {
    id: 'due',
    header: 'Vade',
    // The raw value is ISO text such as 2026-03-15, whose alphabetical order is also its date
    // order. The formatted text from the cell below would not promise that.
    accessorFn: ({ due }) => due,
    cell: ({ due }) => formatDate(due),
    meta: { exportType: 'tarih' },
  },
  {
    id: 'amount',
    header: 'Tutar',
    // The signed amount in minor units, as a plain number. It ignores the currency, so values of
    // TRY and USD rows are not comparable as money.
    accessorFn: ({ amountMinor }) => amountMinor,
    cell: ({ amountMinor, currency }) => <MoneyCell minor={amountMinor} currency={currency} />,
    // Amounts of one currency are exported with `exportType: 'para'`.
    meta: {
      align: 'right',
      // The rows mix currencies: row 0 is in USD and row 1 in TRY. The exported text is therefore
      // formatted with the row's own currency, as a bare number would lose it.
      exportValue: ({ amountMinor, currency }) => formatMoneyMinor(amountMinor, currency),
    },
  },
  {
    id: 'status',
    header: 'Durum',
    // The status is derived from the sign of the amount and is not a field of the row. Among the
    // eight rows of FEW only index 3, with -12,875,000 minor units, is negative and gets the
    // danger tone; zero would count as success.
    cell: ({ amountMinor }) => (
      <StatusBadge
        tone={amountMinor < 0 ? 'danger' : 'success'}
        label={amountMinor < 0 ? 'Gecikmiş' : 'Ödeniyor'}
      />
    ),
  },
];
const FEW = demoRows(8);
/**
 * The ids 'satir-0' to 'satir-7', in row order. They must be the same ids that getRowId returns,
 * since the selection column and the bulk bar both work on them.
 */
const FEW_IDS = FEW.map(({ id }) => id);
/**
 * Built once when the module loads. Calling demoRows inside the component would create 50,000
 * objects on every render and hand the table a new array each time.
 */
const MANY = demoRows(50_000);
/**
 * Spread first in each DataTable, so a prop written after it wins: SelectableTable replaces
 * columns this way and still keeps getRowId.
 */
const table = { columns: COLUMNS, getRowId: ({ id }: DemoRow) => id };

/**
 * The RecordSection sample takes the first three rows and marks 'satir-1' as archived, so active
 * and archived records stand side by side. The Pager sample sits on the second of 13 pages: offset
 * 100 at 100 rows a page, with 1234 rows in total.
 */
export function TableSamples() {
  // The filter bar is controlled, so it needs its values back after each change. They go to the
  // bar alone; the table gets the whole of FEW whatever is chosen.
  const [filters, setFilters] = useState<FilterValues>({});
  return (
    <>
      <Demo title="DataTable">
        <DataTable
          {...table}
          caption="Krediler"
          storageKey="galeri.krediler"
          data={FEW}
          onRowOpen={({ bank }) => notifyInfo(bank)}
          rowActions={() => [
            { label: 'Düzenle', onSelect: () => {} },
            { label: 'Kapat', onSelect: () => {}, disabledReason: 'Önce taksitleri ödeyin.' },
            { label: 'Sil', onSelect: () => {}, destructive: true, separatorBefore: true },
          ]}
          toolbar={
            <FilterBar
              filters={[
                { kind: 'search', key: 'ara', label: 'Banka ara' },
                {
                  kind: 'select',
                  key: 'urun',
                  label: 'Ürün',
                  emptyLabel: 'Tüm ürünler',
                  options: [{ value: 'rotatif', label: 'Rotatif kredi' }],
                },
                { kind: 'day', key: 'gun', label: 'Başlangıç günü' },
                { kind: 'toggle', key: 'arsiv', label: 'Arşivdekiler' },
              ]}
              values={filters}
              onChange={setFilters}
            />
          }
        />
      </Demo>
      <Demo title="RecordSection: useRecordActions formlarını ve arşivlemeyi ekler">
        <RecordSection
          title="Krediler"
          module="banka"
          query={{ isPending: false, error: null, refetch: () => {} }}
          data={FEW.slice(0, 3)}
          columns={COLUMNS}
          recordOf={({ id }) => ({ id, companyId: 'ornek', status: id === 'satir-1' ? 'arsiv' : 'aktif' })}
          add={{ label: 'Kredi ekle', run: () => notifyInfo('Form açılır.') }}
          empty="Kullandığınız kredileri ekleyin."
        />
      </Demo>
      <Demo title="DataTable: 50.000 satır">
        <DataTable
          {...table}
          caption="Hareketler"
          data={MANY}
          maxHeight={360}
          rowActions={() => [{ label: 'Düzenle', onSelect: () => {} }]}
        />
      </Demo>
      <Demo title="selectionColumn, BulkBar">
        <SelectableTable />
      </Demo>
      <div className="grid gap-5 xl:grid-cols-2">
        <Demo title="LongList">
          <LongList
            label="Firmalar"
            items={Array.from({ length: 200 }, (_, index) => `Firma ${index + 1}`)}
            keyOf={(name) => name}
            rowHeight={37}
          >
            {(name) => <p className="border-b px-3 py-2">{name}</p>}
          </LongList>
        </Demo>
        <Demo title="PlainTable">
          <PlainTable caption="Bankalar" headers={['Banka', 'Ürün']}>
            {FEW.slice(0, 3).map(({ id, bank, product }) => (
              <tr key={id}>
                <th scope="row">{bank}</th>
                <td>{product}</td>
              </tr>
            ))}
          </PlainTable>
        </Demo>
        <Demo title="Pager">
          <Pager offset={100} shown={100} total={1234} pageSize={100} onOffset={() => {}} />
        </Demo>
        <Demo title="DataTable: yükleniyor">
          <DataTable {...table} data={undefined} loading />
        </Demo>
        <Demo title="DataTable: boş, hatalı">
          <DataTable {...table} data={[]} caption="Boş tablo" />
          <DataTable
            {...table}
            data={undefined}
            error={new ZvError('IC_HATA')}
            onRetry={() => {}}
            caption="Kredi listesi"
          />
        </Demo>
      </div>
    </>
  );
}

function SelectableTable() {
  // The initializer function makes one store per mount. With a store created in the render body,
  // each render would start again with an empty selection.
  const [store] = useState(() => new SelectionStore());
  // The column is built anew on each render, but the selection survives because it is kept in the
  // store and not in the column.
  const selection = selectionColumn<DemoRow>({ store, visibleIds: FEW_IDS, labelOf: ({ bank }) => bank });
  // Reads the size when the action runs, so the message gives the count at the click and not the
  // one at the last render.
  const archive = () => notifyInfo(`${store.size} kredi seçili.`);
  return (
    <DataTable
      {...table}
      caption="Seçilebilir krediler"
      columns={[selection, ...COLUMNS]}
      data={FEW}
      maxHeight={240}
      bulkBar={
        <BulkBar
          store={store}
          visibleIds={FEW_IDS}
          noun="kredi"
          actions={[{ kind: 'arsivle', label: 'Arşive al', icon: ArchiveIcon, run: archive }]}
        />
      }
    />
  );
}
