/*
 * Shows the e-invoices of one company that were read from XML files, and starts what can be done
 * with them. The filter values live in one state: direction, days and toggles become the input of
 * the query, while the search text narrows its answer afterwards, in the renderer. Three more
 * states each keep a drawer or sheet open until its onClose clears them: the picked files in
 * preview, the making of a list, and the opened invoice. Archiving goes through a dialog that asks
 * for a reason and has to be drawn beside the table.
 */
import { FileUpIcon } from 'lucide-react';
import { useState } from 'react';
import { Figure } from '#kit/figures/figure.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import {
  dayIn,
  FilterBar,
  type FilterDefinition,
  type FilterValues,
  isNarrowed,
} from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Efatura, EfaturaSecimi } from '#shared/contracts/beyanname/efatura-xml.ts';
import { formatInteger } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { InvoiceSheet } from './invoice-sheet.tsx';
import { ListeCekmecesi } from './list-drawer.tsx';
import { OnizlemeCekmecesi } from './preview-drawer.tsx';
import { DIRECTION_OPTIONS, directionOf, directionText, typeText } from './texts.ts';

/**
 * A sale shows its buyer and a purchase its seller. Where the name is null the tax number stands
 * in, so a sale with aliciUnvan null and aliciVkn "123" gives "123". The column and the search
 * share this function, so a row is found by the text it shows.
 */
const counterpartyOf = (invoice: Efatura) =>
  invoice.yon === 'satis'
    ? (invoice.aliciUnvan ?? invoice.aliciVkn)
    : (invoice.saticiUnvan ?? invoice.saticiVkn);

/**
 * Amounts are formatted in the currency of their own row, so the columns need to be told where a
 * row keeps it.
 */
const column = columnsOf<Efatura>(({ paraBirimi }) => paraBirimi);
const COLUMNS: readonly DataColumn<Efatura>[] = [
  {
    id: 'no',
    header: 'Fatura no',
    // The column's value is the bare number; the marks below belong to the drawn cell alone.
    accessorFn: ({ faturaNo }) => faturaNo,
    // The archive mark wins: an archived invoice that also has dogrulanmali set shows "Arşivde"
    // and not the warning.
    cell: ({ faturaNo, dogrulanmali, status }) => (
      // Beside the number, a narrow window would cut the mark off.
      <div className="grid justify-items-start gap-0.5">
        {faturaNo}
        {status === 'arsiv' ? (
          <StatusBadge label="Arşivde" />
        ) : (
          dogrulanmali && <StatusBadge tone="warning" label="Doğrulanmalı" />
        )}
      </div>
    ),
  },
  column.date('Tarih', ({ tarih }) => tarih),
  column.text('Karşı taraf', counterpartyOf),
  column.text('Yön', directionText, { givesWay: false }),
  column.text('Tür', typeText, { givesWay: true }),
  column.currency(),
  column.money('Ödenecek', ({ odenecekMinor }) => odenecekMinor),
];

/**
 * The keys are the contract with XmlSection, which reads the values under the same names. The list
 * also goes to isNarrowed, which decides between the two empty states, so a new filter must be
 * added here and read there.
 */
const FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Fatura no ya da unvan' },
  { kind: 'select', key: 'yon', label: 'Yön', emptyLabel: 'Satış ve alış', options: DIRECTION_OPTIONS },
  { kind: 'day', key: 'baslangic', label: 'Başlangıç günü' },
  { kind: 'day', key: 'bitis', label: 'Bitiş günü' },
  { kind: 'toggle', key: 'dogrulanmali', label: 'Doğrulanmalı' },
  { kind: 'toggle', key: 'arsiv', label: 'Arşivdekiler' },
];

/**
 * One dialog serves both directions. Each text, and the status that is sent, is worked out from
 * the status of the row it was asked for.
 */
function useArchiving() {
  const change = useApiMutation('efaturaXml.arsivle');
  return useReasonAction<Efatura>({
    title: ({ status }) => (status === 'aktif' ? 'Faturayı arşive al' : 'Faturayı geri getir'),
    description: ({ faturaNo }) => `${faturaNo}. Daha önce oluşturulmuş mutabakat listeleri değişmez.`,
    confirmLabel: ({ status }) => (status === 'aktif' ? 'Arşive al' : 'Geri getir'),
    success: ({ status }) => (status === 'aktif' ? 'Fatura arşive alındı.' : 'Fatura geri getirildi.'),
    // The row's version is sent with its id, and the new status is the opposite of the present
    // one: "aktif" becomes "arsiv", anything else becomes "aktif".
    run: ({ id, version, status }, reason) =>
      change.mutateAsync({ id, version, reason, status: status === 'aktif' ? 'arsiv' : 'aktif' }),
  });
}

