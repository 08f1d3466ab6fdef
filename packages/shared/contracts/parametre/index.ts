/*
 * Joins the register and package contracts into one tuple, in that order.
 */
import { defterContracts } from './defter.ts';
import { paketContracts } from './paket.ts';

export const parametreOperations = [...defterContracts, ...paketContracts] as const;
