/*
 * Reads one article of a stored document, with a version choice and a contents list beside it. The
 * address holds the state: the page takes document, version, article and searched words from it,
 * queries with them and hands the answer to Reader. Moving to another article or version in Reader
 * goes back into the address through useMevzuatGezinme, which leads to the next query. The
 * searched words travel along, so the search carries over from article to article.
 */
import { ArrowLeftIcon, ArrowRightIcon, BookOpenIcon, ExternalLinkIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { MaddeYaniti } from '#shared/contracts/mevzuat/metin.ts';
import {
  MEVZUAT_ARA_ROUTE,
  MEVZUAT_GECMIS_ROUTE,
  MEVZUAT_MADDE_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { belgeKunyesi } from '../kit/belge-kunyesi.ts';
import { useMevzuatGezinme } from '../kit/gezinme.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { VurguluMetin } from '../kit/vurgulu-metin.tsx';
import { Contents } from './contents.tsx';
import { CitationsOf, Notes } from './notes.tsx';

/** Reads one article of a stored text. Its address names document, version, article and searched words. */
export function MevzuatMaddePage() {
  const [filters] = useUrlFilters();
  // Filter values can be other than text; those and empty strings become null, so the code below
  // has to test for one kind of absence only.
  const textOf = (key: string) => {
    const value = filters[key];
    return typeof value === 'string' && value ? value : null;
  };
  // The article is called madde in the address and anahtar in the query's input.
  const [belge, surum, anahtar, q] = [textOf('belge'), textOf('surum'), textOf('madde'), textOf('q')];
  // The report and the evaluation note get the same four values under the address's names, and so
  // deal with what is on screen.
  const params = { belge, surum, madde: anahtar, q };
  // The query doesn't run without a document; the empty belgeId only satisfies the input type
  // then.
  const { data, error, refetch } = useApiQuery(
    'mevzuat.madde',
    { belgeId: belge ?? '', surumId: surum, anahtar, q: q ?? '' },
    { enabled: belge !== null, keepsLast: true },
  );
  // Below the header, a missing document gives the empty state, and a document without data or
  // error gives the skeleton. An error keeps the reader hidden even when data is held, so old text
  // never stands beside the notice.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Mevzuat Maddesi"
        description={
          data
            ? `${data.belge.ad} · ${belgeKunyesi(data.belge)}`
            : 'Depodaki bir belgenin maddelerini okuyun.'
        }
        actions={
          <>
            {data?.belge.kaynakBaglantisiVar && <ResmiSayfa belgeId={data.belge.id} />}
            <RaporAlDugmesi
              code={MEVZUAT_MADDE_REPORT_CODE}
              params={params}
              baslik="Mevzuat maddesi"
              disabledReason={belge ? null : 'Önce bir belge açın.'}
            />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_MADDE_REPORT_CODE} params={params} enabled={belge !== null} />
      {!belge && (
        <EmptyState
          icon={BookOpenIcon}
          title="Okunacak madde seçilmedi"
          description="Bir maddeyi arama sonuçlarından ya da belge listesinden açın."
          action={<ArrowLink link={{ path: MEVZUAT_ARA_ROUTE }}>Mevzuatta ara</ArrowLink>}
        />
      )}
      <QueryErrorNotice error={error} what="Madde" onRetry={() => void refetch()} />
      {belge && !data && !error && <Skeleton aria-busy className="h-96" />}
      {belge && data && !error && <Reader view={data} q={q} />}
      <HukukiNot />
    </div>
  );
}

function ResmiSayfa({ belgeId }: { belgeId: string }) {
  // Only the document's id is sent: the answer says through kaynakBaglantisiVar that an official
  // page exists, and the button is shown on that condition.
  const open = useApiMutation('mevzuat.kaynakAc', { onError: notifyError });
  return (
    <Button variant="outline" disabled={open.isPending} onClick={() => open.mutate({ belgeId })}>
      <ExternalLinkIcon />
      Resmî sayfası
    </Button>
  );
}

function Reader({ view, q }: { view: MaddeYaniti; q: string | null }) {
  const { belge, surum, surumler, icindekiler, madde, ileti } = view;
  const gezinme = useMevzuatGezinme();
  // The current version becomes null, which maddeBaglantisi leaves out, so its address names no
  // version. An older one is named by its id and stays in the address while moving between
  // articles.
  const surumId = surum.guncel ? null : surum.id;
  // Moves within the open version and keeps the searched words; the contents list and the previous
  // and next buttons all use it.
  const go = (anahtar: string) => gezinme.madde({ belge: belge.id, surum: surumId, anahtar, q });
  // The entry after the open version is taken as its predecessor, so surumler must run newest
  // first and contain surum. For the oldest one the index is past the end, older is undefined and
  // the link to the comparison is left out.
  const older = surumler[surumler.findIndex(({ id }) => id === surum.id) + 1];
  // Changing the version keeps the article and the searched words; with no article on screen its
  // key is left out of the address. ileti is shown with or without an article.
  return (
    <div className="grid grid-cols-[minmax(12rem,17rem)_minmax(0,1fr)] items-start gap-4">
      <div className="grid grid-cols-1 gap-3">
        <SelectField
          label="Sürüm"
          value={surum.id}
          options={surumler.map(({ id, surumNo, guncel, erisimTarihi }) => ({
            value: id,
            label: `${surumNo}${guncel ? ' (güncel)' : ''} · ${formatDate(erisimTarihi)}`,
          }))}
          onChange={(id) =>
            gezinme.madde({
              belge: belge.id,
              surum: surumler.some((each) => each.id === id && each.guncel) ? null : id,
              anahtar: madde?.anahtar,
              q,
            })
          }
        />
        {older && (
          <ArrowLink
            link={{
              path: MEVZUAT_GECMIS_ROUTE,
              search: { belge: belge.id, onceki: older.id, yeni: surum.id },
            }}
            className="text-sm"
          >
            Önceki sürümle farkı
          </ArrowLink>
        )}
        <Contents items={icindekiler} selected={madde?.anahtar ?? null} onOpen={go} />
      </div>
      <div className="grid grid-cols-1 gap-4">
        {ileti && <Notice tone="warning">{ileti}</Notice>}
        {madde && (
          <>
            <Card
              title={madde.baslik ? `${madde.etiket} · ${madde.baslik}` : madde.etiket}
              actions={
                <>
                  {madde.yururluk === 'mulga' && <StatusBadge label="Mülga" tone="warning" />}
                  <Button
                    variant="outline"
                    size="sm"
                    disabled={!madde.onceki}
                    onClick={() => madde.onceki && go(madde.onceki)}
                  >
                    <ArrowLeftIcon />
                    Önceki madde
                  </Button>
                  <Button
                    variant="outline"
                    size="sm"
                    disabled={!madde.sonraki}
                    onClick={() => madde.sonraki && go(madde.sonraki)}
                  >
                    Sonraki madde
                    <ArrowRightIcon />
                  </Button>
                </>
              }
            >
              <p
                data-testid="mevzuat-madde-metin"
                className="max-w-prose whitespace-pre-line leading-relaxed"
              >
                <VurguluMetin parcalar={madde.parcalar} />
              </p>
            </Card>
            <Notes ibareler={madde.ibareler} />
            <CitationsOf madde={madde} />
          </>
        )}
      </div>
    </div>
  );
}
