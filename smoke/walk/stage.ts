// What the walk does behind the window, where a user has a file dialog and a slow computer.
import { once } from 'node:events';
import { analizRuntimeOf } from '#main/belge/uploads/runtime.ts';
import type { Core } from '#main/start/core.ts';
import { until } from '../scene/until.ts';

/** The next file dialog, and only that one, is answered with this file. */
export function setNextPickedFile({ deps }: Core, path: string): void {
  const { pickFile, pickFiles } = deps;
  const answer = async <Picked>(picked: Picked) => {
    Object.assign(deps, { pickFile, pickFiles });
    return picked;
  };
  deps.pickFile = () => answer(path);
  deps.pickFiles = () => answer([path]);
}

/**
 * The job that `start` brings about runs on its thread as ever, but its answer is held back until the user cancels: no
 * computer is too fast for that. Completes when the answer is there; `step` names what never got one.
 */
export async function holdAnswer({ router }: Core, step: string, start: () => Promise<void>): Promise<void> {
  const runtime = analizRuntimeOf(router);
  if (!runtime?.worker.threaded) throw new Error('Analiz kendi iş parçacığında çalışmıyor.');
  const { jobs } = runtime;
  const { run } = jobs;
  let answered = false;
  jobs.run = (jobId, userId, work) => {
    jobs.run = run;
    return jobs.run(jobId, userId, async (job) => {
      const answer = await work(job).finally(() => {
        answered = true;
      });
      if (!job.signal.aborted) await once(job.signal, 'abort');
      return answer;
    });
  };
  try {
    await start();
    await until(() => answered, `“${step}” zamanında yanıt almadı.`);
  } finally {
    jobs.run = run;
  }
}

const TABLES_OF_A_RUN = [
  'analysis_runs',
  'financial_statements',
  'ratio_results',
  'financial_scores',
  'analysis_findings',
  'data_quality_checks',
];

export const rowsOfRuns = ({ database }: Core): number =>
  TABLES_OF_A_RUN.reduce(
    (rows, table) => rows + Number(database.sqlite.prepare(`SELECT count(*) AS n FROM ${table}`).get()?.n),
    0,
  );
