/*
 * Shows one month's bulletin with its issues, recipients, mail draft and questions. The month
 * comes from the address and drives the preview query, the report and the assessment note, so
 * changing the field only has to rewrite the address. The preview is handed down to the parts that
 * need it, while the page itself holds the ticked recipients, because one part changes them and
 * another sends them.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { monthSchema } from '#shared/contracts/fields.ts';
import type { BultenOnizlemesi } from '#shared/contracts/mevzuat/bulten.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { MEVZUAT_ANALIZ_ROUTE, MEVZUAT_BULTEN_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { DraftPanel } from './draft-panel.tsx';
import { Recipients } from './recipients.tsx';
import { ReportQuestion } from './report-question.tsx';

/** With `ay` in its address it shows that month's bulletin, else the current one's. */
export function RaporlarBultenPage() {
  const [filters, setFilters] = useUrlFilters();
  // safeParse does not throw: for a missing or malformed ay its data is undefined and the current
  // month by the local date is used. The address is not rewritten in that case.
  const ay = monthSchema.safeParse(filters.ay).data ?? monthOf(localDateIso(new Date()));
  // The missing permission is named first; the reason that the bulletin is empty appears only when
  // the permission is there.
  const { reasonFor } = usePermission();
  const query = useApiQuery('mevzuat.bultenOnizle', { ay });
  const { data, error } = query;
  const recipients = useApiQuery('mevzuat.bultenAlicilari', {});
  // Recipients load separately. Until they arrive the list is empty, and the bulletin does not
  // wait for them.
  const alicilar = recipients.data?.alicilar ?? [];
  // Holds ids only. Before they reach the draft they are matched against the loaded list, and
  // those of inactive or vanished recipients drop out: with a and b ticked and b inactive, the
  // draft gets only a. The result follows the order of the list, not that of ticking.
  const [secilenler, setSecilenler] = useState<ReadonlySet<string>>(new Set());
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Mevzuat Raporları ve Bülten"
        description="Bir ayda incelenen Resmî Gazete sayılarını bülten yapar; mevzuat raporlarına soru sorulur."
        choice={
          <TextField
            className="w-44"
            label="Bülten ayı"
            type="month"
            value={ay}
            onChange={(value) => setFilters({ ay: value })}
          />
        }
        actions={
          <RaporAlDugmesi
            code={MEVZUAT_BULTEN_REPORT_CODE}
            params={{ ay }}
            baslik="Aylık mevzuat bülteni"
            etiket="Bülteni al"
            disabledReason={reasonFor('export', 'uyum') ?? (data?.bos ? 'Bu ayın bülteni boş.' : null)}
          />
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_BULTEN_REPORT_CODE} params={{ ay }} />
      <QueryErrorNotice error={error} what="Bülten" onRetry={() => void query.refetch()} />
      {!data && !error && <Skeleton className="h-64" />}
      {data && (
        <>
          <Issues onizleme={data} />
          <div className="grid items-start gap-4 lg:grid-cols-2">
            <Recipients alicilar={alicilar} secilenler={secilenler} onSecim={setSecilenler} />
            <DraftPanel
              onizleme={data}
              aliciIdleri={alicilar.flatMap(({ id, aktif }) => (aktif && secilenler.has(id) ? id : []))}
            />
          </div>
          <ReportQuestion onizleme={data} />
        </>
      )}
      <HukukiNot />
    </div>
  );
}

type Sayi = BultenOnizlemesi['analizler'][number];

const column = columnsOf<Sayi>();
/**
 * Built once outside the components, so the table gets the same array on each render.
 */
const COLUMNS = [
  column.date('Gazete', ({ tarih }) => tarih),
  column.text('Sayı', ({ sayi }) => sayi),
  {
    ...column.text('Analiz', ({ baslik }) => baslik, { alwaysShown: true, wrap: true }),
    // Replaces only how the cell is drawn; the title stays the column's text value, and the
    // options given to column.text are kept by the spread.
    cell: ({ analizId, baslik }: Sayi) => (
      <ArrowLink link={{ path: MEVZUAT_ANALIZ_ROUTE, search: { analiz: analizId } }}>{baslik}</ArrowLink>
    ),
  },
  column.count('Kart', ({ kartSayisi }) => kartSayisi),
  column.count('Elle', ({ elleSayisi }) => elleSayisi),
  column.count('Yeni', ({ yeniSayisi }) => yeniSayisi),
];

/**
 * Lists the month's analysed issues in a table, or points to the analysis screen when there are
 * none.
 */
function Issues({ onizleme: { analizler, sayilar, ileti, etiket } }: { onizleme: BultenOnizlemesi }) {
  // The order here is the order in the card's description. Without "as const" each pair would be
  // typed as an array of mixed strings and numbers, and the comparison with 0 below would not
  // type-check.
  const counts = [
    ['yeni', sayilar.yeni],
    ['incelendi', sayilar.incelendi],
    ['not alındı', sayilar.notAlindi],
    ['ilgisiz', sayilar.ilgisiz],
    ['görev', sayilar.gorev],
    ['elle incelenecek', sayilar.elle],
  ] as const;
  // Zero counts are left out: 3 yeni, 0 incelendi and 1 görev give "3 yeni, 1 görev". If all are
  // zero the joined text is empty and is filtered away, so the description is just ileti, without
  // a trailing blank.
  const told = counts.filter(([, count]) => count > 0).map(([name, count]) => `${count} ${name}`);
  return (
    <Card title={`${etiket} bülteni`} description={[ileti, told.join(', ')].filter(Boolean).join(' ')}>
      {analizler.length ? (
        <DataTable
          caption="Bültendeki sayılar"
          storageKey="mevzuat.bulten"
          data={analizler}
          columns={COLUMNS}
          getRowId={({ analizId }) => analizId}
        />
      ) : (
        <EmptyState
          compact
          title="Bu ayın bülteni boş"
          description="Gazete Analizi ekranında bir sayıyı inceleyin; bülten kendiliğinden derlenir."
          action={<ArrowLink link={{ path: MEVZUAT_ANALIZ_ROUTE }}>Gazete Analizi</ArrowLink>}
        />
      )}
    </Card>
  );
}
