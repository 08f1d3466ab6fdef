/*
 * Shows the tax calendar with its filters, the card of near deadlines, the file export and the
 * drawer that turns a deadline into a planned payment. The URL holds the filters; company, year,
 * month and tax type from there shape the query, whose answer feeds every part of the page. The
 * same choices go to the calendar file and, apart from the past toggle, to the report, so that
 * these follow what the user selected. Both the card and the table rows open the same plan form.
 */
import { CalendarDaysIcon } from 'lucide-react';
import { Notice } from '#kit/fields/notice.tsx';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { type ContractForm, useContractForm } from '#kit/form/use-contract-form.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type TaxCalendarItem,
  type TaxCalendarView,
  uyumTakvimPlanaEkle,
} from '#shared/contracts/takvim/vergi-takvimi.ts';
import { isTaxDeadline } from '#shared/parametre/tax-deadline.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { packageVersionText, phaseText, VERGI_TAKVIMI_REPORT_CODE } from '#shared/takvim/vergi/calendar.ts';
import { formatDateTime, formatMonthOrYear, MONTH_NAMES } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AttentionCard, GibUpdateButton, PhaseBadge, PlanChips, planText } from './parts.tsx';
import { useIcsAktar } from './use-ics-aktar.tsx';

/**
 * Up to this many companies are named in the cell; beyond it only their number is shown.
 */
const NAMED_FILERS = 2;

/**
 * Two filers give "A, B", three give "3 şirket verdi", and none gives an empty text.
 */
const filedText = ({ filed }: TaxCalendarItem) =>
  filed.length > NAMED_FILERS
    ? `${filed.length} şirket verdi`
    : filed.map(({ companyName }) => companyName).join(', ');

/**
 * A missing period is passed through as it is and never reaches the formatter.
 */
const periodText = ({ periodLabel }: TaxCalendarItem) => periodLabel && formatMonthOrYear(periodLabel);

const column = columnsOf<TaxCalendarItem>();
/**
 * GİB rows carry their note under the title, so the last column returns null for them and the note
 * is not shown twice. Rows from other sources do the reverse. The period column displays and
 * exports the formatted text, while its underlying value stays the raw label.
 */
const COLUMNS: readonly DataColumn<TaxCalendarItem>[] = [
  column.date('Son gün', (item) => item.dueDate),
  {
    ...column.text('Yükümlülük', (item) => item.title, { wrap: true, maxWidth: '31rem' }),
    // The tax authority tells its obligations apart by their description.
    cell: ({ title, source, note }) => (
      <div className="min-w-64 xl:min-w-120">
        {title}
        {source === 'GIB' && note && <p className="text-muted text-sm">{note}</p>}
      </div>
    ),
  },
  {
    id: 'durum',
    header: 'Durum',
    enableSorting: false,
    accessorFn: phaseText,
    cell: (item) => <PhaseBadge item={item} />,
  },
  {
    id: 'plan',
    header: 'Nakit planı',
    // The column's value is one text, with plans parted by semicolons, while the cell draws them
    // as a list. Both go through `planText`, so the wording stays the same.
    accessorFn: ({ plans }) => plans.map(planText).join('; '),
    cell: (item) => <PlanChips item={item} />,
  },
  column.text('Beyannamesi verildi', filedText, { givesWay: false }),
  column.text('Vergi türü', (item) => item.taxType),
  { ...column.text('Dönem', (item) => item.periodLabel, { exportValue: periodText }), cell: periodText },
  column.text('Kaynak', ({ sourceLabel, packageVersion }) =>
    packageVersion ? `${sourceLabel} · ${packageVersionText(packageVersion)}` : sourceLabel,
  ),
  column.text('Dayanak', (item) => item.basis),
  column.text('Not', (item) => (item.source === 'GIB' ? null : item.note)),
];

/**
 * Accepts undefined because the filters are built before the first answer arrives; the select then
 * has no choices yet.
 */
const optionsOf = (values: readonly (string | number)[] = []) =>
  values.map((value) => ({ value: String(value), label: String(value) }));

/**
 * The keys here are the names that the page reads back from the URL filters, so renaming one means
 * changing both places. Months are numbered from 1: the first name gets the value "1". Years and
 * tax types come from the view, so only values it offers can be picked.
 */
const filtersOf = (view: TaxCalendarView | undefined): FilterDefinition[] => [
  { kind: 'select', key: 'yil', label: 'Yıl', emptyLabel: 'Bu yıl', options: optionsOf(view?.years) },
  {
    kind: 'select',
    key: 'ay',
    label: 'Ay',
    emptyLabel: 'Tüm aylar',
    options: MONTH_NAMES.map((label, index) => ({ value: String(index + 1), label })),
  },
  {
    kind: 'select',
    key: 'tur',
    label: 'Vergi türü',
    emptyLabel: 'Tüm vergi türleri',
    options: optionsOf(view?.taxTypes),
  },
  { kind: 'toggle', key: 'gecmis', label: 'Geçmiş son günleri de göster' },
];

