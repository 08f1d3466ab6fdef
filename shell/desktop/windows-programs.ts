import { join } from 'node:path';

/** A program of Windows by its whole path: a bare name is looked for in the working folder first. */
export const windowsProgram = (name: string): string =>
  join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', name);
