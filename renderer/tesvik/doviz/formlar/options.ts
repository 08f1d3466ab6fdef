import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';

/** What can be sold to the central bank. */
export const FOREIGN_OPTIONS = NAMED_CURRENCIES.filter(({ value }) => value !== 'TRY');
