/*
 * Lists saved tasdik checks in a table and lets the user open one, ask for its report, or move it
 * in or out of the archive. The filters live in the address and feed the list query, so a changed
 * toggle asks for a different list. Opening a row passes its id to the check screen as `kayit`,
 * where the record is loaded again. Reports and archiving run through dialogs that come from hooks
 * and must be rendered at the end of the page, or their questions would have nowhere to appear.
 */
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, isNarrowed } from '#kit/page/filter-bar.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Teblig49KayitOzeti as Row } from '#shared/contracts/uyum/teblig49-records.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { TEBLIG49_SORUMLULUK_NOTU } from '#shared/uyum/teblig49/guide.ts';
import { TEBLIG49_KAYNAK_ADLARI, TEBLIG49_VERGI_TURU_ADLARI } from '#shared/uyum/teblig49/items.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { CHECK_PATH, deadlineText } from './parts.tsx';

const { text } = columnsOf<Row>();
/**
 * Columns are built once at module level, so the table gets the same array on each render. In the
 * result column `outdated` wins over `gecici`: a required check with 3 items that is both reads
 * "Zorunlu (3 kalem), güncel değil", and without `outdated` it would end in ", geçici". The
 * company name stands in when `unvan` is null or undefined.
 */
const COLUMNS = [
  text('Yıl ve vergi', ({ yil, vergiTuru }) => `${yil} ${TEBLIG49_VERGI_TURU_ADLARI[vergiTuru]}`),
  text('Mükellef', ({ unvan, companyName }) => unvan ?? companyName),
  text(
    'Sonuç',
    ({ tasdikZorunlu, zorunluSayisi, gecici, outdated }) =>
      `${tasdikZorunlu ? `Zorunlu (${zorunluSayisi} kalem)` : 'Zorunlu değil'}${outdated ? ', güncel değil' : gecici ? ', geçici' : ''}`,
    { givesWay: false },
  ),
  text('Raporun son günü', ({ raporSonGunu }) => deadlineText(raporSonGunu), { givesWay: false }),
  text('Beyannamenin son günü', ({ beyannameSonGunu }) => deadlineText(beyannameSonGunu)),
  text('Kaynak', ({ kaynak }) => TEBLIG49_KAYNAK_ADLARI[kaynak]),
  text('Durum', ({ status }) => (status === 'aktif' ? 'Etkin' : 'Arşivde')),
  text('Kayıt zamanı', ({ createdAt }) => formatDateTime(createdAt)),
];

/**
 * Names the action, not the state, so the label is the opposite of what the row shows. It serves
 * the row menu, the dialog title and the confirm button, which keeps the three in step.
 */
const switchLabel = ({ status }: Row) => (status === 'aktif' ? 'Arşive al' : 'Arşivden çıkar');
const open = ({ id }: Row) => openScreen(CHECK_PATH, { kayit: id });

export function TasdikKayitlarPage() {
  const { companyId, periodId } = useBaglam();
  const [filters, setFilters] = useUrlFilters();
  // With the `donem` toggle off the period goes as null, so the list is not tied to the period
  // chosen in the top bar. Archived rows are asked for only when `arsiv` is exactly true.
  const list = useApiQuery('teblig49.liste', {
    companyId,
    periodId: filters.donem ? periodId : null,
    includeArchived: filters.arsiv === true,
  });
  const { reasonFor } = usePermission();
  const { ac, pencere } = useRaporPenceresi();
  const archive = useApiMutation('teblig49.arsivle');
  const archiving = useReasonAction<Row>({
    title: switchLabel,
    confirmLabel: switchLabel,
    success: 'Kaydın durumu değişti.',
    // The target status is derived from the row as it was listed: `aktif` becomes `arsiv`, and any
    // other status becomes `aktif`. The row's version travels with the id and the reason.
    // `mutateAsync` returns the promise, so the reason dialog can wait for the outcome.
    run: ({ id, version, status }, reason) =>
      archive.mutateAsync({ id, version, reason, status: status === 'aktif' ? 'arsiv' : 'aktif' }),
  });
  // The keys must match the filter names read for the list query above. The same array also tells
  // `isNarrowed` which filters count when the empty message is chosen.
  const toggles = [
    { kind: 'toggle', key: 'donem', label: 'Yalnız seçili dönem' },
    { kind: 'toggle', key: 'arsiv', label: 'Arşivdekileri göster' },
  ] as const;
  return (
    <div className="grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        title="Tasdik Kayıtları"
        description="Kaydedilen 49 No'lu Tebliğ kontrolleri, sonuçları ve son günleri."
      />
      <DataTable
        caption="Tasdik kayıtları"
        storageKey="uyum.tasdik-kayitlari"
        toolbar={<FilterBar filters={toggles} values={filters} onChange={setFilters} />}
        exportCompanyIds={[...new Set(list.data?.flatMap((row) => row.companyId ?? []))]}
        data={list.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        onRowOpen={open}
        rowActions={(row) => [
          { label: 'Aç', onSelect: open },
          {
            label: 'Rapor al',
            disabledReason: reasonFor('export', 'uyum'),
            // Only the id is handed over, so the report is drawn from the stored record and not
            // from the figures in this row.
            onSelect: ({ id }) =>
              ac({
                baslik: 'Tasdik kontrolü raporu',
                kaynak: { tur: 'ozel', kaynak: 'teblig49', girdi: { kaynak: 'kayit', id } },
              }),
          },
          {
            label: switchLabel(row),
            disabledReason: reasonFor(row.status === 'aktif' ? 'delete' : 'edit', 'uyum'),
            onSelect: archiving.ask,
          },
        ]}
        emptyState={
          isNarrowed(toggles, filters) ? (
            <EmptyState compact title="Süzgeçlere uyan tasdik kontrolü yok" />
          ) : (
            <EmptyState
              title="Kayıtlı tasdik kontrolü yok"
              description="Bir beyannameyi değerlendirip kaydedin."
              action={<Button onClick={() => openScreen(CHECK_PATH)}>Kontrole git</Button>}
            />
          )
        }
      />
      <Disclaimer text={TEBLIG49_SORUMLULUK_NOTU} />
      {archiving.dialog}
      {pencere}
    </div>
  );
}
