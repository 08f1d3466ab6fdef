// What stands under one support project.

import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import type { ArchivableRecord, RecordActions } from '#kit/record/use-record-actions.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { DestekGelir, DestekGider, DestekZaman } from '#shared/contracts/tesvik/destek/entries.ts';
import type {
  DestekIsPaketi,
  DestekProjeKarti,
  DestekTaraf,
  ProjeAyrinti,
} from '#shared/contracts/tesvik/destek/projects.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf, monthRange } from '#shared/dates/months.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import {
  type DestekTarget,
  EXPENSE_KIND_LABELS,
  PARTY_ROLE_LABELS,
  PROJECT_PHASE_LABELS,
  REVENUE_KIND_LABELS,
} from '#shared/tesvik/destek/projects.ts';
import { SUPPORT_DECISION_LABELS } from '#shared/tesvik/destek/support-records.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { PHASE_TONE } from './frame.tsx';
import { expenseForm, packageForm, partyForm, revenueForm, timeForm } from './project-forms.ts';

/**
 * The value is what the address keeps and what the screen compares with to choose a list. The as
 * const keeps the values as literals, so a misspelt comparison fails to compile, and satisfies
 * demands at least one tab.
 */
const TABS = [
  { value: 'taraf', label: 'Taraflar ve roller' },
  { value: 'paket', label: 'İş paketleri' },
  { value: 'zaman', label: 'Personel-zaman' },
  { value: 'gider', label: 'Gider ve varlık' },
  { value: 'gelir', label: 'Gelir, ürün, fikrî hak' },
] as const satisfies readonly [Tab, ...Tab[]];

const ofParty = columnsOf<DestekTaraf>();
/**
 * These columns need nothing beyond the row, so they are built once. The time, expense and revenue
 * columns refer to other records by id and are therefore functions of the names.
 */
const PARTY_COLUMNS = [
  ofParty.text('Taraf', ({ name }) => name),
  ofParty.text('Rol', ({ role }) => PARTY_ROLE_LABELS[role]),
  ofParty.text('Şirketin kendisi', ({ isOwn }) => (isOwn ? 'Evet' : 'Hayır')),
];

const ofPackage = columnsOf<DestekIsPaketi>();
/**
 * The code shown here is also what stands for the package in the lists of time and expenses, by
 * way of namesOf.
 */
const PACKAGE_COLUMNS = [
  ofPackage.text('Kod', ({ code }) => code),
  ofPackage.text('İş paketi', ({ title }) => title),
  ofPackage.date('Başlangıç', ({ startDate }) => startDate),
  ofPackage.date('Bitiş', ({ endDate }) => endDate),
  ofPackage.money('Bütçe', ({ budgetMinor }) => budgetMinor),
];

/** The names behind the references of a project's records, archived ones too. */
const namesOf = ({ packages, parties }: ProjeAyrinti) =>
  new Map([
    ...packages.map(({ id, code }) => [id, code] as const),
    ...parties.map(({ id, name }) => [id, name] as const),
  ]);
/**
 * One map serves work packages and parties alike, keyed by id; a column just looks up the
 * reference it holds.
 */
type Names = ReturnType<typeof namesOf>;

const ofTime = columnsOf<DestekZaman>();
/**
 * A lookup that finds nothing gives undefined, so a record without a package or a party still gets
 * its row.
 */
const timeColumns = (names: Names) => [
  ofTime.date('Tarih', ({ workDate }) => workDate),
  ofTime.text('Personel kodu', ({ personRef }) => personRef),
  ofTime.text('Görev', ({ roleText }) => roleText),
  ofTime.count('Dakika', ({ minutes }) => minutes),
  ofTime.money('Maliyet', ({ costMinor }) => costMinor),
  ofTime.text('İş paketi', ({ workPackageId }) => names.get(workPackageId ?? ''), { givesWay: true }),
  ofTime.text('Taraf', ({ partyId }) => names.get(partyId ?? ''), { givesWay: true }),
  ofTime.text('Açıklama', ({ description }) => description, { givesWay: true }),
];

const ofExpense = columnsOf<DestekGider>();
/**
 * An expense can point to a work package as well as a party, so both are looked up in the same
 * map.
 */
