import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import type { Shell } from '#shell/types.ts';
import { runFile } from './run-file.ts';
import { createSmtpTransport } from './smtp-transport.ts';

/** The ways in which a report leaves the program. */
export interface ShareSystem {
  platform: NodeJS.Platform;
  /** Opens an address with the system's handler: browser, mail program, messenger. */
  openExternal(url: string): Promise<void>;
  isProtocolRegistered(scheme: string): Promise<boolean>;
  execFile: typeof runFile;
  /** Starts a program that goes on by itself; completes once it has started. */
  launch(file: string, args: readonly string[]): Promise<void>;
  fileExists(path: string): boolean;
  createSmtpTransport: typeof createSmtpTransport;
}

function launch(file: string, args: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(file, args, { detached: true, stdio: 'ignore' });
    child.once('error', reject);
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });
}

export const createNodeShareSystem = (
  shell: Pick<Shell, 'openExternal' | 'hasProtocolHandler'>,
): ShareSystem => ({
  platform: process.platform,
  openExternal: (url) => shell.openExternal(url),
  isProtocolRegistered: (scheme) => shell.hasProtocolHandler(scheme),
  execFile: runFile,
  launch,
  fileExists: existsSync,
  createSmtpTransport,
});

export class ShareSystemUnavailableError extends Error {
  override readonly name = 'ShareSystemUnavailableError';

  constructor(action: string) {
    super(`${action} bu ortamda kullanılamıyor.`);
  }
}

/** Lets nothing out; `fields` replace what a run really has. */
export function createInertShareSystem(fields: Partial<ShareSystem> = {}): ShareSystem {
  const refuse = (action: string) => async (): Promise<never> => {
    throw new ShareSystemUnavailableError(action);
  };
  return {
    platform: process.platform,
    openExternal: refuse('Dış uygulama açma'),
    isProtocolRegistered: async () => false,
    execFile: refuse('Komut çalıştırma'),
    launch: refuse('Program başlatma'),
    fileExists: existsSync,
    createSmtpTransport: refuse('SMTP bağlantısı'),
    ...fields,
  };
}
