/*
 * Joins the backup procedures and the import procedures into one readonly tuple.
 */
import { aktarimContracts } from './aktarim.ts';
import { yedekContracts } from './yedek.ts';

export const yedekOperations = [...yedekContracts, ...aktarimContracts] as const;
