/*
 * Joins the exchange rate and crypto contracts in one tuple.
 */
import { kriptoContracts } from './kripto.ts';
import { kurContracts } from './kur.ts';

export const kurOperations = [...kurContracts, ...kriptoContracts] as const;
