/*
 * Builds the screen of technopark projects for one or more companies and one fiscal year.
 * registeredProjects first joins the registrations with their projects, events, activities and
 * rights; buildProjelerView then adds the year's revenues and expenses, a page at a time. The
 * headline, the warnings and the next steps rest on the active projects alone, even where archived
 * ones are listed too. Nothing is saved here, and the current day comes in with the scope, so that
 * the whole view is told as of one day.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  MOST_TGB_LINES_AT_ONCE,
  type TeknokentProjelerView,
  type teknokentProjeler,
} from '#shared/contracts/tesvik/teknokent/views.ts';
import { qualifiedRatio } from '#shared/tesvik/teknokent/keys.ts';
import { TGB_TERMINAL_STAGES } from '#shared/tesvik/teknokent/records.ts';
import { periodRelation, tgbWindow } from '#shared/tesvik/teknokent/window.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listDestekProjects, listDestekWorkplaces } from '../../db/stores/tesvik/destek/projects.ts';
import {
  countTgbExpenses,
  countTgbRevenues,
  listTgbExpenses,
  listTgbRevenues,
} from '../../db/stores/tesvik/teknokent/lines.ts';
import {
  listTgbActivities,
  listTgbEvents,
  listTgbIpRights,
  listTgbRegistrations,
  zoneReader,
} from '../../db/stores/tesvik/teknokent/records.ts';
import { ownerPrefix } from '../dosya/owner-prefix.ts';
import { scopeReader } from './project.ts';

/**
 * The contract's input with its single company replaced by a list, which the caller has to work
 * out.
 */
interface Scope extends Omit<InputOf<typeof teknokentProjeler>, 'companyId'> {
  /** None for every company. */
  companyIds: readonly string[] | undefined;
  today: string;
}

type ProjectView = TeknokentProjelerView['projects'][number];

const isActive = ({ status }: { status: string }) => status === 'aktif';

/** The registrations of the companies' projects with all that hangs on them. */
export function registeredProjects(
  db: Db,
  { companyIds, includeArchived }: Pick<Scope, 'companyIds' | 'includeArchived'>,
) {
  // A company asked for by itself is shown even if it is archived; in a list of several, archived
  // ones need the flag.
  const companies = listCompanies(db, {
    companyIds,
    includeArchived: includeArchived || companyIds?.length === 1,
  });
  // From here on the companies found set the limits, not the ones asked for: archived companies
  // left out above take their projects and lines with them.
  const all = { companyIds: companies.map(({ id }) => id) };
  const shown = includeArchived ? all : ({ ...all, statuses: ['aktif'] } as const);
  const companyName = new Map(companies.map(({ id, name }) => [id, name]));
  // Workplaces and support projects are read without a status filter, so that a registration can
  // still show the name of one archived since.
  const workplaces = listDestekWorkplaces(db, all);
  const workplaceName = new Map(workplaces.map(({ id, name }) => [id, name]));
  const supportProjects = listDestekProjects(db, all);
  const projectOf = new Map(supportProjects.map((project) => [project.id, project]));
  // A registration whose project isn't among those read counts as not running.
  const isRunning = ({ projectId }: { projectId: string }) => {
    const project = projectOf.get(projectId);
    return project !== undefined && isActive(project);
  };
  // A registration may be active while its project is archived. Unless archived records are asked
  // for, it is hidden as well.
  const registrations = listTgbRegistrations(db, shown).filter((row) => includeArchived || isRunning(row));
  const events = Map.groupBy(
    listTgbEvents(
      db,
      registrations.map(({ id }) => id),
    ),
    ({ registrationId }) => registrationId,
  );
  // Activities and rights hang on the project, events on the registration. Two registrations of
  // one project therefore show the same activities and rights, but each its own events.
  const activities = Map.groupBy(listTgbActivities(db, shown), ({ projectId }) => projectId);
  const rights = Map.groupBy(listTgbIpRights(db, shown), ({ projectId }) => projectId);
  const projects = registrations.map((registration): ProjectView => {
    const { id, companyId, projectId, workplaceId } = registration;
    const project = projectOf.get(projectId);
    return {
      registration,
      companyName: companyName.get(companyId) ?? 'Şirket',
      code: project?.code ?? '—',
      title: project?.title ?? '—',
      workplaceName: (workplaceId && workplaceName.get(workplaceId)) || null,
      window: tgbWindow(registration),
      events: events.get(id) ?? [],
      activities: activities.get(projectId) ?? [],
      ipRights: (rights.get(projectId) ?? []).map((right) => {
        // The message is passed on only where the right needs a ratio. attentionOf warns about
        // each active right that has a note, so dropping this condition would bring up warnings
        // for rights that need none.
        const { ratio, message } = qualifiedRatio(right);
        return {
          ...right,
          ratio: ratio?.toString() ?? null,
          ratioNote: right.ratioRequired ? message : null,
        };
      }),
    };
  });
  // With archived records included, the list above holds more than is in use. Both the
  // registration and its project must be active to count here.
  const active = projects.filter(({ registration }) => isActive(registration) && isRunning(registration));
  return { companyIds: all.companyIds, projects, active, workplaces, supportProjects };
}

