// The programs of this computer that the reading of copies relies on.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createLocalDbControl, findLocalDbExe } from '#workers/sql/localdb/control.ts';
import { resolveLocalDbServer } from '#workers/sql/localdb/resolve.ts';
import { programLog } from '#workers/sql/program-log.ts';
import { programFiles, type Runner, runExe } from '#workers/sql/programs.ts';
import { ToolInstallError } from './araclar/install-error.ts';

/** In the data folder. */
export const TOOLS_DIR = 'Araclar';
/** Beside the built program. */
const SHIPPED_TOOLS = join(import.meta.dirname, 'araclar');
/**
 * Bounds the short questions to both programs, the version of sqlcmd and the release list of
 * LocalDB.
 */
const VERSION_TIMEOUT_MS = 15_000;
/**
 * Half an hour, 1,800,000 ms, because unpacking an archive with backups takes far longer than a
 * version question.
 */
const EXTRACT_TIMEOUT_MS = 30 * 60_000;

interface FoundTool {
  path: string;
  /** Named by `ZV_SQLCMD`, shipped with the program, downloaded into the data folder, or installed. */
  origin: 'ortam' | 'paket' | 'indirilen' | 'path';
}

export interface LocalDbState {
  installed: boolean;
  /** The year of its release. */
  version: string | null;
}

export interface ToolEnvironment {
  findSqlcmd(): FoundTool | undefined;
  sqlcmdVersion(path: string): Promise<string | null>;
  localDb(): Promise<LocalDbState>;
  localDbInstanceReady(name: string): Promise<boolean>;
  /** Makes and starts the instance when it isn't running. */
  ensureLocalDbInstance(name: string): Promise<void>;
  find7zip(): string | undefined;
  /** Takes backups and database files out, without their folders. */
  extractWith7zip(archive: string, outputDir: string): Promise<void>;
}

/**
 * Gives one candidate path for each Program Files folder, whether or not the file exists; callers
 * test that themselves.
 */
const inProgramFiles = (...path: string[]) => programFiles().map((folder) => join(folder, ...path));
const find7zip = () => inProgramFiles('7-Zip', '7z.exe').find((path) => existsSync(path));

export const createToolEnvironment = (dataDir: string, run: Runner = runExe): ToolEnvironment => ({
  findSqlcmd() {
    // The order is the precedence: the first path that exists wins, so a variable that names a
    // missing file falls through to the shipped program.
    const places: FoundTool[] = [
      { path: process.env.ZV_SQLCMD ?? '', origin: 'ortam' },
      { path: join(SHIPPED_TOOLS, 'sqlcmd.exe'), origin: 'paket' },
      { path: join(dataDir, TOOLS_DIR, 'sqlcmd.exe'), origin: 'indirilen' },
      ...inProgramFiles('SqlCmd', 'sqlcmd.exe').map((path) => ({ path, origin: 'path' as const })),
    ];
    return places.find(({ path }) => existsSync(path));
  },
  async sqlcmdVersion(path) {
    const { stdout, stderr } = await run(path, ['--version'], VERSION_TIMEOUT_MS);
    // Both streams are searched and the exit code isn't looked at. A line such as `Version: 1.8.2`
    // gives `1.8.2`; without three numbers joined by dots the answer is null.
    return /\d+\.\d+\.\d+/.exec(`${stdout}\n${stderr}`)?.[0] ?? null;
  },
  async localDb() {
    const exe = findLocalDbExe();
    if (!exe) return { installed: false, version: null };
    const { stdout } = await run(exe, ['versions'], VERSION_TIMEOUT_MS);
    // LocalDB counts as installed even when no year can be read. `Microsoft SQL Server 2022
    // (16.0)` gives `2022`, and with several releases listed the first one is taken.
    return { installed: true, version: /Microsoft SQL Server (\d{4})/i.exec(stdout)?.[1] ?? null };
  },
  localDbInstanceReady: async (name) => (await createLocalDbControl().info(name)).running,
  async ensureLocalDbInstance(name) {
    await resolveLocalDbServer(name, createLocalDbControl(), true);
  },
  find7zip,
  async extractWith7zip(archive, outputDir) {
    const exe = find7zip();
    if (!exe)
      throw new ToolInstallError(
        '7-Zip bulunamadı. Veri > Kaynaklar ekranının Araçlar sekmesinden 7-Zip kurulumunu denetleyip yeniden deneyin.',
        'kurulum',
      );
    // `e` unpacks into one flat folder, `-r` finds the patterns in subfolders too, and `-y`
    // answers 7-Zip's questions, since nobody is there to do it. `-o` takes its folder without a
    // space.
    const args = ['e', '-y', `-o${outputDir}`, archive, '*.bak', '*.yed', '*.mdf', '*.ldf', '-r'];
    const { code, stdout, stderr } = await run(exe, args, EXTRACT_TIMEOUT_MS);
    // Any other code is a failure, also the 1 that 7-Zip gives for mere warnings.
    if (code === 0) return;
    // The program's own words go to the log, cut at 300 characters; the user gets the fixed text
    // below.
    programLog('uyari', `7-Zip arşiv açma çıktısı: ${(stderr || stdout).slice(0, 300)}`, null);
    throw new ToolInstallError(
      'Arşiv açılamadı. Dosyanın bozuk olmadığını, parola korumalı olmadığını ve diskte yeterli yer bulunduğunu denetleyip yeniden deneyin.',
      'kurulum',
    );
  },
});
