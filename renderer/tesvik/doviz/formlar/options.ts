import { CURRENCY_OPTIONS } from '#kit/form/currency-options.ts';

/** What can be sold to the central bank. */
export const FOREIGN_OPTIONS = CURRENCY_OPTIONS.filter(({ value }) => value !== 'TRY');
