import { CURRENCY_NAMES } from '../money/currency-names.ts';

/** For how many units the central bank quotes a currency. */
export const bulletinUnitOf = (code: string): number => (code === 'JPY' ? 100 : 1);

export const FOREIGN_CURRENCIES = Object.keys(CURRENCY_NAMES).filter((code) => code !== 'TRY');

export const currencyName = (code: string): string => CURRENCY_NAMES[code] ?? code;

/** The currencies of which the top bar tells the rate, in its order. */
export const FX_STRIP_CURRENCIES: readonly string[] = ['USD', 'EUR', 'GBP'];

export const KNOWN_CURRENCIES: readonly string[] = Object.keys(CURRENCY_NAMES);
