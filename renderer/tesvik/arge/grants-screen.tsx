/*
 * Shows how the grants allocated to a company's expenses change the deduction base, and lets the
 * user record a decision for each allocation. The page resolves the company first; the
 * reconciliation then reads its project filter and offset from the URL, fetches one page of
 * expenses and flattens it to one table line per allocation. Row actions open forms and status
 * dialogs through one shared actions object. Paging counts expenses, not table lines.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { argeIndDurumDegistir } from '#shared/contracts/tesvik/arge/centers.ts';
import { MOST_EXPENSES_AT_ONCE } from '#shared/contracts/tesvik/arge/views.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import {
  ARGE_IND_GRANT_EFFECT_LABELS,
  ARGE_IND_GRANT_ELIGIBILITY_LABELS,
  ARGE_IND_REPORT_CODE,
  type ArgeTarget,
} from '#shared/tesvik/arge/records.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { CompanyHeader } from '../kit/company-header.tsx';
import { useTesvikScope } from '../kit/scope.ts';
import { effectForm, type GrantRow } from './expense-forms.ts';

/**
 * Pairs one allocation with the expense it belongs to, because the columns and row actions need
 * values from both.
 */
interface Line {
  row: GrantRow;
  line: GrantRow['lines'][number];
}

const ofLine = columnsOf<Line>();
/**
 * Columns that read row repeat for each allocation of the same expense, so adding up the amount or
 * base columns by eye would count an expense with two grants twice. The KPI cards use the view's
 * totals instead.
 */
const COLUMNS = [
  ofLine.text('Proje', ({ row }) => row.projectCode),
  ofLine.text('Gider', ({ row }) => row.label),
  ofLine.money('Gider tutarı', ({ row }) => row.grossMinor),
  ofLine.text('Hibe', ({ line }) => line.supportLabel),
  ofLine.money('Tahsis', ({ line }) => line.resolvedMinor),
  ofLine.status(ARGE_IND_GRANT_EFFECT_LABELS, ({ line }) => line.effect, 'Tabana etkisi', {
    dogrulanmali: 'warning',
    dusulur: 'success',
    dusulmez: 'success',
  }),
  ofLine.money('Hibesiz taban', ({ row }) => row.baseWithoutGrantMinor, { givesWay: true }),
  ofLine.money('Taban', ({ row }) => row.baseWithGrantMinor),
  ofLine.text('Hibeye uygunluk', ({ row }) => ARGE_IND_GRANT_ELIGIBILITY_LABELS[row.eligibility], {
    givesWay: true,
  }),
  ofLine.text('Dayanak', ({ line }) => line.effectRef, { givesWay: true }),
];

/**
 * Wraps an integer amount in minor units in the figure shape KpiCard takes, so 120050 is shown as
 * 1200.50 in money. The status is fixed to 'kesin' and no sources are listed, so use it only for
 * sums that are settled.
 */
const money = (minor: number) =>
  ({ value: minorToDecimal(minor).toString(), status: 'kesin', unit: 'para', sources: [] }) as const;

/**
 * The key on the company remounts the reconciliation when the scope changes, so component state
 * from one company does not carry over to the next. Without a company nothing is fetched and the
 * reason is shown instead.
 */
export function ArgeIndHibePage() {
  const { companyId, companyReason } = useTesvikScope();
  return (
    <div className="grid grid-cols-1 gap-4">
      <CompanyHeader
        title="Hibe / Fon Mutabakatı"
        description="Ar-Ge giderlerine tahsis edilen hibeler ve indirim tabanına etkileri."
        code={ARGE_IND_REPORT_CODE}
      />
      {companyId ? (
        <Reconciliation key={companyId} companyId={companyId} />
      ) : (
        <ScopeNeeded description={companyReason} />
      )}
    </div>
  );
}

