/** The private scheme: the window's files and every page that the program makes itself stand under its one host. */
export const APP_SCHEME = 'zv';
const APP_HOST = 'app';
export const APP_ORIGIN = `${APP_SCHEME}://${APP_HOST}`;
export const APP_ENTRY_URL = `${APP_ORIGIN}/index.html`;

const WEB_SOCKET_SCHEMES: Readonly<Record<string, string>> = { 'http:': 'ws:', 'https:': 'wss:' };

/** Whether an address belongs to the program: its own scheme, or in a development run the development server. */
export function isTrustedAppUrl(address: string, devOrigin?: string): boolean {
  const url = URL.parse(address);
  if (!url) return false;
  if (url.protocol === `${APP_SCHEME}:`) return url.hostname === APP_HOST;
  const server = devOrigin ? URL.parse(devOrigin) : null;
  if (url.host !== server?.host) return false;
  return url.protocol === server.protocol || url.protocol === WEB_SOCKET_SCHEMES[server.protocol];
}