const expenseColumns = (names: Names) => [
  ofExpense.date('Tarih', ({ expenseDate }) => expenseDate),
  ofExpense.text('Tür', ({ kind }) => EXPENSE_KIND_LABELS[kind]),
  ofExpense.text('Açıklama', ({ description }) => description),
  ofExpense.money('Tutar', ({ amountMinor }) => amountMinor),
  ofExpense.text('Belge no', ({ documentNo }) => documentNo),
  ofExpense.text('Bütçe kalemi', ({ category }) => category, { givesWay: true }),
  ofExpense.text('İş paketi', ({ workPackageId }) => names.get(workPackageId ?? ''), { givesWay: true }),
  ofExpense.text('Taraf', ({ partyId }) => names.get(partyId ?? ''), { givesWay: true }),
];

const ofRevenue = columnsOf<DestekGelir>();
/**
 * Unlike time and expenses, revenue is shown by party alone, with no work package column.
 */
const revenueColumns = (names: Names) => [
  ofRevenue.date('Tarih', ({ revenueDate }) => revenueDate),
  ofRevenue.text('Tür', ({ kind }) => REVENUE_KIND_LABELS[kind]),
  ofRevenue.text('Açıklama', ({ description }) => description),
  ofRevenue.money('Tutar', ({ amountMinor }) => amountMinor),
  ofRevenue.text('Belge no', ({ documentNo }) => documentNo),
  ofRevenue.text('Taraf', ({ partyId }) => names.get(partyId ?? ''), { givesWay: true }),
];

interface DetailProps {
  card: DestekProjeKarti;
  /**
   * Decides what is listed, not what the detail query loads.
   */
  includeArchived: boolean;
  actions: RecordActions<DestekTarget>;
}

/**
 * Parties, packages and supports come whole with the detail query, whereas time, expenses and
 * revenue are fetched page by page by the component of the open tab. The figures at the top come
 * from the card passed in, so they are there before the detail arrives.
 */
export function ProjectDetail({ card, includeArchived, actions }: DetailProps) {
  const { companyId, id: projectId } = card;
  const [tab, setTab] = useUrlTab('kayit', TABS);
  const [filters, setFilters] = useUrlFilters();
  // Archived records are asked for whatever the switch says: an active expense may refer to an
  // archived party, and its name must still be found. The switch is applied afterwards, by shown.
  const query = useApiQuery('destek.projeAyrinti', { companyId, projectId, includeArchived: true });
  const detail = query.data;
  // Stands after the last hook of the component, so the same hooks run on each render whether or
  // not the query failed.
  if (query.isError) return <QueryErrorNotice what="Proje" error={query.error} />;
  // While the detail is loading the result stays undefined rather than an empty list, so the
  // section can tell "not there yet" from "no records". With the switch on, every row passes;
  // otherwise only those with the status aktif do.
  const shown = <Row extends { status: string }>(rows: readonly Row[] | undefined) =>
    rows?.filter(({ status }) => includeArchived || status === 'aktif');
  // The unfiltered detail goes to the paged lists, which take the names and the choices of their
  // forms from it.
  const paged = { card, includeArchived, detail, actions } as const;
  return (
    <>
      <header className="flex flex-wrap items-center gap-3">
        <h2 className="font-semibold text-lg">
          {card.code} · {card.title}
        </h2>
        <StatusBadge label={PROJECT_PHASE_LABELS[card.phase]} tone={PHASE_TONE[card.phase]} />
      </header>
      <KpiGrid className="grid-cols-4 gap-3">
        <KpiCard title="Gider ve varlık" value={card.expenses} />
        <KpiCard title="Personel maliyeti" value={card.timeCost} />
        <KpiCard title="Kalan bütçe" value={card.remaining} />
        <KpiCard title="Destek sayısı" value={exactCount(card.supportCount)} />
      </KpiGrid>
      <TabBar
        tabs={TABS}
        value={tab}
        onChange={(kayit) => {
          // The tab is set first; the filters are written again only if a page or a month was
          // chosen.
          setTab(kayit);
          // An offset or a month belongs to the list it was chosen in: an atla of 100 from the
          // expenses could lie beyond the end of the revenues. The filters in hand are those of
          // this render and may still hold the old tab, so the new kayit is written with them.
          if (filters.atla || filters.ay) setFilters({ ...filters, kayit, atla: undefined, ay: undefined });
        }}
      >
        {tab === 'taraf' && (
          <RecordSection
            module="tesvik"
            query={query}
            title="Taraflar ve roller"
            storageKey="tesvik.destek-taraflar"
            data={shown(detail?.parties)}
            columns={PARTY_COLUMNS}
            recordOf={(party) => party}
            add={{ label: 'Taraf ekle', run: () => detail && actions.open(partyForm(detail)) }}
            empty="Projenin yürütücüsünü, ortaklarını ve sipariş verenlerini ekleyin."
            rowActions={(party) =>
              detail
                ? [
                    actions.formAction('Düzenle', party, () => partyForm(detail, party)),
                    actions.statusAction(party, 'taraf', party.name),
                  ]
                : []
            }
          />
        )}
        {tab === 'paket' && (
          <RecordSection
            module="tesvik"
            query={query}
            title="İş paketleri"
            storageKey="tesvik.destek-is-paketleri"
            data={shown(detail?.packages)}
            columns={PACKAGE_COLUMNS}
            recordOf={(item) => item}
            add={{ label: 'İş paketi ekle', run: () => detail && actions.open(packageForm(detail)) }}
            empty="Giderleri ve personel-zamanı ayırmak istiyorsanız iş paketlerini ekleyin."
            rowActions={(item) =>
              detail
                ? [
                    actions.formAction('Düzenle', item, () => packageForm(detail, item)),
                    actions.statusAction(item, 'is-paketi', item.code),
                  ]
                : []
            }
          />
        )}
        {tab === 'zaman' && <Times {...paged} />}
        {tab === 'gider' && <Expenses {...paged} />}
        {tab === 'gelir' && <Revenues {...paged} />}
      </TabBar>
      {detail && detail.supports.length > 0 && (
        <Card title="Projenin destekleri">
          <BulletList
            items={(shown(detail.supports) ?? []).map(
              ({ title, benefitKind, decision }) =>
                `${title} · ${BENEFIT_KIND_BY_CODE[benefitKind].label} · ${SUPPORT_DECISION_LABELS[decision]}`,
            )}
            emptyText=""
          />
        </Card>
      )}
    </>
  );
}

