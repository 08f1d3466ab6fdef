/*
 * Shows a month of staff time as a table with one row for each person and, below it, the detail of
 * one of them. The choice lives in the URL filter kisi: opening a row writes it, and MatrixTab
 * reads it back to pick the row. PersonMonth draws the figures already in that row, and Days then
 * fetches the single time records behind them. Their add and edit forms need the staff view as
 * well, since the matrix row lacks what dayForm asks for.
 */
import type { ReactNode } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { ArgeGunu } from '#shared/contracts/tesvik/personel/records.ts';
import type { ArgeMatrisi, ArgeMatrisSatiri } from '#shared/contracts/tesvik/personel/views.ts';
import {
  ARGE_APPROVAL_LABELS,
  ARGE_ROLE_LABELS,
  ARGE_TIME_CATEGORY_LABELS,
} from '#shared/tesvik/personel/records.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { DayGrid } from './day-grid.tsx';
import { dayForm } from './forms.ts';
import type { StaffTabProps } from './staff-screen.tsx';
import { minutesText, ratioText } from './texts.ts';

/** The worst kind of issue, and how many there are of it. A month without records isn't a clean one. */
export function issueBadge({ issues, days }: Pick<ArgeMatrisSatiri, 'issues' | 'days'>) {
  // Only the severities asked for below reach the badge; PersonMonth lists the message of every
  // issue, whatever its severity.
  const count = (severity: string) => issues.filter((issue) => issue.severity === severity).length;
  const [blocking, warnings] = [count('engel'), count('uyari')];
  // Blocking issues hide the warnings: one 'engel' and four 'uyari' read "1 engel", not five.
  if (blocking) return { tone: 'danger', label: `${blocking} engel` } as const;
  if (warnings) return { tone: 'warning', label: `${warnings} uyarı` } as const;
  // With neither kind present, the days decide between a clean month and an empty one.
  return days.length
    ? ({ tone: 'success', label: 'Temiz' } as const)
    : ({ tone: 'neutral', label: 'Kayıt yok' } as const);
}

/** Between what surely counts and what may. */
function coverageText({ lower, upper }: ArgeMatrisSatiri['coverage']): string {
  // Equal bounds print once. The raw numbers are compared, so bounds that differ at all print as a
  // range.
  return lower === upper ? ratioText(lower) : `${ratioText(lower)} – ${ratioText(upper)}`;
}

const of = columnsOf<ArgeMatrisSatiri>();
const COLUMNS = [
  of.text('Personel', ({ personRef, displayName }) => [personRef, displayName].filter(Boolean).join(' · ')),
  of.text('Rol', ({ role }) => (role ? ARGE_ROLE_LABELS[role] : 'Statü kaydı yok')),
  of.text('Kapsanan süre', ({ coverage }) => minutesText(coverage.coveredMinutes), { align: 'right' }),
  of.text('Kapsanan pay', ({ coverage }) => coverageText(coverage), { align: 'right' }),
  of.text('Doğrulanamayan', ({ time }) => minutesText(time.unverified), { align: 'right', givesWay: true }),
  of.text('Kapsam dışı', ({ time }) => minutesText(time.outOfScope), { align: 'right', givesWay: true }),
  {
    id: 'Kontrol',
    header: 'Kontrol',
    // The column's value is the plain label and the badge is only its drawing. Both come from
    // issueBadge, so they can't drift apart.
    accessorFn: (row: ArgeMatrisSatiri) => issueBadge(row).label,
    cell: (row: ArgeMatrisSatiri) => <StatusBadge {...issueBadge(row)} />,
    meta: { givesWay: false },
  },
];

interface Props extends StaffTabProps {
  matrix: ArgeMatrisi | undefined;
  /**
   * The type is borrowed from tabloDurumu, so whatever that helper accepts can be passed on here.
   */
  matrixQuery: Parameters<typeof tabloDurumu>[0];
  pager: ReactNode;
}

/**
 * The pager is built by the caller; this tab sees only the rows it was given. PersonMonth is keyed
 * by the person, so choosing another mounts it afresh and no local state crosses over.
 */
export function MatrixTab({ matrix, matrixQuery, pager, ...props }: Props) {
  const [filters, setFilters] = useUrlFilters();
  const rows = matrix?.rows ?? [];
  // The person in the URL may be absent from these rows, for example after a change of month, and
  // then the first row is shown. Without rows this is undefined and no detail is drawn.
  const shown = rows.find(({ personnelId }) => personnelId === filters.kisi) ?? rows[0];
  return (
    <div className="grid grid-cols-1 gap-4">
      <DataTable
        {...tabloDurumu(matrixQuery)}
        data={matrix?.rows}
        columns={COLUMNS}
        getRowId={({ personnelId }) => personnelId}
        storageKey="tesvik.arge-matris"
        exportTitle={`Ar-Ge personeli süreleri, ${formatMonth(props.month)}`}
        exportCompanyIds={[props.companyId]}
        onRowOpen={({ personnelId }) => setFilters({ ...filters, kisi: personnelId })}
        emptyState={
          <EmptyState
            compact
            title="Bu ay için personel yok"
            description="Personel sekmesinde Ar-Ge personelini statüsüyle ekleyin; süreler burada toplanır."
          />
        }
      />
      {pager}
      {shown && <PersonMonth key={shown.personnelId} row={shown} {...props} />}
    </div>
  );
}

