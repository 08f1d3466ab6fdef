import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { TESVIK_BASLANGIC_KODLARI } from '../parameter-codes.ts';

import { STRATEGIC_MINIMUM_CODES } from './parameter-codes.ts';

/** What the incentive calculations fall back on where the ledger has no usable version. */
export const INCENTIVE_LEGAL_PARAMETERS: ParameterSet = DEFAULT_LEGAL_PARAMETERS.filter(({ code }) =>
  [...TESVIK_BASLANGIC_KODLARI, ...Object.values(STRATEGIC_MINIMUM_CODES)].includes(code),
);
