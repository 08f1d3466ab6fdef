/*
 * Builds what the screens show of support projects: a view of many companies' projects and the
 * full detail of a single one. The view first settles which companies are shown, then reads their
 * projects and turns them into cards, and takes its headline, attention texts and next steps from
 * those cards. Cards are computed from maps and sums read once for the whole set, not with queries
 * for each project. The detail goes through the same view for its card, so its figures are worked
 * out the same way, and then adds the records under the project. The caller supplies the day, and
 * every check of dates in a view uses that one.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { MOST_PROJECT_ROWS } from '#shared/contracts/tesvik/destek/entries.ts';
import type {
  DestekProje,
  DestekProjeKarti,
  destekProjeAyrinti,
  ProjelerView,
} from '#shared/contracts/tesvik/destek/projects.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { spentElsewhere } from '#shared/tesvik/destek/own-spending.ts';
import { callAcceptsApplications } from '#shared/tesvik/destek/program/card-state.ts';
import { projectAttention, projectFigures } from '#shared/tesvik/destek/project-card.ts';
import { isAccepted } from '#shared/tesvik/destek/projects.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listDestekCalls, listDestekPrograms } from '../../db/stores/tesvik/destek/catalogue.ts';
import {
  countDestekExpenses,
  countDestekRevenues,
  countDestekTimeEntries,
  listDestekExpenses,
  listDestekRevenues,
  listDestekTimeEntries,
  listSharedExpenses,
  projectSums,
} from '../../db/stores/tesvik/destek/entries.ts';
import {
  type DestekProjectRow,
  listDestekParties,
  listDestekProjects,
  listDestekWorkPackages,
  listDestekWorkplaces,
} from '../../db/stores/tesvik/destek/projects.ts';
import { listDestekSupports } from '../../db/stores/tesvik/destek/supports.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { ownerPrefix } from '../dosya/owner-prefix.ts';
import { unbookedTimes } from './staff-costs.ts';

/**
 * `accepted` is worked out from the phase at each reading, so it can't disagree with the phase.
 * The project save returns its row through here too.
 */
export const projectDto = (project: DestekProjectRow): DestekProje => ({
  ...project,
  accepted: isAccepted(project.phase),
});

export interface ProjelerOptions {
  /** Without them every company. */
  companyIds?: readonly string[] | undefined;
  /**
   * Narrows the projects only; the view's workplaces are still those of all chosen companies.
   */
  projectIds?: readonly string[];
  includeArchived: boolean;
  today: string;
}

export const shownStatuses = (includeArchived: boolean): readonly ('aktif' | 'arsiv')[] =>
  includeArchived ? ['aktif', 'arsiv'] : ['aktif'];

/**
 * The key type allows null so that an optional reference, such as a project's callId, can be
 * looked up as it is. No row has a null id, so such a lookup gives undefined.
 */
const byId = <Row extends { id: string }>(rows: readonly Row[]): ReadonlyMap<string | null, Row> =>
  new Map(rows.map((row) => [row.id, row]));

/** The cards of many companies' projects from one reading of the catalogue. */
function projectCards(db: Db, projects: readonly DestekProjectRow[], today: string) {
  const companyIds = [...new Set(projects.map(({ companyId }) => companyId))];
  const projectIds = projects.map(({ id }) => id);
  // Archived companies are read as well, so that a project whose company is archived still shows
  // the name.
  const companies = byId(listCompanies(db, { companyIds, includeArchived: true }));
  const workplaces = byId(listDestekWorkplaces(db, { companyIds }));
  const certificates = byId(listIncentiveCertificates(db, { companyIds }));
  const programs = byId(listDestekPrograms(db));
  const calls = byId(listDestekCalls(db));
  // Sums and unbooked times are read for all projects at once and then asked by id inside the
  // loop; a query in the loop would grow with the number of projects.
  const sums = projectSums(db, projectIds);
  const unbooked = unbookedTimes(db, projectIds);
  // A project without shared expenses has no group in the map, hence the empty list where it is
  // read.
  const shared = Map.groupBy(listSharedExpenses(db, projectIds), ({ projectId }) => projectId);
  const supports = Map.groupBy(
    listDestekSupports(db, { projectIds, statuses: ['aktif'] }),
    ({ projectId }) => projectId,
  );

  return projects.map((project): DestekProjeKarti => {
    const { id } = project;
    const program = programs.get(project.programId);
    const call = calls.get(project.callId);
    // Spending that spentElsewhere finds in the shared expenses is added to the project's own sums
    // before the figures are worked out, and the attention texts below rest on the same figures.
    const figures = projectFigures({
      budgetMinor: project.budgetMinor,
      expenses: { ...sums.expenses(id), elsewhereMinor: spentElsewhere(shared.get(id) ?? []) },
      times: sums.times(id),
      unbookedTimes: unbooked(id),
      revenues: sums.revenues(id),
    });
    // Null says that there is no call or programme to judge by, which is different from false, a
    // call that takes no applications.
    const open = program && call ? callAcceptsApplications(call, program, today) : null;
    // An archived project keeps its figures but gets no attention texts. supportCount counts
    // active supports only, whatever statuses the view shows.
    return {
      ...projectDto(project),
      ...figuresToDto(figures),
      companyName: companies.get(project.companyId)?.name ?? 'Şirket',
      workplaceName: workplaces.get(project.workplaceId)?.name ?? null,
      certificateNo: certificates.get(project.certificateId)?.certificateNo ?? null,
      programCode: program?.code ?? null,
      programName: program?.name ?? null,
      callTitle: call?.title ?? null,
      minutes: sums.times(id).minutes,
      supportCount: supports.get(id)?.length ?? 0,
      attention: project.status === 'aktif' ? projectAttention({ ...project, open }, figures, today) : [],
    };
  });
}

