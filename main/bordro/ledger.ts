/*
 * Reads the usable legal parameters once and builds from those rows both the set for calculating
 * and the lookup from a used value back to its row id.
 */
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import type { ParameterUse } from '#shared/parametre/uses.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { Db } from '../db/connection.ts';
import { listUsableLegalParameters } from '../db/stores/parametre/legal-parameters.ts';
import { toEngineRow } from '../parametre/parameter-set.ts';

/** The legal values of one operation. */
export interface PayrollLedger {
  set: ParameterSet;
  /** The uses, each with the id of its row in the ledger. */
  withIds(uses: readonly ParameterUse[]): (ParameterUse & { parameterId: string | null })[];
}

export function loadLedger(db: Db): PayrollLedger {
  const rows = listUsableLegalParameters(db);
  // Among rows with equal code and start date the last wins. With the built-in defaults in use,
  // every id is null.
  const idOf = ({ code, validFrom }: ParameterUse) =>
    rows.findLast((row) => row.code === code && row.validFrom === validFrom)?.id ?? null;
  // The defaults step in only when the table yields nothing; a single row replaces them entirely.
  return {
    set: rows.length ? rows.map(toEngineRow) : DEFAULT_LEGAL_PARAMETERS,
    withIds: (uses) => uses.map((use) => ({ ...use, parameterId: idOf(use) })),
  };
}
