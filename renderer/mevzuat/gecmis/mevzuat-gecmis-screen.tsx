/*
 * Lets the reader pick a stored document, see its versions and compare two of them. The whole
 * selection lives in the URL filters: Documents writes the chosen document there, and the page
 * reads it back to decide what stands beside the list. Versions needs a document, Comparison needs
 * a document and both versions. The report button and the assessment note get the same selection
 * as parameters.
 */
import { HistoryIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { MEVZUAT_TURLERI_DTO } from '#shared/mevzuat/kayit/kinds.ts';
import { MEVZUAT_GECMIS_REPORT_CODE, MEVZUAT_ROUTE, MEVZUAT_SEKMESI } from '#shared/mevzuat/yerler.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { Comparison } from './comparison.tsx';
import { Versions } from './versions.tsx';

/** The stored documents with their versions, and what changed between two of them. */
export function MevzuatGecmisPage() {
  const [filters, setFilters] = useUrlFilters();
  // A filter may be missing or not a string; both cases become the empty string, which the page
  // treats as not chosen.
  const textOf = (key: string) => {
    const value = filters[key];
    return typeof value === 'string' ? value : '';
  };
  const [belge, onceki, yeni] = [textOf('belge'), textOf('onceki'), textOf('yeni')];
  // Here an absent choice is null rather than an empty string. One object serves the report and
  // the note, so both speak of the same selection.
  const params = { belge: belge || null, onceki: onceki || null, yeni: yeni || null };
  // Selecting a document passes on the kind and the search text but leaves out onceki and yeni,
  // which are versions of the document being left. The key on Versions mounts it anew for another
  // document, so no state of the former one remains.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Mevzuat Sürüm Geçmişi"
        description="Depodaki belgeler, metinlerinin aldığı hâller ve iki hâl arasındaki fark."
        actions={
          <RaporAlDugmesi code={MEVZUAT_GECMIS_REPORT_CODE} params={params} baslik="Mevzuat sürüm geçmişi" />
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_GECMIS_REPORT_CODE} params={params} />
      <div className="grid grid-cols-1 items-start gap-4 xl:grid-cols-[20rem_minmax(0,1fr)]">
        <Documents
          selected={belge}
          filters={filters}
          onFilter={setFilters}
          onSelect={(id) =>
            setFilters({ tur: textOf('tur'), ara: textOf('ara'), belge: id }, { replace: false })
          }
        />
        <div className="grid grid-cols-1 gap-4">
          {belge ? (
            <Versions key={belge} belgeId={belge} compared={yeni} />
          ) : (
            <EmptyState
              icon={HistoryIcon}
              title="Bir belge seçin"
              description="Sürümleri ve değişen maddeleri burada görünür."
            />
          )}
          {belge && onceki && yeni && <Comparison belgeId={belge} onceki={onceki} yeni={yeni} />}
        </div>
      </div>
      <HukukiNot />
    </div>
  );
}

interface DocumentsProps {
  /**
   * Empty when no document is chosen; no row is marked then.
   */
  selected: string;
  /**
   * Both types are taken from the hook, so they follow it if its filter values change.
   */
  filters: ReturnType<typeof useUrlFilters>[0];
  onFilter: ReturnType<typeof useUrlFilters>[1];
  onSelect(belgeId: string): void;
}

/**
 * Searches the stored documents by kind and text. It holds no state: the filters come from the
 * page, and a click is reported to it through onSelect.
 */
function Documents({ selected, filters, onFilter, onSelect }: DocumentsProps) {
  // The address can carry any text here. Only a known kind reaches the query; anything else counts
  // as no kind, so all are listed.
  const tur = MEVZUAT_TURLERI_DTO.find((known) => known === filters.tur) ?? null;
  const ara = typeof filters.ara === 'string' ? filters.ara : '';
  // Kind and search text both belong to the query, so a change of either asks for another list.
  const list = useApiQuery('mevzuat.belgeler', { tur, ara }, { keepsLast: true });
  const { data } = list;
  // The skeleton shows only while there is neither data nor an error; a list already loaded can
  // stand below an error notice. An empty answer has two meanings: with a kind or search text
  // nothing matched, without them the store is empty and a link leads to the download. The kinds
  // offered come from the answer, so the select has none before it arrives. If 230 documents match
  // and 100 came, the last line says so and points to the search.
  return (
    <section aria-label="Belgeler" className="grid gap-2">
      <FilterBar
        values={filters}
        onChange={onFilter}
        filters={[
          { kind: 'search', key: 'ara', label: 'Ad ya da numara' },
          {
            kind: 'select',
            key: 'tur',
            label: 'Belge türü',
            emptyLabel: 'Bütün türler',
            options: (data?.turler ?? []).map(({ tur: value, turAdi }) => ({ value, label: turAdi })),
          },
        ]}
      />
      <QueryErrorNotice error={list.error} what="Belgeler" onRetry={() => void list.refetch()} />
      {!data && !list.error && <Skeleton aria-busy className="h-64" />}
      {data && !data.belgeler.length && (
        <EmptyState
          compact
          title={ara || tur ? 'Uyan belge yok' : 'Depo boş'}
          action={
            ara || tur ? undefined : (
              <ArrowLink link={{ path: MEVZUAT_ROUTE, search: MEVZUAT_SEKMESI }}>Bir kanun indirin</ArrowLink>
            )
          }
        />
      )}
      {data && data.belgeler.length > 0 && (
        <ul
          data-testid="mevzuat-gecmis-belgeler"
          className="max-h-44 divide-y overflow-y-auto xl:max-h-[32rem] rounded-lg border bg-surface"
        >
          {data.belgeler.map(({ belgeId, ad, numara, turAdi, surumSayisi, yururlukDurumu }) => (
            <li key={belgeId} data-testid="mevzuat-gecmis-belge">
              <button
                type="button"
                aria-current={belgeId === selected || undefined}
                className={classes(
                  'grid w-full gap-0.5 px-3 py-2 text-left text-sm hover:bg-hover',
                  belgeId === selected && 'bg-accent-soft',
                )}
                onClick={() => onSelect(belgeId)}
              >
                <span className="font-medium">{ad}</span>
                <span className="text-muted text-xs">
                  {[
                    turAdi,
                    numara,
                    `${formatInteger(surumSayisi)} sürüm`,
                    yururlukDurumu === 'mulga' && 'Mülga',
                  ]
                    .filter(Boolean)
                    .join(' · ')}
                </span>
              </button>
            </li>
          ))}
        </ul>
      )}
      {data && data.toplam > data.belgeler.length && (
        <p className="text-muted text-xs">
          {formatInteger(data.toplam)} belgenin ilk {formatInteger(data.belgeler.length)} tanesi; ötekiler
          için arayın.
        </p>
      )}
    </section>
  );
}
