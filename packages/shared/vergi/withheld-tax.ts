import { foldChars } from '../text/folding.ts';

/** Holds what others withheld, and what the company paid in advance itself. */
export const PREPAID_TAX_ACCOUNT = '193';

/** But for works over several years, whose tax is taken off only when they end. */
const WITHHELD = /^(?!.*\b(hakedis|yillara)).*\b(stopaj|kesinti|kesilen|tevkif)/;

/** By the name of its account: that is taken off the provisional tax of its period (GVK mük. md. 120). */
export const isWithheldTax = (accountName: string): boolean => WITHHELD.test(foldChars(accountName));

/** What the company paid itself stands there too, and what is taken off only when a work ends. */
export const mayBeWithheldTax = (accountName: string): boolean =>
  !/\b(gecici|hakedis|yillara)/.test(foldChars(accountName));
