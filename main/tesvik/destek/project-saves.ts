// The saves of workplaces, projects and what stands under a project.
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  destekIsPaketiKaydet,
  destekIsyeriKaydet,
  destekProjeKaydet,
  destekTarafKaydet,
} from '#shared/contracts/tesvik/destek/projects.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { callAcceptsApplications } from '#shared/tesvik/destek/program/card-state.ts';
import { isAccepted } from '#shared/tesvik/destek/projects.ts';
import type { VersionedTable } from '../../db/history/save.ts';
import { findById } from '../../db/history/save.ts';
import {
  destekCalls,
  destekParties,
  destekPrograms,
  destekProjects,
  destekWorkPackages,
  destekWorkplaces,
  incentiveCertificates,
} from '../../db/schema/index.ts';
import { runsInOwnCenter } from '../../db/stores/tesvik/arge/records.ts';
import {
  type DestekProjectRow,
  listDestekProjects,
  listDestekWorkPackages,
} from '../../db/stores/tesvik/destek/projects.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { upsert } from '../../router/records.ts';
import { projectDto } from './projects.ts';
import { checkCatalogRefs, checkChild, openProject } from './refs.ts';

export function saveWorkplace(input: InputOf<typeof destekIsyeriKaydet>, ctx: HandlerContext) {
  // companyId, id and version are taken out so that `values` holds just the fields to write;
  // upsert still gets the whole input beside them, and the company as a separate owner.
  const { companyId, id, version: _version, ...values } = input;
  requireActiveCompany(ctx, companyId);
  // Read before the upsert, because the audit record below needs the old name and kind. Without an
  // id this is a new workplace and `before` stays null.
  const before = id ? requireOwned(ctx, destekWorkplaces, { id, companyId }, 'İşyeri kaydı') : null;
  const saved = upsert(
    ctx,
    destekWorkplaces,
    input,
    values,
    { companyId },
    { created: 'İşyeri eklendi', updated: 'İşyeri güncellendi' },
  );
  auditRecord(ctx, {
    table: 'destek_workplaces',
    id: saved.id,
    companyId,
    before: before && { name: before.name, kind: before.kind },
    after: { name: saved.name, kind: saved.kind },
  });
  return saved;
}

type ProjectInput = InputOf<typeof destekProjeKaydet>;

/**
 * Codes are unique among a company's active projects only, so an archived project's code can be
 * used again. The project's own id is passed over, or saving it with its code unchanged would
 * collide with itself; a new project has no id, so any equal code counts. The comparison is exact:
 * "P-1" and "p-1" are two codes.
 */
export const hasOtherProject = (
  { db }: Pick<HandlerContext, 'db'>,
  { id, companyId, code }: { id?: string | undefined; companyId: string; code: string },
): boolean =>
  listDestekProjects(db, { companyIds: [companyId], statuses: ['aktif'] }).some(
    (other) => other.id !== id && other.code === code,
  );

/** An application can only be new while its call takes applications; an old commitment is recorded as accepted. */
function assertOpenForApplication(
  ctx: HandlerContext,
  { phase, callId, programId }: ProjectInput,
  before: DestekProjectRow | null,
): void {
  // Accepted and cancelled phases aren't applications in waiting, so the state of the call doesn't
  // matter to them.
  if (isAccepted(phase) || phase === 'iptal_edildi') return;
  // A project saved while its call was open stays editable after the call closes. Changing either
  // the call or the programme brings the check back.
  if (before && before.callId === callId && before.programId === programId) return;
  // A call that is found decides alone, through its own programme and not the programId of the
  // input. Without one the programme's status is checked, and with neither a call nor a programme
  // nothing is refused.
  const call = callId ? findById(ctx, destekCalls, callId) : undefined;
  if (call) {
    const program = findById(ctx, destekPrograms, call.programId);
    if (!program || !callAcceptsApplications(call, program, todayOf(ctx)))
      throw fieldError(
        'callId',
        'Bu çağrı başvuruya açık değil (kapanmış, henüz açılmamış ya da programı yürürlükte değil); yeni başvuru kaydı açılamaz. Eski bir taahhüt ise projeyi kabul edilmiş aşamada kaydedin.',
      );
  } else if (programId && findById(ctx, destekPrograms, programId)?.programStatus !== 'yururlukte')
    throw fieldError(
      'programId',
      'Program yeni başvuruya kapalı ya da kaldırılmış; yeni başvuru kaydı açılamaz. Eski bir taahhüt ise projeyi kabul edilmiş aşamada kaydedin.',
    );
}

/**
 * All checks run before the upsert, and each throws, so a refused project leaves neither a row nor
 * an audit record. `before` is read early because the workplace, approval and application checks
 * depend on what was stored.
 */
