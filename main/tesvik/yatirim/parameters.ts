/*
 * Reads the stored versions of the incentives' legal parameters and works out from them the set
 * that applies on a day.
 */
import {
  type IncentiveParameterSet,
  incentiveParameterCodes,
  occasionalParameterCodes,
  resolveIncentiveParameters,
} from '#shared/tesvik/yatirim/parameters.ts';
import type { Db } from '../../db/connection.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { toEngineRow } from '../../parametre/parameter-set.ts';

/** Gives the legal values of the investment incentives on a day. */
export function tesvikParametersOn(db: Db): (date: string) => IncentiveParameterSet {
  // Read once, outside the returned function: keep that function to ask for several days, and call
  // again to see versions saved later.
  const ledger = listLegalParameterVersions(db, {
    codes: [...incentiveParameterCodes, ...occasionalParameterCodes],
  }).map(toEngineRow);
  return (date) => resolveIncentiveParameters(ledger, date);
}

export const resolveTesvikParameters = (db: Db, date: string): IncentiveParameterSet =>
  tesvikParametersOn(db)(date);
