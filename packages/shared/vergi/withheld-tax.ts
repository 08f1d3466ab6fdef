import { foldChars } from '../text/folding.ts';

/** Holds what others withheld, and what the company paid in advance itself. */
export const PREPAID_TAX_ACCOUNT = '193';

const WITHHELD = /^(?!.*\bk\.?d\.?v).*\b(stopaj|kesinti|kesilen|tevkif)/;

/** What was withheld of works over several years is taken off only when they end. */
export const isWithheldOfWorks = (accountName: string): boolean =>
  /\b(hak ?edis|yillara|yyio|insaat|taahhut)/.test(foldChars(accountName));

/** By the name of its account: that is taken off the provisional tax of its period (GVK mük. md. 120). */
export const isWithheldTax = (accountName: string): boolean =>
  WITHHELD.test(foldChars(accountName)) && !isWithheldOfWorks(accountName);

/** What the company paid itself stands there too, and what is taken off only when a work ends. */
export const mayBeWithheldTax = (accountName: string): boolean =>
  !/\b(gecici|k\.?d\.?v)/.test(foldChars(accountName)) && !isWithheldOfWorks(accountName);

/** Where it stands until the year's income or corporate tax takes it off: from the closing on in 371. */
export const PREPAID_TAX_ACCOUNTS = [PREPAID_TAX_ACCOUNT, '371'];

/** Where what was withheld of works over several years may wait for their end. */
export const PREPAID_TAX_OF_WORKS = '295';

/** By the name of its account, unlike VAT and what is taken off only when a work ends. */
export const isPrepaidOfYear = (accountName: string): boolean =>
  !/\bk\.?d\.?v/.test(foldChars(accountName)) && !isWithheldOfWorks(accountName);
