// The Windows programs through which a local SQL Server is reached.
import { type ExecFileException, execFile } from 'node:child_process';
import { decodeConsoleText } from '#shared/text/decode-text.ts';

/** The column list of a large database comes as one text. */
const MOST_OUTPUT_BYTES = 64 * 1024 * 1024;

/** Those of 64-bit programs first. */
export const programFiles = (): string[] => [
  ...new Set(
    ['ProgramW6432', 'ProgramFiles', 'ProgramFiles(x86)'].flatMap((name) => process.env[name] || []),
  ),
];

export interface ExeResult {
  /** 1 for a program that didn't end by itself. */
  code: number;
  stdout: string;
  stderr: string;
  timedOut: boolean;
  /** Why the system couldn't run it. */
  failure: string | null;
}

/** `runExe`, or what stands in for it. */
export type Runner = (
  ...call: Parameters<typeof runExe>
) => Promise<Pick<ExeResult, 'code' | 'stdout' | 'stderr'>>;

/** Paths and other values reach the script through `env` only, never through its text. */
export const runPowerShell = (run: Runner, script: string, env: Record<string, string>, timeoutMs: number) =>
  run('powershell.exe', ['-NoLogo', '-NoProfile', '-NonInteractive', '-Command', script], timeoutMs, env);

/** Runs a program without a command shell or a window, and never fails. */
export async function runExe(
  exe: string,
  args: readonly string[],
  timeoutMs = 60_000,
  env: Readonly<Record<string, string>> = {},
): Promise<ExeResult> {
  const options = {
    timeout: timeoutMs,
    maxBuffer: MOST_OUTPUT_BYTES,
    windowsHide: true,
    env: { ...process.env, ...env },
    encoding: 'buffer',
  } as const;
  return new Promise<ExeResult>((resolve) => {
    execFile(exe, args, options, (error, stdout, stderr) =>
      resolve(resultOf(error, decodeConsoleText(stdout), decodeConsoleText(stderr))),
    );
    // Some failures to start are raised at once.
  }).catch((error) => resultOf(error, '', ''));
}

function resultOf(error: ExecFileException | null, stdout: string, stderr: string): ExeResult {
  const code = error ? error.code : 0;
  return {
    code: typeof code === 'number' ? code : 1,
    stdout,
    stderr,
    timedOut: error?.killed === true,
    failure: error && typeof code === 'string' ? error.message : null,
  };
}
