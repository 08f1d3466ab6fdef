import { ZAMAN_ASIMI_ILETISI } from '#shared/errors/system-errors.ts';

export class NetworkTimeoutError extends Error {
  override readonly name = 'NetworkTimeoutError';
  readonly code = 'ETIMEDOUT';

  constructor() {
    super(ZAMAN_ASIMI_ILETISI);
  }
}

export class ResponseTooLargeError extends Error {
  override readonly name = 'ResponseTooLargeError';
  readonly kullaniciyaGosterilir = true;

  constructor() {
    super('Yanıt beklenenden büyük olduğu için kullanılmadı.');
  }
}

/** No usable connection, as opposed to an answer that can't be used. The platform tells it by its message only. */
export const isConnectionFailure = (error: unknown): boolean =>
  error instanceof NetworkTimeoutError ||
  (error instanceof TypeError && ['fetch failed', 'terminated'].includes(error.message));

/** An abort controller that aborts itself after a time; `clear` stops its timer. */
export function timeoutController(ms: number): { controller: AbortController; clear(): void } {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(new NetworkTimeoutError()), ms);
  return { controller, clear: () => clearTimeout(timer) };
}

/** Fails as soon as the signal is aborted; a stream that doesn't heed the signal is left behind by it. */
function whenAborted(signal: AbortSignal): { failure: Promise<never>; forget(): void } {
  const { promise, reject } = Promise.withResolvers<never>();
  const onAbort = () => reject(new NetworkTimeoutError());
  promise.catch(() => {});
  if (signal.aborted) onAbort();
  else signal.addEventListener('abort', onAbort);
  return { failure: promise, forget: () => signal.removeEventListener('abort', onAbort) };
}

/** Reads a body while it stays under the cap and the controller isn't aborted. */
export async function readLimited(
  response: Response,
  maxBytes: number,
  controller: AbortController,
): Promise<Uint8Array> {
  if (!response.body) return new Uint8Array();
  const reader = response.body.getReader();
  const { failure, forget } = whenAborted(controller.signal);
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    if (Number(response.headers.get('Content-Length')) > maxBytes) throw new ResponseTooLargeError();
    for (;;) {
      const { done, value } = await Promise.race([reader.read(), failure]);
      if (done) return Buffer.concat(chunks);
      size += value.byteLength;
      if (size > maxBytes) throw new ResponseTooLargeError();
      chunks.push(value);
    }
  } catch (error) {
    const timedOut = controller.signal.aborted;
    controller.abort();
    reader.cancel().catch(() => {});
    throw timedOut ? new NetworkTimeoutError() : error;
  } finally {
    forget();
  }
}

export const readLimitedText = async (
  response: Response,
  maxBytes: number,
  controller: AbortController,
): Promise<string> => new TextDecoder().decode(await readLimited(response, maxBytes, controller));
