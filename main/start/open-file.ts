import { statSync } from 'node:fs';
import { extname, resolve } from 'node:path';
import { unquoted } from './command-line.ts';

/** A file that the operating system opened with the program. */
export interface OpenFileRequest {
  kind: string;
  /** The screen that handles it. */
  route: string;
  path: string;
}

const BOOKS_AND_DOCUMENTS = { kind: 'belge', route: '/veri/belge-yukle' };

/** The file extensions that the program opens. */
export const KINDS: Readonly<Record<string, Omit<OpenFileRequest, 'path'>>> = {
  '.xlsx': BOOKS_AND_DOCUMENTS,
  '.xls': BOOKS_AND_DOCUMENTS,
  '.csv': BOOKS_AND_DOCUMENTS,
  '.pdf': BOOKS_AND_DOCUMENTS,
};

const isRegularFile = (path: string) => statSync(path, { throwIfNoEntry: false })?.isFile() ?? false;

/** The first argument that names an existing file of a known kind. */
export function findOpenFileRequest(
  args: readonly string[],
  isFile: (path: string) => boolean = isRegularFile,
): OpenFileRequest | null {
  for (const arg of args) {
    const name = unquoted(arg);
    const kind = name.startsWith('--') ? undefined : KINDS[extname(name).toLowerCase()];
    if (!kind) continue;
    const path = resolve(name);
    if (isFile(path)) return { ...kind, path };
  }
  return null;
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
