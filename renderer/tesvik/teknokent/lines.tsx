// The revenues and expenses of a year, each with what was decided about it.
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { MOST_TGB_LINES_AT_ONCE } from '#shared/contracts/tesvik/teknokent/views.ts';
import { EXPENSE_KIND_LABELS, REVENUE_KIND_LABELS } from '#shared/tesvik/destek/projects.ts';
import { TGB_COST_CLASS_LABELS, TGB_TREATMENT_LABELS } from '#shared/tesvik/teknokent/records.ts';
import { SCOPE_OUTCOME_LABELS } from '#shared/tesvik/teknokent/scope.ts';
import { PERIOD_RELATION_LABELS } from '#shared/tesvik/teknokent/window.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { assessmentForm, attributionForm, type ExpenseRow, type RevenueRow } from './line-forms.ts';
import type { PartProps } from './projects-screen.tsx';

/**
 * The row type is fixed here once, so each column's reader below is checked against RevenueRow.
 */
const ofRevenue = columnsOf<RevenueRow>();
/**
 * A revenue nobody has assessed has no result, and `yok` stands in for its outcome. With `result`
 * undefined the status column reads 'yok', shows 'Değerlendirilmedi' and takes the warning tone,
 * while the reason column gets undefined. With a result whose reasons are 'A.' and 'B.' the last
 * cell reads 'A. B.'. The `yok` key has to stay in both the labels and the tones.
 */
const REVENUE_COLUMNS = [
  ofRevenue.date('Tarih', ({ revenueDate }) => revenueDate),
  ofRevenue.text('Proje', ({ projectCode }) => projectCode),
  ofRevenue.text('Gelir', ({ label }) => label),
  ofRevenue.text('Tür', ({ kind }) => REVENUE_KIND_LABELS[kind], { givesWay: true }),
  ofRevenue.money('Tutar', ({ amountMinor }) => amountMinor),
  ofRevenue.status(
    { ...SCOPE_OUTCOME_LABELS, yok: 'Değerlendirilmedi' },
    ({ result }) => result?.outcome ?? 'yok',
    'İstisna kapsamı',
    { kapsamda: 'success', kapsam_disi: 'neutral', dogrulanmali: 'warning', yok: 'warning' },
  ),
  ofRevenue.text('Neden', ({ result }) => result?.reasons.join(' '), { wrap: true, maxWidth: '26rem' }),
];

const ofExpense = columnsOf<ExpenseRow>();
/**
 * Works like the revenue columns, with `yok` for an expense that has no attribution. The class
 * cell also needs an attribution and stays without a label until there is one. The relation to the
 * project's period is read from the row itself, so it shows whether or not the expense has been
 * attributed.
 */
const EXPENSE_COLUMNS = [
  ofExpense.date('Tarih', ({ expenseDate }) => expenseDate),
  ofExpense.text('Proje', ({ projectCode }) => projectCode),
  ofExpense.text('Gider', ({ label }) => label),
  ofExpense.text('Tür', ({ kind }) => EXPENSE_KIND_LABELS[kind], { givesWay: true }),
  ofExpense.money('Tutar', ({ amountMinor }) => amountMinor),
  ofExpense.status(
    { ...TGB_TREATMENT_LABELS, yok: 'Atfedilmedi' },
    ({ attribution }) => attribution?.treatment ?? 'yok',
    'Atıf',
    { dogrudan_istisnali: 'success', ortak: 'info', vergiye_tabi: 'neutral', yok: 'warning' },
  ),
  ofExpense.text('Sınıf', ({ attribution }) => attribution && TGB_COST_CLASS_LABELS[attribution.costClass]),
  ofExpense.text('Proje süresi', ({ relation }) => PERIOD_RELATION_LABELS[relation], { givesWay: true }),
];

/** Of both lists; another choice begins at the first page. */
function LineFilters({ view, openLabel }: Pick<PartProps, 'view'> & { openLabel: string }) {
  // The choices live in the URL filters that the page reads for its query, so a change here
  // reaches both lists without a callback to the parent. The two lists share the keys `proje` and
  // `eksik`; only the toggle's wording differs. Projects are offered by `projectId`, not by the id
  // of the registration, and only while their registration is 'aktif'. In `onChange` the two
  // offsets come after the spread, so that they override any offset still held in `next`.
  const [filters, setFilters] = useUrlFilters();
  return (
    <FilterBar
      filters={[
        {
          kind: 'select',
          key: 'proje',
          label: 'Proje',
          emptyLabel: 'Bütün projeler',
          options: (view?.projects ?? [])
            .filter(({ registration }) => registration.status === 'aktif')
            .map(({ registration, code, title }) => ({
              value: registration.projectId,
              label: `${code} · ${title}`,
            })),
        },
        { kind: 'toggle', key: 'eksik', label: openLabel },
      ]}
      values={filters}
      onChange={(next) => setFilters({ ...next, gelirAtla: undefined, giderAtla: undefined })}
    />
  );
}

