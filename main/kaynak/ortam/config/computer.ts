// The files, drives and shortcuts among which an accounting program's settings are looked for.
import { readdir } from 'node:fs/promises';
import type { GmsClientConfig } from '#shared/contracts/kaynak/ortam.ts';
import { type Runner, runExe, runPowerShell } from '#workers/sql/programs.ts';
import { LOCAL_COMMAND_TIMEOUT_MS } from '../local/registry.ts';
import { decodeConfigText, readLimited } from './text.ts';

const PROGRAM_CONFIG_MAX_BYTES = 256 * 1024;

/**
 * The paths come through an environment variable, so no character in a file name can become part
 * of the script. The bar can separate them because Windows doesn't allow it in file names. A
 * shortcut that can't be read is skipped.
 */
const SHORTCUT_SCRIPT =
  "[Console]::OutputEncoding = [Text.Encoding]::UTF8; $w = New-Object -ComObject WScript.Shell; foreach ($f in $env:ZV_LNK_FILES.Split('|')) { try { [Console]::Out.WriteLine($f + '|' + $w.CreateShortcut($f).TargetPath) } catch {} }";

/**
 * The search reaches the machine through this interface, which lets the tests describe a computer
 * of their own.
 */
export interface Computer {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  readFile: typeof readLimited;
  listFiles(folder: string): Promise<string[]>;
  run: Runner;
}

export const THIS_COMPUTER: Computer = {
  platform: process.platform,
  env: process.env,
  readFile: readLimited,
  // A folder that is missing or can't be read counts as empty.
  listFiles: (folder) => readdir(folder).catch(() => []),
  run: runExe,
};

export async function readSettings({ readFile }: Computer, path: string): Promise<string | null> {
  const bytes = await readFile(path, PROGRAM_CONFIG_MAX_BYTES);
  return bytes && decodeConfigText(bytes);
}

/**
 * Closing backslashes are cut, so that callers can append a path: C:\ becomes C:.
 */
export const systemDrive = ({ env }: Computer): string => (env.SystemDrive || 'C:').replace(/\\+$/, '');

/** `drive` is a letter and a colon. The tool answers in the language of Windows. */
export async function driveKind({ run }: Computer, drive: string): Promise<GmsClientConfig['driveKind']> {
  // The exit code isn't looked at: output that matches neither pattern, such as that of a failed
  // call, gives 'bilinmiyor'.
  const { stdout } = await run('fsutil', ['fsinfo', 'drivetype', drive], LOCAL_COMMAND_TIMEOUT_MS);
  if (/fixed|sabit/i.test(stdout)) return 'yerel';
  return /remote|network|uzak/i.test(stdout) ? 'ag' : 'bilinmiyor';
}

export async function fixedDrives(computer: Computer): Promise<string[]> {
  const { code, stdout } = await computer.run('fsutil', ['fsinfo', 'drives'], LOCAL_COMMAND_TIMEOUT_MS);
  const fixed: string[] = [];
  // The lookahead wants a backslash after the colon, so in "Sürücüler: C:\ D:\" only C: and D:
  // match, not the end of the label.
  for (const drive of (code === 0 && stdout.toUpperCase().match(/[A-Z]:(?=\\)/g)) || [])
    if ((await driveKind(computer, drive)) === 'yerel') fixed.push(drive);
  // If no drive proves to be fixed, or the list fails, the system drive is still searched.
  return fixed.length ? fixed : [systemDrive(computer)];
}

export async function resolveShortcuts({ run }: Computer, paths: readonly string[]) {
  if (!paths.length) return [];
  const env = { ZV_LNK_FILES: paths.join('|') };
  const { stdout } = await runPowerShell(run, SHORTCUT_SCRIPT, env, LOCAL_COMMAND_TIMEOUT_MS);
  // The path ends at the first bar. Skipped shortcuts print no line, so the result can be shorter
  // than the input and must be matched by path, not by position.
  return [...stdout.matchAll(/^([^|\r\n]+)\|(.*)$/gm)].map(([, path = '', target = '']) => ({
    path,
    target: target.trim(),
  }));
}