export function saveProject(input: ProjectInput, ctx: HandlerContext) {
  const { companyId, id, version: _version, ...values } = input;
  const { workplaceId, certificateId, code, phase, approvalRef, approvalDate } = values;
  requireActiveCompany(ctx, companyId);
  const before = id ? requireOwned(ctx, destekProjects, { id, companyId }, 'Proje kaydı') : null;
  checkChild(ctx, companyId, null, workplaceId, 'workplace', 'workplaceId', before?.workplaceId);
  // An unknown certificate gives undefined here and so fails like one of another company; both get
  // the same message. The certificate is optional, and an empty one skips the check.
  if (certificateId && findById(ctx, incentiveCertificates, certificateId)?.companyId !== companyId)
    throw fieldError(
      'certificateId',
      bulunamadiIletisi('Teşvik belgesi bu şirkete ait değil ya da', 'Listeden geçerli bir kayıt seçin.'),
    );
  checkCatalogRefs(ctx, values);
  if (hasOtherProject(ctx, { id, companyId, code }))
    throw fieldError('code', `${code} kodlu bir proje bu şirkette zaten var.`);
  // From acceptance on, both the approval number and its date are needed. The one exception is a
  // stored project for which runsInOwnCenter holds; a new project can't have it, since `before` is
  // null. The error goes to the first gap: with a number but no date it names approvalDate, with
  // both missing approvalRef.
  if (
    isAccepted(phase) &&
    !(approvalRef && approvalDate) &&
    !(before && runsInOwnCenter(ctx.db, companyId, before.id))
  )
    throw fieldError(
      approvalRef ? 'approvalDate' : 'approvalRef',
      '"Kabul edildi" ve sonraki aşamalar için onay numarası ve onay tarihi girilmelidir; başvuru yapılmış olması kabul anlamına gelmez.',
    );
  assertOpenForApplication(ctx, input, before);
  const saved = upsert(
    ctx,
    destekProjects,
    input,
    values,
    { companyId },
    { created: 'Proje eklendi', updated: 'Proje güncellendi' },
  );
  // Only phase and code go into the audit record; a change to another field alone shows the same
  // values before and after.
  auditRecord(ctx, {
    table: 'destek_projects',
    id: saved.id,
    companyId,
    before: before && { phase: before.phase, code: before.code },
    after: { phase, code },
  });
  return projectDto(saved);
}

/**
 * Tables that can pass through editedOfProject: their rows must name both a company and a project,
 * since both are compared.
 */
export type ProjectTable = VersionedTable & { $inferSelect: { companyId: string; projectId: string } };

interface OfProject {
  companyId: string;
  projectId: string;
  id?: string | undefined;
}

/** The project under which a record is saved must be open; the record that an update names must be its own. */
export function editedOfProject<T extends ProjectTable>(
  ctx: HandlerContext,
  table: T,
  { companyId, projectId, id }: OfProject,
  noun: string,
): T['$inferSelect'] | null {
  // No id means a new record, so there is nothing to compare; null also becomes the audit's
  // `before`.
  if (!id) return null;
  const record = requireOwned(ctx, table, { id, companyId }, noun);
  // Belonging to the company isn't enough. Without this line an update could name a record of
  // project A while the open project that was checked is B. The answer is "not found", as for a
  // record that doesn't exist.
  if (record.projectId !== projectId) throw new ZvError('BULUNAMADI', bulunamadiIletisi(noun));
  return record;
}

/**
 * The saves call this first, so nothing is looked up or written under a company or project that
 * doesn't take changes.
 */
export function openProjectOf(ctx: HandlerContext, { companyId, projectId }: OfProject): void {
  requireActiveCompany(ctx, companyId);
  openProject(ctx, companyId, projectId);
}

/**
 * Unlike workplaces and projects, the written fields are listed one by one, and companyId and
 * projectId go in as the owner. A field added to the input isn't stored until it is named here.
 */
export function saveParty(input: InputOf<typeof destekTarafKaydet>, ctx: HandlerContext) {
  const { companyId, projectId, name, role, isOwn } = input;
  openProjectOf(ctx, input);
  const before = editedOfProject(ctx, destekParties, input, 'Taraf kaydı');
  const saved = upsert(
    ctx,
    destekParties,
    input,
    { name, role, isOwn },
    { companyId, projectId },
    { created: 'Taraf eklendi', updated: 'Taraf güncellendi' },
  );
  auditRecord(ctx, {
    table: 'destek_parties',
    id: saved.id,
    companyId,
    before: before && { name: before.name, role: before.role },
    after: { name, role },
  });
  return saved;
}

export const packageCodeTaken = (code: string) => `${code} kodlu bir iş paketi bu projede zaten var.`;

/**
 * The code is unique within one project only: two projects may both have a package "IP1". Archived
 * packages don't count, and the edited package passes over itself by id.
 */
export const hasOtherPackage = (
  { db }: Pick<HandlerContext, 'db'>,
  { id, projectId, code }: { id?: string | undefined; projectId: string; code: string },
): boolean =>
  listDestekWorkPackages(db, { projectIds: [projectId], statuses: ['aktif'] }).some(
    (other) => other.id !== id && other.code === code,
  );

/**
 * The order matters: the project must be open, then the edited package must belong to it, and only
 * then is its code compared with the project's other active packages.
 */
export function savePackage(input: InputOf<typeof destekIsPaketiKaydet>, ctx: HandlerContext) {
  const { companyId, projectId, code, title, startDate, endDate, budgetMinor } = input;
  openProjectOf(ctx, input);
  const before = editedOfProject(ctx, destekWorkPackages, input, 'İş paketi kaydı');
  if (hasOtherPackage(ctx, input)) throw fieldError('code', packageCodeTaken(code));
  const saved = upsert(
    ctx,
    destekWorkPackages,
    input,
    { code, title, startDate, endDate, budgetMinor },
    { companyId, projectId },
    { created: 'İş paketi eklendi', updated: 'İş paketi güncellendi' },
  );
  // On an update the old side holds the code alone, while the new side holds code and title.
  auditRecord(ctx, {
    table: 'destek_work_packages',
    id: saved.id,
    companyId,
    before: before && { code: before.code },
    after: { code, title },
  });
  return saved;
}
