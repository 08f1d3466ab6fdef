// Short questions to the network. None of them fails: silence and errors are answers too.
import { createSocket } from 'node:dgram';
import { lookup } from 'node:dns/promises';
import { connect } from 'node:net';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { RESPONSE_HEADER_BYTES, SQL_BROWSER_RESPONSE_MAX_BYTES } from './browser-protocol.ts';

/**
 * Bounds the memory that one exchange can take, since a broadcast may be answered by many hosts.
 */
const SQL_BROWSER_MAX_REPLIES = 256;

interface Reply {
  address: string;
  bytes: Buffer;
}

interface ExchangeOptions {
  timeoutMs: number;
  broadcast?: boolean;
  /**
   * Ends the exchange at the first accepted reply instead of waiting out timeoutMs.
   */
  firstOnly?: boolean;
}

/** An exchange with the SQL Server Browsers at some addresses. */
export type Transport = (
  targets: readonly string[],
  payload: Buffer,
  options: ExchangeOptions,
) => Promise<Reply[]>;

/**
 * Collects replies until the timer, a socket error or, with firstOnly, the first accepted datagram
 * ends the wait, and returns what has arrived by then. A broadcast without firstOnly takes the
 * full timeout, because nobody knows how many servers will answer.
 */
export function dgramExchange(
  port: number,
  ...[targets, payload, options]: Parameters<Transport>
): Promise<Reply[]> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const replies: Reply[] = [];
  const socket = createSocket('udp4');
  const timer = setTimeout(resolve, options.timeoutMs);
  // Without a listener, Node would throw the error event as an uncaught exception.
  socket.on('error', () => resolve());
  socket.on('message', (bytes, { address }) => {
    // An oversized datagram is dropped whole, not cut; the header is counted on top of the longest
    // body.
    const tooLong = bytes.length > SQL_BROWSER_RESPONSE_MAX_BYTES + RESPONSE_HEADER_BYTES;
    if (tooLong || replies.length >= SQL_BROWSER_MAX_REPLIES) return;
    replies.push({ address, bytes });
    if (options.firstOnly) resolve();
  });
  // Broadcasting can be switched on only once the socket is bound. Port 0 lets the system choose a
  // free one.
  socket.bind(0, () => {
    try {
      if (options.broadcast) socket.setBroadcast(true);
    } catch {
      // The sends then fail one by one.
    }
    // One unreachable network doesn't end the wait for the others.
    for (const target of targets) socket.send(payload, port, target, () => {});
  });
  return promise.then(() => {
    clearTimeout(timer);
    socket.close();
    return replies;
  });
}

/**
 * The lookup can't be cancelled, so the timer merely stops the waiting and a late answer meets a
 * settled promise. IPv4 is preferred, then whatever address came first; null stands for failure,
 * silence or an empty answer.
 */
export function resolveHost(host: string, timeoutMs: number): Promise<string | null> {
  const { promise, resolve } = Promise.withResolvers<string | null>();
  const timer = setTimeout(resolve, timeoutMs, null);
  lookup(host, { all: true }).then(
    (found) => resolve((found.find(({ family }) => family === 4) ?? found[0])?.address ?? null),
    () => resolve(null),
  );
  return promise.finally(() => clearTimeout(timer));
}

export type TcpProbe = 'acik' | 'kapali' | 'zaman_asimi' | 'ulasilamiyor';

/**
 * An error code missing here, or an error without a code, becomes 'ulasilamiyor'.
 */
const PROBE_BY_ERROR: Readonly<Record<string, TcpProbe>> = {
  ECONNREFUSED: 'kapali',
  ETIMEDOUT: 'zaman_asimi',
};

/**
 * The first of connection, error and timer decides. The timer and the system's own ETIMEDOUT give
 * the same answer.
 */
export function probeTcp(address: string, port: number, timeoutMs: number): Promise<TcpProbe> {
  const { promise, resolve } = Promise.withResolvers<TcpProbe>();
  const timer = setTimeout(resolve, timeoutMs, 'zaman_asimi');
  const socket = connect(port, address, () => resolve('acik'));
  socket.on('error', (error) => resolve(PROBE_BY_ERROR[hataKodu(error) ?? ''] ?? 'ulasilamiyor'));
  // Destroying the socket also abandons an attempt that is still pending after the timeout.
  return promise.finally(() => {
    clearTimeout(timer);
    socket.destroy();
  });
}
