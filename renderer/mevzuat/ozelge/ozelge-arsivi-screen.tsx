/*
 * Shows the archive of rulings, with the address as the single source of its state. addressOf
 * turns the raw address values into a filter, a ruling id and a page number, and these choose
 * between one ruling and the filtered list. The children never change the list themselves: they
 * call back, the page writes the address, and the new values flow down again through the query.
 * The report button and the assessment note receive the same applied filter.
 */
import { ArrowLeftIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import { MEVZUAT_OZELGE_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { type FilterValues, useUrlFilters } from '../../app/context/url-filters.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { type OzelgeSuzgeci, RulingFilters } from './filters.tsx';
import { FullDownload } from './full-download.tsx';
import { RulingDetail } from './ruling-detail.tsx';
import { RulingList } from './ruling-list.tsx';

const PAGE_SIZE = 20;

/**
 * Address values may be missing, hand-edited or not strings, so each is brought to a usable form
 * here. The rest of the page can then rely on plain strings and a page of at least 1.
 */
function addressOf(filters: FilterValues) {
  const text = (key: string) => {
    const value = filters[key];
    return typeof value === 'string' ? value : '';
  };
  // A date that is not valid becomes an empty string, and so counts as no limit instead of
  // reaching the query.
  const date = (key: string) => (isValidIsoDate(text(key)) ? text(key) : '');
  const suzgec: OzelgeSuzgeci = {
    q: text('q'),
    kanun: text('kanun'),
    madde: text('madde'),
    bas: date('bas'),
    bit: date('bit'),
  };
  // "3" gives 3 and "2.7" gives 2. Text such as "abc" gives NaN and an empty value gives 0, and
  // both fall back to 1. Negative numbers are raised to 1 by Math.max.
  return { suzgec, belgeId: text('belge'), sayfa: Math.max(1, Math.trunc(Number(text('sayfa'))) || 1) };
}

/** With `belge` in its address it shows that ruling, else the archive as it is filtered. */
export function OzelgeArsiviPage() {
  const [filters, setFilters] = useUrlFilters();
  const { suzgec, belgeId, sayfa } = addressOf(filters);
  const { reasonFor } = usePermission();
  const { q, kanun, madde, bas, bit } = suzgec;
  // The list is not requested while a ruling is open. Empty dates are sent as null, while the
  // other empty filters go as empty strings.
  const query = useApiQuery(
    'mevzuat.ozelgeListe',
    {
      konu: q,
      kanunNo: kanun,
      madde,
      sayfa,
      sayfaBoyutu: PAGE_SIZE,
      baslangic: bas || null,
      bitis: bit || null,
    },
    { enabled: !belgeId, keepsLast: true },
  );
  const { data, error } = query;
  // The address without its ruling. The back button uses it to return to the list with the same
  // filters and page, and opening a ruling adds the new id to it. Changing the filter passes no
  // page along, since an old page number need not exist in the new result.
  const { belge: _, ...list } = filters;
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Özelge Arşivi"
        description="Depoya indirilen Gelir İdaresi özelgelerini süzer; metin, atıf ve notlarıyla gösterir."
        actions={
          <>
            {belgeId && (
              <Button variant="ghost" onClick={() => setFilters(list, { replace: false })}>
                <ArrowLeftIcon />
                Özelge listesi
              </Button>
            )}
            <RaporAlDugmesi
              code={MEVZUAT_OZELGE_REPORT_CODE}
              params={{ ...suzgec }}
              baslik="Özelge arşivi"
              disabledReason={reasonFor('export', 'uyum')}
            />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_OZELGE_REPORT_CODE} params={{ ...suzgec }} />
      {belgeId ? (
        <RulingDetail key={belgeId} belgeId={belgeId} />
      ) : (
        <>
          <Card>
            <RulingFilters
              key={JSON.stringify(suzgec)}
              suzgec={suzgec}
              kanunlar={data?.secenekler.kanunlar ?? []}
              onChange={(next) => setFilters({ ...next })}
            />
          </Card>
          <QueryErrorNotice error={error} what="Özelgeler" onRetry={() => void query.refetch()} />
          {!data && !error && <Skeleton className="h-64" />}
          {data && !error && (
            <RulingList
              liste={data}
              sayfaBoyutu={PAGE_SIZE}
              onSayfa={(next) => setFilters({ ...suzgec, sayfa: next > 1 ? String(next) : '' })}
              onOpen={(id) => setFilters({ ...list, belge: id }, { replace: false })}
            />
          )}
          <FullDownload />
        </>
      )}
      <HukukiNot />
    </div>
  );
}
