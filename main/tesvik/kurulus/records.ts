/*
 * Writes formation processes with their checklist steps and their questions on continuing
 * incentives. The guards build on each other, from owned to active to still running, and each
 * change takes the strictest one that still lets it do its work. startProcess lays down the
 * process and its planned rows; the other functions edit rows that exist, and the edits of content
 * are closed once a process has ended. Saves go through saveWithHistory, and an audit entry with
 * the main values follows.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  kurulusAdimKaydet,
  kurulusAsamaDegistir,
  kurulusBaslat,
  kurulusDevamKaydet,
  kurulusDurumDegistir,
  kurulusSurecKaydet,
} from '#shared/contracts/tesvik/kurulus/processes.ts';
import { fieldError, fieldErrors } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { KURULUS_DEVAM_SORULARI } from '#shared/tesvik/kurulus/continuation.ts';
import { answerIssues, answersOf, plannedQuestions, plannedSteps } from '#shared/tesvik/kurulus/plan.ts';
import { isRunningPhase } from '#shared/tesvik/kurulus/vocabulary.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { kurulusDevam, kurulusProcesses, kurulusSteps } from '../../db/schema/index.ts';
import type { KurulusProcessRow } from '../../db/stores/tesvik/kurulus.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { afterToday, refuseIfAny, setArchiveStatus } from '../../router/records.ts';
import { loadProcess } from './processes.ts';
import { processDto } from './views.ts';

const SUBJECT = 'Kuruluş süreci';

interface Named {
  companyId: string;
  id: string;
}

/**
 * Checks the owner alone. Archived and ended processes pass, as the detail view shows them and
 * setProcessStatus has to bring them back.
 */
export const requireProcess = (ctx: Pick<HandlerContext, 'db'>, named: Named): KurulusProcessRow =>
  requireOwned(ctx, kurulusProcesses, named, SUBJECT);

/**
 * Ended processes pass this guard on purpose: setPhase uses it, and that is the way to reopen
 * them.
 */
function requireActiveProcess(ctx: HandlerContext, named: Named): KurulusProcessRow {
  requireActiveCompany(ctx, named.companyId);
  const process = requireProcess(ctx, named);
  if (process.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki süreç değiştirilemez. Önce süreci yeniden etkinleştirin.');
  return process;
}

/** What was recorded when a process ended stands as it was. */
function requireRunningProcess(ctx: HandlerContext, named: Named): KurulusProcessRow {
  const process = requireActiveProcess(ctx, named);
  if (!isRunningPhase(process.phase))
    throw new ZvError('DOGRULAMA', 'Sona ermiş süreç değiştirilemez. Önce süreci yeniden açın.');
  return process;
}

/**
 * Nothing is saved until the answers have passed their check. The process, its steps and its
 * questions then share one history reason.
 */
export function startProcess(
  { companyId, kind, answers }: InputOf<typeof kurulusBaslat>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, companyId, 'süreç');
  // The check, the plan and the stored JSON all use `given`, so the answers on record are the ones
  // the checklist was planned from.
  const given = answersOf(kind, answers);
  const issues = answerIssues(kind, given);
  // All issues are reported together, each under the key of its question, so that the wizard can
  // show them at their fields.
  if (issues.length) throw fieldErrors(issues.map(({ key, message }) => ({ path: key, message })));
  const reason = 'Sihirbazla başlatıldı';
  // The process has to be saved first, because its id goes into the rows of the steps and
  // questions.
  const { id } = saveWithHistory(
    kurulusProcesses,
    { companyId, kind, phase: 'hazirlik', title: given.title ?? '', answersJson: JSON.stringify(given) },
    ctx.repo,
    reason,
  );
  // The checklist is planned here once. Later edits in this module change the rows but don't plan
  // them again.
  for (const step of plannedSteps(kind, given))
    saveWithHistory(kurulusSteps, { ...step, companyId, processId: id }, ctx.repo, reason);
  for (const questionKey of plannedQuestions(kind, given))
    saveWithHistory(
      kurulusDevam,
      { companyId, processId: id, questionKey, answer: 'bekliyor' },
      ctx.repo,
      reason,
    );
  auditRecord(ctx, { table: 'kurulus_processes', id, companyId, after: { kind, title: given.title } });
  return { id };
}

/**
 * companyId serves the guard and is kept out of what is saved, so an edit can't move the row to
 * another company. saveStep and saveDevam do the same.
 */
