import { join } from 'node:path';
import { type DatabaseHandle, openDatabase } from '../../db/connection.ts';
import { evaluateReport } from '../../rapor/assessment/evaluate-report.ts';
import { requireReport } from '../../rapor/definitions/registry.ts';
import { buildReportDocument, type ReportOrder, type ReportRequest } from '../../rapor/pipeline/build.ts';
import type { DataPaths } from '../../runtime/data-paths.ts';
import { type Core, createCore } from '../core.ts';

export interface ReportTaskInput {
  file: string;
  paths: DataPaths;
  appVersion: string;
  order: ReportOrder;
}

const refuse = (): never => {
  throw new Error('Rapor hazırlayan iş parçacığı yalnız okur.');
};

/** No desktop: whatever a service does when it is bound, it asks for nothing here. */
const shell = {
  documentsDir: '',
  dialogs: { openFiles: refuse, saveFile: refuse, openFolder: refuse, messageBox: refuse },
  secrets: { available: () => false, seal: refuse, unseal: refuse },
  lockSingleInstance: refuse,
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
let core: Core | undefined;

const startCore = ({ paths, appVersion }: ReportTaskInput): Core =>
  createCore({
    ...{ database, shell, appVersion },
    // The temporary company's folder is the main thread's.
    paths: { ...paths, windowDir: join(paths.windowDir, 'rapor') },
    logger: { dir: '', info() {}, warn() {}, error() {} },
    seedReferenceData: false,
    turetme: false,
  });

/** Does what is asked with the data as it stands now. */
async function answer<Result>(
  input: ReportTaskInput,
  work: (request: ReportRequest) => Promise<Result>,
): Promise<Result> {
  const { file, appVersion } = input;
  const { code, ...wishes } = input.order;
  connection = openDatabase(file, { readonly: true });
  try {
    core ??= startCore(input);
    await core.loadServices();
    const env = { db: connection.db, files: core.deps.files, appVersion };
    return await work({ ...wishes, env, definition: requireReport(code) });
  } finally {
    connection.close();
  }
}

export const reportTasks = {
  build: (input: ReportTaskInput) => answer(input, buildReportDocument),
  evaluate: (input: ReportTaskInput) => answer(input, evaluateReport),
};
export type ReportTasks = typeof reportTasks;
