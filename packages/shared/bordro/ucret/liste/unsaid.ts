// Who draws a pension or is disabled may show by what is left of his wage alone.
import type { StaffRow } from '../../../contracts/bordro/inputs.ts';
import type { Cell, Row } from '../../../sheets/sheet.ts';
import type { PayrollResult } from '../results.ts';
import { heldAgainstList } from './own-sums.ts';

/** What a list may leave unsaid of somebody. */
const UNSAID: readonly Partial<StaffRow>[] = [
  { sgdp: true },
  { disabilityDegree: 1 },
  { disabilityDegree: 2 },
  { disabilityDegree: 3 },
];

/**
 * The one of them with which somebody's payroll comes to all that the list has of him; none while a tax rests on an
 * unknown base, for then any lower one fits.
 */
export function unsaidOf(
  list: { titles: readonly Cell[]; headings: readonly string[]; bonuses: readonly number[] },
  person: StaffRow,
  rows: readonly Row[],
  payrollsOf: (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[],
): Partial<StaffRow> | null {
  if (person.sgdp || person.disabilityDegree) return null;
  const payrolls = payrollsOf(UNSAID.map((unsaid) => ({ ...person, ...unsaid })));
  const fitting = UNSAID.filter((_, at) => {
    const payroll = payrolls[at];
    if (!payroll?.ok || payroll.net.status === 'tahmini') return false;
    const read = [{ name: person.name, rows, payroll }];
    return !heldAgainstList(list.titles, list.headings, list.bonuses, read).doubts;
  });
  return fitting.length === 1 ? (fitting[0] ?? null) : null;
}
