import { execFile } from 'node:child_process';

const MOST_OUTPUT_BYTES = 1024 * 1024;

export interface RunFileOptions {
  timeoutMs: number;
  /** Added to the program's own environment. */
  env?: Record<string, string>;
}

/** Runs a program without a command shell or a window; fails when it does, when it is late or says too much. */
export function runFile(
  file: string,
  args: readonly string[],
  { timeoutMs, env }: RunFileOptions,
): Promise<{ stdout: string; stderr: string }> {
  const options = {
    timeout: timeoutMs,
    // A program may answer a polite signal by ending well, and would pass for one that was on time.
    killSignal: 'SIGKILL' as const,
    env: { ...process.env, ...env },
    maxBuffer: MOST_OUTPUT_BYTES,
    windowsHide: true,
  };
  return new Promise((resolve, reject) => {
    execFile(file, args, options, (error, stdout, stderr) => {
      if (error) reject(error);
      else resolve({ stdout, stderr });
    });
  });
}
