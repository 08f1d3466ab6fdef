/*
 * Handles what a user does with a finding: accepting, resolving, reopening it or turning it into a
 * task. Each action first loads the finding through requireFinding, which also checks access, then
 * tests its own conditions, writes, leaves an audit record and ends in `changed`, which announces
 * the change and returns the finding in its contract form. The three status changes share one
 * handler built per target status. The task path looks for a task already made from the finding
 * before it creates one, so repeating the action leads back to the same task.
 */
import { satirlar } from '#engine/bulgu/item.ts';
import { BULGU_GOREV_UFKU_GUN, erisilebilirKaynakTurleri } from '#shared/bulgu/labels.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  bulguCozuldu,
  bulguGoreveDonustur,
  bulguKabulEt,
  bulguListe,
  bulguOzet,
  bulguYenidenAc,
} from '#shared/contracts/denetim/bulgu.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { LONGEST_TASK_NOTE } from '#shared/nakit/tasks.ts';
import { taskTitle } from '#shared/takvim/gorev/step-task.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { type FindingStatus, findings, tasks } from '../../db/schema/index.ts';
import { type FindingRow, linkFindingTask, setFindingStatus } from '../../db/stores/bulgu/findings.ts';
import { listTasksBySource } from '../../db/stores/takvim/tasks.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { listFindingsPage, summarizeFindings } from './reads.ts';
import { besideFindings, severityOf, toBulgu } from './transfer.ts';

/**
 * The handlers for status changes come from a const arrow declared further down, so this function
 * may be called only once the module has been evaluated.
 */
export function registerBulguService(router: Router): void {
  router.handle(bulguListe, listFindingsPage);
  router.handle(bulguOzet, summarizeFindings);
  router.handle(bulguKabulEt, durumGecisi('kabul'));
  router.handle(bulguCozuldu, durumGecisi('cozuldu'));
  router.handle(bulguYenidenAc, durumGecisi('acik'));
  router.handle(bulguGoreveDonustur, convertToTask);
}

/**
 * Written to each task created here and used again to find it. With another value the existing
 * tasks would no longer be found, and converting a finding again would create a second one.
 */
const DESK = 'risk-masasi';

/**
 * Keyed by the target status, with the statuses it may be reached from. A resolved finding can't
 * be accepted directly, because 'kabul' lists only 'acik'; it has to be reopened first. No target
 * lists itself, so repeating a change is refused.
 */
const GECIS_KURALLARI: Readonly<Record<FindingStatus, { from: readonly FindingStatus[]; refusal: string }>> =
  {
    kabul: { from: ['acik'], refusal: 'Yalnız açık bulgu kabul edilebilir. Önce bulguyu yeniden açın.' },
    cozuldu: { from: ['acik', 'kabul'], refusal: 'Bu bulgu zaten çözülmüş.' },
    acik: { from: ['kabul', 'cozuldu'], refusal: 'Bu bulgu zaten açık.' },
  };

export function requireFinding(ctx: HandlerContext, id: string): FindingRow {
  const finding = findById(ctx, findings, id);
  if (!finding) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Bulgu'));
  // A finding without a company has no company access to check and goes on to the source check
  // alone.
  if (finding.companyId) ctx.assertCompanyAccess(finding.companyId);
  // Compared with false on purpose: a user without a list of source types yields undefined, which
  // means no restriction and must not be refused.
  if (erisilebilirKaynakTurleri(ctx.requireUser())?.includes(finding.sourceType) === false)
    throw new ZvError('YETKI_YOK', 'Bu bulgunun geldiği modül kullanıcınız için açık değil.');
  return finding;
}

function changed(ctx: HandlerContext, finding: FindingRow) {
  veriDegisti(ctx, { companyId: finding.companyId, periodId: finding.periodId, turler: ['bulgu'] });
  return toBulgu(finding, besideFindings(ctx.db, [finding]));
}

const durumGecisi =
  (status: FindingStatus) =>
  ({ id, version, reason }: InputOf<typeof bulguKabulEt>, ctx: HandlerContext) => {
    const finding = requireFinding(ctx, id);
    const { from, refusal } = GECIS_KURALLARI[status];
    // The status is tested before the version. Someone who resolves a finding that was resolved
    // meanwhile therefore reads that it is resolved already, not that the versions differ.
    if (!from.includes(finding.status)) throw new ZvError('DOGRULAMA', refusal);
    if (finding.version !== version)
      throw new ZvError(
        'SURUM_CAKISMASI',
        'Bulgu siz bakarken değişti. Listeyi yenileyip işlemi yeniden yapın.',
      );
    const saved = setFindingStatus(ctx.repo, finding, status, reason);
    // `finding` is still the row as it was read, which is why its status serves as the earlier
    // one; `saved` carries the new state and goes to the caller.
    auditRecord(ctx, {
      table: 'findings',
      id,
      companyId: finding.companyId,
      before: { status: finding.status },
      after: { status },
      reason,
    });
    return changed(ctx, saved);
  };

function convertToTask(
  { id, version, vade }: InputOf<typeof bulguGoreveDonustur>,
  ctx: HandlerContext,
): ResultOf<typeof bulguGoreveDonustur> {
  const finding = requireFinding(ctx, id);
  const { companyId } = finding;
  if (!companyId)
    throw new ZvError(
      'DOGRULAMA',
      'Bu bulgu belirli bir şirkete bağlı olmadığı için göreve dönüştürülemez. İlgili şirketin ekranından görev açın.',
    );
  requireActiveCompany(ctx, companyId, 'görev');
  // An open task always counts as existing. A closed one counts if the finding never came back or
  // if it was completed at or after the return: with a return on 1 March, a task completed on 1
  // February is passed over and a new one is made, while one completed on 5 March is kept.
  const { reopenedAt } = finding;
  // Who had dealt with it before it came back has nothing to do with it now.
  const existing = listTasksBySource(ctx.db, { companyId, sourceScreen: DESK, sourceKeys: [id] }).find(
    ({ status, completedAt }) => status === 'acik' || !reopenedAt || (completedAt ?? '') >= reopenedAt,
  );
  const { id: taskId } = existing ?? createTask(ctx, finding, vade);
  const durum = existing ? 'zaten-var' : 'olusturuldu';
  // A finding that already points to this task is left unwritten, so its version doesn't rise.
  const linked = finding.taskId === taskId ? finding : linkFindingTask(ctx.repo, id, version, taskId);
  auditRecord(ctx, { table: 'findings', id, companyId, after: { taskId, durum } });
  return { durum, taskId, bulgu: changed(ctx, linked) };
}

function createTask(
  ctx: HandlerContext,
  { id, companyId, title, action, basis, ...finding }: FindingRow,
  vade: string | null,
) {
  // The stored word is settled first because it picks both the days until the task is due, when no
  // date was given, and its priority.
  const severity = severityOf(finding.severity);
  return saveWithHistory(
    tasks,
    {
      companyId,
      title: taskTitle(action || title),
      dueDate: vade ?? addDays(localDateIso(ctx.nowDate), BULGU_GOREV_UFKU_GUN.value[severity]),
      priority: severity === 'kritik' || severity === 'yuksek' ? 'yuksek' : 'normal',
      linkedTable: 'findings',
      linkedId: id,
      note: satirlar(`Bulgu: ${title}`, 'Kaynak: Risk Masası · Bulgu.', basis && `Dayanak: ${basis}`).slice(
        0,
        LONGEST_TASK_NOTE,
      ),
      sourceScreen: DESK,
      sourceKey: id,
    },
    ctx.repo,
    'Bulgu göreve dönüştürüldü',
  );
}
