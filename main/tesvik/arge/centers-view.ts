/*
 * Builds the answer for one screen: the centres, projects and orders of the chosen companies, how
 * each stands today, and a headline, warnings and next steps drawn from them. The rows are fetched
 * under one company scope, centres are assessed first, projects are then joined to their centres,
 * and orders come last because they take their code from the projects. That order matters, as a
 * project's note needs the assessment of its centre. Archived rows can be listed, but the headline
 * and the warnings count active ones only.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import type { ArgeMerkezlerView, argeIndMerkezler } from '#shared/contracts/tesvik/arge/views.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { assessCenter, countedElsewhere } from '#shared/tesvik/arge/center.ts';
import { assessOrder } from '#shared/tesvik/arge/order.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import {
  type ArgeLinkRow,
  countProjectExpenses,
  listArgeIndCenters,
  listArgeIndEvents,
  listArgeIndLinks,
  listArgeIndOrders,
  listArgeIndStaff,
} from '../../db/stores/tesvik/arge/records.ts';
import {
  type CompanyFilter,
  listDestekParties,
  listDestekProjects,
  listDestekWorkplaces,
} from '../../db/stores/tesvik/destek/projects.ts';
import { listTgbRegistrations } from '../../db/stores/tesvik/teknokent/records.ts';
import { ownerPrefix } from '../dosya/owner-prefix.ts';
import { openCenters } from './certificates.ts';
import { centerDto } from './dto.ts';
import { currentStaff, knownStaff } from './known-staff.ts';

export interface MerkezlerScope {
  /** None for every company. */
  companyIds: readonly string[] | undefined;
  /**
   * Adds archived companies, centres, projects, orders and links to the lists. Warnings and
   * headline still pass through `isActive` or a status check.
   */
  includeArchived: boolean;
  /**
   * The one day on which staff, certificates and known staff are judged; it is also returned as
   * `asOf`, so all parts of the answer agree.
   */
  today: string;
  set: ParameterSet;
}

const isActive = ({ status }: { status: string }) => status === 'aktif';

type CenterView = ArgeMerkezlerView['centers'][number];

/** Centres with what their files hold and how they stand today. */
function assessedCenters(db: Db, shown: CompanyFilter, { set, today }: { set: ParameterSet; today: string }) {
  const centers = listArgeIndCenters(db, shown);
  // Lets `currentStaff` find a centre's workplace without a query. A centre outside `shown` gives
  // undefined.
  const places = new Map(centers.map(({ id, workplaceId }) => [id, workplaceId]));
  const current = currentStaff(db, shown.companyIds, today, (centerId) => places.get(centerId));
  const allStaff = listArgeIndStaff(db, shown).map(current);
  const staffOf = Map.groupBy(allStaff, ({ centerId }) => centerId);
  const eventsOf = Map.groupBy(listArgeIndEvents(db, shown), ({ centerId }) => centerId);
  // Built from the active staff of all shown centres at once, because somebody's other post is in
  // another centre than the one being assessed. The span is a single day, and `openCenters` leaves
  // out centres that are cancelled or not active.
  const elsewhereOf = countedElsewhere(
    allStaff.filter(isActive),
    { from: today, to: today },
    openCenters(centers),
  );
  return centers.map((row) => {
    const center = centerDto(row);
    const staff = staffOf.get(row.id) ?? [];
    const events = eventsOf.get(row.id) ?? [];
    // Only active staff and events weigh in the assessment, while the full lists are returned
    // beside it, so an archived person is visible but not counted.
    const assessment = assessCenter(
      {
        ...center,
        staff: staff.filter(isActive).map((one) => ({ ...one, elsewhere: elsewhereOf(one) })),
        events: events.filter(isActive),
      },
      set,
      today,
    );
    return { ...center, assessment: figuresToDto(assessment), staff, events };
  });
}

