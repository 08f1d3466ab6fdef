/*
 * Gives what musteri and cariMutabakat writes outdate, and ties tahsilatSozu to the cash records.
 */
import { CASH_READS } from './nakit.ts';
import type { StaleRules } from './rules.ts';

export const musteri: StaleRules = {
  musteri: ['senet.cariler', 'cariMutabakat.adaylar', 'genelbakis'],
  cariMutabakat: ['gorev', 'attention', 'genelbakis'],
  tahsilatSozu: CASH_READS,
  cashflowItems: ['tahsilatSozu'],
  cheques: ['tahsilatSozu'],
};
