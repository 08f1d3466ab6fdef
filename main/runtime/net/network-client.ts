/*
 * Builds the client through which texts are fetched and JSON is posted. Both operations go through
 * one inner function, which refuses when the network is off, starts a timer, sends the request
 * through the allowlist and hands the response to the caller's reader. The same abort controller
 * serves the request and the reading, so one time limit covers both.
 */
import { allowedFetch } from './allowlist.ts';
import { readLimitedText, timeoutController } from './exchange.ts';

export const NETWORK_TIMEOUT_MS = 15_000;
export const NETWORK_MAX_RESPONSE_BYTES = 10 * 1024 * 1024;

export class NetworkDisabledError extends Error {
  override readonly name = 'NetworkDisabledError';

  constructor() {
    super('Ağ bağlantısı kapalı olduğu için istek gönderilmedi.');
  }
}

export interface TextAnswer {
  status: number;
  /** The status is a 2xx. */
  ok: boolean;
  text: string;
}

export interface JsonAnswer extends TextAnswer {
  /** The server's hint when to ask again. */
  retryAfterSec?: number;
}

export interface NetworkClient {
  readonly enabled: boolean;
  /** Reads one resource; the text of an HTTP error stays unread. */
  getText(url: string, options?: { timeoutMs?: number }): Promise<TextAnswer>;
  /** Posts one JSON document; the answer is read whatever its status. */
  postJson(url: string, body: unknown, headers?: Readonly<Record<string, string>>): Promise<JsonAnswer>;
}

export interface NetworkClientOptions {
  /** The network switch of the whole run. */
  enabled: boolean;
  fetchImpl?: typeof fetch | undefined;
  timeoutMs?: number;
  /**
   * Counted in bytes as they are read, not in characters of the text.
   */
  maxBytes?: number;
}

export function createNetworkClient({
  enabled,
  fetchImpl,
  timeoutMs = NETWORK_TIMEOUT_MS,
  maxBytes = NETWORK_MAX_RESPONSE_BYTES,
}: NetworkClientOptions): NetworkClient {
  /** Requests and reads within one time limit. */
  async function exchange<Answer>(
    url: string,
    request: RequestInit,
    limitMs: number,
    read: (response: Response, controller: AbortController) => Promise<Answer>,
  ): Promise<Answer> {
    // Comes before the timer and the request, so a client that is switched off sends nothing.
    if (!enabled) throw new NetworkDisabledError();
    const { controller, clear } = timeoutController(limitMs);
    try {
      const response = await allowedFetch(url, { ...request, signal: controller.signal }, fetchImpl);
      // The await matters: without it the finally block would stop the timer as soon as reading
      // began, and a stalled body could hang without limit.
      return await read(response, controller);
    } finally {
      clear();
    }
  }

  return {
    enabled,
    getText: (url, options) =>
      exchange(
        url,
        { headers: { Accept: 'application/xml,text/xml' } },
        options?.timeoutMs ?? timeoutMs,
        async (response, controller) => {
          const { status, ok } = response;
          if (ok) return { status, ok, text: await readLimitedText(response, maxBytes, controller) };
          // Gives up the unread body so that its connection isn't held. A failure here is ignored,
          // as the status is already known.
          await response.body?.cancel().catch(() => {});
          return { status, ok, text: '' };
        },
      ),
    postJson: (url, body, headers) =>
      exchange(
        url,
        {
          method: 'POST',
          headers: { Accept: 'application/json', 'Content-Type': 'application/json', ...headers },
          body: JSON.stringify(body),
        },
        timeoutMs,
        async (response, controller) => {
          const text = await readLimitedText(response, maxBytes, controller);
          // A missing header gives 0 and a date gives NaN; both are left out below, while "120"
          // becomes 120.
          const retryAfterSec = Number(response.headers.get('Retry-After'));
          const { status, ok } = response;
          return {
            status,
            ok,
            text,
            ...(retryAfterSec > 0 && Number.isFinite(retryAfterSec) && { retryAfterSec }),
          };
        },
      ),
  };
}