export function VergiTakvimiPage() {
  const { companyId } = useNakitScope();
  const { companies } = useAppContext();
  const { reasonFor } = usePermission();
  const [filters, setFilters] = useUrlFilters();
  // A URL filter need not be text, so anything but a string counts as no tax type.
  const taxType = typeof filters.tur === 'string' ? filters.tur : undefined;
  // The URL gives text, so "2025" becomes 2025. A missing or unreadable number turns into NaN, and
  // an empty one into 0; `|| undefined` makes both mean "not chosen".
  const choice = {
    companyId,
    taxType,
    year: Number(filters.yil) || undefined,
    month: Number(filters.ay) || undefined,
  };
  const gecmis = filters.gecmis === true;
  // `gecmis` is left out of the query on purpose of scope: past rows are in the answer either way
  // and are hidden only when the table gets its data.
  const calendar = useApiQuery('uyum.takvim', choice, { keepsLast: true });
  // Here `gecmis` has to be passed along, since the export gets the choices and not the rows
  // filtered on this page.
  const ics = useIcsAktar({ kaynak: 'vergi-takvimi', ...choice, gecmis });
  const form = useContractForm();
  const view = calendar.data;

  // Builds the form anew for each row. The company starts as the row's own, or else as the one in
  // scope; if neither is set, the user has to pick, as the field is required. An unplanned amount
  // of 125000 is handed over as the known amount, whereas 0 or none leaves it unset.
  const planForm = ({
    calendarId,
    companyId: owner,
    title,
    dueDate,
    unplannedMinor,
  }: TaxCalendarItem): ContractForm => ({
    contract: uyumTakvimPlanaEkle,
    title: 'Ödeme planına ekle',
    context: title,
    saved: 'Ödeme nakit planına eklendi.',
    // Ties the payment to its calendar row; it is sent without a field, so the user can't alter
    // it.
    fixed: () => ({ calendarId }),
    known: unplannedMinor ? { amountMinor: unplannedMinor } : undefined,
    fields: [
      {
        key: 'companyId',
        label: 'Şirket',
        kind: 'select',
        required: true,
        wide: true,
        initial: owner ?? companyId,
        options: companies.map((company) => ({ value: company.id, label: companyLabel(company) })),
      },
      { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true },
      {
        key: 'currency',
        label: 'Para birimi',
        kind: 'select',
        required: true,
        initial: 'TRY',
        options: NAMED_CURRENCIES,
      },
      { key: 'dueDate', label: 'Ödeme tarihi', kind: 'date', required: true, initial: dueDate },
      { key: 'note', label: 'Not', kind: 'textarea', wide: true },
    ],
  });
  // Shared by the card and the row action, so both open the one drawer rendered at the end of the
  // page.
  const plan = (item: TaxCalendarItem) => form.open(planForm(item));

  // The view is undefined until the first answer, hence the guards around the parts that need it.
  // The table drops `gecmis` rows unless the toggle is on. The export's company ids, in contrast,
  // are gathered from all rows of the view, from plans and filers alike, with a `Set` removing
  // repeats. Only rows that are tax deadlines offer the plan action; without the permission it
  // stays listed, with the reason given.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Vergi Takvimi"
        description="Beyan ve ödeme son günleri; nakit planındaki karşılıkları ve verilen beyannamelerle."
        actions={
          <>
            <GibUpdateButton />
            <RaporAlDugmesi
              code={VERGI_TAKVIMI_REPORT_CODE}
              params={{
                sirket: companyId ?? null,
                yil: choice.year?.toString() ?? null,
                ay: choice.month?.toString() ?? null,
                tur: taxType ?? null,
              }}
            />
          </>
        }
      />
      {view && view.overpaid.length > 0 && (
        <Notice tone="warning">
          {view.overpaid.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </Notice>
      )}
      {view && <AttentionCard view={view} onPlan={plan} />}
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-muted text-sm">
          {view &&
            `Takvimde ${formatInteger(view.totalCount)} satır var. ${view.lastGibFetch ? `GİB takviminden son satır ${formatDateTime(view.lastGibFetch)} tarihinde alındı.` : 'GİB takvimi henüz indirilmedi.'}`}
        </p>
        {ics.dugme}
      </div>
      {ics.sonuc}
      <DataTable
        {...tabloDurumu(calendar)}
        caption="Vergi takvimi"
        storageKey="uyum.vergi-takvimi"
        data={view?.items.filter(({ phase }) => gecmis || phase !== 'gecmis')}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        exportScope={view?.suzgec?.sirketAdi}
        exportCompanyIds={[
          ...new Set(
            view?.items.flatMap(({ plans, filed }) => [...plans, ...filed].map((entry) => entry.companyId)),
          ),
        ]}
        toolbar={<FilterBar filters={filtersOf(view)} values={filters} onChange={setFilters} />}
        rowActions={(item) =>
          isTaxDeadline(item)
            ? [{ label: 'Ödeme planına ekle', disabledReason: reasonFor('create', 'uyum'), onSelect: plan }]
            : []
        }
        emptyState={
          <EmptyState
            icon={CalendarDaysIcon}
            title="Bu seçimde son gün yok"
            description="Başka bir yıl ya da ay seçin veya geçmiş son günleri de gösterin."
          />
        }
      />
      {view && (
        <p className="text-muted text-sm">
          {[view.endNote, view.suzgec?.aciklama, view.note].filter(Boolean).join(' ')}
        </p>
      )}
      {form.drawer}
    </div>
  );
}
