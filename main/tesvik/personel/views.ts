// The R&D staff as their screen lists them.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  argeBordroGunler,
  argeBordroKisi,
  argeBordroPersonel,
} from '#shared/contracts/tesvik/personel/records.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { isAccepted } from '#shared/tesvik/destek/projects.ts';
import { statusInMonth } from '#shared/tesvik/personel/segments.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanyStaff } from '../../db/stores/bordro/sgk-staff.ts';
import {
  type DestekProjectRow,
  type DestekWorkplaceRow,
  listDestekProjects,
  listDestekWorkplaces,
} from '../../db/stores/tesvik/destek/projects.ts';
import {
  type ArgeAssignmentRow,
  type ArgeDayRow,
  type ArgePersonRow,
  type ArgeStatusPeriodRow,
  listArgeAssignments,
  listArgeDayRecords,
  listArgePersonnel,
  listArgeStatusPeriods,
} from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { shownStatuses } from '../destek/projects.ts';
import { requirePerson } from './guards.ts';

export const projectLabel = ({ code, title }: Pick<DestekProjectRow, 'code' | 'title'>): string =>
  `${code} · ${title}`;

/**
 * Undefined is allowed so that the result of a Map lookup can be passed on directly, whether or
 * not the id was found.
 */
type Project = Pick<DestekProjectRow, 'code' | 'title'> | null | undefined;
type Workplace = Pick<DestekWorkplaceRow, 'name'> | null | undefined;

/**
 * The caller looks up the workplace and passes it in, so a list needs no query per row. The whole
 * row is spread, so a column added to the table is carried along here as well. The two functions
 * below work the same way.
 */
export const personDto = (person: ArgePersonRow, workplace: Workplace) => ({
  ...person,
  workplaceName: workplace?.name ?? null,
});
export const assignmentDto = (assignment: ArgeAssignmentRow, project: Project) => ({
  ...assignment,
  projectLabel: project ? projectLabel(project) : null,
});
export const dayDto = (day: ArgeDayRow, project: Project, workplace: Workplace) => ({
  ...day,
  projectLabel: project ? projectLabel(project) : null,
  workplaceName: workplace?.name ?? null,
});

/** The company's projects and workplaces of any status, by id. */
export function namesOf(db: Db, companyId: string) {
  // No status filter, so that a record on a project or workplace archived since then still shows
  // its name.
  const filter = { companyIds: [companyId] };
  const projects = new Map(listDestekProjects(db, filter).map((project) => [project.id, project]));
  const workplaces = new Map(listDestekWorkplaces(db, filter).map((place) => [place.id, place]));
  return {
    projects,
    workplaces,
    projectName(id: string | null) {
      const project = id && projects.get(id);
      return project ? projectLabel(project) : null;
    },
    // Besides a missing id or workplace, an empty name also becomes null here.
    workplaceName: (id: string | null) => (id && workplaces.get(id)?.name) || null,
  };
}

/**
 * The diplomas for which missingFacts asks about the program area; at other education levels an
 * open answer is not reported.
 */
const DIPLOMAS_WITH_PROGRAM = ['lisans', 'yuksek_lisans'];

/** What the month's calculations will ask for and not find. */
export function missingFacts(person: ArgePersonRow, status: ArgeStatusPeriodRow | null): string[] {
  // Someone out of scope needs none of these facts. A month without any status does not stop here
  // and is reported below.
  if (status?.role === 'kapsam_disi') return [];
  const { pathway, workplaceId, hireDate, dailyNormalMinutes, informatics } = person;
  // Without a status both fields are undefined, not null. The program area check compares with
  // null and the education check requires a status, so a month without one reports the missing
  // status alone and not its details as well.
  const { educationLevel, programAreaOk } = status ?? {};
  // The order here is the order of the names in the result. The last two compare with null on
  // purpose: 0 minutes counts as entered, and false for informatics is an answer, not a gap.
  const facts: readonly (readonly [missing: boolean, name: string])[] = [
    [!status, 'Seçilen ayın statüsü'],
    [status !== null && !educationLevel, 'Eğitim düzeyi'],
    [
      pathway === '5746' && programAreaOk === null && DIPLOMAS_WITH_PROGRAM.includes(educationLevel ?? ''),
      'Diplomanın program alanı',
    ],
    [!workplaceId, 'İşyeri'],
    [!hireDate, 'İşe giriş tarihi'],
    [dailyNormalMinutes === null, 'Günlük normal çalışma süresi'],
    [informatics === null, 'Bilişim personeli belirlemesi'],
  ];
  return facts.flatMap(([missing, name]) => (missing ? [name] : []));
}

