import { statSync } from 'node:fs';
import { getCompileCacheDir } from 'node:module';
import { dirname } from 'node:path';
import type { SessionUser } from '#shared/access/session-user.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ExecutiveSummaryDto } from '#shared/rapor/degerlendirme/dto.ts';
import type { DatabaseHandle } from '../../db/connection.ts';
import { countCompanies } from '../../db/stores/sirket/companies.ts';
import { dataStateOf } from '../../ozet/overview/view-cache.ts';
import type { ReportsAside } from '../../rapor/pipeline/aside.ts';
import type { BuiltReport, ReportOrder } from '../../rapor/pipeline/build.ts';
import type { AsideRead, ReadAside } from '../../router/read-aside.ts';
import type { DataPaths } from '../../runtime/data-paths.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { KeptThread } from '../../runtime/threads/kept-thread.ts';
import { threadFile } from '../../runtime/threads/run-thread.ts';
import type { ReadingTasks, ReadProgram } from './tasks.ts';

/** With fewer companies the views of all of them are ready before the thread would have started. */
export const LARGE_OFFICE = 20;
/** No report on a smaller data file is felt. */
const LARGE_FILE_BYTES = 60_000_000;
/** One may take a hundred megabytes. */
const KEPT_ANSWERS = 4;
const IN_MEMORY = ':memory:';
const LOST_MESSAGE = 'Kayıtları okuyan iş parçacığı beklenmedik biçimde sonlandı (kod ';

interface ReaderParts {
  database: DatabaseHandle;
  paths: DataPaths;
  appVersion: string;
  logger: Pick<Logger, 'warn'>;
}

/** What other threads read for this one. */
export interface Reader {
  /** Has the services read there too, if the office or its data file is large: its first screen asks them at once. */
  start(): void;
  calls: ReadAside;
  reports: ReportsAside;
  /** Before the data is closed: no thread has its file open afterwards, and none is asked again. */
  close(): Promise<void>;
}

/**
 * What reads for a second or more holds up no window: threads with all services and connections of their own read the
 * views of all companies of a large office, and build the reports on a large data file. They are two, so that a list
 * needn't wait for a report.
 */
export function createReader(
  { database, paths, appVersion, logger }: ReaderParts,
  largeFileBytes = LARGE_FILE_BYTES,
): Reader {
  const { file, db } = database;
  const newThread = () =>
    new KeptThread(threadFile('main/start/reading/thread.ts', 'reading-worker'), LOST_MESSAGE);
  const [callThread, reportThread] = [newThread(), newThread()];

  async function ask(thread: KeptThread, task: keyof ReadingTasks, wish: { now: Date }) {
    const compiled = getCompileCacheDir();
    const program: ReadProgram = {
      file,
      paths,
      appVersion,
      compiledCode: compiled && dirname(compiled),
    };
    return thread.run(task, { program, wish });
  }

  /** null when the thread couldn't answer: then it is tried here, where a failure is logged in full. */
  async function answerOf(thread: KeptThread, name: string, answer: Promise<unknown>) {
    try {
      return { output: await answer };
    } catch (error) {
      // The program ends: nobody waits for the answer, and here the data is closed too.
      if (thread.isClosed) throw new ZvError('IC_HATA');
      // A refusal is the answer.
      if (error instanceof ZvError && error.code !== 'IC_HATA') throw error;
      logger.warn(`${name} ayrı iş parçacığında okunamadı.`, error);
      return null;
    }
  }

  const answers = new Map<string, { state: string; output: Promise<unknown> }>();

  /** The last answers are kept until something is written; who asks again meanwhile waits for the same one. */
  function keptAnswer(call: AsideRead): Promise<unknown> {
    const { name, payload, user, now } = call;
    const key = JSON.stringify([name, payload, user, localDateIso(now)]);
    const state = dataStateOf(db);
    for (const [old, answer] of answers) if (answer.state !== state) answers.delete(old);
    const output = answers.get(key)?.output ?? ask(callThread, 'read', call);
    answers.delete(key);
    answers.set(key, { state, output });
    for (const oldest of [...answers.keys()].slice(0, -KEPT_ANSWERS)) answers.delete(oldest);
    output.catch(() => answers.delete(key));
    return output;
  }

  const isLargeOffice = ({ allCompanies, companyIds }: Pick<SessionUser, 'allCompanies' | 'companyIds'>) =>
    file !== IN_MEMORY && (allCompanies ? countCompanies(db) : companyIds.length) >= LARGE_OFFICE;
  const isLargeFile = () => (statSync(file, { throwIfNoEntry: false })?.size ?? 0) >= largeFileBytes;

  async function report<Result>(task: 'build' | 'evaluate', order: ReportOrder): Promise<Result | null> {
    if (!isLargeFile()) return null;
    const answer = await answerOf(reportThread, order.code, ask(reportThread, task, order));
    return answer && (answer.output as Result);
  }

  return {
    start() {
      // A failure is told to whoever asks first.
      const begin = (thread: KeptThread) => void ask(thread, 'start', { now: new Date() }).catch(() => {});
      if (isLargeOffice({ allCompanies: true, companyIds: [] })) begin(callThread);
      if (isLargeFile()) begin(reportThread);
    },
    calls: async (call) =>
      isLargeOffice(call.user) ? answerOf(callThread, call.name, keptAnswer(call)) : null,
    reports: {
      build: (order) => report<BuiltReport>('build', order),
      evaluate: (order) => report<ExecutiveSummaryDto>('evaluate', order),
    },
    async close() {
      await Promise.all([callThread.close(), reportThread.close()]);
    },
  };
}
