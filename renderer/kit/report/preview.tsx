import { useQuery } from '@tanstack/react-query';
import { type SyntheticEvent, useId, useMemo, useState } from 'react';
import { formatInteger } from '#shared/text/display.ts';
import { call } from '../../app/api/call.ts';
import { queryKeyOf } from '../../app/api/hooks.ts';
import { QueryErrorNotice } from '../messages/query-error-notice.tsx';
import { Button } from '../primitives/button.tsx';
import { Skeleton } from '../primitives/surface.tsx';
import { onizlemeIstegi } from './requests.ts';
import type { RaporKaynagi } from './settings.ts';

interface Props {
  kaynak: RaporKaynagi;
  onEscape(): void;
}

/** The document as a page, first with the beginning of its long tables only. */
export function Preview({ kaynak, onEscape }: Props) {
  const [tam, setTam] = useState(false);
  const opening = useId();
  const { data, error, isFetching, refetch } = useQuery({
    // A table's rows don't change while its window is open, and are too many for a key.
    queryKey: queryKeyOf('rapor.preview', { opening, tam, ...(kaynak.tur !== 'tablo' && kaynak) }),
    queryFn: () => call('rapor.preview', onizlemeIstegi(kaynak, tam)),
    gcTime: 0,
  });

  const page = useMemo(() => data?.html.join(''), [data]);

  // Keys pressed in a frame don't reach the window around it.
  const passEscapeOn = ({ currentTarget }: SyntheticEvent<HTMLIFrameElement>) =>
    currentTarget.contentDocument?.addEventListener('keydown', ({ key }) => key === 'Escape' && onEscape());

  return (
    <section aria-label="Ön izleme" aria-busy={isFetching} className="flex min-w-0 flex-1 flex-col bg-sunken">
      <QueryErrorNotice error={error} what="Ön izleme" onRetry={() => void refetch()} className="m-5" />
      {!error && !data && <Waiting />}
      {!error && data?.kesildi && (
        <p className="flex flex-wrap items-center justify-between gap-x-4 border-b bg-surface px-4 py-2 text-sm">
          Ön izlemede {formatInteger(data.toplamSatir)} satırın {formatInteger(data.gosterilenSatir)} tanesi
          gösteriliyor; dosyada hepsi bulunur.
          <Button variant="link" size="sm" onClick={() => setTam(true)}>
            Tüm satırları göster
          </Button>
        </p>
      )}
      {!error && data && (
        <iframe
          // The shell lets no frame go from one written page to the next: each page gets a frame of its own.
          key={page}
          title={`${data.title} ön izlemesi`}
          // The page's own content policy and the window's forbid its scripts. A sandbox would also stop the
          // shell's, which keep the browser's shortcuts away.
          srcDoc={page}
          onLoad={passEscapeOn}
          className="min-h-0 w-full flex-1"
        />
      )}
    </section>
  );
}

function Waiting() {
  return (
    <div role="status" className="m-5 grid flex-1 content-start gap-3 rounded-lg border bg-surface p-8">
      <p className="text-muted text-sm">Ön izleme hazırlanıyor…</p>
      <Skeleton className="h-7 w-2/5" />
      <Skeleton className="h-4 w-3/5" />
      <Skeleton className="mt-3 h-56" />
    </div>
  );
}
