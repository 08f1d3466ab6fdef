import { enableCompileCache } from 'node:module';
import { join } from 'node:path';
import { type DatabaseHandle, openDatabase } from '../../db/connection.ts';
import { registerOverviewCards } from '../../ozet/overview/cards-aside.ts';
import { evaluateReport } from '../../rapor/assessment/evaluate-report.ts';
import { requireReport } from '../../rapor/definitions/registry.ts';
import { buildReportDocument, type ReportOrder } from '../../rapor/pipeline/build.ts';
import type { ReportEnv } from '../../rapor/pipeline/environment.ts';
import type { AsideRead } from '../../router/read-aside.ts';
import type { DataPaths } from '../../runtime/data-paths.ts';
import { createFileLogger } from '../../runtime/log/logger.ts';
import { type Core, createCore } from '../core.ts';

/** The program for which a thread reads. */
export interface ReadProgram {
  /** The data file. */
  file: string;
  paths: DataPaths;
  appVersion: string;
  /** The folder with what the engine has made of the program's code. */
  compiledCode?: string | undefined;
}

interface Order<Wish extends { now: Date }> {
  program: ReadProgram;
  wish: Wish;
}

const refuse = (): never => {
  throw new Error('Bu iş parçacığı yalnız okur.');
};

/** No desktop: whatever a service does when it is bound, it asks for nothing here. */
const shell = {
  documentsDir: '',
  dialogs: { openFiles: refuse, saveFile: refuse, openFolder: refuse, messageBox: refuse },
  secrets: { available: () => false, seal: refuse, unseal: refuse, isLost: () => false, renew: refuse },
  lockSingleInstance: refuse,
  holdFolder: refuse,
  warmUp: refuse,
  openMainWindow: refuse,
  openIsolatedPage: refuse,
  openBrowsingWindow: refuse,
  notify: refuse,
  copyText: refuse,
  openExternal: refuse,
  openPath: refuse,
  hasProtocolHandler: refuse,
  decodeImage: refuse,
  relaunch: refuse,
  close: refuse,
};

/** The connection of the running call: what is remembered of a database can't be older than its call. */
let connection: DatabaseHandle;
const database: DatabaseHandle = {
  get file() {
    return connection.file;
  },
  get sqlite() {
    return connection.sqlite;
  },
  get db() {
    return connection.db;
  },
  close: refuse,
};
let now: Date;
let core: Promise<Core> | undefined;

/** Every service, so that an answer is what it is on the main thread. */
async function startCore({ paths, appVersion, compiledCode }: ReadProgram): Promise<Core> {
  if (compiledCode) enableCompileCache(compiledCode);
  const started = createCore({
    database,
    shell,
    appVersion,
    // The temporary company's folder is the main thread's.
    paths: { ...paths, windowDir: join(paths.windowDir, 'okuyan') },
    logger: createFileLogger(paths.logDir),
    clock: () => now,
    onlyReads: true,
  });
  await started.loadServices();
  registerOverviewCards(started.router);
  return started;
}

/** Answers with the data as it stands now, whatever is written meanwhile. */
async function answer<Wish extends { now: Date }, Result>(
  { program, wish }: Order<Wish>,
  read: (core: Core, wish: Wish) => Promise<Result>,
): Promise<Result> {
  now = wish.now;
  connection = openDatabase(program.file, { readonly: true });
  try {
    core ??= startCore(program);
    const started = await core;
    connection.sqlite.exec('BEGIN');
    return await read(started, wish);
  } finally {
    connection.close();
  }
}

async function callOf({ router, sessions }: Core, { name, payload, user }: AsideRead): Promise<unknown> {
  sessions.start(user);
  try {
    return await router.execute(name, payload);
  } finally {
    sessions.end('cikis');
  }
}

function reportOf({ deps }: Core, { code, ...wishes }: ReportOrder) {
  const env: ReportEnv = { db: connection.db, files: deps.files, appVersion: deps.app.appVersion };
  return { ...wishes, env, definition: requireReport(code) };
}

/** One at a time. */
export const readingTasks = {
  start: (order: Order<{ now: Date }>) => answer(order, async () => {}),
  read: (order: Order<AsideRead>) => answer(order, callOf),
  build: (order: Order<ReportOrder>) =>
    answer(order, (core, wish) => buildReportDocument(reportOf(core, wish))),
  evaluate: (order: Order<ReportOrder>) =>
    answer(order, (core, wish) => evaluateReport(reportOf(core, wish))),
};
export type ReadingTasks = typeof readingTasks;
