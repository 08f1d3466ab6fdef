/*
 * Shows how the file's foreign-currency items compare with the highest ratio allowed, and lets the
 * user keep those items. Figures, reasons and items all come from the position of the selected
 * file, already calculated. Items are added and corrected in a local ItemForm and archived through
 * useRecordActions, whose dialogs are rendered last.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { DdKalem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_ALAN_KAYNAGI_ADLARI } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import { useRecordActions } from '../actions.tsx';
import { ItemForm } from '../formlar/item-form.tsx';
import { decimalToText } from '../formlar/sale-draft.ts';
import { RECORD_STATUS_LABELS, useOpenFile } from '../screen.ts';

/**
 * For the amount column, which is in the item's own currency; the lira equivalent goes through
 * inLira.
 */
const inCurrency = columnsOf<DdKalem>(({ currency }) => currency);
const inLira = columnsOf<DdKalem>();
/**
 * A missing rate leaves its cell without text. Otherwise the unit follows in brackets: a rate
 * quoted for 100 units ends in (100), without which it would read as a hundred times too high. A
 * note on the source takes the place of the source's label.
 */
const COLUMNS = [
  inLira.text('Ek-C satırı', ({ kindLabel }) => kindLabel),
  inLira.text('Açıklama', ({ description }) => description),
  inCurrency.money('Tutar', ({ amountMinor }) => amountMinor),
  inLira.text('Kur', ({ rate, rateUnit }) => rate && `${decimalToText(rate)} (${rateUnit})`),
  inLira.date('Kur tarihi', ({ valuationDate }) => valuationDate),
  inLira.figure('TL karşılığı', ({ tlEquivalent }) => tlEquivalent),
  inLira.text('Kaynak', ({ source, sourceNote }) => sourceNote ?? DD_ALAN_KAYNAGI_ADLARI[source]),
];

export function PositionTab() {
  const { screen, selected } = useOpenFile();
  // Splits off the two lists; what stays in position are the figures for the cards: ratio,
  // threshold, total and denominator.
  const { items, reasons, ...position } = selected.position;
  const records = useRecordActions();
  // Null until the form is first opened. After that the object stays, with open set to false on
  // closing, so ItemForm remains mounted between two openings.
  const [form, setForm] = useState<{ item: DdKalem | null; open: boolean; opening: number } | null>(null);
  // Raises the number that serves as ItemForm's key. Correcting one item and then another gives 1
  // and 2, so the second form starts from its own item and doesn't keep the fields of the first.
  // Null opens an empty form.
  const edit = (item: DdKalem | null) => setForm({ item, open: true, opening: (form?.opening ?? 0) + 1 });
  const add = (
    <ActionButton
      size="sm"
      permission="create"
      module="uyum"
      disabledReason={records.writeReason}
      onClick={() => edit(null)}
    >
      <PlusIcon />
      Ek-C kalemi ekle
    </ActionButton>
  );
  // Ratio and threshold both use four decimals so that they can be compared by eye: at two
  // decimals 0.0312 and 0.0300 would both read 0.03. The reasons stand between the cards and the
  // table, and their box is left out when there are none.
  return (
    <div className="grid min-w-0 gap-5">
      <KpiGrid>
        <KpiCard
          title="Ek-C oranı"
          value={position.ratio}
          decimals={4}
          subtitle={
            <span className="flex items-center gap-1.5">
              En yüksek oran <Figure value={position.threshold} decimals={4} />
            </span>
          }
        />
        <KpiCard title="Ek-C kalemleri" value={position.total} subtitle="TL toplamı" />
        <KpiCard
          title="Payda"
          value={position.denominator}
          subtitle="Net satış ile aktif toplamının büyüğü"
        />
      </KpiGrid>
      {reasons.length > 0 && (
        <Notice tone="warning">
          <ul className="grid gap-1">
            {reasons.map(eachText((reason, key) => <li key={key}>{reason}</li>))}
          </ul>
        </Notice>
      )}
      <DataTable
        caption="Ek-C kalemleri"
        storageKey="tesvik.doviz-kalemler"
        data={items}
        columns={
          screen.includeArchived
            ? [...COLUMNS, inLira.status(RECORD_STATUS_LABELS, ({ status }) => status, 'Kayıt durumu')]
            : COLUMNS
        }
        getRowId={({ id }) => id}
        exportCompanyIds={[screen.companyId]}
        actions={add}
        emptyState={
          <EmptyState
            compact
            title="Henüz Ek-C kalemi yok"
            description="Şirketin yabancı para kasa, çek, banka, menkul kıymet ve ortak alacaklarını ekleyin. Hiç yoksa dosya bilgilerinde onaylayın."
          />
        }
        rowActions={(row) => [
          { label: 'Düzelt', disabledReason: records.editReason(row), onSelect: () => edit(row) },
          records.archiveAction('kalem', row, row.description),
        ]}
      />
      {form && (
        <ItemForm
          key={form.opening}
          open={form.open}
          onClose={() => setForm({ ...form, open: false })}
          companyId={screen.companyId}
          fileId={selected.file.id}
          item={form.item}
        />
      )}
      {records.dialogs}
    </div>
  );
}