/** From the project's beginning, or of two years, the newest first. */
function monthsOf({ startDate }: DestekProjeKarti) {
  // Taken from the local date, so the newest month on offer follows the user's calendar, also in
  // the first hours of a month.
  const current = monthOf(localDateIso(new Date()));
  // Going back 23 months makes 24 with the current one: in 2026-01 a project without a start date
  // begins its list at 2024-02.
  const first = startDate ? monthOf(startDate) : addMonths(current, -23);
  // A project that starts in a later month has no months to offer yet, so the filter is left with
  // "Bütün aylar" alone.
  const months = first <= current ? monthRange(first, current) : [];
  // toReversed returns a new array and leaves the range as it was; the value stays the plain month
  // for the query, and only the label is formatted.
  return months.toReversed().map((value) => ({ value, label: formatMonth(value) }));
}

interface PagedProps extends DetailProps {
  /**
   * Undefined until the detail query answers. The lists can be drawn before that, but their forms
   * can't be opened.
   */
  detail: ProjeAyrinti | undefined;
}

/** What the paged lists ask for, from the screen's address. */
function usePageInput({ card, includeArchived }: PagedProps) {
  // The month and the offset live in the address, so the query here and the filter and pager in
  // PagedRecords read the same values without passing them to each other.
  const [filters] = useUrlFilters();
  // Without a month the field stays undefined and the query isn't narrowed to one.
  const month = typeof filters.ay === 'string' ? filters.ay : undefined;
  // The address keeps the offset as text, hence the conversion; when it is missing the list starts
  // at its first row.
  const offset = Number(filters.atla ?? 0);
  return { companyId: card.companyId, projectId: card.id, includeArchived, month, offset };
}

/**
 * Row ties the parts together: the query's items, the columns, the form and nameOf must all be
 * about the same kind of record.
 */
interface PagedRecordsProps<Row> extends PagedProps {
  /**
   * Takes whatever RecordSection expects of a query and adds the shape of a page, from which the
   * rows, the total and the page size are read.
   */
  query: Parameters<typeof RecordSection>[0]['query'] & {
    data?: { items: Row[]; total: number; limit: number } | undefined;
  };
  title: string;
  storageKey: string;
  /**
   * A function, because the names may arrive after the rows; the columns are then built again with
   * them.
   */
  columns(names: Names): DataColumn<Row>[];
  addLabel: string;
  /**
   * Called without a row it gives the form for a new record, with a row the one for editing it.
   */
  form(detail: ProjeAyrinti, row?: Row): ContractForm;
  target: DestekTarget;
  /**
   * The text by which the status action names the record.
   */
  nameOf(row: Row): string;
  empty: string;
}

