/*
 * Joins the contract lists of the analysis module into one flat constant tuple, so each procedure
 * keeps its own type; a list that isn't spread here is missing from the module's operations.
 */
import { analizContracts } from './analiz.ts';
import { analizGorunumContracts } from './analiz-gorunum.ts';
import { analizIsContracts } from './analiz-is.ts';
import { analizNakitContracts } from './analiz-nakit.ts';
import { analizResmiContracts } from './analiz-resmi.ts';
import { defterContracts } from './defter.ts';
import { defterIceAktarContracts } from './defter-ice-aktar.ts';

export const analizOperations = [
  ...analizContracts,
  ...analizIsContracts,
  ...analizGorunumContracts,
  ...analizNakitContracts,
  ...analizResmiContracts,
  ...defterContracts,
  ...defterIceAktarContracts,
] as const;
