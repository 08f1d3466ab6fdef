import type { Db } from '../../db/connection.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { knownOfRecord } from '../../db/stores/known-until-written.ts';
import { costsLeftOut, lossesTakenOff } from './annual-base.ts';
import { unpaidTaxTakenOff } from './provisional-tax.ts';
import { yearSetOff } from './set-off.ts';

/**
 * Why a year's corporate return has another base or tax to pay than the records of that year, of which the tax tools offer the same
 * amounts.
 */
export const yearLeftBehind = knownOfRecord(
  (db: Db, row: DeclarationRow): string | null =>
    [costsLeftOut(db, row), lossesTakenOff(db, row), unpaidTaxTakenOff(db, row) ?? yearSetOff(db, row)]
      .filter(Boolean)
      .join(' ') || null,
);
