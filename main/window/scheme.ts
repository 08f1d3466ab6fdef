/*
 * Answers the window's requests from one folder of built files. A URL becomes a path inside that
 * folder; paths leading out get 403, files that can't be read get 404, and the rest are returned
 * with a type chosen by extension.
 */
import { readFile } from 'node:fs/promises';
import { extname, join, normalize, relative } from 'node:path';
import type { SchemeRequest, SchemeResponse } from '#shell/types.ts';

const MIME_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
};

/** Serves the window's built files under zv://app. */
export const serveRenderer =
  (folder: string) =>
  async ({ url }: SchemeRequest): Promise<SchemeResponse> => {
    const path = decodeURIComponent(new URL(url).pathname);
    // The root path stands for index.html. Joining happens after decoding, so an encoded slash
    // takes part in the normalization.
    const file = normalize(join(folder, path === '/' ? '/index.html' : path));
    // For '/..%2Fx' the URL parser keeps the segment whole, decoding gives '/../x', and the
    // relative path becomes '../x', which is refused before anything is read.
    if (relative(folder, file).startsWith('..'))
      return { status: 403, headers: {}, body: 'Erişim engellendi' };
    try {
      const body = await readFile(file);
      const type = MIME_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
      return { status: 200, headers: { 'Content-Type': type }, body };
    } catch {
      return { status: 404, headers: {}, body: 'Bulunamadı' };
    }
  };
