// The returns that stand in the companies' own lists.
import { periodsOfReturn } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../../../connection.ts';
import { listFiledReturns } from '../../../beyanname/declarations.ts';
import type { ReturnName } from '../../asked-deadlines.ts';

export const keyOf = ({ kind, periodLabel, ofLastYear = true, otherTax }: ReturnName) =>
  `${kind} ${periodLabel}${ofLastYear ? '' : ' kısa'}${otherTax ? ` ${otherTax}` : ''}`;

export interface FiledReturn {
  id: string;
  filedAt: string | null;
  isQuarterly: boolean;
  /** A return of three months asks for its tax with the last of them. */
  endsHere: boolean;
}

/**
 * The returns that stand in the companies' own lists, a quarterly one for each of its months. Whoever has staff files those
 * for their premiums, and isn't told as filing by the quarter.
 */
export function filedReturns(db: Db, asked: readonly ReturnName[], companyIds: readonly string[]) {
  const named = asked.map(({ periodLabel }) => Number(periodLabel.slice(0, 4)));
  // The last return before a period may be one of the year before.
  const years = new Set(named.flatMap((year) => [`${year - 1}`, `${year}`]));
  const found = new Map<string, FiledReturn>();
  const filed = (years.size ? listFiledReturns(db, [...years], companyIds) : []).map((row) => ({
    ...row,
    labels: periodsOfReturn(row.kind, row.periodLabel),
  }));
  for (const { id, companyId, filedAt, labels, ...name } of filed.toSorted(
    (a, b) => a.labels.length - b.labels.length,
  )) {
    const keys = labels.map((periodLabel) => `${companyId} ${keyOf({ ...name, periodLabel })}`);
    // Where a month before has a return of its own, each of them needs one.
    const isByMonth = keys.slice(0, -1).some((key) => found.has(key));
    const covered = isByMonth ? keys.slice(-1) : keys;
    const open = labels.length > 1 ? covered.filter((key) => !found.has(key)) : keys;
    for (const key of open)
      found.set(key, {
        id,
        filedAt,
        isQuarterly: labels.length > 1 && open.length === keys.length,
        endsHere: key === keys.at(-1),
      });
  }
  return (companyId: string, name: ReturnName): FiledReturn | undefined =>
    found.get(`${companyId} ${keyOf(name)}`);
}