/**
 * Archived projects are left out even when the view lists them. With five projects, one archived
 * and two of the others accepted, it says 4 registered and 2 accepted; with archived ones alone it
 * says there are none.
 */
function headlineOf(projects: readonly DestekProjeKarti[]): string {
  const active = projects.filter(({ status }) => status === 'aktif');
  if (!active.length) return 'Kayıtlı destek projesi yok.';
  const accepted = active.filter((project) => project.accepted).length;
  return `${active.length} destek projesi kayıtlı; ${accepted} tanesi kabul edilmiş.`;
}

const MOST_NAMED = 3;

/**
 * The figures have already been turned into their wire form here, so an amount is compared with
 * the text '0', while minutes are still a number. A cancelled project isn't asked for records.
 */
const hasNoRecords = ({ status, phase, minutes, expenses, revenues }: DestekProjeKarti): boolean =>
  status === 'aktif' &&
  phase !== 'iptal_edildi' &&
  minutes === 0 &&
  [expenses, revenues].every(({ value }) => value === '0');

export function buildProjelerView(
  db: Db,
  { companyIds, projectIds, includeArchived, today }: ProjelerOptions,
): ProjelerView {
  const companies = listCompanies(db, { companyIds, includeArchived });
  // The ids come from the companies just listed and not from the options, so a company that the
  // listing leaves out loses its projects and workplaces too.
  const filter = { companyIds: companies.map(({ id }) => id), statuses: shownStatuses(includeArchived) };
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  const projects = projectCards(db, listDestekProjects(db, { ...filter, projectIds }), today);
  const ownerOf = ownerPrefix(projects, ({ code }) => code);
  const workplaces = listDestekWorkplaces(db, filter).map((workplace) => ({
    ...workplace,
    companyName: names.get(workplace.companyId) ?? 'Şirket',
  }));
  // `next` has three outcomes: a hint on how to begin when there are no projects, up to MOST_NAMED
  // projects without records, or an empty list when every project has some. With five such
  // projects, the first three are named.
  return {
    asOf: today,
    headline: headlineOf(projects),
    attention: projects.flatMap((project) =>
      project.attention.map((text) => `${ownerOf(project)}${project.code}: ${text}`),
    ),
    next: projects.length
      ? projects
          .filter(hasNoRecords)
          .slice(0, MOST_NAMED)
          .map(
            (project) =>
              `${ownerOf(project)}${project.code}: Giderleri, personel-zamanı ve gelirleri projeye girin; destekler bu kayıtlara tahsis edilir.`,
          )
      : ['Önce işyerini, sonra projeyi ekleyin; giderler, personel-zaman ve destekler projeye bağlanır.'],
    workplaces,
    projects,
  };
}

export function readProject(
  { companyId, projectId, includeArchived }: InputOf<typeof destekProjeAyrinti>,
  ctx: HandlerContext,
): ResultOf<typeof destekProjeAyrinti> {
  const { db } = ctx;
  // The project is read with archived ones included, whatever the input says, so an archived
  // project can still be opened. The input's flag governs only the records under it.
  const view = buildProjelerView(db, {
    companyIds: [companyId],
    projectIds: [projectId],
    includeArchived: true,
    today: todayOf(ctx),
  });
  // The company and the project filter together, so a project id of another company finds no card
  // and ends in the same error as an unknown id.
  const project = view.projects[0];
  if (!project) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Proje kaydı'));
  const statuses = shownStatuses(includeArchived);
  const own = { projectIds: [projectId], statuses };
  const paged = { projectId, statuses };
  // Only the entry lists are cut to a page. The counts take the same filter without the limit, so
  // a caller can tell when there are more rows than it got.
  const firstPage = { ...paged, limit: MOST_PROJECT_ROWS };
  // The supports listed here follow includeArchived, while the card's supportCount holds active
  // ones, so the two can differ in number.
  return {
    project,
    parties: listDestekParties(db, own),
    packages: listDestekWorkPackages(db, own),
    times: listDestekTimeEntries(db, firstPage),
    expenses: listDestekExpenses(db, firstPage),
    revenues: listDestekRevenues(db, firstPage),
    supports: listDestekSupports(db, own),
    counts: {
      times: countDestekTimeEntries(db, paged),
      expenses: countDestekExpenses(db, paged),
      revenues: countDestekRevenues(db, paged),
    },
  };
}
