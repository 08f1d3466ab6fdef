import { extname } from 'node:path';

/** A file that the operating system opened with the program. */
export interface OpenFileRequest {
  kind: string;
  /** The screen that handles it. */
  route: string;
  path: string;
}

/** Long enough to sign in and reach the screen; later nobody remembers having opened the file. */
export const OPEN_FILE_TTL_MS = 10 * 60_000;

/** Holds the opened file until a screen asks for one of its kind. */
export interface OpenFileQueue {
  set(request: OpenFileRequest): void;
  peek(): OpenFileRequest | null;
  /** Hands the file over when one of the extensions is its own. */
  take(extensions: readonly string[]): string | null;
  clear(): void;
}

export function createOpenFileQueue(
  ttlMs = OPEN_FILE_TTL_MS,
  clock: () => Date = () => new Date(),
): OpenFileQueue {
  let waiting: { request: OpenFileRequest; until: number } | null = null;
  const clear = () => {
    waiting = null;
  };
  const peek = () => {
    if (waiting && clock().getTime() > waiting.until) clear();
    return waiting?.request ?? null;
  };
  return {
    set(request) {
      waiting = { request, until: clock().getTime() + ttlMs };
    },
    peek,
    take(extensions) {
      const path = peek()?.path;
      const own = path && extname(path).toLowerCase();
      if (!own || !extensions.some((extension) => own === `.${extension.replace(/^\./, '').toLowerCase()}`))
        return null;
      clear();
      return path;
    },
    clear,
  };
}
