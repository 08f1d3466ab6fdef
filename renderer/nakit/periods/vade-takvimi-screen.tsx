import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { MaturityView } from '#shared/contracts/nakit/period-views.ts';
import {
  MATURITY_KIND_LABELS,
  MATURITY_RANGE_LABELS,
  MATURITY_RANGES,
  maturityRangeOf,
} from '#shared/nakit/periods/maturity-kinds.ts';
import { VADE_TAKVIMI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { CashTable, idOf, rowAction } from '../common/cash-table.tsx';
import { dateColumn, figureColumn, textColumn } from '../common/columns.tsx';
import { defaultedFilter, useCashFilters } from '../common/filters.tsx';
import { useNakitScope } from '../common/scope.ts';

type MaturityRow = MaturityView['events'][number];

const COLUMNS: readonly DataColumn<MaturityRow>[] = [
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  textColumn('tur', 'Tür', ({ kind }) => MATURITY_KIND_LABELS[kind]),
  textColumn('aciklama', 'Açıklama', ({ title }) => title, { wrap: true }),
  figureColumn<MaturityRow>(
    'tutar',
    'Tutar',
    ({ amount }) => amount,
    ({ currency }) => currency ?? 'TRY',
  ),
  {
    id: 'nakit',
    header: 'Nakit çıkışı',
    accessorFn: ({ cashOutflow }) => (cashOutflow ? 'Evet' : 'Hayır'),
    cell: ({ cashOutflow, note }) =>
      cashOutflow ? (
        <StatusBadge label="Evet" hideSymbol />
      ) : (
        <span className="text-muted" title={note ?? undefined}>
          Hayır
        </span>
      ),
  },
  textColumn('not', 'Not', ({ note }) => note),
];

export function VadeTakvimiPage() {
  const { companyId, reportParams } = useNakitScope();
  const { bankId, text, bar, bankFilter } = useCashFilters();
  const openSource = useOpenSource();
  const range = maturityRangeOf(text('aralik'));
  const calendar = useApiQuery('maturityCalendar.get', { companyId, bankId, range });
  const openRecord = ({ sources: [record] }: MaturityRow) => record && openSource(record);
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Vade Takvimi"
        description="Taksitler, ürün vadeleri, çekler, poliçeler, yenilemeler ve teminatlar; kalan tutarlarıyla."
        actions={
          <RaporAlDugmesi
            code={VADE_TAKVIMI_REPORT_CODE}
            params={{ ...reportParams, banka: bankId ?? null, aralik: range }}
            yorumSecenegi={false}
          />
        }
      />
      <CashTable
        {...tabloDurumu(calendar)}
        data={calendar.data?.events}
        columns={COLUMNS}
        getRowId={idOf}
        storageKey="nakit.vade-takvimi"
        caption="Vadeler"
        toolbar={bar(
          defaultedFilter(
            'aralik',
            'Aralık',
            MATURITY_RANGES.map((value) => ({ value, label: MATURITY_RANGE_LABELS[value] })),
            'upcoming',
          ),
          bankFilter,
        )}
        rowActions={() => [rowAction('Kaydı aç', openRecord)]}
        emptyState={
          <EmptyState
            title="Seçilen aralıkta vadesi olan kayıt yok"
            description="Takvim; kredi ürünlerinden, çeklerden, poliçelerden ve teminatlardan dolar."
            action={<Button onClick={() => openSource({ table: 'products' })}>Ürünleri aç</Button>}
          />
        }
      />
    </div>
  );
}