/**
 * What the pager needs from either list. The rows are unknown because only their number is used,
 * which lets revenues and expenses share one pager.
 */
interface Page {
  offset: number;
  total: number;
  rows: readonly unknown[];
}

/**
 * Moves one list and leaves the other where it was: `filter` names the offset to change, and the
 * remaining filters are spread back. With gelirAtla '40' and giderAtla '20', going back to the
 * start of the revenues makes gelirAtla undefined and keeps giderAtla '20'. Offset 0 is stored as
 * undefined, which the page reads as 0 again. Nothing is drawn until the page of rows has arrived.
 */
function LinePager({ page, filter }: { page: Page | undefined; filter: 'gelirAtla' | 'giderAtla' }) {
  const [filters, setFilters] = useUrlFilters();
  return (
    page && (
      <Pager
        offset={page.offset}
        shown={page.rows.length}
        total={page.total}
        pageSize={MOST_TGB_LINES_AT_ONCE}
        onOffset={(next) => setFilters({ ...filters, [filter]: next ? String(next) : undefined })}
      />
    )
  );
}

/**
 * Both lists show this text, so it has to go on naming revenues and expenses together.
 */
const EMPTY = 'Bu yıl için satır yok. Bölgeye kayıtlı projelerin gelir ve giderleri burada görünür.';

/**
 * The row's record is the revenue, but the status action works on its assessment, so that action
 * is added only once an assessment exists. The form needs the whole view besides the row, which is
 * why there are no row actions while the view is undefined. The same form function serves a first
 * assessment and a later edit.
 */
export const Revenues = ({ view, query, actions }: PartProps) => (
  <div className="grid grid-cols-1 gap-3">
    <RecordSection
      module="tesvik"
      query={query}
      title="Gelirler"
      storageKey="tesvik.teknokent-gelirler"
      data={view?.revenues.rows}
      columns={REVENUE_COLUMNS}
      recordOf={({ revenueId, companyId }) => ({ id: revenueId, companyId })}
      empty={EMPTY}
      toolbar={<LineFilters view={view} openLabel="Yalnız değerlendirilmeyenler" />}
      rowActions={(revenue) =>
        view
          ? [
              actions.formAction(revenue.assessment ? 'Değerlendirmeyi düzenle' : 'Değerlendir', null, () =>
                assessmentForm(view, revenue),
              ),
              ...(revenue.assessment
                ? [
                    actions.statusAction<RevenueRow>(
                      revenue.assessment,
                      'degerlendirme',
                      'Gelir değerlendirmesi',
                      'Değerlendirmesi: ',
                    ),
                  ]
                : []),
            ]
          : []
      }
    />
    <LinePager page={view?.revenues} filter="gelirAtla" />
  </div>
);

/**
 * Mirrors the revenues with the attribution in place of the assessment. Its form is built from the
 * expense alone, so the row actions need no check for the view. The status action again belongs to
 * the attribution and is left out when there is none.
 */
export const Expenses = ({ view, query, actions }: PartProps) => (
  <div className="grid grid-cols-1 gap-3">
    <RecordSection
      module="tesvik"
      query={query}
      title="Giderler"
      storageKey="tesvik.teknokent-giderler"
      data={view?.expenses.rows}
      columns={EXPENSE_COLUMNS}
      recordOf={({ expenseId, companyId }) => ({ id: expenseId, companyId })}
      empty={EMPTY}
      toolbar={<LineFilters view={view} openLabel="Yalnız atfedilmeyenler" />}
      rowActions={(expense) => [
        actions.formAction(expense.attribution ? 'Atfı düzenle' : 'Gideri atfet', null, () =>
          attributionForm(expense),
        ),
        ...(expense.attribution
          ? [actions.statusAction<ExpenseRow>(expense.attribution, 'atif', 'Gider atfı', 'Atfı: ')]
          : []),
      ]}
    />
    <LinePager page={view?.expenses} filter="giderAtla" />
  </div>
);
