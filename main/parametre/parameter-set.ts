import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { parameterStateKind, STATUS_OF_ROW } from '#shared/parametre/state.ts';
import type { ParameterSet, ParameterVersion } from '#shared/parametre/versions.ts';
import type { Db } from '../db/connection.ts';
import {
  legalParametersState,
  listUsableLegalParameters,
  type UsableParameterRow,
} from '../db/stores/parametre/legal-parameters.ts';

/** The legal parameters that a calculation gets, and what it tells of them. */
export interface LegalParameterSet {
  /** "varsayilan": the ledger holds none, so the built-in values stand in. */
  source: 'tablo' | 'varsayilan';
  count: number;
  unverified: number;
  set: ParameterSet;
}

const versionOf = (row: UsableParameterRow): ParameterVersion => ({
  code: row.code,
  name: row.name,
  value: row.value,
  validFrom: row.validFrom,
  validTo: row.validTo,
  basis: row.basis,
  status: STATUS_OF_ROW[row.status],
  officialSource: row.officialSource,
  state: parameterStateKind(row),
  packageVersion: row.packageVersion,
});

/** A stored version as calculators read it, with its row's id. */
export const toEngineRow = (row: UsableParameterRow): ParameterVersion => ({ id: row.id, ...versionOf(row) });

const lastSets = new WeakMap<Db, { state: string; result: LegalParameterSet }>();

/** Views of many companies ask for it with each: the ledger is read again only after a write. */
export function legalParameterSet(db: Db): LegalParameterSet {
  const state = legalParametersState(db);
  const last = lastSets.get(db);
  if (last?.state === state) return last.result;
  const result = readParameterSet(db);
  lastSets.set(db, { state, result });
  return result;
}

function readParameterSet(db: Db): LegalParameterSet {
  const rows = listUsableLegalParameters(db);
  const set = rows.length ? rows.map(versionOf) : DEFAULT_LEGAL_PARAMETERS;
  return {
    source: rows.length ? 'tablo' : 'varsayilan',
    count: set.length,
    unverified: set.filter(({ status }) => status !== 'ONAYLI').length,
    set,
  };
}
