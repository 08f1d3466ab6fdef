/*
 * Sets the accounting program's figures beside a screen's own records and keeps them up to date.
 * The overview is asked for only with a company and the permission to read. Meanwhile a
 * subscription to the query cache follows the screen's other reads and marks the overview stale
 * when one of them succeeded later than it did.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { eachText } from '#kit/messages/each-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { CrossCheckOverview } from '#shared/contracts/kaynak/capraz.ts';
import { formatDate } from '#shared/text/dates.ts';
import { queryKeyOf, useApiQuery } from '../../../app/api/hooks.ts';
import { markStale } from '../../../app/api/invalidation.ts';
import { CaprazTable } from './capraz-table.tsx';
import { CAPRAZ_LAYOUTS, type CaprazLayout, caprazWarnings } from './layouts.ts';

const OVERVIEW = 'kaynakCapraz.ozet';

/** The overview is asked for again when a watched read has brought something newer. */
export function useCaprazRefresh(
  watch: readonly string[],
  companyId: string | undefined,
  sourceId?: string,
): void {
  const cache = useQueryClient();
  // `watch` is a dependency, so it should be a stable array such as those in the layouts; one
  // built in each render would subscribe anew each time. The returned function ends the
  // subscription.
  useEffect(() => {
    if (!companyId) return;
    return cache.getQueryCache().subscribe((event) => {
      if (
        event.type !== 'updated' ||
        event.action.type !== 'success' ||
        !watch.includes(String(event.query.queryKey[0]))
      )
        return;
      // With the overview loaded at 1000, a watched read of 1500 marks it stale; after a reload at
      // 1600 that read no longer counts. An overview that was never loaded has no time to compare,
      // so nothing happens.
      const shownAt = cache.getQueryState(queryKeyOf(OVERVIEW, { companyId, sourceId }))?.dataUpdatedAt;
      if (shownAt && shownAt < event.query.state.dataUpdatedAt) void markStale(cache, [OVERVIEW]);
    });
  }, [cache, watch, companyId, sourceId]);
}

export const CaprazSourceLine = ({ overview: { source } }: { overview: CrossCheckOverview }) =>
  source && (
    <div className="flex flex-wrap items-center gap-2 text-muted text-xs">
      <span>
        {source.sourceLabel} · tutar tarihi {formatDate(source.asOf)}
      </span>
      <StatusBadge
        tone="warning"
        label="Kısmi"
        description="Banka kimliği, vade ve limit muhasebe programında tutulmadığı için muhasebe tutarları kısmi kabul edilir."
      />
      {!source.profileVerified && (
        <StatusBadge
          tone="warning"
          label="Doğrulanmamış profil"
          description="Eşleme programın Excel mizanıyla henüz doğrulanmadı; rakamları bu bilgiyle okuyun."
        />
      )}
    </div>
  );

/**
 * The set drops repeated texts, so the same warning is listed once.
 */
export const CaprazWarnings = ({ warnings }: { warnings: readonly string[] }) =>
  warnings.length > 0 && (
    <ul className="grid max-h-48 list-disc gap-1 overflow-y-auto pl-5 text-sm text-warning">
      {[...new Set(warnings)].map(eachText((warning, key) => <li key={key}>{warning}</li>))}
    </ul>
  );

/** A screen's own lines of the cross-check; nothing where there is none to show. */
export function CaprazKontrol({
  companyId,
  layout,
}: {
  companyId: string | undefined;
  layout: CaprazLayout;
}) {
  const { reasonFor } = usePermission();
  // `reasonFor` gives the reason for a refusal, so no reason means that reading is allowed.
  const enabled = Boolean(companyId) && !reasonFor('read', 'analiz');
  // The empty company id only satisfies the type, since the query is disabled without a company.
  // With `retry` off, a failure hides the section at once.
  const { data: overview, isError } = useApiQuery(
    OVERVIEW,
    { companyId: companyId ?? '' },
    { enabled, retry: false },
  );
  // Stands above the early return because hooks must run in the same order in every render.
  useCaprazRefresh(CAPRAZ_LAYOUTS[layout].watch, companyId);
  // Covers loading as well, when there is no overview yet.
  if (!enabled || isError || !overview?.available) return null;
  return (
    <section data-capraz={layout} className="grid min-w-0 gap-2">
      <h2 className="font-semibold">Muhasebe programına göre</h2>
      <CaprazSourceLine overview={overview} />
      <CaprazTable overview={overview} layout={layout} />
      <CaprazWarnings warnings={caprazWarnings(overview, layout)} />
      <p className="text-muted text-xs">
        Bu bölüm kayıt oluşturmaz. Fark görürseniz kayıtlarınızı veya programdaki fişleri kontrol edin. Hesap
        kodu kümeleri Veri &gt; Kaynaklar ekranının Senkron sekmesinden değiştirilir.
      </p>
    </section>
  );
}
