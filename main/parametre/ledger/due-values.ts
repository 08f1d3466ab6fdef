// Whose turn it is: values that have ended without a successor, and typed ones beside which the official value came.
import type { ParameterCheckReport } from '#shared/contracts/parametre/defter.ts';
import { compareKeys, NO_DATE } from '#shared/dates/compare-keys.ts';
import { sameValue } from '#shared/parametre/versions.ts';
import type { Db } from '../../db/connection.ts';
import {
  type LegalParameterRow,
  listLegalParameterVersions,
} from '../../db/stores/parametre/legal-parameters.ts';
import { officialBehind } from '../packages/import.ts';
import { isActive } from './view.ts';

/** What the law itself let end: nothing comes after it. */
const ENDED_FOR_GOOD: ReadonlySet<string> = new Set([
  'ARGE_UZAKTAN_DIGER',
  'KV_URETIM_INDIRIMI',
  'TECIL_FAIZI_OZEL_YILLIK',
  'TESVIK_2012_IMALAT_EK_KATKI',
  'TESVIK_2012_IMALAT_INDIRIM',
]);

export type DueValues = Pick<ParameterCheckReport, 'ended' | 'differing'>;

export function dueValues(
  db: Db,
  asOf: string,
  rows: readonly LegalParameterRow[] = listLegalParameterVersions(db),
): DueValues {
  const active = rows.filter(isActive);
  const ended = [...Map.groupBy(active, ({ code }) => code)].flatMap(([code, [newest, ...older]]) => {
    if (!newest || ENDED_FOR_GOOD.has(code)) return [];
    const ends = [newest, ...older].map(({ validTo }) => validTo ?? NO_DATE);
    const endedOn = ends.sort(compareKeys).at(-1);
    return endedOn && endedOn < asOf ? [{ code, name: newest.name, endedOn }] : [];
  });
  const differing = officialBehind(db, active).flatMap(({ row, official, since }) => {
    // Whoever checked the typed value's source since then has confirmed it.
    if (sameValue(row.value, official) || (row.checkedAt && row.checkedAt >= since)) return [];
    const { code, name, validFrom, value } = row;
    return [{ code, name, validFrom, value, official }];
  });
  return { ended, differing };
}
