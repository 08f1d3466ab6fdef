/*
 * Shows how old the open balances of counterparties are, spread over age buckets, for a whole
 * company or for one customer. The ledger choice, date, direction and account group form one
 * request; search, page and sort order are added to it for the list, and the dialog of open items
 * narrows the same request to one account. Paging, searching and sorting are done by the report
 * and not in the table, so the totals in the footer come from the answer. A row leads on to its
 * open items, to the customer's file or to the dialog that links it to a customer.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { useSettled } from '#kit/fields/use-settled.ts';
import { Figure } from '#kit/figures/figure.tsx';
import type { FigureRecord } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterValues } from '#kit/page/filter-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { Pager } from '#kit/table/pager.tsx';
import { rowAction } from '#kit/table/row-actions.ts';
import { usePageOrder } from '#kit/table/sorting.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { ACCOUNT_GROUP_MESSAGE, ACCOUNT_GROUP_PATTERN } from '#shared/belge/muavin/groups.ts';
import type { AgingRow } from '#shared/contracts/musteri/ledger-reports.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import {
  AGING_BUCKETS,
  AGING_DIRECTION_LABELS,
  AGING_PAGE_SIZE,
  AGING_USUAL_GROUPS,
  type AgingDirection,
} from '#shared/musteri/muavin/aging.ts';
import { CARI_YASLANDIRMA_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { joinFacts, NoteLines } from '../common/actions.tsx';
import { useOpenCustomer } from '../dosya/customer-form.ts';
import { Controls, lastKnownDay, useLedgerChoice } from './ledger-choice.tsx';
import { LinkDialog } from './link-dialog.tsx';

type Request = OperationInput<'musteri.agingReport'>;

/**
 * Asks the report again with the parent's request plus the code of the row, so the items belong to
 * the same ledger, date and direction as the balance that was opened.
 */
function OpenItemsDialog({ request, row, onClose }: { request: Request; row: AgingRow; onClose(): void }) {
  const aging = useApiQuery('musteri.agingReport', { ...request, counterpartyCode: row.key });
  // The request names a single account, so its row is the first. No report or no row gives an
  // empty list.
  const items = aging.data?.report?.rows[0]?.openItems ?? [];
  const column = columnsOf<AgingRow['openItems'][number]>(() => aging.data?.batch?.currency ?? null);
  // The note compares the items received with the count in the row of the list: with 250 open
  // items and 200 received it says that the oldest 200 are shown. It waits for the answer, or it
  // would speak of 0 items during loading.
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title="Açık kalemler"
      description={joinFacts(row.key, row.name)}
    >
      <DataTable
        {...tabloDurumu(aging)}
        data={items}
        getRowId={({ entryId }) => entryId}
        caption="Açık kalemler"
        maxHeight="55vh"
        exportScope={row.name}
        exportCompanyIds={[request.companyId]}
        columns={[
          column.date('Tarih', ({ txDate }) => txDate),
          column.text('Belge no', ({ documentNo }) => documentNo),
          column.text('Açıklama', ({ description }) => description),
          column.money('Tutar', ({ originalMinor }) => originalMinor),
          column.money('Kalan', ({ remainingMinor }) => remainingMinor),
          column.count('Yaş (gün)', ({ ageDays }) => ageDays),
        ]}
        emptyState={
          <EmptyState
            compact
            title="Açık kalem yok"
            description="Cari ters bakiye veriyor: avans ya da fazla ödeme."
          />
        }
      />
      {aging.data && items.length < row.openItemCount && (
        <NoteLines
          notes={[
            `${formatInteger(row.openItemCount)} açık kalemin en eski ${formatInteger(items.length)} tanesi gösteriliyor.`,
          ]}
        />
      )}
    </WideDialog>
  );
}

const SEARCH = [{ kind: 'search', key: 'ara', label: 'Cari kodu veya unvanı' }] as const;
const TYPING_PAUSE_MS = 400;

