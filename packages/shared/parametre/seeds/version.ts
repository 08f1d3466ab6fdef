/** Raised whenever the built-in values or the built-in calendar gain something. */
export const BUILT_IN_VERSION = 'yerlesik-2026.12';
