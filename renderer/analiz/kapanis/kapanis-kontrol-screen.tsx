/*
 * Shows the closing checklist of the chosen run: a count for each status, the items with their
 * amounts, and the quality card in a section of its own. AnalysisPage supplies the run,
 * KapanisContent loads the checklist for it, and ItemRow fits each item into the general CheckRow.
 * The URL takes part as well: its satir filter marks one row, so that a link can point at a single
 * item.
 */
import { useNavigate } from '@tanstack/react-router';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { KapanisView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import {
  CLOSING_CHECKLIST_STATUS_LABELS,
  CLOSING_CHECKLIST_STATUSES,
  type ClosingStatus,
  NO_OPENING_BALANCE_TEXT,
  needsAttention,
} from '#shared/kapanis/closing-checklist.ts';
import { KAPANIS_KONTROL_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AnalysisPage, LoadingContent } from '../frame/analysis-page.tsx';
import { CheckRow } from './check-row.tsx';
import { KapanisKaliteKarti } from './kapanis-kalite-karti.tsx';
import { KAPANIS_STATUS_TONE } from './status-tone.ts';

const DESCRIPTION =
  'Ara dönem ve yıl sonu kapanış kayıtlarının mizandan kontrolü: amortisman, kıdem karşılığı, reeskont, VUK 280 kur değerlemesi, stok sayımı ve SMM, 7/A yansıtma, dönem ayırıcılar, geçici vergi mahsubu ve ortak cari adat.';

/**
 * Statuses without an entry get no subtitle on their card; the Partial type allows that on
 * purpose, so a new status compiles without a hint.
 */
const COUNT_HINTS: Readonly<Partial<Record<ClosingStatus, string>>> = {
  yapilmamis: 'Kapanış kaydı eksik görünen maddeler.',
  belirlenemedi: 'Mizandan çıkarım yapılamayan maddeler.',
};

/**
 * One report code serves both the report button and the page's degerlendirme. The key on the
 * content mounts it anew for each run, so nothing held for one run is carried over to the next.
 */
export function KapanisKontrolPage() {
  return (
    <AnalysisPage
      title="Kapanış Kontrol Listesi"
      description={DESCRIPTION}
      actions={(run) => (
        <RaporAlDugmesi
          code={KAPANIS_KONTROL_REPORT_CODE}
          params={runReportParams(run)}
          baslik="Kapanış Kontrol Listesi raporu"
        />
      )}
      degerlendirme={KAPANIS_KONTROL_REPORT_CODE}
    >
      {(run) => <KapanisContent key={run.id} runId={run.id} />}
    </AnalysisPage>
  );
}

function KapanisContent({ runId }: { runId: string }) {
  const { data: view, error, refetch } = useApiQuery('analiz.kapanisKontrol', { runId });
  // The error comes first: after a failed first load the view is missing too, and the next test
  // would show loading without end and offer no retry.
  if (error)
    return <QueryErrorNotice error={error} what="Kapanış kontrol listesi" onRetry={() => void refetch()} />;
  if (!view) return <LoadingContent />;
  // In any state but 'var' the message is shown in place of the list, so the code below can count
  // on a checklist to draw.
  if (view.state !== 'var') return <Notice>{view.message}</Notice>;
  // openingLabel decides between two places: when it is empty a notice stands above the list,
  // otherwise the label is named in small print below. One of the two is shown, never both.
  return (
    <>
      <div className="grid grid-cols-4 gap-3">
        {CLOSING_CHECKLIST_STATUSES.map((status) => (
          <KpiCard
            key={status}
            title={CLOSING_CHECKLIST_STATUS_LABELS[status]}
            value={exactCount(view.counts[status])}
            subtitle={COUNT_HINTS[status]}
          />
        ))}
      </div>
      {!view.openingLabel && <Notice collapsible>{NO_OPENING_BALANCE_TEXT}</Notice>}
      <Card
        title="Kontrol listesi"
        description="Dokuz madde; durum, bulgu, kontrol tutarı, etki tahmini, öneri ve dayanak."
      >
        <ul className="divide-y">
          {view.items.map((item) => (
            <ItemRow key={item.code} item={item} runId={runId} />
          ))}
        </ul>
      </Card>
      <Ayrinti baslik="Kapanış kalitesi">
        <KapanisKaliteKarti runId={runId} showLink={false} />
      </Ayrinti>
      {view.openingLabel && <p className="text-muted text-xs">Açılış bilançosu: {view.openingLabel}.</p>}
      <p className="text-muted text-xs">{view.note}</p>
    </>
  );
}

/**
 * Adds to the general row what only this list needs: the recommendation for items that need
 * attention, and a way into the currency valuation for the one item that has a screen of its own.
 */
function ItemRow({ item, runId }: { item: KapanisView['items'][number]; runId: string }) {
  const navigate = useNavigate();
  // With satir at KUR_DEGERLEME in the URL, the row whose code is KUR_DEGERLEME is marked; a value
  // that matches no code marks nothing.
  const [{ satir }] = useUrlFilters();
  // CheckRow uses these labels as keys, so an item's impactLabel must not repeat the first label.
  // Without an impactLabel the general wording steps in.
  const amounts = [
    { label: 'Kontrol tutarı', value: item.evidence },
    { label: item.impactLabel ?? 'Etki tahmini', value: item.impact },
  ];
  // The valuation button passes the runId on as calistirma, so the other screen opens on the run
  // whose checklist is being read.
  return (
    <CheckRow
      check={item}
      tone={KAPANIS_STATUS_TONE[item.status]}
      amounts={amounts}
      pointed={satir === item.code}
    >
      {needsAttention(item) && (
        <p>
          <span className="font-medium">Öneri:</span> {item.recommendation}
        </p>
      )}
      {item.code === 'KUR_DEGERLEME' && (
        <Button
          variant="outline"
          size="sm"
          className="justify-self-start"
          onClick={() => void navigate({ to: '/analiz/kur-degerleme', search: { calistirma: runId } })}
        >
          Kur değerlemesini aç
        </Button>
      )}
    </CheckRow>
  );
}