/**
 * One constant for the heading, the sort code and the footer, which find each other by this text.
 */
const BALANCE_COLUMN = 'Açık bakiye';

/** They give way in a small window: the report is there for the oldest debts. */
const RECENT_BUCKETS = 3;

/** What the amounts leave of the window. */
const NAME_WIDTH = 'clamp(8.5rem, 100vw - 71.5rem, 18rem)';

/** Six amounts stand beside the balance, all of them estimates: whole lira tell enough and fit. */
const BucketAmount = ({ value }: { value: FigureRecord }) => <Figure value={value} format="integer" />;

/**
 * Gives the columns without footers. AgingView adds the totals on each render, so this result
 * depends on the currency alone and can be memoised.
 */
function agingColumns(currency: string): DataColumn<AgingRow>[] {
  const column = columnsOf<AgingRow>(() => currency);
  return [
    column.text('Cari kodu', ({ key }) => key),
    {
      ...column.text('Unvan', ({ name }) => name),
      // A long name is cut to one line by the fixed width; the title attribute still gives it in
      // full.
      cell: ({ name }) => (
        <span title={name} className="block truncate" style={{ maxWidth: NAME_WIDTH }}>
          {name}
        </span>
      ),
    },
    column.figure(BALANCE_COLUMN, ({ balance }) => balance),
    ...AGING_BUCKETS.map(({ label }, index) => {
      // Buckets are matched by position, so the rows must list them in the order of AGING_BUCKETS.
      // An amount of '0' becomes null and leaves the cell empty, which lets the real debts stand
      // out.
      const amountOf = ({ buckets }: AgingRow) =>
        buckets[index]?.amount.value === '0' ? null : buckets[index]?.amount;
      // The cell replaces the one made by column.figure to show whole lira, while the column's
      // value stays the exact amount. Only the buckets at index 0, 1 and 2 give way.
      return {
        ...column.figure(label, amountOf, { givesWay: index < RECENT_BUCKETS }),
        cell(row: AgingRow) {
          const amount = amountOf(row);
          return amount && <BucketAmount value={amount} />;
        },
      };
    }),
    column.date('En eski açık kalem', ({ oldestOpenDate }) => oldestOpenDate, { givesWay: true }),
    column.text('Müşteri dosyası', ({ linkedCustomer }) => linkedCustomer?.title),
  ];
}

/**
 * Maps a column's heading to the sort code that the report is sent as sira. The keys must equal
 * the headings in agingColumns; a column without an entry, such as "Müşteri dosyası", has no code
 * to sort by.
 */
const ORDERS: Readonly<Record<string, string>> = {
  'Cari kodu': 'kod',
  Unvan: 'unvan',
  [BALANCE_COLUMN]: 'bakiye',
  'En eski açık kalem': 'enEski',
  ...Object.fromEntries(AGING_BUCKETS.map(({ label, code }) => [label, code])),
};