function PagedRecords<Row extends ArchivableRecord>({
  card,
  detail,
  actions,
  query,
  title,
  storageKey,
  columns,
  addLabel,
  form,
  target,
  nameOf,
  empty,
}: PagedRecordsProps<Row>) {
  // A change in the filter bar clears atla, because an offset counts rows within the old
  // selection. The pager does the opposite and keeps the month. Going back to the first page gives
  // 0, which is written as undefined, so the address of the first page carries no offset.
  const [filters, setFilters] = useUrlFilters();
  // The page and the detail come from two queries and may arrive in either order. If the rows are
  // first, they are drawn with an empty map of names and without row actions, and adding isn't
  // ready, since each form is built from the detail. The pager waits for the page alone.
  const page = query.data;
  return (
    <div className="grid grid-cols-1 gap-3">
      <RecordSection
        module="tesvik"
        query={query}
        title={title}
        storageKey={storageKey}
        data={page?.items}
        columns={columns(detail ? namesOf(detail) : new Map())}
        recordOf={(row) => row}
        add={{ label: addLabel, ready: Boolean(detail), run: () => detail && actions.open(form(detail)) }}
        empty={empty}
        toolbar={
          <FilterBar
            filters={[
              { kind: 'select', key: 'ay', label: 'Ay', emptyLabel: 'Bütün aylar', options: monthsOf(card) },
            ]}
            values={filters}
            onChange={(next) => setFilters({ ...next, atla: undefined })}
          />
        }
        rowActions={(row) =>
          detail
            ? [
                actions.formAction('Düzenle', row, () => form(detail, row)),
                actions.statusAction(row, target, nameOf(row)),
              ]
            : []
        }
      />
      {page && (
        <Pager
          offset={Number(filters.atla ?? 0)}
          shown={page.items.length}
          total={page.total}
          pageSize={page.limit}
          onOffset={(next) => setFilters({ ...filters, atla: next ? String(next) : undefined })}
        />
      )}
    </div>
  );
}

/**
 * The hook stands inside a prop but runs on each render of Times, without a condition, so it keeps
 * the rules of hooks. Since Times is mounted only while its tab is open, the time records aren't
 * requested before that.
 */
const Times = (props: PagedProps) => (
  <PagedRecords
    {...props}
    query={useApiQuery('destek.zamanlar', usePageInput(props))}
    title="Personel-zaman"
    storageKey="tesvik.destek-zamanlar"
    columns={timeColumns}
    addLabel="Zaman kaydı ekle"
    form={timeForm}
    target="zaman"
    nameOf={({ personRef }) => personRef}
    empty="Projede çalışılan süreleri personel koduyla ekleyin."
  />
);

/**
 * Follows the same path as Times with its own query, columns and form. The description names an
 * expense in the status action, since the document number is a separate field.
 */
const Expenses = (props: PagedProps) => (
  <PagedRecords
    {...props}
    query={useApiQuery('destek.giderler', usePageInput(props))}
    title="Gider ve varlık"
    storageKey="tesvik.destek-giderler"
    columns={expenseColumns}
    addLabel="Gider / varlık ekle"
    form={expenseForm}
    target="gider"
    nameOf={({ description }) => description}
    empty="Projenin giderlerini ve varlıklarını ekleyin; destekler bunlara tahsis edilir."
  />
);

/**
 * The query must return the row type that revenueColumns and revenueForm take, as Row is inferred
 * from these props together. Month and offset are read through usePageInput here too, which is why
 * a switch of tabs clears them.
 */
const Revenues = (props: PagedProps) => (
  <PagedRecords
    {...props}
    query={useApiQuery('destek.gelirler', usePageInput(props))}
    title="Gelir, ürün, fikrî hak"
    storageKey="tesvik.destek-gelirler"
    columns={revenueColumns}
    addLabel="Gelir ekle"
    form={revenueForm}
    target="gelir"
    nameOf={({ description }) => description}
    empty="Projeden doğan satış, lisans ve fikrî hak gelirlerini ekleyin."
  />
);
