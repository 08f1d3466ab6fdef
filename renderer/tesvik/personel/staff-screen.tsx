/*
 * Holds the R&D staff page together: it picks the company and month, loads the data and hands it
 * to four tabs. Month, archive switch, headcount, page offset and selected person live in the URL
 * filters, so the tabs share them without state of their own. ArgePersonelPage settles the scope
 * first, and only with a company does Staff mount and run its two queries, one for the people and
 * one for the monthly matrix. Each change of a filter spreads the existing ones, or the others
 * would be lost.
 */
import { useSettled } from '#kit/fields/use-settled.ts';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { type RecordActions, useRecordActions } from '#kit/record/use-record-actions.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { type ArgePersonelView, argeBordroDurumDegistir } from '#shared/contracts/tesvik/personel/records.ts';
import { MOST_MATRIX_ROWS } from '#shared/contracts/tesvik/personel/views.ts';
import { ARGE_STAFF_PATH, type ArgeStaffTarget } from '#shared/tesvik/personel/records.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { ArgeLinks, ArgeStaffHeader } from './frame.tsx';
import { MatrixTab } from './matrix-tab.tsx';
import { PeopleTab } from './people-tab.tsx';
import { QuotaTab } from './quota-tab.tsx';
import { RemoteTab } from './remote-tab.tsx';
import { MOST_STAFF, openingMonth, wholeNumber } from './texts.ts';

/**
 * The const assertion keeps the values literal for the comparisons below, and satisfies checks
 * that the list is a non-empty tuple of tabs.
 */
const TABS = [
  { value: 'matris', label: 'Aylık matris' },
  { value: 'personel', label: 'Personel' },
  { value: 'kota', label: 'Kota ve tam zaman eşdeğer' },
  { value: 'uzaktan', label: 'Uzaktan çalışma kararları' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * What Staff gives to the matrix and people tabs. The view is the data of the query beside it and
 * is undefined until that has loaded, so the tabs must cope without it.
 */
export interface StaffTabProps {
  companyId: string;
  month: string;
  view: ArgePersonelView | undefined;
  query: Parameters<typeof tabloDurumu>[0];
  actions: RecordActions<ArgeStaffTarget>;
}

/**
 * A URL filter may be a boolean or absent; only text passes, anything else becomes empty.
 */
const textOf = (value: string | boolean | undefined) => (typeof value === 'string' ? value : '');

export function ArgePersonelPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const { period } = useAppContext();
  // The fallback also applies to an empty text. Choosing another month clears atla as well,
  // because an offset into the old month's rows may lie beyond the new ones.
  const month = textOf(filters.ay) || openingMonth(period);
  return (
    <div className="grid grid-cols-1 gap-4">
      <ArgeStaffHeader
        title="Ar-Ge Personeli ve Zaman Kayıtları"
        description="Ar-Ge, tasarım ve destek personelinin rolleri, proje süreleri, uzaktan çalışması ve kotası."
        month={month}
        onMonth={(ay) => setFilters({ ...filters, ay, atla: undefined })}
        actions={
          <ArchiveToggle
            checked={filters.arsiv === true}
            onChange={(arsiv) => setFilters({ ...filters, arsiv })}
          />
        }
      />
      {companyId ? (
        <Staff key={companyId} companyId={companyId} month={month} />
      ) : (
        <ScopeNeeded description={companyReason} />
      )}
      <ArgeLinks current={ARGE_STAFF_PATH} />
    </div>
  );
}

const TYPING_MS = 400;

/**
 * Keyed by the company in the page above, so switching company mounts it again with fresh state.
 */
function Staff({ companyId, month }: Pick<StaffTabProps, 'companyId' | 'month'>) {
  const [filters, setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const actions = useRecordActions<ArgeStaffTarget>('tesvik', argeBordroDurumDegistir);
  const headcount = textOf(filters.sayi);
  // The field shows the typed text at once, but the query uses the settled one, so typing 1250
  // does not ask for a matrix at every digit.
  const settled = useSettled(headcount, TYPING_MS);
  const query = useApiQuery('argeBordro.personel', {
    companyId,
    period: month,
    // A person who has left is archived, but his time stays in the matrix.
    includeArchived: tab === 'matris' || filters.arsiv === true,
  });
  // The people tab does not use the matrix, so the query is off there. An empty or invalid
  // headcount goes out as null, and a missing atla starts at row 0.
  const matrixQuery = useApiQuery(
    'argeBordro.matris',
    {
      companyId,
      period: month,
      totalPersonnelCount: wholeNumber(settled, MOST_STAFF),
      offset: Number(filters.atla ?? 0),
    },
    { enabled: tab !== 'personel' },
  );
  const matrix = matrixQuery.data;
  // Going back to the first page gives offset 0, which removes atla from the URL instead of
  // storing "0".
  const pager = matrix && (
    <Pager
      offset={matrix.offset}
      shown={matrix.rows.length}
      total={matrix.total}
      pageSize={MOST_MATRIX_ROWS}
      onOffset={(next) => setFilters({ ...filters, atla: next ? String(next) : undefined })}
    />
  );
  const shared = { companyId, month, view: query.data, query, actions };
  // The dialogs stand outside the tabs, so they belong to the screen and not to whichever tab
  // opened them.
  return (
    <>
      <TabBar tabs={TABS} value={tab} onChange={setTab}>
        {tab === 'matris' && <MatrixTab {...shared} {...{ matrix, matrixQuery, pager }} />}
        {tab === 'personel' && <PeopleTab {...shared} />}
        {tab === 'kota' && (
          <QuotaTab
            {...{ matrix, headcount, pager }}
            onHeadcount={(sayi) => setFilters({ ...filters, sayi: sayi || undefined })}
          />
        )}
        {tab === 'uzaktan' && <RemoteTab matrix={matrix} />}
      </TabBar>
      {actions.dialogs}
    </>
  );
}
