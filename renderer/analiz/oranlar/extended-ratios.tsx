import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { AdvancedRatiosView } from '#shared/contracts/oran/analiz-gelismis.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { withPossessive } from '#shared/text/suffixes.ts';
import { DonemGorunumAnahtari } from '../donem-gorunumu/donem-gorunum-anahtari.tsx';
import { useDonemGorunumu } from '../donem-gorunumu/donem-gorunumu.ts';
import { inPeriodView, RatioCardGrid } from './ratio-card.tsx';

const MAP_HEIGHT = 420;

const DUVENKA_COLUMNS: readonly DataColumn<AdvancedRatiosView['duvenkaMap'][number]>[] = [
  {
    id: 'duvenka',
    header: 'Duvenka formülü',
    accessorFn: ({ duvenka }) => duvenka,
    cell: ({ duvenka }) => <span className="font-mono text-xs">{duvenka}</span>,
    meta: { wrap: true },
  },
  { id: 'zv', header: 'Zevra karşılığı', accessorFn: ({ zvName }) => zvName ?? EMPTY_VALUE },
  {
    id: 'ext',
    header: 'Eklenen ek oran',
    accessorFn: ({ extName }) => extName ?? EMPTY_VALUE,
    cell: ({ extName }) =>
      extName ? (
        <StatusBadge tone="accent" label={extName} hideSymbol />
      ) : (
        <span className="text-muted">{EMPTY_VALUE}</span>
      ),
  },
  {
    id: 'not',
    header: 'Fark notu',
    accessorFn: ({ note }) => note ?? '',
    cell: ({ note }) => <span className="text-xs">{note ?? EMPTY_VALUE}</span>,
    meta: { wrap: true },
  },
];

export function ExtendedRatiosSection({ view: { run, ratios, duvenkaMap } }: { view: AdvancedRatiosView }) {
  const [gorunum] = useDonemGorunumu();
  const calculated = ratios.filter(({ value }) => value.value !== null).length;
  return (
    <>
      <Notice>
        {`Bu ${ratios.length} ek oran, Duvenka formül kütüphanesinde olup Zevra’nın 28 oranında bulunmayan formüllerden ve gelişmiş analiz göstergelerinden oluşur; ${ratios.length} ek oranın ${withPossessive(calculated)} hesaplandı. 28 oran, sağlık puanı ve kayıtlı yorumlar değişmez; ek oranlar yalnız bu sekmede ve Genel Değerlendirme bölümlerinde görünür.`}
      </Notice>
      <DonemGorunumAnahtari runId={run.id} />
      <RatioCardGrid cards={ratios.map((card) => inPeriodView(card, gorunum))} runId={run.id} />
      <Card
        title="Duvenka formül farkı"
        description="Duvenka formül kütüphanesindeki her formülün Zevra’daki karşılığı. Mevcut oranlar değiştirilmedi; karşılığı olmayanlar ek oran olarak eklendi."
      >
        <DataTable
          caption="Duvenka formül farkı"
          storageKey="analiz.oranlar.duvenka"
          exportScope={`Dönem: ${run.periodLabel}`}
          maxHeight={MAP_HEIGHT}
          data={duvenkaMap}
          columns={DUVENKA_COLUMNS}
          getRowId={({ duvenka }) => duvenka}
        />
      </Card>
    </>
  );
}
