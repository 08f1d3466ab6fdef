import { createHash } from 'node:crypto';
import { existsSync, unlinkSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir, userInfo } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

const PIPE_PATIENCE_MS = 5000;
const PIPE_PAUSE_MS = 100;
/** Windows keeps a program of the administrator from others of the same user. */
const UNREACHABLE =
  'Zevra zaten açık, ama ona ulaşılamıyor; yönetici olarak başlatılmış olabilir. Açık olan pencereyi kullanın ya da onu kapatıp yeniden deneyin.';

/** One address for each user and state folder. A path inside that folder may be too long for a socket. */
export function lockAddress(stateDir: string): string {
  const id = createHash('sha256')
    .update(`${userInfo().username}\n${resolve(stateDir)}`)
    .digest('hex')
    .slice(0, 24);
  return process.platform === 'win32'
    ? `\\\\.\\pipe\\zevra-${id}`
    : join(process.env.XDG_RUNTIME_DIR || tmpdir(), `zevra-${id}.kilit`);
}

/** null for whatever is no list of arguments: any program of the user can write to the address. */
function argumentsIn(text: string): string[] | null {
  try {
    const sent: unknown = JSON.parse(text);
    return Array.isArray(sent) && sent.every((arg) => typeof arg === 'string') ? sent : null;
  } catch {
    return null;
  }
}

function listen(address: string, onSecondStart: (args: string[]) => void): Promise<Server | null> {
  const server = createServer((socket) => {
    let text = '';
    socket.setEncoding('utf8');
    socket.on('data', (chunk) => (text += chunk));
    socket.on('end', () => {
      const args = argumentsIn(text);
      if (args) onSecondStart(args);
    });
    socket.on('error', () => {});
  });
  return new Promise((resolve, reject) => {
    server.once('listening', () => resolve(server));
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(null) : reject(error),
    );
    server.listen(address);
  });
}

/** false when nobody answers: the instance that held the address was killed. */
function handOver(address: string, args: readonly string[]): Promise<boolean> {
  // The other instance may run in another folder, where a file's bare name says nothing.
  const sent = args.map((arg) => (existsSync(arg) ? resolve(arg) : arg));
  return new Promise((done) => {
    const socket = connect(address);
    socket.once('connect', () => socket.end(JSON.stringify(sent)));
    socket.once('close', (hadError) => done(!hadError));
    socket.once('error', () => {});
  });
}

/** Gives the function that frees the lock, or null when another instance has it and was handed the arguments. */
export async function lockSingleInstance(
  stateDir: string,
  onSecondStart: (args: string[]) => void,
  args: readonly string[] = process.argv.slice(1),
): Promise<(() => void) | null> {
  const address = lockAddress(stateDir);
  const end = performance.now() + PIPE_PATIENCE_MS;
  for (;;) {
    const server = await listen(address, onSecondStart);
    if (server) {
      server.unref();
      return () => server.close();
    }
    if (await handOver(address, args)) return null;
    if (process.platform !== 'win32') unlinkSync(address);
    // A pipe goes with its program and can't be removed.
    else if (performance.now() < end) await wait(PIPE_PAUSE_MS);
    else throw new Error(UNREACHABLE);
  }
}
