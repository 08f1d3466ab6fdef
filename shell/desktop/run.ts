import { execFile, spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

/** What a program that ended with a failure said; `exitCode` is null when it could not even start. */
export class CommandError extends Error {
  readonly exitCode: number | null;

  constructor(message: string, exitCode: number | null) {
    super(message);
    this.exitCode = exitCode;
  }
}

/** Runs a program without a command shell and gives what it prints. */
export function run(
  command: string,
  args: readonly string[],
  env: Record<string, string> = {},
): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = { env: { ...process.env, ...env }, windowsHide: true };
    execFile(command, args, options, (error, stdout, stderr) => {
      if (!error) resolve(stdout);
      else
        reject(
          new CommandError(
            stderr.trim() || error.message,
            typeof error.code === 'number' ? error.code : null,
          ),
        );
    });
  });
}

/** Starts a program that goes on by itself, also after this one has ended. */
export function startDetached(command: string, args: readonly string[]): void {
  spawn(command, args, { detached: true, stdio: 'ignore' }).unref();
}

/** An opener may stay for as long as what it opened; one that fails does so at once. */
const OPENER_PATIENCE_MS = 2000;

/** Starts a program that opens something and fails only when it does. */
export function open(
  command: string,
  args: readonly string[],
  options: { windowsVerbatimArguments?: boolean } = {},
): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      ...options,
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    const waited = setTimeout(done, OPENER_PATIENCE_MS);
    let text = '';
    child.stderr.on('data', (chunk) => (text += chunk));
    child.on('error', (error) => done(error));
    child.on('exit', (code) =>
      done(code ? new CommandError(text.trim() || `${command}: ${code}`, code) : undefined),
    );
    function done(error?: Error): void {
      clearTimeout(waited);
      child.stderr.destroy();
      child.unref();
      if (error) reject(error);
      else resolve();
    }
  });
}

export function isInstalled(command: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, command), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}
