/*
 * Loads the sharing settings and shows the form for them above the share history. Until they
 * arrive a placeholder stands for both, and an error replaces both; the history fetches its own
 * rows once it is mounted.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { ShareHistoryCard } from './share-history-card.tsx';
import { PaylasimFormu } from './sharing-form.tsx';

export function AyarlarPaylasim() {
  const { data: settings, error, refetch } = useApiQuery('paylasim.ayarlar', {});
  if (error) return <QueryErrorNotice error={error} what="Paylaşım ayarları" onRetry={refetch} />;
  if (!settings) return <Skeleton className="h-96" />;
  return (
    <div className="grid max-w-4xl gap-4">
      {/* New stored values replace what was typed. */}
      <PaylasimFormu key={settings.version} stored={settings} />
      <ShareHistoryCard />
    </div>
  );
}