function loadRecords(db: Db, { companyIds, includeArchived }: MerkezlerScope) {
  // A company asked for alone is loaded even if it is archived: one id makes the second condition
  // true, while two ids, or none given, leave the choice to `includeArchived`.
  const companies = listCompanies(db, {
    companyIds,
    includeArchived: includeArchived || companyIds?.length === 1,
  });
  // From here on the ids that were found count, not those asked for, so a company left out above
  // brings no records with it.
  const all = { companyIds: companies.map(({ id }) => id) };
  const active = { ...all, statuses: ['aktif'] as const };
  const shown = includeArchived ? all : active;
  // Active and archived links stay in separate lists, so that archived ones can't raise a centre's
  // project count or decide a project's note. Workplaces are read in every status, since a centre
  // may still name an archived one.
  return {
    shown,
    companyIds: all.companyIds,
    companyName: new Map(companies.map(({ id, name }) => [id, name])),
    links: listArgeIndLinks(db, active),
    archivedLinks: includeArchived ? listArgeIndLinks(db, { ...all, statuses: ['arsiv'] }) : [],
    orders: listArgeIndOrders(db, shown),
    projects: listDestekProjects(db, shown),
    parties: Map.groupBy(listDestekParties(db, active), ({ projectId }) => projectId),
    workplaces: listDestekWorkplaces(db, all),
    expenses: new Map(countProjectExpenses(db, all).map((counts) => [counts.projectId, counts])),
  };
}

export function buildMerkezlerView(db: Db, scope: MerkezlerScope): ResultOf<typeof argeIndMerkezler> {
  const records = loadRecords(db, scope);
  const nameOf = (companyId: string) => records.companyName.get(companyId) ?? 'Şirket';
  const workplaceName = new Map(records.workplaces.map(({ id, name }) => [id, name]));

  const knownStaffOf = knownStaff(db, records.companyIds, scope.today);
  // `projectCount` counts active links only, and a centre that isn't active is offered no known
  // staff.
  const centers = assessedCenters(db, records.shown, scope).map((center) => ({
    ...center,
    companyName: nameOf(center.companyId),
    workplaceName: (center.workplaceId && workplaceName.get(center.workplaceId)) || null,
    projectCount: records.links.filter(({ centerId }) => centerId === center.id).length,
    knownStaff: isActive(center) ? knownStaffOf(center) : [],
  }));

  // Keyed by project, so if a project had two links in the list, the later one would win.
  const links = new Map(records.links.map((link) => [link.projectId, link]));
  const archivedLinks = new Map(records.archivedLinks.map((link) => [link.projectId, link]));
  const projects = records.projects.map((project) => {
    const link = links.get(project.id) ?? null;
    // The centre is looked up among the shown ones. An active link to a centre that isn't shown
    // leaves the name null, and the note then skips the check of the certificate.
    const center = centers.find(({ id }) => id === link?.centerId);
    // A project without a row of counts gets zero for both.
    const { expenseCount = 0, classifiedCount = 0 } = records.expenses.get(project.id) ?? {};
    return {
      projectId: project.id,
      companyId: project.companyId,
      companyName: nameOf(project.companyId),
      code: project.code,
      title: project.title,
      phase: project.phase,
      projectVersion: project.version,
      projectStatus: project.status,
      link: link ?? archivedLinks.get(project.id) ?? null,
      centerName: center?.name ?? null,
      expenseCount,
      classifiedCount,
      note: isActive(project) ? projectNote(link, center) : null,
      parties: (records.parties.get(project.id) ?? []).map(({ id, name }) => ({ id, name })),
    };
  });

  const codes = new Map(projects.map(({ projectId, code }) => [projectId, code]));
  // An order whose project isn't listed is dropped, as it has no code to be labelled with. A code
  // P-1 with the contract S-7 gives "P-1 · S-7"; without a contract the label is just "P-1".
  const orders = records.orders.flatMap((order) => {
    const projectCode = codes.get(order.projectId);
    if (!projectCode) return [];
    const label = [projectCode, order.contractRef].filter(Boolean).join(' · ');
    const { shareState, issues } = assessOrder({ ...order, label });
    return { ...order, projectCode, label, shareState, issues };
  });

  const activeCenters = centers.filter(isActive);
  const activeProjects = projects.filter(({ projectStatus }) => projectStatus === 'aktif');
  const running = new Set(activeProjects.map(({ projectId }) => projectId));
  // An active order on a project that is no longer active stays in the list but raises no warning.
  const activeOrders = orders.filter((order) => isActive(order) && running.has(order.projectId));
  // Centres and orders are brought to one shape, so that prefixes and warnings treat them alike.
  const judged = [
    ...activeCenters.map(({ name, companyName, assessment: { issues } }) => ({ name, companyName, issues })),
    ...activeOrders.map(({ label: name, companyId, issues }) => ({
      name,
      companyName: nameOf(companyId),
      issues,
    })),
  ];
  const ownerOf = ownerPrefix(judged, ({ name }) => name);
  // A technopark's projects have their own relief.
  const inZone = new Set(
    listTgbRegistrations(db, { companyIds: records.companyIds, statuses: ['aktif'] }).map(
      ({ projectId }) => projectId,
    ),
  );
  const unlinked = activeProjects.filter(({ link, projectId }) => !link && !inZone.has(projectId));
  // Messages of severity `bilgi` stay on their centre or order and are kept out of `attention`.
  // Only active workplaces are returned, though names were resolved from all of them.
  return {
    asOf: scope.today,
    headline: headlineOf(activeCenters, activeProjects.length),
    attention: judged.flatMap((one) =>
      one.issues.flatMap(({ severity, message }) =>
        severity === 'bilgi' ? [] : `${ownerOf(one)}${message}`,
      ),
    ),
    next: nextOf({ centers: activeCenters, projects: activeProjects, unlinked: unlinked.length }),
    centers,
    projects,
    orders,
    workplaces: records.workplaces
      .filter(isActive)
      .map(({ id, companyId, name, kind, documentRef, documentDate }) => ({
        id,
        companyId,
        name,
        kind,
        documentRef,
        documentDate,
      })),
  };
}

