/*
 * Shows the quick entry form above the table of a period's entries and lets the user cancel
 * entries or set their collection day. The query supplies the rows; from them the active ones are
 * picked out, and these alone can be selected in bulk or cancelled. Row actions and the bulk bar
 * lead into the same reason dialog, whose run sends the cancellation, while the collection day has
 * a drawer of its own. Permissions don't hide an action but give the reason why it is disabled.
 */
import { BanIcon } from 'lucide-react';
import { useState } from 'react';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { BulkBar } from '#kit/selection/bulk-bar.tsx';
import { selectionColumn } from '#kit/selection/selection-column.tsx';
import { SelectionStore } from '#kit/selection/selection-store.ts';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { type BookEntryKind, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { type BookEntryDto, defterKayitTahsil } from '#shared/contracts/analiz/defter.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { useExportScope } from '../../frame/export-scope.ts';
import { ENTRY_COLUMNS } from './entry-columns.tsx';
import { QuickEntry } from './quick-entry.tsx';

interface Props {
  period: FiscalPeriod;
  defaultKind: BookEntryKind;
  /** Its income counts on the day of its collection. */
  freelance: boolean;
}

/** A landlord's list tells which rents are owed; they are income of the year that pays them. */
const isRentPaidLater = ({ kind, vatMinor, collected, collectedOn }: BookEntryDto): boolean =>
  kind === 'gelir' && !vatMinor && (!collected || collectedOn !== null);

/** The entries of the book: typed in, listed, collected and cancelled. */
export function KayitlarPaneli({ period, defaultKind, freelance }: Props) {
  const scope = useExportScope();
  const entries = useApiQuery('defter.kayitlar', { companyId: period.companyId, periodId: period.id });
  const cancel = useApiMutation('defter.kayitlariIptal');
  const { reasonFor } = usePermission();
  // The initialiser makes one store per mount; a store built on each render would lose the
  // selection.
  const [store] = useState(() => new SelectionStore());
  const collection = useContractForm();
  const { ask, dialog } = useReasonAction<readonly BookEntryDto[], { cancelled: number }>({
    title: (rows) =>
      rows.length === 1
        ? `“${rows[0]?.description}” kaydını iptal et`
        : `${formatInteger(rows.length)} kaydı iptal et`,
    description: () => 'Kayıtlar silinmez; hesap özetine artık katılmaz.',
    confirmLabel: 'İptal et',
    destructive: true,
    success: (_, { cancelled }) => `${formatInteger(cancelled)} defter kaydı iptal edildi.`,
    // Each id goes with the version that the list was read with. The selection is cleared only
    // after the call has succeeded, so a failed cancellation leaves it in place for another try.
    async run(rows, reason) {
      const items = rows.map(({ id, version }) => ({ id, version }));
      const outcome = await cancel.mutateAsync({ items, reason });
      store.clear();
      return outcome;
    },
  });
  const disabledReason = reasonFor('delete', 'analiz');
  // Empty while the query has no data yet. Cancelled entries stay in the table but are missing
  // here, which keeps them out of the bulk selection and out of listOf.
  const active = entries.data?.filter(({ status }) => status === 'aktif') ?? [];
  const activeIds = active.map(({ id }) => id);
  /** The rows of a list were written at one time. */
  const listOf = ({ source, createdAt }: BookEntryDto) =>
    source === 'dbs_excel' ? active.filter((other) => other.createdAt === createdAt) : [];
  // The form opens with the best known day: the stored collection day, else the entry's own date
  // if it counts as collected, else today. A collected entry of 2025-03-05 without a stored day
  // thus opens with 2025-03-05.
  const askCollection = ({ id, version, collectedOn, collected, entryDate }: BookEntryDto) =>
    collection.open({
      contract: defterKayitTahsil,
      title: 'Tahsil günü',
      description: `${freelance ? 'Gelir ve stopajı bu günün kazancına katılır, KDV’si belgenin gününde kalır.' : 'Taşınmaz kirası tahsil edildiği yılın geliridir.'} Henüz tahsil edilmediyse boş bırakın.`,
      saved: 'Tahsil günü kaydedildi.',
      fields: [{ key: 'collectedOn', label: 'Tahsil edildiği gün', kind: 'date' }],
      row: { id, version },
      known: { collectedOn: collectedOn ?? (collected ? entryDate : localDateIso(new Date())) },
    });
  return (
    <div className="grid gap-4">
      <QuickEntry period={period} defaultKind={defaultKind} freelance={freelance} />
      <DataTable
        caption="Defter kayıtları"
        storageKey="analiz.defter-kayitlari"
        {...scope}
        data={entries.data}
        columns={[
          selectionColumn<BookEntryDto>({
            store,
            visibleIds: activeIds,
            labelOf: ({ description }) => description,
          }),
          ...ENTRY_COLUMNS,
        ]}
        getRowId={({ id }) => id}
        {...tabloDurumu(entries)}
        bulkBar={
          <BulkBar
            store={store}
            visibleIds={activeIds}
            noun="kayıt"
            actions={[
              {
                kind: 'sil',
                label: 'Seçilenleri iptal et',
                icon: BanIcon,
                disabledReason,
                // The store holds only ids, so they are matched against the active entries again;
                // an id whose entry has been cancelled meanwhile drops out.
                run: () => ask(active.filter(({ id }) => store.has(id))),
              },
            ]}
          />
        }
        rowActions={(entry) => {
          // A cancelled entry offers nothing more to do.
          if (entry.status === 'iptal') return [];
          // For an entry from dbs_excel these are the active entries with the very same createdAt,
          // itself included; for other sources the list is empty.
          const list = listOf(entry);
          // In a freelancer's book each sales kind can get a collection day. Elsewhere it takes
          // income without VAT that is uncollected or already has such a day, so an income line
          // with VAT, or one collected from the start, doesn't offer it.
          return [
            ...((freelance ? SALES_KINDS.includes(entry.kind) : isRentPaidLater(entry))
              ? [
                  {
                    label: 'Tahsil günü',
                    disabledReason: reasonFor('edit', 'analiz'),
                    onSelect: askCollection,
                  },
                ]
              : []),
            { label: 'İptal et', destructive: true, disabledReason, onSelect: () => ask([entry]) },
            ...(list.length > 1
              ? [
                  {
                    label: `Listenin ${formatInteger(list.length)} kaydını iptal et`,
                    destructive: true,
                    disabledReason,
                    // Cancels the whole import at once. It is offered from two entries up, since
                    // for one it would repeat the action above. The count covers what is still
                    // active: of 40 imported rows with 3 cancelled, the label says 37.
                    onSelect: () => ask(list),
                  },
                ]
              : []),
          ];
        }}
        emptyState={
          <EmptyState
            compact
            title="Bu dönemde defter kaydı yok"
            description="İlk kaydı yukarıdaki hızlı kayıt satırından girin."
          />
        }
      />
      {dialog}
      {collection.drawer}
    </div>
  );
}