/** The aging of a company's counterparties, or of one customer's codes. */
export function AgingView({
  companyId,
  customerId,
  firstStep,
  firstDirection = 'alacak',
}: {
  companyId: string;
  /**
   * When set, the view belongs to one customer's file: the account group starts empty, so that all
   * of his codes show, and the report button is left out.
   */
  customerId?: string;
  /**
   * Offered when the report itself gives a reason for having no result, not when an entry on the
   * screen is wrong.
   */
  firstStep?: ReactNode;
  firstDirection?: AgingDirection;
}) {
  const { period, choice, field } = useLedgerChoice(companyId);
  // Undefined until the user picks a date. Till then the date follows the chosen period;
  // afterwards the picked one stays, even if the period changes.
  const [typedDate, setDate] = useState<string>();
  const [direction, setDirection] = useState(firstDirection);
  // What one customer owes may stand among his notes or the disputed claims.
  const usualGroup = (of: AgingDirection) => (customerId ? '' : AGING_USUAL_GROUPS[of]);
  const [group, setGroup] = useState(usualGroup(firstDirection));
  // The whole row is kept and not just its key, because the dialog needs its name and its count of
  // open items.
  const [opened, setOpened] = useState<AgingRow | null>(null);
  const [linking, setLinking] = useState<AgingRow | null>(null);
  const { reasonFor } = usePermission();
  const openCustomer = useOpenCustomer();
  const date = typedDate ?? lastKnownDay(period);
  const accountPrefix = group.trim();
  // The date is judged first, then the trimmed group, so a stray space around the group does no
  // harm. The same text stops the query, disables the report button and stands in for the table.
  const problem = !isIsoDate(date)
    ? 'Rapor tarihini seçin.'
    : ACCOUNT_GROUP_PATTERN.test(accountPrefix)
      ? null
      : ACCOUNT_GROUP_MESSAGE;
  const { periods } = useAppContext();
  // The ledger of the top bar's period can't tell of a day before it.
  const earlier =
    period &&
    date < period.startDate &&
    periods.find(({ startDate, endDate }) => startDate <= date && date <= endDate);
  // ISO dates compare correctly as text. For a period that starts on 2025-01-01, the date
  // 2024-11-30 is earlier, so the period that contains that day is used. If no period contains it,
  // the chosen one stays.
  const periodId = earlier ? earlier.id : choice.periodId;
  // periodId must come after the spread, since it replaces the one inside choice.
  const request = { ...choice, periodId, asOf: date, direction, accountPrefix, customerId };
  // The request as text identifies the list: two renders with the same entries give the same
  // string, although the object is new each time.
  const list = JSON.stringify(request);
  const [search, setSearch] = useState<FilterValues>({});
  // The field shows each key at once, but the query only sees the text after typing has paused for
  // 400 ms.
  const ara = useSettled(typeof search.ara === 'string' ? search.ara : '', TYPING_PAUSE_MS);
  const searched = `${list}${ara}`;
  // The offset is stored with the list and search it was set for.
  const [page, setPage] = useState({ of: '', offset: 0 });
  // An offset counts only for its own list. After paging to 50, a new search makes the texts
  // differ and the offset is 0 in that same render, so no query goes out for page 50 of a shorter
  // list. Returning to the former search brings its page back.
  const offset = page.of === searched ? page.offset : 0;
  const { order, pageOrder } = usePageOrder(ORDERS);
  // The old rows stay on screen only while the request is the same. The closing brace is cut from
  // list because the query's object goes on with ara, offset and sira after the same fields; so
  // request has to be spread first here. With another date or ledger the text isn't found, and the
  // old amounts are not shown under the new entries.
  const aging = useApiQuery(
    'musteri.agingReport',
    { ...request, ara, offset, sira: order },
    {
      enabled: !problem,
      // Another page or search of the same list replaces the last one once it is there.
      placeholderData: (last, lastQuery) =>
        JSON.stringify(lastQuery?.queryKey ?? '').includes(list.slice(0, -1)) ? last : undefined,
    },
  );
  const { report, batch, reason, note } = aging.data ?? {};
  // Rests on rowCount and not on foundCount, which the pager counts, so the search box is not tied
  // to the number of hits.
  const paged = report && report.rowCount > AGING_PAGE_SIZE;
  const currency = batch?.currency ?? 'TRY';
  const columns = useMemo(() => agingColumns(currency), [currency]);
  /** The total is that of all pages, so a page that is exported goes without it. */
  const withTotal = (column: DataColumn<AgingRow>, total: FigureDto, footer: ReactNode) => ({
    ...column,
    footer,
    meta: { ...column.meta, ...(!paged && { exportTotal: { value: total.value, status: total.status } }) },
  });
  // Changing the direction also puts the group back to the usual one for that direction, or to
  // empty in a customer's file, over whatever was typed. Any value other than 'borc' counts as
  // 'alacak'.
  function turn(value: string): void {
    const next = value === 'borc' ? 'borc' : 'alacak';
    setDirection(next);
    setGroup(usualGroup(next));
  }

  // A bucket's footer is found by comparing the label in totals with the column's id, so both must
  // be the same text; a column without a match keeps no total. The row action depends on the link:
  // a linked row opens the customer's file, an unlinked one offers linking and is given the reason
  // if the user lacks the right to create. An empty table names the search as the cause only if
  // there is one.
  return (
    <div className="grid min-w-0 gap-4">
      <Controls>
        {field}
        <DateField className="w-36" label="Rapor tarihi" value={date} onChange={setDate} />
        <SelectField
          className="w-32"
          label="Yön"
          options={labelOptions(AGING_DIRECTION_LABELS)}
          value={direction}
          onChange={turn}
        />
        <TextField
          className="w-28"
          label="Hesap grubu"
          placeholder="Tümü"
          value={group}
          onChange={setGroup}
        />
        {!customerId && (
          <RaporAlDugmesi
            code={CARI_YASLANDIRMA_REPORT_CODE}
            disabledReason={problem}
            params={{
              sirket: companyId,
              tarih: date,
              yon: direction,
              hesap: accountPrefix,
              yukleme: choice.batchId,
              para: choice.para,
            }}
          />
        )}
      </Controls>
      {report && (
        <KpiGrid ofList>
          <KpiCard
            title="Açık bakiye"
            value={report.totalBalance}
            currency={currency}
            subtitle={`${formatInteger(report.rowCount)} cari`}
          />
          <KpiCard
            title="Avans ve fazla ödeme"
            value={report.totalUnapplied}
            currency={currency}
            subtitle="Açık bakiyeden düşülmüştür."
          />
        </KpiGrid>
      )}
      {problem || reason ? (
        <EmptyState
          title="Yaşlandırma yapılamadı"
          description={problem ?? reason}
          action={!problem && firstStep}
        />
      ) : (
        <DataTable<AgingRow>
          {...tabloDurumu(aging)}
          data={report?.rows}
          getRowId={({ key }) => key}
          caption="Cari yaşlandırma"
          storageKey="musteri.yaslandirma"
          pageOrder={pageOrder}
          exportScope={joinFacts(batch?.fileName, formatDate(date), currency)}
          exportCompanyIds={[companyId]}
          columns={columns.map((column) => {
            const bucket = report?.totals.find(({ label }) => label === column.id);
            if (bucket) return withTotal(column, bucket.amount, <BucketAmount value={bucket.amount} />);
            return report && column.id === BALANCE_COLUMN
              ? withTotal(
                  column,
                  report.totalBalance,
                  <Figure value={report.totalBalance} currency={currency} />,
                )
              : column;
          })}
          toolbar={paged && <FilterBar filters={SEARCH} values={search} onChange={setSearch} />}
          onRowOpen={setOpened}
          rowActions={({ linkedCustomer }) => [
            rowAction('Açık kalemleri göster', setOpened),
            linkedCustomer
              ? rowAction('Müşteri dosyasını aç', () => openCustomer(linkedCustomer.id))
              : rowAction('Müşteriye bağla', setLinking, reasonFor('create', 'musteri')),
          ]}
          emptyState={
            <EmptyState compact title={ara ? 'Aramaya uyan cari yok' : 'Açık bakiyesi olan cari yok'} />
          }
        />
      )}
      {paged && (
        <Pager
          offset={offset}
          shown={report.rows.length}
          total={report.foundCount}
          pageSize={AGING_PAGE_SIZE}
          unit="cari"
          onOffset={(next) => setPage({ of: searched, offset: next })}
        />
      )}
      {report && <NoteLines notes={[note ?? null, report.methodNote, ...report.notes]} />}
      {opened && <OpenItemsDialog request={request} row={opened} onClose={() => setOpened(null)} />}
      {linking && <LinkDialog row={linking} companyId={companyId} onClose={() => setLinking(null)} />}
    </div>
  );
}