const labelOf = ({ description, documentNo }: { description: string; documentNo: string | null }) =>
  documentNo ? `${description} (${documentNo})` : description;

/**
 * The counts cover the whole year, while the rows are one page of it with an offset of its own for
 * revenues and for expenses.
 */
export function buildProjelerView(db: Db, scope: Scope): TeknokentProjelerView {
  const { today, projectId, onlyOpen, revenueOffset, expenseOffset } = scope;
  const { companyIds, projects, active, workplaces, supportProjects } = registeredProjects(db, scope);
  // A map keeps one entry for each project. That is enough because saveRegistration refuses a
  // second registration while a project has an active one; a later duplicate would replace the
  // earlier.
  const byProject = new Map(active.map((project) => [project.registration.projectId, project]));
  const registered = new Set(byProject.keys());
  // Fiscal years may differ between companies, so a company's own are used only when it stands
  // alone. With one id, others is empty and that id is passed on; with two, others holds the
  // second and null is passed instead.
  const [only = null, ...others] = companyIds ?? [];
  const years = companyYears(db, others.length ? null : only);
  // Without a chosen year, the one that holds today is shown. Its first and last day then bound
  // the counts and the rows alike.
  const year = scope.year ?? years.nameAt(today);
  const { startDate: from, endDate: to } = years.numberedFrom(year).yearOf(year);
  const ofYear = { companyIds, projectId, from, to };
  // The undecided filter belongs to the page alone. The counts are taken without it, as the next
  // steps need the undecided number whichever way the list is filtered.
  const page = { ...ofYear, undecided: onlyOpen, limit: MOST_TGB_LINES_AT_ONCE };
  const counts = { revenues: countTgbRevenues(db, ofYear), expenses: countTgbExpenses(db, ofYear) };
  // The total has to match the filtered list, or paging would run past its end. Of 12 lines with 5
  // undecided, the open list has a total of 5 and the full list one of 12; undecided is 5 in both.
  const shownOf = ({ total, undecided }: { total: number; undecided: number }) => ({
    total: onlyOpen ? undecided : total,
    undecided,
  });
  const registrationOf = zoneReader(db, { companyIds });
  // The relation is told from the registration that held on the day of the line, not from the
  // current one. It stays unknown when the project has no active registration or none is found for
  // that day.
  const lineOf = (date: string, line: { companyId: string; projectId: string }) => {
    const project = byProject.get(line.projectId);
    const registration = project && registrationOf(line.projectId, date);
    return {
      companyId: line.companyId,
      projectId: line.projectId,
      projectCode: project?.code ?? '—',
      relation: registration ? periodRelation(date, tgbWindow(registration)) : ('bilinmiyor' as const),
    };
  };
  const judge = scopeReader(db, { companyIds });
  // Also holds projects whose registrations are all archived, since only active ones were gathered
  // above.
  const unregistered = supportProjects.filter((project) => isActive(project) && !registered.has(project.id));
  return {
    asOf: today,
    year,
    headline: headlineOf(active, today),
    attention: attentionOf(active, today),
    next: nextOf(active, unregistered.length, counts, year),
    projects,
    unregistered: unregistered.map(({ id, companyId, code, title, zoneName }) => ({
      id,
      companyId,
      code,
      title,
      zoneName,
    })),
    workplaces: workplaces.filter(isActive).map(({ id, companyId, name }) => ({ id, companyId, name })),
    revenues: {
      ...shownOf(counts.revenues),
      offset: revenueOffset,
      rows: listTgbRevenues(db, { ...page, offset: revenueOffset }).map((line) => ({
        ...lineOf(line.revenueDate, line),
        revenueId: line.id,
        revenueDate: line.revenueDate,
        kind: line.kind,
        label: labelOf(line),
        amountMinor: line.amountMinor,
        assessment: line.assessment,
        result: judge(line)?.result ?? null,
      })),
    },
    expenses: {
      ...shownOf(counts.expenses),
      offset: expenseOffset,
      rows: listTgbExpenses(db, { ...page, offset: expenseOffset }).map((line) => ({
        ...lineOf(line.expenseDate, line),
        expenseId: line.id,
        expenseDate: line.expenseDate,
        kind: line.kind,
        label: labelOf(line),
        amountMinor: line.amountMinor,
        attribution: line.attribution,
      })),
    },
  };
}

