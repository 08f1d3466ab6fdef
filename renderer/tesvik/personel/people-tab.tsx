/*
 * Lists the company's R&D staff and, under the list, the records of one chosen person. The list
 * comes from the view that the staff screen has already loaded; opening a row writes that person's
 * id to the URL filter kisi, and the same filter decides whose records appear below. Those records
 * are not in the view, so PersonRecords loads them with a query of its own and shares it between
 * its two sections, status periods and project tasks. Adding and editing go through the actions
 * handed down by the screen, which open the forms built in forms.ts.
 */
import { Card } from '#kit/fields/card.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { ArgeGorevi, ArgeStatusu } from '#shared/contracts/tesvik/personel/records.ts';
import {
  ARGE_EDUCATION_LABELS,
  ARGE_PATHWAY_LABELS,
  ARGE_ROLE_LABELS,
} from '#shared/tesvik/personel/records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { assignmentForm, type PersonRow, personForm, statusForm } from './forms.ts';
import type { StaffTabProps } from './staff-screen.tsx';

/**
 * Hire and exit dates share one cell, so each half needs its own placeholder: a person still
 * employed shows the hire date, a slash and EMPTY_VALUE.
 */
const dateText = (date: string | null) => (date ? formatDate(date) : EMPTY_VALUE);

const of = columnsOf<PersonRow>();
/**
 * The view's current status may be absent for the selected month. The role column then says no
 * status is recorded, while the education column says unknown both for a missing status and for a
 * status without an education level.
 */
const COLUMNS = [
  {
    id: 'Personel',
    header: 'Personel',
    // The column's value is the reference alone; the display name is only drawn in the cell, and
    // only when there is one.
    accessorFn: ({ personRef }: PersonRow) => personRef,
    cell: ({ personRef, displayName }: PersonRow) => (
      <div>
        <span className="font-mono">{personRef}</span>
        {displayName && <div className="text-muted text-xs">{displayName}</div>}
      </div>
    ),
    meta: { givesWay: false },
  },
  of.text('Yol', ({ pathway }) => ARGE_PATHWAY_LABELS[pathway]),
  of.text('Rol (seçilen ay)', ({ current }) =>
    current ? ARGE_ROLE_LABELS[current.role] : 'Statü kaydı yok',
  ),
  of.text('Eğitim', ({ current }) =>
    current?.educationLevel ? ARGE_EDUCATION_LABELS[current.educationLevel] : 'Bilinmiyor',
  ),
  of.text('İşyeri', ({ workplaceName }) => workplaceName ?? 'Seçilmemiş'),
  of.text('Giriş / çıkış', ({ hireDate, exitDate }) => `${dateText(hireDate)} / ${dateText(exitDate)}`),
  {
    id: 'Eksik bilgi',
    header: 'Eksik bilgi',
    // The value is a number, the cell a badge and the export the names. Two missing items give the
    // value 2, the badge "2 eksik" and both names joined by a comma in the export; an empty list
    // joins to an empty text, so the export falls back to "Tam".
    accessorFn: ({ missing }: PersonRow) => missing.length,
    cell: ({ missing }: PersonRow) =>
      missing.length ? (
        <StatusBadge tone="warning" label={`${missing.length} eksik`} description={missing.join(', ')} />
      ) : (
        <StatusBadge tone="success" label="Tam" />
      ),
    meta: { givesWay: false, exportValue: ({ missing }: PersonRow) => missing.join(', ') || 'Tam' },
  },
];

export function PeopleTab({ companyId, view, query, actions }: StaffTabProps) {
  const { companyLabel } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  const people = view?.people ?? [];
  // An id that is absent from the current list, for example after archived people are hidden
  // again, falls back to the first person instead of leaving the records empty. With no people at
  // all shown is undefined and the lower card is left out. The card is keyed by the id, so
  // choosing another person mounts it afresh.
  const shown = people.find(({ id }) => id === filters.kisi) ?? people[0];
  return (
    <div className="grid grid-cols-1 gap-4">
      <RecordSection
        module="tesvik"
        query={query}
        title="Personel"
        storageKey="tesvik.arge-personeli"
        data={view?.people}
        columns={COLUMNS}
        recordOf={(person) => person}
        add={{ label: 'Personel ekle', run: () => view && actions.open(personForm(view, companyId)) }}
        empty="Ar-Ge, tasarım ve destek personelini ekleyin; sonra rolünü ve diplomasını kaydedin."
        onRowOpen={({ id }) => setFilters({ ...filters, kisi: id })}
        rowActions={(person) =>
          view
            ? [
                actions.formAction('Düzenle', null, () => personForm(view, companyId, person)),
                actions.formAction('Statü kaydı ekle', person, () => statusForm(person)),
                actions.formAction('Proje görevi ekle', person, () =>
                  assignmentForm(view, person, companyLabel),
                ),
                actions.statusAction(person, 'personel', person.personRef),
              ]
            : []
        }
      />
      {shown && (
        <PersonRecords
          key={shown.id}
          person={shown}
          companyLabel={companyLabel}
          view={view}
          actions={actions}
        />
      )}
    </div>
  );
}

