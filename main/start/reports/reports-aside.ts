import { statSync } from 'node:fs';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportsAside } from '../../rapor/pipeline/aside.ts';
import type { ReportOrder } from '../../rapor/pipeline/build.ts';
import type { DataPaths } from '../../runtime/data-paths.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { KeptThread } from '../../runtime/threads/kept-thread.ts';
import { threadFile } from '../../runtime/threads/run-thread.ts';
import type { ReportTaskInput, ReportTasks } from './tasks.ts';

/** No report on a smaller data file is felt, and the thread takes a second to start. */
const LARGE_BYTES = 60_000_000;
const LOST_MESSAGE = 'Rapor hazırlayan iş parçacığı beklenmedik biçimde sonlandı (kod ';

interface Program {
  /** The data file. */
  file: string;
  paths: DataPaths;
  appVersion: string;
  logger: Pick<Logger, 'warn'>;
}

/**
 * Where much data lies, a report reads for seconds: a thread with a connection of its own builds it, while the window is
 * answered.
 */
export function createReportsAside(
  { file, paths, appVersion, logger }: Program,
  from = LARGE_BYTES,
): ReportsAside {
  const thread = new KeptThread(threadFile('main/start/reports/thread.ts', 'report-builder'), LOST_MESSAGE);
  const isLarge = () => (statSync(file, { throwIfNoEntry: false })?.size ?? 0) >= from;

  async function ask<Task extends keyof ReportTasks>(
    task: Task,
    order: ReportOrder,
  ): Promise<Awaited<ReturnType<ReportTasks[Task]>> | null> {
    if (!isLarge()) return null;
    const input: ReportTaskInput = { file, paths, appVersion, order };
    try {
      return (await thread.run(task, input)) as Awaited<ReturnType<ReportTasks[Task]>>;
    } catch (error) {
      // A refusal is the answer. Whatever else went wrong there is tried here, where it is logged in full.
      if (error instanceof ZvError && error.code !== 'IC_HATA') throw error;
      logger.warn(`${order.code} raporu ayrı iş parçacığında hazırlanamadı.`, error);
      return null;
    }
  }

  return { build: (order) => ask('build', order), evaluate: (order) => ask('evaluate', order) };
}
