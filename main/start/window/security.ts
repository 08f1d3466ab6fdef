import type { PagePolicy, SchemeRequest, SchemeResponse } from '#shell/types.ts';
import { isAllowedExternalUrl } from '../../runtime/net/allowlist.ts';
import { APP_SCHEME, isTrustedAppUrl } from '../../security/app-url.ts';
import { developmentCsp } from './content-policy.ts';

type Answer = PagePolicy['answer'];

/** The development server's files pass through the main process too, which adds the policy. */
async function askDevServer({ url, method }: SchemeRequest, devOrigin: string): Promise<SchemeResponse> {
  const response = await fetch(url, { method });
  return {
    status: response.status,
    headers: {
      'Content-Type': response.headers.get('Content-Type') ?? 'application/octet-stream',
      'Content-Security-Policy': developmentCsp(devOrigin),
    },
    body: await response.bytes(),
  };
}

/** The rules for every request of the window: what does not lead to the program itself is cancelled. */
export const applySessionPolicy =
  (serve: (request: SchemeRequest) => Promise<SchemeResponse>, devOrigin?: string): Answer =>
  async (request) => {
    if (request.url.startsWith(`${APP_SCHEME}:`)) return serve(request);
    return devOrigin && isTrustedAppUrl(request.url, devOrigin) ? askDevServer(request, devOrigin) : null;
  };

/** The rules for leaving a page: it stays with the program's own addresses, and a new window is never opened. */
export const hardenWebContents = (
  openExternal: (url: string) => Promise<void>,
  devOrigin?: string,
): Pick<PagePolicy, 'allowNavigation' | 'onNewWindow'> => ({
  allowNavigation: (url) => isTrustedAppUrl(url, devOrigin),
  onNewWindow(url) {
    if (isAllowedExternalUrl(url)) openExternal(url).catch(() => {});
  },
});
