import type { BackupProgress, BackupStage } from '#shared/yedek/stages.ts';
import type { ReportProgress } from '#workers/serve-task.ts';
import type { Emit } from '../router/context.ts';

/** A work's stages in their order, each with the percentage at which it ends. */
type Plan = readonly (readonly [stage: BackupStage, endsAt: number])[];

export const BACKUP_PLAN: Plan = [
  ['kopya', 10],
  ['paket', 75],
  ['dogrulama', 100],
];
export const OPEN_PLAN: Plan = [['dogrulama', 100]];
/** Begins with the safety copy. */
export const RESTORE_PLAN: Plan = [
  ['kopya', 5],
  ['paket', 40],
  ['dogrulama', 60],
  ['birlestirme', 80],
  ['yerlestirme', 100],
];

/** Tells the window how far the work is, once for each percent. */
export function reportTo(emit: Emit, plan: Plan): ReportProgress {
  let told = -1;
  return (name, done, total) => {
    const index = plan.findIndex(([stage]) => stage === name);
    const [stage, endsAt] = plan[index] ?? [];
    if (!stage || endsAt === undefined) return;
    const startsAt = plan[index - 1]?.[1] ?? 0;
    const percent = Math.floor(startsAt + (endsAt - startsAt) * (done / (total || 1)));
    if (percent === told) return;
    told = percent;
    emit('backup.progress', { stage, percent } satisfies BackupProgress);
  };
}
