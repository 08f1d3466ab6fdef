/*
 * Shows a company's deduction for one year and one deduction kind, split into tabs for expenses,
 * periods and indicators. The address holds the choices: the page reads year and kind from it,
 * builds a `Column`, and hands that to the year view, which adds the remaining filters and sends a
 * single query. The answer feeds whichever tab is open. Record actions are shared by the tabs as
 * well: a row or an add button opens a form through them, and their dialogs are drawn once below
 * the tabs.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { YearField } from '#kit/fields/year-field.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { type RecordActions, useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { argeIndDurumDegistir } from '#shared/contracts/tesvik/arge/centers.ts';
import { type ArgeHarcamaView, MOST_EXPENSES_AT_ONCE } from '#shared/contracts/tesvik/arge/views.ts';
import { usedValueText } from '#shared/parametre/uses.ts';
import { INDICATOR_STATE_LABELS } from '#shared/tesvik/arge/indicators.ts';
import {
  ARGE_IND_BASIS_LABELS,
  ARGE_IND_DEDUCTION_KINDS,
  ARGE_IND_DEDUCTION_LABELS,
  ARGE_IND_EXPENSE_CLASS_LABELS,
  ARGE_IND_REPORT_CODE,
  type ArgeTarget,
} from '#shared/tesvik/arge/records.ts';
import { MONTH_NAMES } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { CompanyHeader } from '../kit/company-header.tsx';
import { useTesvikScope } from '../kit/scope.ts';
import {
  type Column,
  type ExpenseRow,
  expenseClassForm,
  type IndicatorRow,
  indicatorForm,
} from './expense-forms.ts';
import { Periods } from './periods.tsx';

/**
 * `satisfies` demands at least one tab, while `as const` keeps the literal values, so the
 * comparisons with `tab` further down are type-checked. The values also appear in the address
 * under `sekme`, so renaming one affects links that were saved earlier.
 */
const TABS = [
  { value: 'giderler', label: 'Giderler' },
  { value: 'donemler', label: 'Dönem hesapları' },
  { value: 'gostergeler', label: 'Göstergeler' },
] as const satisfies readonly [Tab, ...Tab[]];

const ofExpense = columnsOf<ExpenseRow>();
/**
 * The decision column adds 'yok' to the stored decisions, for an expense without a class row. A
 * written decision comes first. Without one, a base of exactly 0 reads as 'esas_degil', because
 * the expense adds nothing whatever its class, and another base, null included, reads as 'yok' and
 * warns. A grant count of 0 is turned into null, so the column receives no value instead of a
 * zero.
 */
const EXPENSE_COLUMNS = [
  ofExpense.date('Tarih', ({ expenseDate }) => expenseDate),
  ofExpense.text('Proje', ({ projectCode }) => projectCode),
  ofExpense.text('Gider', ({ label }) => label),
  ofExpense.money('Tutar', ({ amountMinor }) => amountMinor),
  ofExpense.text('Sınıf', ({ classRow }) => classRow && ARGE_IND_EXPENSE_CLASS_LABELS[classRow.expenseClass]),
  ofExpense.status(
    { ...ARGE_IND_BASIS_LABELS, yok: 'Sınıflandırılmadı' },
    ({ classRow, baseMinor }) => classRow?.deductionBasis ?? (baseMinor === 0 ? 'esas_degil' : 'yok'),
    'Karar',
    { esas: 'success', esas_degil: 'neutral', belirsiz: 'warning', yok: 'warning' },
  ),
  ofExpense.money('Tabana giren', ({ baseMinor }) => baseMinor),
  ofExpense.count('Hibe', ({ grants }) => grants.length || null, { givesWay: true }),
  ofExpense.text('Eksik', ({ notes }) => notes.join(' '), { givesWay: true }),
];

const ofIndicator = columnsOf<IndicatorRow>();
/**
 * Null passes through unformatted, which keeps "not entered" apart from zero: the string '0' is
 * not empty, so it is formatted like other values.
 */
const valueText = (value: string | null) => value && usedValueText(value);
/**
 * Increase, state and note are read from the `result` that arrives with the row; nothing is
 * calculated here. An unmet condition is neutral because it is a settled outcome, while the two
 * states that still lack something warn.
 */
