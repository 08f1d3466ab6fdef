import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { SchemeResponse } from '#shell/types.ts';
import { HELP_HTML_FILE, HELP_INDEX_FILE, HELP_PDF_FILE } from './booklet-folder.ts';

export const HELP_PATH_PREFIX = '/yardim/';

/** The files that are served; the folder may hold others. */
export const HELP_FILES: ReadonlyMap<string, string> = new Map([
  [HELP_HTML_FILE, 'text/html; charset=utf-8'],
  [HELP_PDF_FILE, 'application/pdf'],
  [HELP_INDEX_FILE, 'application/json; charset=utf-8'],
]);

const notFound = (body: string): SchemeResponse => ({
  status: 404,
  headers: { 'Content-Type': 'text/plain; charset=utf-8', 'X-Content-Type-Options': 'nosniff' },
  body,
});

const cspHash = (text: string) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`;

/**
 * The hash sources of the page's own inline elements; one with attributes never counts. A browser reads every line end
 * as LF before it hashes.
 */
function inlineSources(html: string, tag: 'script' | 'style'): string {
  const elements = html.replace(/\r\n?/g, '\n').matchAll(new RegExp(`<${tag}>([\\s\\S]*?)</${tag}>`, 'g'));
  return Array.from(elements, ([, text = '']) => cspHash(text)).join(' ') || "'none'";
}

/** Lets the booklet run what it was built with and nothing else. */
export function helpContentSecurityPolicy(html: string): string {
  return [
    "default-src 'none'",
    `script-src ${inlineSources(html, 'script')}`,
    `style-src ${inlineSources(html, 'style')}`,
    'img-src data:',
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
}

/** Answers a path under "/yardim/"; nothing for any other. */
export async function respondHelp(
  path: string,
  folder: string | undefined,
): Promise<SchemeResponse | undefined> {
  if (!path.startsWith(HELP_PATH_PREFIX)) return undefined;
  const name = path.slice(HELP_PATH_PREFIX.length);
  const type = HELP_FILES.get(name);
  if (!type) return notFound('Kitapçık dosyası bulunamadı.');
  const file = folder && join(folder, name);
  if (!file || !existsSync(file))
    return notFound('Kullanım kitapçığı bu kurulumda bulunamadı. Programı yeniden kurun.');
  const body = await readFile(file);
  const headers: Record<string, string> = {
    'Content-Type': type,
    'Content-Length': String(body.byteLength),
    'Cache-Control': 'no-store',
    'X-Content-Type-Options': 'nosniff',
  };
  if (name === HELP_HTML_FILE)
    headers['Content-Security-Policy'] = helpContentSecurityPolicy(body.toString('utf8'));
  return { status: 200, headers, body };
}
