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

/** Reads a body as UTF-8 text while it stays under the cap and the controller isn't aborted. */
export async function readLimitedText(
  response: Response,
  maxBytes: number,
  controller: AbortController,
): Promise<string> {
  if (!response.body) return '';
  const reader = response.body.getReader();
  const { failure, forget } = whenAborted(controller.signal);
  const decoder = new TextDecoder();
  let text = '';
  let size = 0;
  try {
    for (;;) {
      const { done, value } = await Promise.race([reader.read(), failure]);
      if (done) return text + decoder.decode();
      size += value.byteLength;
      if (size > maxBytes) throw new ResponseTooLargeError();
      text += decoder.decode(value, { stream: true });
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
