/** Raised whenever the built-in values or the built-in calendar gain something. */
export const BUILT_IN_VERSION = 'yerlesik-2026.12';

/** What the versions of all releases begin with. */
export const BUILT_IN_PREFIX = 'yerlesik-';

/** Whether a row came with the program, not with a parameter package. */
export const isBuiltInVersion = (version: string | null): boolean => !!version?.startsWith(BUILT_IN_PREFIX);