/**
 * A segment is a stretch of days with one role; a null role means no status record covers it, and
 * the text says so.
 */
const segmentText = ({ from, to, days, role }: ArgeMatrisSatiri['segments'][number]) =>
  `${formatDate(from)} – ${formatDate(to)} (${days} gün): ${role ? ARGE_ROLE_LABELS[role] : 'statü kaydı yok'}`;

function PersonMonth({ row, ...props }: StaffTabProps & { row: ArgeMatrisSatiri }) {
  const { personRef, displayName, days, issues, segments, time } = row;
  // Label and text pairs for Object.fromEntries below, which adds them to the facts after the two
  // fixed ones.
  const facts = [...time.byProject, ...time.byWorkplace].map(({ label, minutes }) => [
    label,
    minutesText(minutes),
  ]);
  return (
    <Card title={[personRef, displayName].filter(Boolean).join(' · ')} className="grid-cols-1">
      <DayGrid personRef={personRef} month={props.month} days={days} />
      {issues.length > 0 && <BulletList items={issues.map(({ message }) => message)} emptyText="" />}
      <FactList
        items={{
          Statü: segments.map(segmentText).join('; '),
          'Uzaktan çalışma': `${minutesText(time.remoteCandidate)}, sayılan ${minutesText(time.remoteCovered)}`,
          ...Object.fromEntries(facts),
        }}
      />
      <Days row={row} {...props} />
    </Card>
  );
}

const ofDay = columnsOf<ArgeGunu>();
const DAY_COLUMNS = [
  ofDay.date('Tarih', ({ workDate }) => workDate),
  ofDay.text('Süre türü', ({ category }) => ARGE_TIME_CATEGORY_LABELS[category]),
  ofDay.text('Süre', ({ minutes }) => minutesText(minutes), { align: 'right' }),
  ofDay.text('Proje', ({ projectLabel }) => projectLabel),
  ofDay.text('İşyeri', ({ workplaceName }) => workplaceName, { givesWay: true }),
  ofDay.text('Onay', ({ approvalState }) => approvalState && ARGE_APPROVAL_LABELS[approvalState], {
    givesWay: true,
  }),
];

/**
 * The records of one person in one month, with adding, editing and status changes through the
 * shared actions. Two queries run side by side: one for the records, one for his assignments.
 */
function Days({ row, companyId, month, view, actions }: StaffTabProps & { row: ArgeMatrisSatiri }) {
  const [filters] = useUrlFilters();
  const { personnelId } = row;
  // Compares with true itself, so a missing filter leaves archived records out.
  const includeArchived = filters.arsiv === true;
  const query = useApiQuery('argeBordro.gunler', { companyId, personnelId, period: month, includeArchived });
  const tasks = useApiQuery('argeBordro.kisi', { companyId, personnelId });
  // Taken from the staff view because dayForm needs the full person. Until he is found there, form
  // does nothing and rows have no actions. Adding also requires the status 'aktif'.
  const person = view?.people.find(({ id }) => id === personnelId);
  // These projects only move to the top of the form's list. Until the assignments arrive the array
  // is empty and the list keeps its usual order.
  const ownProjects = tasks.data?.assignments.map(({ projectId }) => projectId) ?? [];
  // Without a day this opens an empty form for adding. The suggested date is the first of the
  // month on screen: 2024-03 gives 2024-03-01.
  const form = (day?: ArgeGunu) => {
    if (view && person) actions.open(dayForm(view, person, ownProjects, `${month}-01`, day));
  };
  return (
    <RecordSection
      module="tesvik"
      title="Süre kayıtları"
      storageKey="tesvik.arge-gunler"
      query={query}
      data={query.data?.records}
      columns={DAY_COLUMNS}
      recordOf={(day) => day}
      add={{
        label: 'Süre ekle',
        disabledReason: person?.status === 'aktif' ? null : 'Arşivdeki personele süre eklenmez.',
        // Wrapped so that no argument given to run can reach form, where it would be taken for a
        // day to edit.
        run: () => form(),
      }}
      empty="Bu ayın ilk süresini ekleyin."
      rowActions={(day) =>
        view && person
          ? [
              actions.formAction('Düzenle', day, () =>
                dayForm(view, person, ownProjects, `${month}-01`, day),
              ),
              actions.statusAction(day, 'gun', `${formatDate(day.workDate)} süresi`),
            ]
          : []
      }
    />
  );
}
