import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportStep } from '#workers/parse/tasks.ts';
import { serveTask } from '#workers/serve-task.ts';

/** Every way in which a thread's task can go. */
const testTasks = {
  say(rows: number, report: ReportStep) {
    report('Sayılıyor', 0.5);
    report('Bitiyor', null);
    return { sheets: [{ name: 'Mizan', rows: Array.from({ length: rows }, (_, row) => [row, 'Kasa']) }] };
  },
  refuse(sheet: string) {
    throw new ZvError('DOGRULAMA', 'Sayfa çok uzun.', { sheet });
  },
  fail(message: string) {
    throw new RangeError(message);
  },
  leave(code: number) {
    process.exit(code);
  },
  hang(_: null, report: ReportStep) {
    report('Takıldı', null);
    for (;;);
  },
};
export type TestTasks = typeof testTasks;

await serveTask(testTasks);
