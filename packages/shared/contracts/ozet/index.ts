/*
 * Joins the two contract tuples into one, keeping their order.
 */
import { genelbakisContracts } from './genelbakis.ts';
import { ozetContracts } from './ozet.ts';

export const ozetOperations = [...genelbakisContracts, ...ozetContracts] as const;
