/*
 * Joins the accounting preference procedures and the tax calculation procedures into one readonly
 * tuple.
 */
import { muhasebeContracts } from './muhasebe.ts';
import { vergiHesapContracts } from './vergi-hesap.ts';

export const vergiOperations = [...muhasebeContracts, ...vergiHesapContracts] as const;