/**
 * Groups the rows once and returns a lookup, so that going through the staff does not search the
 * whole list for each person. Rows keep their order within a person, and a person without rows
 * gets an empty list.
 */
export const byPerson = <Row extends { personnelId: string }>(rows: readonly Row[]) => {
  const found = Map.groupBy(rows, ({ personnelId }) => personnelId);
  return (id: string): readonly Row[] => found.get(id) ?? [];
};

export function listPersonnel(
  { companyId, period, includeArchived }: InputOf<typeof argeBordroPersonel>,
  { db }: HandlerContext,
): ResultOf<typeof argeBordroPersonel> {
  const own = { companyIds: [companyId] };
  const { projects, workplaces } = namesOf(db, companyId);
  // The periods of the whole company are read in one query. Only active ones count, even when
  // archived people are listed, so an archived period never appears as someone's current status.
  const statusesOf = byPerson(listArgeStatusPeriods(db, { ...own, statuses: ['aktif'] }));
  // Narrows the projects and workplaces offered for selection, while the names shown on people
  // still come from the unfiltered maps.
  const active = ({ status }: { status: string }) => status === 'aktif';
  return {
    people: listArgePersonnel(db, { ...own, statuses: shownStatuses(includeArchived) }).map((person) => {
      const current = statusInMonth(statusesOf(person.id), period);
      return {
        ...personDto(person, workplaces.get(person.workplaceId ?? '')),
        current,
        missing: missingFacts(person, current),
      };
    }),
    projects: [...projects.values()]
      .filter(active)
      .map(({ id, code, title, phase }) => ({ id, code, title, accepted: isAccepted(phase) })),
    workplaces: [...workplaces.values()].filter(active),
    employees: listCompanyStaff(db, companyId).map(({ id, code, displayName }) => ({
      id,
      label: displayName ? `${code} · ${displayName}` : code,
    })),
  };
}

export function personRecords(
  { companyId, personnelId, includeArchived }: InputOf<typeof argeBordroKisi>,
  ctx: HandlerContext,
): ResultOf<typeof argeBordroKisi> {
  // The queries below filter by person alone, so this check is what ties the person to the company
  // of the request. Passing false lets the records of an archived person be opened too.
  requirePerson(ctx, companyId, personnelId, false);
  const filter = { personnelIds: [personnelId], statuses: shownStatuses(includeArchived) };
  const { projects } = namesOf(ctx.db, companyId);
  return {
    statuses: listArgeStatusPeriods(ctx.db, filter),
    assignments: listArgeAssignments(ctx.db, filter).map((assignment) =>
      assignmentDto(assignment, projects.get(assignment.projectId)),
    ),
  };
}

export function listDays(
  { companyId, personnelId, period, includeArchived }: InputOf<typeof argeBordroGunler>,
  ctx: HandlerContext,
): ResultOf<typeof argeBordroGunler> {
  // Needed for the same reason as in personRecords: the day query knows only the person's id.
  requirePerson(ctx, companyId, personnelId, false);
  const { projects, workplaces } = namesOf(ctx.db, companyId);
  // The month is read by its first and last day, both as dates: for 2024-02 the range starts at
  // 2024-02-01 and ends at 2024-02-29.
  const records = listArgeDayRecords(ctx.db, {
    personnelIds: [personnelId],
    statuses: shownStatuses(includeArchived),
    from: `${period}-01`,
    to: monthEnd(period),
  });
  return {
    records: records.map((record) =>
      dayDto(record, projects.get(record.projectId ?? ''), workplaces.get(record.workplaceId ?? '')),
    ),
  };
}
