import { join, resolve } from 'node:path';

/** Where the program keeps everything that it writes; all paths are absolute. */
export interface DataPaths {
  dataDir: string;
  dbPath: string;
  filesDir: string;
  backupDir: string;
  logDir: string;
  /** The window's cache and storage, and the temporary company. */
  windowDir: string;
}

/** `override` is the folder that the command line names in place of the standard data folder. */
export function computeDataPaths(appDataDir: string, override?: string): DataPaths {
  const programDir = resolve(appDataDir, 'Zevra');
  const dataDir = override ? resolve(override) : join(programDir, 'Veriler');
  return {
    dataDir,
    dbPath: join(dataDir, 'zevra.sqlite'),
    filesDir: join(dataDir, 'Dosyalar'),
    backupDir: join(dataDir, 'Yedekler'),
    logDir: join(dataDir, 'log'),
    windowDir: join(override ? dataDir : programDir, 'Pencere'),
  };
}