function Reconciliation({ companyId }: { companyId: string }) {
  const [filters, setFilters] = useUrlFilters();
  // Holds the forms and dialogs that the row actions open; they appear through actions.dialogs at
  // the end of the markup. Writing a decision is offered on each line, while the status action
  // needs both an effect row id and its version. An archived effect adds its own status action,
  // independent of the current one, so a line can carry both.
  const actions = useRecordActions<ArgeTarget>('tesvik', argeIndDurumDegistir);
  // Filter values are not necessarily strings, so anything else counts as no project and the query
  // covers them all.
  const projectId = typeof filters.proje === 'string' ? filters.proje : undefined;
  // A missing offset means the first page. Changing the project clears it, since an offset into
  // the old list could lie past the end of the new one, and paging back to 0 removes it from the
  // URL.
  const offset = Number(filters.atla ?? 0);
  const query = useApiQuery('argeInd.mutabakat', { companyId, projectId, offset });
  const view = query.data;
  // An expense with three allocations gives three lines, and one with none gives no line. The
  // pager below therefore passes view.rows.length, not the length of this array. While the view is
  // loading the result stays undefined rather than empty.
  const lines = view?.rows.flatMap((row) => row.lines.map((line): Line => ({ row, line })));
  return (
    <>
      <OkunanOzet query={query} onek="arge" kimlik="hibe" />
      {view && (
        <KpiGrid ofList className="grid-cols-4 gap-3">
          <KpiCard title="Hibe tahsisi" value={money(view.totals.allocatedMinor)} />
          <KpiCard title="Tabandaki kesinleşmiş fark" value={money(view.totals.baseDifferenceMinor)} />
          <KpiCard title="Kararı yazılmamış tahsis" value={exactCount(view.totals.unverifiedLineCount)} />
          <KpiCard title="Farkı belirsiz gider" value={exactCount(view.totals.unknownDifferenceCount)} />
        </KpiGrid>
      )}
      <RecordSection
        module="tesvik"
        title="Hibe tahsisleri"
        storageKey="tesvik.arge-hibe-mutabakati"
        query={query}
        data={lines}
        columns={COLUMNS}
        recordOf={({ line }) => ({ id: line.allocationId, companyId })}
        empty="Giderleri Tahsisler ve Çakışma Kontrolü ekranında hibelere paylaştırdığınızda burada görünür."
        toolbar={
          <FilterBar
            filters={[
              {
                kind: 'select',
                key: 'proje',
                label: 'Proje',
                emptyLabel: 'Bütün projeler',
                options: (view?.projects ?? []).map(({ id, code, title }) => ({
                  value: id,
                  label: `${code} · ${title}`,
                })),
              },
            ]}
            values={filters}
            onChange={(next) => setFilters({ ...next, atla: undefined })}
          />
        }
        rowActions={({ row, line }) => [
          actions.formAction('Kararı yaz', null, () => effectForm(companyId, row, line)),
          ...(line.effectRowId && line.effectRowVersion
            ? [
                actions.statusAction<Line>(
                  { id: line.effectRowId, version: line.effectRowVersion, companyId, status: 'aktif' },
                  'hibe-etkisi',
                  'Hibe etkisi kararı',
                  'Kararı: ',
                ),
              ]
            : []),
          ...(line.archivedEffect
            ? [
                actions.statusAction<Line>(
                  { ...line.archivedEffect, companyId, status: 'arsiv' },
                  'hibe-etkisi',
                  'Hibe etkisi kararı',
                  'Kararı: ',
                ),
              ]
            : []),
        ]}
      />
      {view && (
        <Pager
          offset={view.offset}
          shown={view.rows.length}
          total={view.total}
          pageSize={MOST_EXPENSES_AT_ONCE}
          unit="gider"
          onOffset={(next) => setFilters({ ...filters, atla: next ? String(next) : undefined })}
        />
      )}
      {view && view.issues.length + view.allocationIssues.length > 0 && (
        <Card title="Kontrol sonuçları">
          <BulletList
            items={[...new Set([...view.allocationIssues, ...view.issues].map(({ message }) => message))]}
            emptyText=""
          />
        </Card>
      )}
      {actions.dialogs}
    </>
  );
}
