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
  if (error) return <QueryErrorNotice error={error} what="Karşılaştırma" onRetry={() => void refetch()} />;
  if (!data) return <Skeleton aria-busy className="h-64" />;
  const { ozet, farklar, sinirli, ileti } = data;
  return (
    <Card
      title={`Sürüm ${data.onceki.surumNo} → sürüm ${data.yeni.surumNo}`}
      description={ileti}
      actions={<FarkAnahtari />}
    >
      <div data-testid="mevzuat-fark" className="grid grid-cols-1 gap-3">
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
