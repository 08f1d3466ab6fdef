/*
 * Shows due dates page by page in one table, mixing the payments of the maturity calendar with tax
 * deadlines from a second query. The filters and company make up the request, the answer goes
 * through rowsOf, which turns the deadlines of that page into rows and sorts both kinds by date.
 * The optional rowKind tells the two kinds apart afterwards, in labels, cash wording and the
 * action that opens a record. Overdue payments are named in a notice above the table.
 */
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { Pager } from '#kit/table/pager.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { MATURITY_PAGE_SIZE, type MaturityView } from '#shared/contracts/nakit/period-views.ts';
import type { TaxCalendarItem } from '#shared/contracts/takvim/vergi-takvimi.ts';
import { figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import {
  MATURITY_KIND_LABELS,
  MATURITY_RANGE_LABELS,
  MATURITY_RANGES,
  maturityRangeOf,
} from '#shared/nakit/periods/maturity-kinds.ts';
import { VADE_TAKVIMI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { isTaxDeadline } from '#shared/parametre/tax-deadline.ts';
import { listeMetni } from '#shared/rapor/degerlendirme/items.ts';
import { VERGI_TAKVIMI_PATH } from '#shared/takvim/vergi/calendar.ts';
import { formatDate } from '#shared/text/dates.ts';
import { compareText } from '#shared/text/folding.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { call } from '../../app/api/call.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useOpenSource } from '../../app/links/use-links.ts';
import { dateColumn, figureColumn, textColumn } from '../common/columns.tsx';
import { defaultedFilter, useCashFilters } from '../common/filters.tsx';
import { usePageOffset } from '../common/page-offset.ts';
import { useTaxDeadlines } from './use-tax-deadlines.ts';

type MaturityEvent = MaturityView['events'][number];
/**
 * Rows of the maturity calendar carry no rowKind, so testing it narrows the union: without it kind
 * is there to be read, with it the row came from the tax calendar and may have no company.
 */
type MaturityRow =
  | (MaturityEvent & { rowKind?: undefined })
  | (Omit<MaturityEvent, 'kind' | 'companyId'> & {
      rowKind: 'vergi' | 'yururluk';
      companyId: string | null;
    });

/** A deadline has an amount only when exactly one payment is planned for it. */
function taxRow(item: TaxCalendarItem): MaturityRow {
  const { id, dueDate, title, plans } = item;
  // With two plans no single amount, currency or company would be right, so all three stay null,
  // while cashOutflow is still true. Such a row shows no amount but says "Evet (planda)".
  const plan = plans.length === 1 ? plans[0] : undefined;
  // Decides both the row kind and the note. A date of entry into force explains that nothing is
  // payable, a deadline without a plan tells how it comes to count, and a planned deadline needs
  // no note.
  const isDue = isTaxDeadline(item);
  return {
    rowKind: isDue ? 'vergi' : 'yururluk',
    id,
    dueDate,
    title,
    companyId: plan?.companyId ?? null,
    bankId: null,
    amount: plan ? toFigureDto(figure(fromMinor(plan.amountMinor), [], { unit: 'para' })) : null,
    currency: plan?.currency ?? null,
    cashOutflow: plans.length > 0,
    note: !isDue
      ? 'Mevzuat değişikliğinin yürürlük tarihi; ödenecek bir şey yoktur.'
      : plans.length
        ? null
        : 'Vergi ödemesi nakit planına eklendiğinde nakit çıkışı olarak sayılır.',
    sources: [],
  };
}

/**
 * Only a tax deadline speaks of the plan; a date of entry into force has no rowKind 'vergi' and
 * gets the plain answer. The column's accessor and its cell both call this, so the value and the
 * shown text agree.
 */
function outflowText({ rowKind, cashOutflow }: MaturityRow): string {
  if (rowKind === 'vergi') return cashOutflow ? 'Evet (planda)' : 'Plana eklenince';
  return cashOutflow ? 'Evet' : 'Hayır';
}

/**
 * Its keys must match the rowKind values, as the "Tür" column looks the label up by them; rows
 * without a rowKind take theirs from MATURITY_KIND_LABELS.
 */
const CALENDAR_ROW_LABELS = { vergi: 'Vergi son günü', yururluk: 'Mevzuat yürürlük tarihi' } as const;

/**
 * The currency falls back to TRY when a row has none, as with a deadline that has no single plan;
 * its amount is null too.
 */
const COLUMNS: readonly DataColumn<MaturityRow>[] = [
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  textColumn('tur', 'Tür', (row) =>
    row.rowKind ? CALENDAR_ROW_LABELS[row.rowKind] : MATURITY_KIND_LABELS[row.kind],
  ),
  textColumn('aciklama', 'Açıklama', ({ title }) => title, { wrap: true, givesWay: false }),
  figureColumn<MaturityRow>(
    'tutar',
    'Tutar',
    ({ amount }) => amount,
    ({ currency }) => currency ?? 'TRY',
  ),
  {
    id: 'nakit',
    header: 'Nakit çıkışı',
    accessorFn: outflowText,
    // A row without an outflow carries its note as a tooltip, so an unplanned deadline explains
    // itself here as well as in the note column. A null note becomes undefined, which leaves the
    // attribute out.
    cell: (row) =>
      row.cashOutflow ? (
        <StatusBadge label={outflowText(row)} hideSymbol />
      ) : (
        <span className="text-muted" title={row.note ?? undefined}>
          {outflowText(row)}
        </span>
      ),
    meta: { givesWay: true },
  },
  textColumn('not', 'Not', ({ note }) => note),
];

/**
 * Limits the names in the overdue notice; the count before them is still that of the whole list.
 */
const NAMED_OVERDUE = 5;

/** Each deadline stands on one page: that whose days hold it. */
const isOnPage = (
  { dueDate }: TaxCalendarItem,
  offset: number,
  { events: [first], nextDate }: MaturityView,
) =>
  (offset === 0 || (first !== undefined && dueDate >= first.dueDate)) &&
  (nextDate === null || dueDate < nextDate);

/**
 * The first page also takes deadlines earlier than its first event, and a page without nextDate
 * those after its last. If nextDate is 10 March, a deadline of 9 March stays and one of 10 March
 * waits for the page whose first event is of that day. Events precede deadlines in the joined
 * array, and the stable sort keeps them first within a day.
 */
const rowsOf = (page: MaturityView, offset: number, taxes: readonly TaxCalendarItem[]): MaturityRow[] =>
  [...page.events, ...taxes.filter((deadline) => isOnPage(deadline, offset, page)).map(taxRow)].sort((a, b) =>
    compareText(a.dueDate, b.dueDate),
  );

export function VadeTakvimiPage() {
  const { companyId, reportParams } = useNakitScope();
  const { bankId, text, bar, bankFilter } = useCashFilters();
  const openSource = useOpenSource();
  const range = maturityRangeOf(text('aralik'));
  const chosen = { companyId, bankId, range };
  const [offset, setOffset] = usePageOffset(chosen);
  const calendar = useApiQuery('maturityCalendar.get', { ...chosen, offset }, { keepsLast: true });
  // Deadlines belong to no bank, so a bank filter switches them off, as does a missing right to
  // read 'uyum'; the hook then returns an empty list.
  const taxes = useTaxDeadlines(!usePermission().reasonFor('read', 'uyum') && !bankId, companyId);
  const page = calendar.data;
  const rows = page && rowsOf(page, offset, taxes.items);
  const overdue = page?.overdue ?? [];
  // Governs both the pager and allRows. On a single page the loaded rows are already complete;
  // otherwise allRows fetches the whole list and places the deadlines with offset 0, so none is
  // cut off at the start.
  const inPages = page && page.total > MATURITY_PAGE_SIZE;
  // Tax rows have no sources and lead to the tax calendar. Other rows open their first source, and
  // nothing happens when there is none.
  const openRecord = ({ rowKind, sources: [record] }: MaturityRow) =>
    rowKind ? openScreen(VERGI_TAKVIMI_PATH) : record && openSource(record);
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Vade Takvimi"
        description="Taksitler, ürün vadeleri, çekler, poliçeler, yenilemeler ve teminatlar; kalan tutarlarıyla."
        actions={
          <RaporAlDugmesi
            code={VADE_TAKVIMI_REPORT_CODE}
            params={{ ...reportParams, banka: bankId ?? null, aralik: range }}
          />
        }
      />
      <QueryErrorNotice error={taxes.error} what="Vergi son günleri" />
      {overdue.length > 0 && (
        <Notice tone="danger">
          {`Vadesi geçmiş ${overdue.length} ödeme var: ${listeMetni(
            overdue.map(({ title, dueDate }) => `${title} (${formatDate(dueDate)})`),
            NAMED_OVERDUE,
          )}. Listede görmek için aralıktan “${MATURITY_RANGE_LABELS.all}” seçeneğini seçin.`}
        </Notice>
      )}
      <CashTable
        {...tabloDurumu(calendar)}
        data={rows}
        columns={COLUMNS}
        getRowId={idOf}
        storageKey="nakit.vade-takvimi"
        caption="Vadeler"
        allRows={
          inPages
            ? async () =>
                rowsOf(await call('maturityCalendar.get', { ...chosen, whole: true }), 0, taxes.items)
            : undefined
        }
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
      {inPages && (
        <Pager
          offset={offset}
          shown={page.events.length}
          total={page.total}
          pageSize={MATURITY_PAGE_SIZE}
          unit="vade"
          onOffset={setOffset}
        />
      )}
    </div>
  );
}