/** Its term is over, and nobody has recorded an extension or its end. */
const isOverdue = ({ registration, window }: ProjectView, today: string): boolean =>
  registration.stage === 'kabul_edildi' && window.to !== null && window.to < today;

function headlineOf(projects: readonly ProjectView[], today: string): string {
  if (!projects.length) return 'Bölgeye kayıtlı proje yok.';
  // Accepted projects past their term don't count as running. Of 5 projects with 3 accepted, one
  // of them overdue, the headline tells 5 registered and 2 running.
  const running = projects.filter(
    (project) => project.registration.stage === 'kabul_edildi' && !isOverdue(project, today),
  ).length;
  return `${projects.length} projenin bölge kaydı var; ${running} tanesi kabul edilmiş ve sürüyor.`;
}

function attentionOf(projects: readonly ProjectView[], today: string): string[] {
  const ownerOf = ownerPrefix(projects, ({ code }) => code);
  return projects.flatMap((project) => {
    const { registration, window, ipRights } = project;
    const code = `${ownerOf(project)}${project.code}`;
    const { stage } = registration;
    // A project whose life cycle has ended needs nothing more, so not even the notes on its rights
    // are shown.
    if (TGB_TERMINAL_STAGES.includes(stage)) return [];
    // The first two warnings exclude each other: being overdue takes an end date, and the second
    // is for projects without one. Notes on rights can come on top of either.
    return [
      ...(isOverdue(project, today)
        ? [`${code}: süresi doldu; süre uzatma ya da kapanış olayını kaydedin.`]
        : []),
      ...(stage === 'kabul_edildi' && !window.to
        ? [`${code}: bitiş tarihi yok; gelirlerinin dönemi belirlenemez.`]
        : []),
      ...ipRights.flatMap(({ status, title, ratioNote }) =>
        status === 'aktif' && ratioNote ? [`${code}, ${title}: ${ratioNote}`] : [],
      ),
    ];
  });
}

function nextOf(
  projects: readonly ProjectView[],
  unregistered: number,
  counts: Record<'revenues' | 'expenses', { undecided: number }>,
  year: number,
): string[] {
  // Without an active registration there are no stages to go by, so the advice turns on whether a
  // support project is there to be registered.
  if (!projects.length)
    return [
      unregistered
        ? 'Bölgede yürüttüğünüz projeye TGB kaydı açın.'
        : 'Önce destek projesini kaydedin, sonra projeye TGB kaydı açın.',
    ];
  // The stages before acceptance or refusal; such projects still wait for events to be recorded.
  const undecided = projects.filter(({ registration }) =>
    ['taslak', 'basvuruldu', 'degerlendirildi'].includes(registration.stage),
  ).length;
  // A count of zero makes its entry the number 0 instead of a sentence, and the filter drops it.
  // With 0 projects, 3 revenues and 0 expenses undecided, only the step about the 3 revenues is
  // left.
  const steps = [
    undecided && `${undecided} projenin başvuru ve kabul olaylarını kaydedin.`,
    counts.revenues.undecided && `${year} yılının ${counts.revenues.undecided} gelirini değerlendirin.`,
    counts.expenses.undecided && `${year} yılının ${counts.expenses.undecided} giderini atfedin.`,
  ].filter((step) => typeof step === 'string');
  // Advice to check the calculation comes only when nothing is left to decide, as open lines could
  // still change it.
  return steps.length ? steps : ['Dönemin istisna hesabını kontrol edin.'];
}
