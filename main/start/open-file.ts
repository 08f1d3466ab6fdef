import { statSync } from 'node:fs';
import { extname, resolve } from 'node:path';
import { tumBelgeUzantilari } from '#shared/belge/turler.ts';
import type { OpenFileRequest } from '../files/open-file-queue.ts';
import { unquoted } from './command-line.ts';

const BOOKS_AND_DOCUMENTS = { kind: 'belge', route: '/veri/belge-yukle' };

/** The file extensions that the program opens: all that the screen takes. */
export const KINDS: Readonly<Record<string, Omit<OpenFileRequest, 'path'>>> = Object.fromEntries(
  tumBelgeUzantilari().map((extension) => [`.${extension}`, BOOKS_AND_DOCUMENTS]),
);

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
