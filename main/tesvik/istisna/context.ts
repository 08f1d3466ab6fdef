/*
 * Gathers, for one company, what an exemption can rest on: its active support projects, its
 * incentive certificates and the stamp duty bases. Projects and certificates are read from the
 * database on each call and joined in memory to their workplaces and machines. The bases come from
 * shared definitions, are built once when the module loads and do not depend on the company. The
 * current day is taken from the handler context and decides which certificates are shown as ended.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { IstisnaContext, istisnaBaglam } from '#shared/contracts/tesvik/istisna/operations.ts';
import { isAccepted } from '#shared/tesvik/destek/projects.ts';
import { DAMGA_BASIS_DEFS } from '#shared/tesvik/istisna/damga/bases.ts';
import { DAMGA_DOC_LABELS, DAMGA_EXEMPTION_BASES } from '#shared/tesvik/veri/stamp-duty-kinds.ts';
import { spendingEnd } from '#shared/vergi/tesvik/certificate-life.ts';
import type { Db } from '../../db/connection.ts';
import { listDestekProjects, listDestekWorkplaces } from '../../db/stores/tesvik/destek/projects.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { listIncentiveMachines } from '../../db/stores/tesvik/yatirim/lifecycle.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { livesOf } from '../yatirim/lives.ts';

function projectsOf(db: Db, companyId: string): IstisnaContext['projects'] {
  // Read in one query and looked up by id, so that a project needs no query of its own.
  const workplaces = new Map(
    listDestekWorkplaces(db, { companyIds: [companyId] }).map((workplace) => [workplace.id, workplace]),
  );
  return listDestekProjects(db, { companyIds: [companyId], statuses: ['aktif'] }).map((project) => {
    const workplace = workplaces.get(project.workplaceId ?? '');
    // A project whose workplace is not found stays in the list, with null for the workplace's kind
    // and name.
    return {
      ...project,
      accepted: isAccepted(project.phase),
      workplaceKind: workplace?.kind ?? null,
      workplaceName: workplace?.name ?? null,
    };
  });
}

/** Cancelled certificates are listed too: old purchases were made under them. */
function certificatesOf(db: Db, companyId: string, today: string): IstisnaContext['certificates'] {
  const machines = Map.groupBy(
    listIncentiveMachines(db, { companyIds: [companyId], statuses: ['aktif'] }),
    ({ certificateId }) => certificateId,
  );
  const certificates = listIncentiveCertificates(db, {
    companyIds: [companyId],
    statuses: ['aktif', 'tamamlandi', 'iptal'],
  });
  const lives = livesOf(db, certificates);
  return certificates.map((certificate) => {
    const life = lives.get(certificate.id);
    // The end day itself still counts as running: an end on 2026-06-10 is shown as ended from
    // 2026-06-11. A certificate without a life or an end gets null.
    const end = life && spendingEnd(life);
    return {
      ...certificate,
      ended: end && end.day < today ? end.text : null,
      machines: machines.get(certificate.id) ?? [],
    };
  });
}

const DAMGA_BASES: IstisnaContext['damgaBases'] = DAMGA_EXEMPTION_BASES.map((basis) => {
  const { docs, conditions, ...def } = DAMGA_BASIS_DEFS[basis];
  // The conditions are copied, so the shared definition's own array is not handed out.
  return { ...def, basis, docs: docs.map((kind) => DAMGA_DOC_LABELS[kind]), conditions: [...conditions] };
});

export const exemptionContext = (
  { companyId }: InputOf<typeof istisnaBaglam>,
  ctx: HandlerContext,
): IstisnaContext => ({
  projects: projectsOf(ctx.db, companyId),
  certificates: certificatesOf(ctx.db, companyId, todayOf(ctx)),
  damgaBases: DAMGA_BASES,
});
