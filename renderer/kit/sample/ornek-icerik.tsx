/*
 * Queries the sample view of one screen and lays it out from top to bottom. The company line, the
 * points to heed, the indicators and the table appear only if the answer has them, while the
 * verdict, the steps towards one's own data and the source line are drawn each time. Two helpers
 * below draw the indicators and the table.
 */
import type { OrnekGorunum } from '#shared/contracts/sirket/ornek.ts';
import type { OrnekEkran } from '#shared/sirket/ornek/screens.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { BulletList } from '../fields/bullet-list.tsx';
import { QueryErrorNotice } from '../messages/query-error-notice.tsx';
import { Skeleton } from '../primitives/surface.tsx';
import { DataTable } from '../table/data-table.tsx';

/** The sample company's view of a screen: a verdict, what to heed, the figures and the way to one's own. */
export function OrnekIcerik({ ekran }: { ekran: OrnekEkran }) {
  const { data, error, refetch, isPending } = useApiQuery('ornek.gorunum', { ekran });
  // Both early returns must come before the destructuring below: `data` is there only once the
  // query is neither pending nor failed.
  if (isPending) return <Skeleton className="h-64" />;
  if (error) return <QueryErrorNotice error={error} what="Örnek görünüm" onRetry={refetch} />;
  const { sirket, donem, degerlendirme, gostergeler, tablo, kaynak } = data;
  return (
    <div className="grid gap-4">
      {sirket && <p className="font-medium text-sm">{[sirket, donem].filter(Boolean).join(' · ')}</p>}
      <p>{degerlendirme.yargi}</p>
      {degerlendirme.dikkat.length > 0 && <BulletList items={degerlendirme.dikkat} emptyText="" />}
      {gostergeler.length > 0 && <Indicators gostergeler={gostergeler} />}
      {tablo && <SampleTable {...tablo} />}
      <section className="grid gap-2">
        <h3 className="font-semibold">Kendi verinizle görmek için</h3>
        <BulletList items={degerlendirme.yol} emptyText="" />
      </section>
      <p className="text-muted text-xs">{kaynak}</p>
    </div>
  );
}

/**
 * `ad` serves as the React key, so names must differ within one view. The caller leaves this out
 * for an empty list.
 */
function Indicators({ gostergeler }: Pick<OrnekGorunum, 'gostergeler'>) {
  return (
    <dl className="grid grid-cols-3 gap-3">
      {gostergeler.map(({ ad, deger, not }) => (
        <div key={ad} className="grid content-start gap-1 rounded-md border bg-sunken px-3 py-2">
          <dt className="text-muted text-sm">{ad}</dt>
          <dd className="font-semibold text-lg tabular-nums">{deger}</dd>
          {not && <dd className="text-muted text-xs">{not}</dd>}
        </div>
      ))}
    </dl>
  );
}

/**
 * Cells belong to columns by position, so each row must follow the order of `kolonlar`. Rows carry
 * no id: their joined cells stand in for one, which tells rows apart only if they differ in some
 * cell. Column names serve as ids and must differ too.
 */
function SampleTable({ baslik, kolonlar, satirlar }: NonNullable<OrnekGorunum['tablo']>) {
  return (
    <DataTable<string[]>
      caption={baslik}
      data={satirlar}
      getRowId={(satir) => satir.join('\n')}
      columns={kolonlar.map((kolon, index) => ({
        id: kolon,
        header: kolon,
        // The second column has index 1 and so reads 'b' from ['a', 'b'].
        accessorFn: (satir) => satir[index],
      }))}
      exportable={false}
      maxHeight="none"
    />
  );
}