const INDICATOR_COLUMNS = [
  ofIndicator.text('Gösterge', ({ label }) => label),
  ofIndicator.text('Kod', ({ code }) => code, { givesWay: true }),
  ofIndicator.text('Önceki yıl', ({ previousValue }) => valueText(previousValue), { align: 'right' }),
  ofIndicator.text('Cari yıl', ({ currentValue }) => valueText(currentValue), { align: 'right' }),
  ofIndicator.percent('Artış', ({ result }) => result.increase),
  ofIndicator.status(INDICATOR_STATE_LABELS, ({ result }) => result.state, 'Şart', {
    saglandi: 'success',
    saglanmadi: 'neutral',
    belirsiz: 'warning',
    eksik: 'warning',
  }),
  ofIndicator.text('Açıklama', ({ result }) => result.note, { wrap: true, maxWidth: '26rem' }),
];

/**
 * The query lives in `YearView`, so nothing is asked for until a company is known. The header
 * stays in place meanwhile, and year and kind can already be chosen.
 */
export function ArgeIndHarcamaPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  // The address can hold any text, so `kol` is looked up among the known kinds instead of being
  // cast. An unknown or absent value falls back to 'arge'.
  const kind = ARGE_IND_DEDUCTION_KINDS.find((known) => known === filters.kol) ?? 'arge';
  const { period } = useAppContext();
  // The address wins, then the app's period, then today's year. `||` is needed because `Number`
  // gives NaN for absent or unreadable text, which `??` would let through: '2025' gives 2025,
  // 'abc' moves on to the period.
  const year = Number(filters.yil) || period?.year || new Date().getFullYear();
  /** Another year or column has other months and pages. */
  const choose = (next: { kol?: string; yil?: string }) =>
    setFilters({ sekme: filters.sekme, kol: filters.kol, yil: filters.yil, ...next });
  // The key joins company, year and kind, so changing one of them mounts a new `YearView` and the
  // state of its hooks starts afresh. `choose` supports this by passing on only tab, kind and
  // year: a month filter of '2025-03' would match nothing in 2024.
  return (
    <div className="grid grid-cols-1 gap-4">
      <CompanyHeader
        title="Ar-Ge İndirimi Hesabı"
        description="Yılın Ar-Ge ve tasarım giderleri, indirim hakkı, kullanılan ve devreden tutar."
        choice={
          <div className="flex flex-wrap items-end gap-3">
            <YearField value={year} onChange={(yil) => choose({ yil: String(yil) })} />
            <SelectField
              className="w-48"
              label="İndirim kolu"
              value={kind}
              onChange={(kol) => choose({ kol })}
              options={labelOptions(ARGE_IND_DEDUCTION_LABELS)}
            />
          </div>
        }
        code={ARGE_IND_REPORT_CODE}
        params={{ yil: String(year), kol: kind }}
      />
      {companyId ? (
        <YearView key={`${companyId} ${year} ${kind}`} column={{ companyId, year, kind }} />
      ) : (
        <ScopeNeeded description={companyReason} />
      )}
    </div>
  );
}

/**
 * One query serves the three tabs. The tab is not among its arguments, so switching tabs does not
 * ask for different data.
 */
function YearView({ column }: { column: Column }) {
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  // Held above the tabs, so the dialogs stay mounted when the content of a tab is swapped.
  const actions = useRecordActions<ArgeTarget>('tesvik', argeIndDurumDegistir);
  // Filter values may also be booleans, as with the `eksik` toggle. Only a string is passed on;
  // anything else becomes undefined and does not narrow the query.
  const text = (key: string) => (typeof filters[key] === 'string' ? filters[key] : undefined);
  const query = useApiQuery('argeInd.harcama', {
    ...column,
    month: text('ay'),
    projectId: text('proje'),
    onlyOpen: filters.eksik === true,
    offset: Number(filters.atla ?? 0),
  });
  const view = query.data;
  const section = { module: 'tesvik', query } as const;
  return (
    <>
      <OkunanOzet query={query} onek="arge" kimlik="harcama" />
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'giderler' && <Expenses {...{ column, view, query, actions }} />}
        {tab === 'donemler' && <Periods {...{ column, view, query, actions }} />}
        {tab === 'gostergeler' && (
          <RecordSection
            {...section}
            title="Göstergeler"
            storageKey="tesvik.arge-gostergeler"
            data={view?.indicators}
            columns={INDICATOR_COLUMNS}
            recordOf={(indicator) => indicator}
            add={{ label: 'Gösterge ekle', run: () => actions.open(indicatorForm(column)) }}
            empty="İlave indirimin bağlı olduğu göstergeyi karar metninden ekleyin."
            rowActions={(indicator) => [
              actions.formAction('Düzenle', indicator, () => indicatorForm(column, indicator)),
              actions.statusAction(indicator, 'gosterge', indicator.label),
            ]}
          />
        )}
      </TabBar>
      {actions.dialogs}
    </>
  );
}

