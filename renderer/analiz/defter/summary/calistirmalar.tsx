/*
 * Lists the saved runs of the period's book summary, or an empty state that tells how to save one.
 * The columns are defined once outside the component. In some of them the value behind the cell,
 * the drawn cell and the exported value are set separately, so a change to one doesn't carry over
 * to the others.
 */
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { BookRunDto } from '#shared/contracts/analiz/defter.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { toTurkishUpper } from '#shared/text/folding.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { moneyExport } from '../../frame/export-cells.ts';
import { useExportScope } from '../../frame/export-scope.ts';

/**
 * The whole year has a readable label; other spans are shown by their code in capitals, by Turkish
 * rules, where i becomes İ.
 */
const spanName = ({ span, spanLabel }: BookRunDto) => (span === 'yil' ? spanLabel : toTurkishUpper(span));

const COLUMNS: readonly DataColumn<BookRunDto>[] = [
  {
    id: 'surum',
    header: 'Sürüm',
    accessorFn: ({ runNo }) => runNo,
    meta: { align: 'right', exportType: 'tamsayi', alwaysShown: true },
  },
  { id: 'donem', header: 'Dönem', accessorFn: ({ periodLabel }) => periodLabel },
  { id: 'aralik', header: 'Aralık', accessorFn: spanName },
  {
    id: 'kayit',
    header: 'Kayıt',
    accessorFn: ({ entryCount }) => entryCount,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  {
    id: 'kar',
    header: 'Kâr / kazanç',
    // A number, so that 9 comes before 10, which text would reverse. Null is kept apart because
    // Number(null) is 0 and would pass an unknown profit off as zero.
    accessorFn: ({ profit }) => (profit.value === null ? null : Number(profit.value)),
    cell: ({ profit }) => <Figure value={profit} provenance={false} />,
    meta: { align: 'right', exportType: 'para', exportValue: ({ profit }) => moneyExport(profit) },
  },
  {
    id: 'zaman',
    header: 'Zaman',
    accessorFn: ({ startedAt }) => startedAt,
    // Formatted for display alone; the accessor keeps the raw time.
    cell: ({ startedAt }) => formatDateTime(startedAt),
    meta: { exportType: 'tarihsaat' },
  },
  { id: 'kullanici', header: 'Kullanıcı', accessorFn: ({ startedByName }) => startedByName ?? EMPTY_VALUE },
];

/** The summaries of the period that were kept. */
export function Calistirmalar(place: { companyId: string; periodId: string }) {
  const runs = useApiQuery('defter.calistirmalar', place);
  // Stays above the early return, as hooks must run in the same order on every render.
  const scope = useExportScope();
  // True just for a loaded, empty list. While data is undefined the table is drawn and gets the
  // query's state through tabloDurumu.
  if (runs.data?.length === 0)
    return (
      <EmptyState
        compact
        title="Bu dönem için kayıtlı çalıştırma yok"
        description="Özet sekmesindeki “Analizi kaydet” düğmesi o anki hesap özetini değiştirilemez bir sürüm olarak saklar."
      />
    );
  return (
    <Card
      title="Mizansız analiz çalıştırmaları"
      description="Her çalıştırma değiştirilemez; kayıtlar değişirse yeni sürüm oluşturun."
    >
      <DataTable
        caption="Defter özeti çalıştırmaları"
        storageKey="analiz.defter-calistirmalari"
        {...scope}
        data={runs.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(runs)}
      />
    </Card>
  );
}
