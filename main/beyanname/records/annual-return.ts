import type { Db } from '../../db/connection.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { costsLeftOut, lossesTakenOff } from './annual-base.ts';
import { unpaidTaxTakenOff } from './provisional-tax.ts';
import { yearSetOff } from './set-off.ts';

const known = knownUntilWritten<string | null>();

/**
 * Why a year's corporate return has another base or tax to pay than the records of that year, of which the tax tools offer the same
 * amounts.
 */
export function yearLeftBehind(db: Db, row: DeclarationRow): string | null {
  const answers = known(db);
  const found = answers.get(row.id);
  if (found !== undefined) return found;
  const told =
    [costsLeftOut(db, row), lossesTakenOff(db, row), unpaidTaxTakenOff(db, row) ?? yearSetOff(db, row)]
      .filter(Boolean)
      .join(' ') || null;
  answers.set(row.id, told);
  return told;
}
