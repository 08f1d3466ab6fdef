import {
  type IncentiveParameterSet,
  incentiveParameterCodes,
  resolveIncentiveParameters,
} from '#shared/tesvik/yatirim/parameters.ts';
import type { Db } from '../../db/connection.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { toEngineRow } from '../../parametre/parameter-set.ts';

/** The legal values of the investment incentives on a day. */
export const resolveTesvikParameters = (db: Db, date: string): IncentiveParameterSet =>
  resolveIncentiveParameters(
    listLegalParameterVersions(db, { codes: incentiveParameterCodes }).map(toEngineRow),
    date,
  );