/**
 * Takes the whole view as its props, which is why callers spread it. The figures come from the
 * summary and not from adding up `rows`, since those hold just one page of expenses.
 */
const BaseFigures = ({ summary }: ArgeHarcamaView) => (
  <KpiGrid ofList className="grid-cols-3 gap-3">
    <KpiCard title="İndirime esas harcama" value={summary.base} />
    <KpiCard title="Bu koldaki gider" value={exactCount(summary.rowCount)} />
    <KpiCard title="Tutarı belirsiz gider" value={exactCount(summary.unknownCount)} />
  </KpiGrid>
);

/**
 * A class shows its amount as soon as one of its expenses has a known one. With 3 expenses and 1
 * unknown the known part is printed; with 3 of 3 unknown the waiting text appears, so that a sum
 * of nothing is not read as a real zero.
 */
const BaseByClass = ({ summary: { byClass } }: ArgeHarcamaView) => (
  <Ayrinti baslik="Sınıflara göre">
    <PlainTable
      caption="İndirime esas harcamanın sınıfları"
      headers={['Harcama sınıfı', 'Gider sayısı', 'Tutarı belirsiz', 'Tabana giren']}
    >
      {byClass.map(({ classCode, label, rowCount, unknownCount, baseMinor }) => (
        <tr key={classCode} className="tabular-nums">
          <th scope="row">{label}</th>
          <td>{formatInteger(rowCount)}</td>
          <td>{formatInteger(unknownCount)}</td>
          <td>{unknownCount < rowCount ? formatMoneyMinor(baseMinor) : BILGI_BEKLENIYOR}</td>
        </tr>
      ))}
    </PlainTable>
  </Ayrinti>
);

export interface PartProps {
  column: Column;
  /**
   * Undefined until the query has answered, so a tab has to render without it.
   */
  view: ArgeHarcamaView | undefined;
  /**
   * Derived from the props of `RecordSection`, so the two cannot drift apart.
   */
  query: Parameters<typeof RecordSection>[0]['query'];
  actions: RecordActions<ArgeTarget>;
}

/**
 * The status action concerns the class row, not the expense. It uses the current class or, failing
 * that, the archived one, and `flatMap` yields no action when there is neither. An expense whose
 * class is archived therefore offers both writing a class and changing the status of the old one.
 */
function Expenses({ column, view, query, actions }: PartProps) {
  // Filters and page position share the address. A changed filter clears `atla`, because an offset
  // of 200 could lie past the end of a shorter list. The pager keeps the filters and writes offset
  // 0 as undefined, so the first page leaves no trace. Month values are padded, '2025-01' to
  // '2025-12', and reach the query as `month`.
  const [filters, setFilters] = useUrlFilters();
  return (
    <div className="grid grid-cols-1 gap-3">
      {view && <BaseFigures {...view} />}
      {view && view.summary.byClass.length > 0 && <BaseByClass {...view} />}
      <RecordSection
        module="tesvik"
        query={query}
        title="Giderler"
        storageKey="tesvik.arge-giderler"
        data={view?.rows}
        columns={EXPENSE_COLUMNS}
        recordOf={({ expenseId }) => ({ id: expenseId, companyId: column.companyId })}
        empty="Projeler ekranında giderleri kaydedin, projenin yararlanıcı yolunu merkezler ekranında belirleyin."
        toolbar={
          <FilterBar
            filters={[
              {
                kind: 'select',
                key: 'ay',
                label: 'Ay',
                emptyLabel: 'Bütün yıl',
                options: MONTH_NAMES.map((label, index) => ({
                  value: `${column.year}-${String(index + 1).padStart(2, '0')}`,
                  label,
                })),
              },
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
              { kind: 'toggle', key: 'eksik', label: 'Yalnız eksik olanlar' },
            ]}
            values={filters}
            onChange={(next) => setFilters({ ...next, atla: undefined })}
          />
        }
        rowActions={(expense) => [
          actions.formAction(expense.classRow ? 'Sınıfını düzenle' : 'Sınıfını yaz', null, () =>
            expenseClassForm(column, expense),
          ),
          ...[expense.classRow ?? expense.archivedClass].flatMap((row) =>
            row ? actions.statusAction<ExpenseRow>(row, 'gider-sinifi', 'Harcama sınıfı', 'Sınıfı: ') : [],
          ),
        ]}
      />
      {view && (
        <Pager
          offset={view.offset}
          shown={view.rows.length}
          total={view.total}
          pageSize={MOST_EXPENSES_AT_ONCE}
          onOffset={(next) => setFilters({ ...filters, atla: next ? String(next) : undefined })}
        />
      )}
    </div>
  );
}
