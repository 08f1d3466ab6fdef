/*
 * Loads the comparison of two versions of a document and shows its counts and the changed
 * articles. Once a pair has arrived, an effect scrolls the result into sight; until then a
 * skeleton stands in its place, and an error replaces the card with a notice that can retry.
 */
import { useEffect, useRef } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { FarkAnahtari } from '../kit/fark-metni.tsx';
import { Metrik } from '../kit/metrik.tsx';
import { MaddeFarkKarti } from './article-difference.tsx';

interface Props {
  belgeId: string;
  onceki: string;
  yeni: string;
}

export function Comparison({ belgeId, onceki, yeni }: Props) {
  const { data, error, refetch } = useApiQuery('mevzuat.karsilastir', {
    belgeId,
    oncekiSurumId: onceki,
    yeniSurumId: yeni,
  });
  const differences = useRef<HTMLDivElement>(null);
  // Names the pair on screen and is undefined until data arrives. As a string it stays equal when
  // the same pair is loaded again, so the effect does not scroll a second time; the data object
  // could differ.
  const shown = data && `${data.onceki.id} ${data.yeni.id}`;
  // In a small window they would open below what is in sight. The router first scrolls to the top of a new address.
  useEffect(() => {
    // With 'nearest' nothing moves if the result is already in sight. The element may be gone by
    // the next frame, hence the optional call.
    if (shown) requestAnimationFrame(() => differences.current?.scrollIntoView({ block: 'nearest' }));
  }, [shown]);
  // These returns stand below the hooks, since React needs the same hooks to run at each render.
  // An error is tested first and so wins over data.
  if (error) return <QueryErrorNotice error={error} what="Karşılaştırma" onRetry={() => void refetch()} />;
  if (!data) return <Skeleton aria-busy className="h-64" />;
  // When sinirli is set, farklar holds only the first changed articles while ozet counts them all,
  // so the list can be shorter than the numbers above it.
  const { ozet, farklar, sinirli, ileti } = data;
  return (
    <Card
      title={`Sürüm ${data.onceki.surumNo} → sürüm ${data.yeni.surumNo}`}
      description={ileti}
      actions={<FarkAnahtari />}
    >
      <div ref={differences} data-testid="mevzuat-fark" className="grid scroll-my-24 grid-cols-1 gap-3">
        <div className="flex flex-wrap gap-2">
          <Metrik label="Değişen" value={formatInteger(ozet.degisti)} />
          <Metrik label="Eklenen" value={formatInteger(ozet.eklendi)} />
          <Metrik label="Çıkarılan" value={formatInteger(ozet.cikarildi)} />
          <Metrik label="Aynı kalan" value={formatInteger(ozet.ayni)} />
        </div>
        <ul className="grid grid-cols-1 gap-3">
          {farklar.map((fark) => (
            <MaddeFarkKarti key={`${fark.durum}:${fark.anahtar}`} fark={fark} />
          ))}
        </ul>
        {sinirli && (
          <p className="text-muted text-sm">
            İlk {formatInteger(farklar.length)} değişen madde gösteriliyor; sayılar bütün maddeleri kapsar.
          </p>
        )}
      </div>
    </Card>
  );
}
