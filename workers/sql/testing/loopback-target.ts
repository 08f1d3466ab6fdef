import { createServer, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';
import type { TdsTarget } from '#shared/kaynak/sql/task.ts';

/** A server on this computer for the length of a test, and the target that leads to it. */
export async function loopbackTarget(onSocket: (socket: Socket) => void) {
  const server = createServer((socket) => onSocket(socket.on('error', () => {})));
  onTestFinished(() => void server.close());
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address();
  if (!address || typeof address === 'string') throw new Error('Sunucu açılamadı.');
  const target: TdsTarget = {
    driver: 'tds',
    server: address.address,
    port: address.port,
    instance: 'ZIRVE',
    database: 'KOPYA',
    username: 'okuyucu',
    password: 'p',
    domain: null,
    encrypt: false,
    trustCert: false,
  };
  return { server, target };
}
