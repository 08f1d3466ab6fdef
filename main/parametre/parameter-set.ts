import type { LegalParameterStatus } from '#shared/parametre/record-values.ts';
import type { ParameterSet, ParameterStatus } from '#shared/parametre/versions.ts';
import type { Db } from '../db/connection.ts';
import { listLegalParameterVersions } from '../db/stores/parametre/legal-parameters.ts';

/** The legal parameters that a calculation gets, and what it tells of them. */
export interface LegalParameterSet {
  /** "varsayilan": nobody has entered any. */
  source: 'tablo' | 'varsayilan';
  count: number;
  unverified: number;
  set: ParameterSet;
}

const STATUSES: Readonly<Record<LegalParameterStatus, ParameterStatus>> = {
  onayli: 'ONAYLI',
  dogrulanmali: 'DOGRULANMALI',
  pasif: 'PASIF',
};

export function legalParameterSet(db: Db): LegalParameterSet {
  const rows = listLegalParameterVersions(db, { statuses: ['onayli', 'dogrulanmali'] });
  const set = rows.map(({ code, name, value, validFrom, validTo, basis, status, officialSource }) => ({
    code,
    name,
    value,
    validFrom,
    validTo,
    basis,
    status: STATUSES[status],
    officialSource,
  }));
  return {
    source: set.length ? 'tablo' : 'varsayilan',
    count: set.length,
    unverified: set.filter(({ status }) => status !== 'ONAYLI').length,
    set,
  };
}