/** The e-invoices that were read from XML files. */
export function XmlSection({ companyId }: { companyId: string }) {
  const [filters, setFilters] = useState<FilterValues>({});
  const [secim, setSecim] = useState<EfaturaSecimi | null>(null);
  const [listing, setListing] = useState(false);
  // Holds the row as it was when opened; a later answer of the query does not replace it.
  const [opened, setOpened] = useState<Efatura | null>(null);
  // Filters start out unset. An unknown direction becomes undefined through directionOf, and the
  // comparison with true turns an untouched toggle into false.
  const invoices = useApiQuery('efaturaXml.liste', {
    companyId,
    yon: directionOf(filters.yon),
    baslangic: dayIn(filters, 'baslangic'),
    bitis: dayIn(filters, 'bitis'),
    sadeceDogrulanmali: filters.dogrulanmali === true,
    includeArchived: filters.arsiv === true,
  });
  const pick = useApiMutation('efaturaXml.dosyaSec', {
    // Only an "ok" answer opens the preview. Any other status leaves it closed, with no message
    // from here.
    onSuccess: (answer) => answer.status === 'ok' && setSecim(answer),
    onError: notifyError,
  });
  const archiving = useArchiving();
  const { reasonFor } = usePermission();
  const { faturalar, ozet } = invoices.data ?? {};
  // The term and the invoice text go through the same folding, otherwise they could not match. A
  // term of blanks becomes empty and leaves the list whole.
  const term = normalizeForSearch(String(filters.ara ?? '')).trim();
  // While the query has no data the result stays undefined rather than an empty list.
  const found = term
    ? faturalar?.filter((invoice) =>
        normalizeForSearch(`${invoice.faturaNo} ${counterpartyOf(invoice)}`).includes(term),
      )
    : faturalar;
  // The sums come from the answer's own summary, so typing in the search does not change them. A
  // direction with count 0 is dropped when drawn: 3 sales and 0 purchases give one figure.
  const totals = ozet
    ? [
        { what: 'satış', count: ozet.satis, sum: ozet.satisOdenecekTl },
        { what: 'alış', count: ozet.alis, sum: ozet.alisOdenecekTl },
      ]
    : [];

  // The preview is keyed by its token, so another selection starts with fresh state. Archiving is
  // barred by the "delete" permission and bringing back by "edit".
  return (
    <div className="grid min-w-0 grid-cols-1 gap-2">
      <div className="flex items-center gap-3">
        <div className="flex flex-1 flex-wrap gap-x-5 text-sm">
          {totals
            .filter(({ count }) => count)
            .map(({ what, count, sum }) => (
              <div key={what} className="flex items-center gap-1">
                <span className="text-muted">
                  {formatInteger(count)} {what} faturası:
                </span>
                <Figure value={sum} />
              </div>
            ))}
        </div>
        <div className="flex gap-2">
          <ActionButton
            size="sm"
            variant="outline"
            permission="import"
            module="uyum"
            onClick={() => setListing(true)}
          >
            Mutabakat listesi oluştur
          </ActionButton>
          <ActionButton
            size="sm"
            permission="import"
            module="uyum"
            disabled={pick.isPending}
            onClick={() => pick.mutate({ companyId })}
          >
            <FileUpIcon />
            {pick.isPending ? 'Faturalar okunuyor…' : 'XML ya da ZIP seç'}
          </ActionButton>
        </div>
      </div>
      <DataTable<Efatura>
        caption="XML faturaları"
        storageKey="uyum.xml-faturalari"
        exportCompanyIds={[companyId]}
        data={found}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(invoices)}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        onRowOpen={setOpened}
        rowActions={({ status }) => [
          { label: 'Ayrıntı', onSelect: setOpened },
          status === 'aktif'
            ? { label: 'Arşive al', disabledReason: reasonFor('delete', 'uyum'), onSelect: archiving.ask }
            : { label: 'Geri getir', disabledReason: reasonFor('edit', 'uyum'), onSelect: archiving.ask },
        ]}
        emptyState={
          isNarrowed(FILTERS, filters) ? (
            <EmptyState compact title="Süzgeçlere uyan XML faturası yok" />
          ) : (
            <EmptyState
              compact
              title="XML faturası yok"
              description="Entegratörünüzden indirdiğiniz XML dosyalarını ya da ZIP arşivini seçin."
            />
          )
        }
      />
      {secim && (
        <OnizlemeCekmecesi
          key={secim.token}
          companyId={companyId}
          secim={secim}
          onClose={() => setSecim(null)}
        />
      )}
      {listing && <ListeCekmecesi companyId={companyId} onClose={() => setListing(false)} />}
      {opened && <InvoiceSheet invoice={opened} onClose={() => setOpened(null)} />}
      {archiving.dialog}
    </div>
  );
}
