/*
 * Turns steps of other screens into stored tasks and tells those screens which of their steps have
 * one. A task is tied to its step by company, source screen and source key, and both the
 * conversion and the state lookup find it through the same store query on these three. Converting
 * a step whose task is still open hands that task back and writes no second one.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  gorevDonustur,
  gorevKaynakDurumu,
  gorevListe,
  type StepTaskState,
} from '#shared/contracts/takvim/gorev.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { taskOfStep } from '#shared/takvim/gorev/step-task.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { tasks } from '../../db/schema/index.ts';
import { listTasksBySource } from '../../db/stores/takvim/tasks.ts';
import { savedTask } from '../../nakit/tasks/task-dto.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { buildGorevListe } from './list.ts';

export function registerGorevService(router: Router): void {
  router.handle(gorevListe, buildGorevListe);
  router.handle(gorevDonustur, convertStep);
  router.handle(gorevKaynakDurumu, stepStates);
}

function convertStep(
  step: InputOf<typeof gorevDonustur>,
  ctx: HandlerContext,
): ResultOf<typeof gorevDonustur> {
  const { companyId, kaynak, kaynakAnahtari } = step;
  requireActiveCompany(ctx, companyId);
  // Only a task with status 'acik' stops the conversion. A step whose earlier task is closed gets
  // a new one, so one key can own several tasks, which stepStates has to sort out.
  const open = listTasksBySource(ctx.db, {
    companyId,
    sourceScreen: kaynak,
    sourceKeys: [kaynakAnahtari],
  }).find(({ status }) => status === 'acik');
  if (open) {
    auditRecord(ctx, {
      table: 'tasks',
      id: open.id,
      companyId,
      after: { durum: 'zaten-var', kaynak, kaynakAnahtari },
    });
    return { durum: 'zaten-var', task: savedTask(ctx, open) };
  }
  // The spread stands first so that the fields below it win over anything taskOfStep returns under
  // the same names.
  const values = {
    ...taskOfStep(step, localDateIso(ctx.nowDate)),
    companyId,
    priority: step.oncelik ?? 'normal',
    sourceScreen: kaynak,
    sourceKey: kaynakAnahtari,
    sourceRoute: step.kaynakBaglantisi,
    responsibleRole: step.sorumluRol,
  };
  const after = saveWithHistory(tasks, values, ctx.repo, 'Göreve dönüştürüldü');
  auditRecord(ctx, { table: 'tasks', id: after.id, companyId, after });
  return { durum: 'olusturuldu', task: savedTask(ctx, after) };
}

function stepStates(
  { companyId, kaynak, anahtarlar }: InputOf<typeof gorevKaynakDurumu>,
  { db }: HandlerContext,
) {
  const states = new Map<string, StepTaskState>();
  const raised = listTasksBySource(db, {
    companyId,
    sourceScreen: kaynak,
    sourceKeys: anahtarlar.filter(Boolean),
  });
  // A step that came back after its task was done may have a new one.
  const openFirst = raised.toSorted((a, b) => Number(b.status === 'acik') - Number(a.status === 'acik'));
  // The first task met for a key is kept, so the sort above decides which one is shown. A key
  // without a task is simply absent from the answer.
  for (const { id, sourceKey, status, dueDate } of openFirst)
    if (sourceKey && !states.has(sourceKey))
      states.set(sourceKey, { anahtar: sourceKey, taskId: id, status, dueDate });
  return { items: [...states.values()] };
}
