/*
 * Answers the window's requests for the private scheme. An address must pass the trust check, then
 * its decoded path is offered to the dynamic routes, and what they leave is read from the built
 * folder. Refusals are short plain texts with a status.
 */
import { readFile } from 'node:fs/promises';
import { extname, join, relative, sep } from 'node:path';
import type { SchemeRequest, SchemeResponse } from '#shell/types.ts';
import { isTrustedAppUrl } from '../../security/app-url.ts';
import { PRODUCTION_CSP } from './content-policy.ts';

/**
 * Keys are lower case, as the extension is lowered before the lookup. A script or stylesheet type
 * missing here would go out as application/octet-stream, which nosniff makes the browser reject.
 */
export const MIME_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
};

/** Answers a decoded path of the private scheme, or leaves it to the next route. */
export type DynamicRoute = (path: string) => Promise<SchemeResponse | undefined>;

const refusal = (status: number, body: string): SchemeResponse => ({
  status,
  headers: { 'Content-Type': 'text/plain; charset=utf-8' },
  body,
});

/** Serves the private scheme: first the pages that the program makes, then the window's built files. */
export const serveRenderer =
  (folder: string, dynamicRoutes: readonly DynamicRoute[] = []) =>
  async ({ url }: Pick<SchemeRequest, 'url'>): Promise<SchemeResponse> => {
    if (!isTrustedAppUrl(url)) return refusal(404, 'Bulunamadı');
    const { pathname } = new URL(url);
    const path = decodeURIComponent(pathname === '/' ? '/index.html' : pathname);
    // The first route that answers wins, even over a built file of the same path.
    for (const route of dynamicRoutes) {
      const response = await route(path);
      if (response) return response;
    }
    const file = join(folder, path);
    const inside = relative(folder, file);
    // Tests the joined path: /../x under the folder gives ../x and is refused.
    if (inside.startsWith('..') || inside.includes(`..${sep}`)) return refusal(403, 'Erişim engellendi');
    try {
      const body = await readFile(file);
      return {
        status: 200,
        headers: {
          'Content-Type': MIME_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream',
          'Content-Security-Policy': PRODUCTION_CSP,
          'X-Content-Type-Options': 'nosniff',
          'Cache-Control': 'no-store',
        },
        body,
      };
    } catch {
      return refusal(404, 'Bulunamadı');
    }
  };