export function saveProcess(
  { companyId, ...given }: InputOf<typeof kurulusSurecKaydet>,
  ctx: HandlerContext,
) {
  const { id, title, phase } = given;
  // The row from before the save is kept for the audit entry.
  const before = requireRunningProcess(ctx, { companyId, id });
  const saved = saveWithHistory(kurulusProcesses, given, ctx.repo, 'Süreç bilgisi düzeltildi');
  auditRecord(ctx, {
    table: 'kurulus_processes',
    id,
    companyId,
    before: { title: before.title, phase: before.phase },
    after: { title, phase },
  });
  return processDto(saved);
}

/**
 * Moves a process to another phase, which includes ending it and reopening it. The caller's reason
 * goes into both the history and the audit entry.
 */
export function setPhase(
  { companyId, id, version, phase, reason }: InputOf<typeof kurulusAsamaDegistir>,
  ctx: HandlerContext,
) {
  const process = requireActiveProcess(ctx, { companyId, id });
  if (process.phase === phase) throw new ZvError('DOGRULAMA', 'Süreç zaten bu aşamada.');
  // The evaluation is made from the stored rows as they are before the change. It only matters for
  // completion; a move to another phase isn't held up by open steps.
  const { canComplete, blockers } = loadProcess(ctx.db, process).evaluation;
  // With no blockers the joined text is empty, and || puts the advice to reopen in its place; ??
  // would keep the empty text.
  if (phase === 'tamamlandi' && !canComplete)
    throw new ZvError(
      'DOGRULAMA',
      `Süreç tamamlanamaz. ${blockers.join(' ') || 'Önce süreci yeniden açın.'}`,
    );
  const saved = saveWithHistory(kurulusProcesses, { id, version, phase }, ctx.repo, reason);
  auditRecord(ctx, {
    table: 'kurulus_processes',
    id,
    companyId,
    before: { phase: process.phase },
    after: { phase },
    reason,
  });
  return processDto(saved);
}

/**
 * The input names the step and not its process, so the step is read first and its processId leads
 * to the check that the process is still running.
 */
export function saveStep({ companyId, ...step }: InputOf<typeof kurulusAdimKaydet>, ctx: HandlerContext) {
  const { id, state, evidenceRef, doneOn } = step;
  const before = requireOwned(ctx, kurulusSteps, { companyId, id }, 'Kontrol adımı');
  requireRunningProcess(ctx, { companyId, id: before.processId });
  // The date is checked before the save, so a refused one changes nothing.
  refuseIfAny({ doneOn: afterToday(ctx, doneOn, 'Yapılma tarihi') });
  const saved = saveWithHistory(kurulusSteps, step, ctx.repo, 'Adım güncellendi');
  auditRecord(ctx, {
    table: 'kurulus_steps',
    id,
    companyId,
    before: { state: before.state, evidenceRef: before.evidenceRef },
    after: { state, evidenceRef },
  });
  return saved;
}

export function saveDevam({ companyId, ...given }: InputOf<typeof kurulusDevamKaydet>, ctx: HandlerContext) {
  const { id, answer, authorityRef, carriedMinor } = given;
  const before = requireOwned(ctx, kurulusDevam, { companyId, id }, 'Teşvik devamı sorusu');
  requireRunningProcess(ctx, { companyId, id: before.processId });
  const question = KURULUS_DEVAM_SORULARI.find(({ key }) => key === before.questionKey);
  // Any amount counts here, 0 included; only null passes freely. A stored question whose key is no
  // longer in the list is treated as one that carries no amount.
  if (carriedMinor !== null && !question?.carriesAmount)
    throw fieldError('carriedMinor', 'Bu teşvikte devreden tutar yazılmaz.');
  const saved = saveWithHistory(kurulusDevam, given, ctx.repo, 'Teşvik devamı yanıtlandı');
  auditRecord(ctx, {
    table: 'kurulus_devam',
    id,
    companyId,
    before: { answer: before.answer, authorityRef: before.authorityRef },
    after: { answer, authorityRef },
  });
  return saved;
}

/**
 * Archives a process or makes it active again, which is why the guard that refuses archived rows
 * isn't used.
 */
export function setProcessStatus(change: InputOf<typeof kurulusDurumDegistir>, ctx: HandlerContext) {
  const process = requireProcess(ctx, change);
  setArchiveStatus(ctx, kurulusProcesses, process, change, () => {
    // An active company is needed only for the way back; a process can be archived even when its
    // company no longer is active.
    if (change.status === 'aktif') requireActiveCompany(ctx, change.companyId);
  });
  return { ok: true } as const;
}