/**
 * The first matching case wins, so a missing path hides everything else, and an unusable centre
 * comes before a failed or transferred project.
 */
function projectNote(link: ArgeLinkRow | null, center: CenterView | undefined): string | null {
  if (!link)
    return 'Ar-Ge yararlanıcı yolu seçilmemiş; bu projenin giderleri hiçbir indirim koluna girmez. Merkez belgeniz yoksa "Uygun destekli proje" yolunu seçebilirsiniz.';
  if (center && !center.assessment.usable)
    return `Bağlı merkez (${center.name}) için merkez belgesine bugün dayanılamıyor; giderler bu yolla değerlendirilmeden önce merkez durumunu kontrol edin.`;
  if (link.outcome === 'basarisiz')
    return 'Başarısız proje: giderlerinin indirime esas olup olmadığına her gider satırında ayrıca karar verilir; sonuç tek başına karar yerine geçmez.';
  // Without a transfer note the text would end in a space, which `trim` removes.
  if (link.transferredOn)
    return `Proje devri kayıtlı (${formatDateTR(link.transferredOn)}): ${link.transferNote ?? ''}`.trim();
  return null;
}

/**
 * With three centres, two of them usable, and five projects, it says "3 merkezden 2 tanesinin … 5
 * destek projesi var". Without centres it speaks of the projects alone.
 */
function headlineOf(centers: readonly CenterView[], projectCount: number): string {
  if (!centers.length && !projectCount) return 'Henüz merkez ya da destek projesi kaydı yok.';
  const usable = centers.filter(({ assessment }) => assessment.usable).length;
  return centers.length
    ? `${centers.length} merkezden ${usable} tanesinin belgesine bugün dayanılabiliyor; ${projectCount} destek projesi var.`
    : `Merkez kaydı yok; ${projectCount} destek projesi "Uygun destekli proje" yolundan yararlanabilir.`;
}

function nextOf({
  centers,
  projects,
  unlinked,
}: {
  centers: readonly CenterView[];
  projects: readonly { link: ArgeLinkRow | null; expenseCount: number; classifiedCount: number }[];
  unlinked: number;
}): string[] {
  // Ten expenses of which seven are classified add three. A project without a link adds nothing,
  // because its path has to be chosen first.
  const unclassified = projects.reduce(
    (sum, { link, expenseCount, classifiedCount }) => sum + (link ? expenseCount - classifiedCount : 0),
    0,
  );
  // A condition that doesn't apply leaves false or 0 in the list; the filter for strings removes
  // both.
  const steps = [
    !projects.length && 'Projeler ekranında Ar-Ge projelerinizi kaydedin.',
    unlinked && `${unlinked} projenin yararlanıcı yolunu belirleyin.`,
    centers.some(({ assessment }) => !assessment.usable) &&
      'Belgesine dayanılamayan merkezlerin dosyasını güncelleyin.',
    centers.some((center) => center.knownStaff.length > 0) &&
      'Ar-Ge personeli kayıtlarındaki görevlileri merkezin satırından merkeze alın.',
    unclassified && `${unclassified} proje giderinin harcama sınıfını yazın.`,
  ].filter((step) => typeof step === 'string');
  return steps.length ? steps : ['İndirime esas harcamayı ve dönem hesabını kontrol edin.'];
}
