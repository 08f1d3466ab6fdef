/*
 * Gathers the contract lists of the sibling modules into one flat readonly tuple, so a procedure
 * gets in by joining its own module's list.
 */
import { forecastContracts } from './forecast.ts';
import { hesapContracts } from './hesap.ts';
import { queryContracts } from './query.ts';
import { trialToolContracts } from './trial-tools.ts';
import { savedTrialContracts } from './trials.ts';
import { yatirimContracts } from './yatirim.ts';

export const kararOperations = [
  ...hesapContracts,
  ...trialToolContracts,
  ...savedTrialContracts,
  ...forecastContracts,
  ...queryContracts,
  ...yatirimContracts,
] as const;