const ofStatus = columnsOf<ArgeStatusu>();
/**
 * Unlike the staff list, these columns hand a missing education level, field or document on as it
 * is and leave its display to the column helper.
 */
const STATUS_COLUMNS = [
  ofStatus.date('Başlangıç', ({ validFrom }) => validFrom),
  ofStatus.date('Bitiş', ({ validTo }) => validTo),
  ofStatus.text('Rol', ({ role }) => ARGE_ROLE_LABELS[role]),
  ofStatus.text('Eğitim', ({ educationLevel }) => educationLevel && ARGE_EDUCATION_LABELS[educationLevel]),
  ofStatus.text('Diploma alanı', ({ diplomaField }) => diplomaField, { givesWay: true }),
  ofStatus.text('Program alanı', ({ programAreaOk, programAreaName }) => {
    // Null has to be tested before the truth check, or an unanswered question would read as
    // "Hayır". True shows the area's name, or "Evet" when none was given; false shows "Hayır" even
    // if a name is stored.
    if (programAreaOk === null) return 'Bilinmiyor';
    return programAreaOk ? (programAreaName ?? 'Evet') : 'Hayır';
  }),
  ofStatus.text('Belge', ({ roleDocRef }) => roleDocRef, { givesWay: true }),
];

const ofTask = columnsOf<ArgeGorevi>();
const TASK_COLUMNS = [
  ofTask.text('Proje', ({ projectLabel }) => projectLabel),
  ofTask.text('Görev', ({ task }) => task),
  ofTask.date('Başlangıç', ({ validFrom }) => validFrom),
  ofTask.date('Bitiş', ({ validTo }) => validTo),
];

interface PersonProps extends Pick<StaffTabProps, 'view' | 'actions'> {
  person: PersonRow;
  companyLabel: string;
}

/**
 * Both sections read the same query result, so they load together. The person is a row of the
 * parent's view and is used for the heading and as the owner of each new or edited record.
 */
function PersonRecords({ person, companyLabel, view, actions }: PersonProps) {
  const [filters] = useUrlFilters();
  const { id: personnelId, companyId, personRef, displayName, missing, status } = person;
  // Archived records are asked for only when the URL filter is exactly true; an absent filter
  // counts as false.
  const query = useApiQuery('argeBordro.kisi', {
    companyId,
    personnelId,
    includeArchived: filters.arsiv === true,
  });
  // The const assertion keeps the module name a literal type, so the object can be spread into
  // both sections.
  const section = { module: 'tesvik', query } as const;
  // Null leaves the add buttons enabled. For a person whose status is not "aktif" the text
  // disables both of them and gives the reason.
  const disabledReason = status === 'aktif' ? null : 'Arşivdeki personele kayıt eklenmez.';
  return (
    <Card
      title={[personRef, displayName].filter(Boolean).join(' · ')}
      description={missing.length ? `Eksik bilgi: ${missing.join(', ')}.` : undefined}
      className="grid-cols-1"
    >
      <RecordSection
        {...section}
        title="Statü kayıtları"
        storageKey="tesvik.arge-statuler"
        data={query.data?.statuses}
        columns={STATUS_COLUMNS}
        recordOf={(period) => period}
        add={{ label: 'Statü ekle', disabledReason, run: () => actions.open(statusForm(person)) }}
        empty="Personelin rolünü ve diplomasını başlangıç tarihiyle ekleyin."
        rowActions={(period) => [
          actions.formAction('Düzenle', period, () => statusForm(person, period)),
          actions.statusAction(period, 'durum', `${formatDate(period.validFrom)} tarihli statü`),
        ]}
      />
      <RecordSection
        {...section}
        title="Proje görevleri"
        storageKey="tesvik.arge-gorevler"
        data={query.data?.assignments}
        columns={TASK_COLUMNS}
        recordOf={(task) => task}
        add={{
          label: 'Görev ekle',
          disabledReason,
          // A person is only rendered here when found in view.people, so the view is present in
          // practice; the check is what the optional type asks for.
          run: () => view && actions.open(assignmentForm(view, person, companyLabel)),
        }}
        empty="Personelin çalıştığı projeleri ekleyin; süre kaydında önce bunlar listelenir."
        rowActions={(task) =>
          view
            ? [
                actions.formAction('Düzenle', task, () => assignmentForm(view, person, companyLabel, task)),
                actions.statusAction(task, 'gorev', task.projectLabel ?? 'Proje görevi'),
              ]
            : []
        }
      />
    </Card>
  );
}
