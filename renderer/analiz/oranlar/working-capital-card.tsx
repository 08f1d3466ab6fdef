/*
 * Renders working capital figures as a table with comments beneath it, and widens the table with a
 * previous and a difference column when there is an earlier figure to compare with.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { AdvancedRatiosView } from '#shared/contracts/oran/analiz-gelismis.ts';
import { FigureCell, FigureTable } from '../frame/figure-table.tsx';
import { OfComparedRun } from '../frame/statement-trace.tsx';

const TITLE = 'Çalışma sermayesi ve nakit döngüsü';

export function WorkingCapitalCard({
  data: { items, previousLabel, comments },
}: {
  data: AdvancedRatiosView['workingCapital'];
}) {
  // One item with a previous figure is enough to widen the whole table. The headers and the cells
  // of each row test this same flag, so they stay aligned: four columns with a comparison, two
  // without. An item that has no previous figure of its own still gets its cell in a widened
  // table.
  const compared = items.some(({ previous }) => previous);
  return (
    <Card
      title={TITLE}
      description="Tahsil, stok ve ödeme süreleri ile nakit dönüşüm süresi 28 oranlık analizden aynen alınır; ticari işletme sermayesi ihtiyacı ve günlük nakit etkileri eklenir."
    >
      <FigureTable
        caption={TITLE}
        className="[&_table]:min-w-140"
        headers={compared ? ['Gösterge', previousLabel ?? 'Önceki', 'Cari', 'Fark'] : ['Gösterge', 'Cari']}
      >
        {items.map(({ code, label, value, previous, change, reused }) => (
          <tr key={code}>
            <th scope="row">
              {label}
              {reused && (
                <StatusBadge
                  label="28 orandan"
                  description="Kayıtlı analizdeki oran yeniden kullanıldı; yeniden hesaplanmadı."
                  hideSymbol
                  className="ml-2 h-5"
                />
              )}
            </th>
            {compared && (
              <OfComparedRun>
                <FigureCell value={previous} />
              </OfComparedRun>
            )}
            <FigureCell value={value} />
            {compared && <FigureCell value={change} />}
          </tr>
        ))}
      </FigureTable>
      <BulletList items={comments} emptyText="Yorum yok." />
    </Card>
  );
}
