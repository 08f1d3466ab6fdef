/*
 * Runs the SGK incentive screen for one company: takes the workplace, month and tab from the URL,
 * loads the records and hands them to the tab in view. The list of workplaces comes first, and the
 * other queries wait until one is known. The same data feeds the summary in the header, whose
 * links lead back to these tabs through the same URL keys. Month drafts are held here, above the
 * tabs, because a tab that isn't selected isn't rendered.
 */
import { PlusIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { monthSchema } from '#shared/contracts/fields.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../../app/context/url-filters.ts';
import { useUrlTab } from '../../../app/context/url-tab.ts';
import { currentMonth } from '../cerceve/convert.ts';
import { PeriodField } from '../cerceve/fields.tsx';
import { usePayrollScope } from '../cerceve/page.tsx';
import { SGK_WORKBENCH } from '../tools.ts';
import { ArgeTab } from './arge-tab.tsx';
import { CriteriaTab } from './criteria-tab.tsx';
import { EmployeesTab } from './employees-tab.tsx';
import { EditButton } from './labels.tsx';
import type { MonthDraft } from './month-draft.ts';
import { MonthTab } from './month-tab.tsx';
import { workbenchSummary } from './summary.ts';
import { UsageTab } from './usage-tab.tsx';
import { WorkplaceDrawer } from './workplace-drawer.tsx';

/**
 * The values are also written as plain strings in the links of summary.ts, where the type checker
 * won't notice a renamed tab.
 */
const TABS = [
  { value: 'calisanlar', label: 'Çalışanlar' },
  { value: 'sartlar', label: 'Şartlar ve süreler' },
  { value: 'aylik', label: 'Aylık değerlendirme' },
  { value: 'kullanim', label: 'Kullanım ve mutabakat' },
  { value: 'arge', label: 'Ar-Ge' },
] as const;

/**
 * Stands in for a month with no draft and supplies `rows` when the first patch brings only the
 * insured count.
 */
const UNTOUCHED: MonthDraft = { rows: {} };

/**
 * The key mounts a new workbench for each company, so an open drawer doesn't carry over to the
 * next one.
 */
export function SgkUygunlukPage() {
  const { companyId } = usePayrollScope();
  if (companyId) return <Workbench key={companyId} companyId={companyId} />;
  return (
    <div className="grid gap-4">
      <PageHeader {...SGK_WORKBENCH} ozet={false} />
      <ScopeNeeded description="İşyerleri ve çalışanlar şirkete bağlıdır; üst çubuktan şirketi seçin." />
    </div>
  );
}

function Workbench({ companyId }: { companyId: string }) {
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const [filters, setFilters] = useUrlFilters();
  // A missing or malformed month in the URL gives no `data` and falls back to the current month.
  const period = monthSchema.safeParse(filters.ay).data ?? currentMonth();
  const workplaces = useApiQuery('sgkTesvik.isyerleri', { companyId });
  // An id that isn't in this company's list, such as one from an old link, falls back to the first
  // workplace. While the list is loading, or when it is empty, the result is undefined.
  const workplace = workplaces.data?.find(({ id }) => id === filters.isyeri) ?? workplaces.data?.[0];
  // Empty only while there is no workplace, and then `enabled` holds back the queries below.
  const workplaceId = workplace?.id ?? '';
  const enabled = workplace !== undefined;
  const staff = useApiQuery('sgkTesvik.calisanlar', { workplaceId, includeArchived: false }, { enabled });
  const usage = useApiQuery('sgkTesvik.kullanim', { workplaceId, period }, { enabled });
  const incentives = useApiQuery('sgkTesvik.katalog', { asOf: monthEnd(period) }, { enabled });
  // Takes the first failure in this order, and retrying repeats that query alone; a second failure
  // shows once the first is gone.
  const failed = [workplaces, staff, usage, incentives].find(({ error }) => error);
  const [form, setForm] = useState<'new' | 'edit' | null>(null);
  const { reasonFor } = usePermission();
  // Typed wages outlast a visit to another tab or month.
  const [drafts, setDrafts] = useKeptEntries<Readonly<Record<string, MonthDraft>>>('uyum.sgk-aylik', {});
  // Gives each workplace and month a draft of its own, so switching either one leaves the others
  // untouched.
  const draftKey = `${workplaceId} ${period}`;

  const employees = staff.data ?? [];
  const catalog = incentives.data?.items ?? [];
  // With no workplace the list is enough; with one, employees and usage must have arrived as well.
  // The month tab waits for this, as an empty usage list would make saved wages look missing. The
  // catalogue isn't waited for.
  const loaded = workplaces.data && (!workplace || (staff.data && usage.data));
  const girdi = workbenchSummary({
    workplace,
    employees,
    usage: usage.data,
    period,
    search: { isyeri: workplaceId, ay: period },
  });
  // Only the entry of the current tab is placed on the page. Keying the month tab by period drops
  // its shown errors and page position when the month changes. `onDraft` merges into `last`, the
  // newest drafts, so two patches in quick succession don't overwrite each other's fields.
  const contents: Record<typeof tab, ReactNode> = {
    calisanlar: workplace && <EmployeesTab workplace={workplace} />,
    sartlar: <CriteriaTab {...{ workplaceId, period, employees, catalog }} />,
    aylik: loaded && (
      <MonthTab
        key={period}
        {...{ workplaceId, period, employees }}
        saved={usage.data?.items ?? []}
        draft={drafts[draftKey] ?? UNTOUCHED}
        onDraft={(patch) =>
          setDrafts((last) => ({ ...last, [draftKey]: { ...UNTOUCHED, ...last[draftKey], ...patch } }))
        }
      />
    ),
    kullanim: usage.data && <UsageTab {...{ companyId, period, catalog }} usage={usage.data} />,
    arge: <ArgeTab />,
  };
  // Appears in the header once a workplace exists and in the empty state when there is none. The
  // create permission is checked on top of the edit permission that `EditButton` brings.
  const addWorkplace = (
    <EditButton
      variant={workplace ? 'outline' : 'default'}
      disabledReason={reasonFor('create')}
      onClick={() => setForm('new')}
    >
      <PlusIcon />
      İşyeri ekle
    </EditButton>
  );
  // Until loading is done the header shows a loading summary, or none if a query failed. Filter
  // changes spread the old filters first, so a new month keeps the workplace and the other way
  // round. Keying the tab bar by workplace rebuilds its content on a switch, and saving in the
  // drawer puts that workplace's id in the URL, which selects it once the list contains it.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        {...SGK_WORKBENCH}
        ozet={loaded ? { girdi } : !failed && { yukleniyor: true }}
        actions={workplace && addWorkplace}
        choice={
          workplace && (
            <div className="flex flex-wrap items-end gap-3">
              <PeriodField
                label="Dönem"
                hint=""
                className="w-56"
                value={period}
                onChange={(ay) => setFilters({ ...filters, ay })}
              />
              <SelectField
                label="İşyeri"
                className="w-64"
                options={workplaces.data?.map(({ id, name }) => ({ value: id, label: name })) ?? []}
                value={workplaceId}
                onChange={(isyeri) => setFilters({ ...filters, isyeri })}
              />
              <EditButton variant="outline" onClick={() => setForm('edit')}>
                İşyerini düzenle
              </EditButton>
            </div>
          )
        }
      />
      {failed && <QueryErrorNotice error={failed.error} what="SGK kayıtları" onRetry={failed.refetch} />}
      {workplace && (
        <TabBar key={workplaceId} tabs={TABS} value={tab} onChange={setTab}>
          {contents[tab]}
        </TabBar>
      )}
      {workplaces.data?.length === 0 && (
        <EmptyState
          title="SGK işyeri yok"
          description="Çalışanlar ve teşvik şartları bir işyerine bağlanır."
          action={addWorkplace}
        />
      )}
      {form && (
        <WorkplaceDrawer
          companyId={companyId}
          workplace={form === 'edit' ? workplace : undefined}
          onSaved={(isyeri) => setFilters({ ...filters, isyeri })}
          onClose={() => setForm(null)}
        />
      )}
    </div>
  );
}
