// SqlLocalDB.exe, which makes, starts and stops the instances of SQL Server Express LocalDB.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { type ExeResult, programFiles, runExe } from '../programs.ts';

export interface LocalDbInfo {
  exists: boolean;
  running: boolean;
  pipe: string | null;
}

export interface LocalDbControl {
  info(name: string): Promise<LocalDbInfo>;
  /** Makes the instance when it isn't there. */
  start(name: string): Promise<void>;
  stop(name: string): Promise<void>;
}

export const LOCALDB_NOT_INSTALLED = 'SQL Server Express LocalDB kurulu değil.';

/** The newest first. */
const VERSION_FOLDERS = ['170', '160', '150', '140', '130', '120', '110'];
const TIME_LIMITS_MS = { info: 15_000, start: 120_000, stop: 60_000 };
const NO_INSTANCE: LocalDbInfo = { exists: false, running: false, pipe: null };

/** The tool may end with exit code 0 after a failure; it speaks the language of its installation. */
const LOCALDB_ARAC_HATASI =
  /\b(?:failed|error|doesn't exist|does not exist|not created)\b|başarısız|\bhata|mevcut değil/i;
/** An instance is described by at least so many lines of the form "Name: value". */
const FEWEST_INFO_FIELDS = 4;

const infoAlanSayisi = (output: string) => output.match(/^[^:\r\n]+:/gm)?.length ?? 0;

export const findLocalDbExe = (): string | undefined =>
  programFiles()
    .flatMap((folder) =>
      VERSION_FOLDERS.map((version) =>
        join(folder, 'Microsoft SQL Server', version, 'Tools', 'Binn', 'SqlLocalDB.exe'),
      ),
    )
    .find((file) => existsSync(file));

export function parseLocalDbInfo({ code, stdout }: Pick<ExeResult, 'code' | 'stdout'>): LocalDbInfo {
  if (code !== 0) return NO_INSTANCE;
  const pipe = /np:\\\\\.\\pipe\\.*/i.exec(stdout)?.[0].trim() ?? null;
  const running = pipe !== null || /:[ \t]*(?:Running|Çal[ıI]ş[ıI]yor)[ \t]*$/im.test(stdout);
  const refused = LOCALDB_ARAC_HATASI.test(stdout) && infoAlanSayisi(stdout) < FEWEST_INFO_FIELDS;
  return { exists: running || !refused, running, pipe };
}

export function createLocalDbControl(): LocalDbControl {
  async function info(name: string): Promise<LocalDbInfo> {
    const exe = findLocalDbExe();
    return exe ? parseLocalDbInfo(await runExe(exe, ['info', name], TIME_LIMITS_MS.info)) : NO_INSTANCE;
  }
  return {
    info,
    async start(name) {
      const exe = findLocalDbExe();
      if (!exe) throw new Error(LOCALDB_NOT_INSTALLED);
      const { exists, running } = await info(name);
      if (running) return;
      const args = exists ? ['start', name] : ['create', name, '-s'];
      const { code, stdout, stderr } = await runExe(exe, args, TIME_LIMITS_MS.start);
      const output = `${stdout} ${stderr}`;
      if (code !== 0 || LOCALDB_ARAC_HATASI.test(output)) throw new Error(`${args[0]}: ${output}`);
    },
    async stop(name) {
      const exe = findLocalDbExe();
      if (exe) await runExe(exe, ['stop', name, '-k'], TIME_LIMITS_MS.stop);
    },
  };
}
