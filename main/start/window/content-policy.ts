import { APP_ORIGIN } from '../../security/app-url.ts';

/** Sent with every file of the window: all that it shows and runs comes from the program itself. */
export const PRODUCTION_CSP = [
  "default-src 'none'",
  "script-src 'self'",
  // Floating parts place themselves with style attributes, and the toasts bring a style element.
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self'",
  "connect-src 'self'",
  `frame-src ${APP_ORIGIN}`,
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

export const developmentCsp = (devOrigin: string): string =>
  [
    "default-src 'self'",
    `script-src 'self' 'unsafe-inline' ${devOrigin}`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self' data:",
    `connect-src 'self' ${devOrigin} ${devOrigin.replace(/^http/, 'ws')}`,
    `frame-src 'self' ${APP_ORIGIN}`,
    "object-src 'none'",
    "base-uri 'none'",
  ].join('; ');
