/*
 * Shows what changes of the law may affect in the program, in two tabs: the impacts and the
 * mappings behind them. The URL filters choose the tab and whether the query asks for all impacts
 * or for the waiting ones. One result feeds the tabs, their counts and the summary that ozetOf
 * builds. A separate mutation scans for impacts and reports its message in a toast.
 */
import { RefreshCwIcon } from 'lucide-react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import { useOzetKaydi } from '#kit/ozet/ozet-kaydi.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatEslemeEtki } from '#shared/contracts/mevzuat/esleme.ts';
import { MEVZUAT_ESLEME_REPORT_CODE } from '#shared/mevzuat/yerler.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { HukukiNot } from '../kit/hukuki-not.tsx';
import { ImpactsTab } from './impacts-tab.tsx';
import { MappingsTab } from './mappings-tab.tsx';

/**
 * Taken from the result of the contract, so a count renamed there shows up here as a type error.
 */
type Sayilar = ResultOf<typeof mevzuatEslemeEtki>['sayilar'];

/**
 * Works on the counts alone. Zero is the quiet case throughout: it picks the other sentence or
 * leaves an entry out.
 */
function ozetOf({
  etkiYeni,
  etkiIncelendi,
  isaretliParametre,
  eslemeGecerli,
  eslemeOneri,
}: Sayilar): OzetGirdisi {
  // An impact that was looked at still waits for an outcome, so both states count. With 2 new and
  // 3 examined ones the text says that 5 are waiting and that 2 of them haven't been looked at.
  const waiting = etkiYeni + etkiIncelendi;
  return {
    neOluyor: [
      waiting
        ? `Mevzuat değişikliklerinin ${waiting} etkisi sonuç bekliyor; ${etkiYeni} tanesine henüz bakılmadı.`
        : `Program ${eslemeGecerli} eşlemeyi izliyor; bekleyen etki yok.`,
    ],
    dikkat: isaretliParametre
      ? [{ metin: `${isaretliParametre} yasal parametrenin dayanağı değişmiş olabilir.`, onem: 'orta' }]
      : [],
    bekliyor: [
      ...(waiting ? ['Değişen metni okuyun, öğeyi doğrulayın ve durumunu işaretleyin.'] : []),
      ...(eslemeOneri ? [`${eslemeOneri} eşleme önerisini onaylayın ya da reddedin.`] : []),
    ],
  };
}

/** What changes of the law concern in the program, and the mappings that say so. */
export function EslemeEtkiPage() {
  const { reasonFor } = usePermission();
  const [filters, setFilters] = useUrlFilters();
  // The state is part of the query's input, so switching the filter asks for another list instead
  // of filtering the loaded one.
  const query = useApiQuery('mevzuat.eslemeEtki', { etkiDurumu: filters.hepsi ? 'hepsi' : 'bekleyen' });
  const { data, error } = query;
  const scan = useApiMutation('mevzuat.etkiTara', {
    onError: notifyError,
    onSuccess: ({ ileti }) => notifySuccess(ileti),
  });
  // Any other value in the URL, or none, leads to the impacts, so a mistyped link still opens a
  // tab.
  const tab = filters.sekme === 'eslemeler' ? 'eslemeler' : 'etkiler';
  // Zero stands in until the data is there. The tab label keeps this count even when all impacts
  // are listed; ImpactsTab then gets etkiToplam as its total instead, to match the longer list.
  const waiting = data ? data.sayilar.etkiYeni + data.sayilar.etkiIncelendi : 0;
  // Registers the summary through a hook, so it must run on each render and can't move into the
  // part that is drawn once data exists.
  useOzetKaydi(data ? { girdi: ozetOf(data.sayilar) } : { yukleniyor: true });
  // Data that is already loaded stays on screen beside an error notice; the skeleton shows when
  // there is neither. The report button takes its reason from the export permission, apart from
  // the edit permission that the scan asks for.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Eşleme ve Etki"
        description="Değişen maddelerin programdaki hangi değer, kalem ve hesapları etkileyebileceği."
        actions={
          <>
            <ActionButton
              permission="edit"
              module="uyum"
              disabled={scan.isPending}
              onClick={() => scan.mutate({})}
            >
              <RefreshCwIcon className={scan.isPending ? 'animate-spin' : undefined} />
              {scan.isPending ? 'Taranıyor…' : 'Etkileri tara'}
            </ActionButton>
            <RaporAlDugmesi
              code={MEVZUAT_ESLEME_REPORT_CODE}
              baslik="Eşleme ve Etki"
              params={{}}
              disabledReason={reasonFor('export', 'uyum')}
            />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={MEVZUAT_ESLEME_REPORT_CODE} />
      <QueryErrorNotice error={error} what="Eşlemeler ve etkiler" onRetry={() => void query.refetch()} />
      {!data && !error && <Skeleton className="h-64" />}
      {data && (
        <TabBar
          tabs={[
            { value: 'etkiler', label: `Etkiler (${waiting})` },
            { value: 'eslemeler', label: `Eşlemeler (${data.eslemeler.length})` },
          ]}
          value={tab}
          onChange={(sekme) => setFilters({ sekme })}
        >
          {tab === 'etkiler' ? (
            <ImpactsTab etkiler={data.etkiler} toplam={filters.hepsi ? data.sayilar.etkiToplam : waiting} />
          ) : (
            <MappingsTab eslemeler={data.eslemeler} oneriSayisi={data.yazilmamisOneriSayisi} />
          )}
        </TabBar>
      )}
      {data && <p className="text-muted text-sm">{data.degerNotu}</p>}
      <HukukiNot />
    </div>
  );
}
