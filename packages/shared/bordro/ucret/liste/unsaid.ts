// Who draws a pension, is disabled or has a higher wage elsewhere may show by what is left of his wage alone.
import type { StaffRow } from '../../../contracts/bordro/inputs.ts';
import type { Cell, Row } from '../../../sheets/sheet.ts';
import type { PayrollResult } from '../results.ts';
import { heldAgainstList } from './own-sums.ts';

const DEGREES = [1, 2, 3].map((disabilityDegree) => ({ disabilityDegree }));

/** What a list may leave unsaid of somebody; both at once only where neither alone explains his pay. */
const UNSAID: readonly (readonly Partial<StaffRow>[])[] = [
  // Of several employers only the one who pays most exempts the minimum wage (GVK md. 23/18).
  [{ sgdp: true }, ...DEGREES, { applyMinimumWageExemption: false }],
  DEGREES.map((degree) => ({ ...degree, sgdp: true })),
];

/**
 * The one of them with which somebody's payroll comes to all that the list has of him. While his tax rests on an unknown
 * base any lower net pay would do, so that only the very same tells.
 */
export function unsaidOf(
  list: { titles: readonly Cell[]; headings: readonly string[]; bonuses: readonly number[] },
  person: StaffRow,
  rows: readonly Row[],
  payrollsOf: (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[],
): Partial<StaffRow> | null {
  if (person.disabilityDegree) return null;
  for (const ways of UNSAID) {
    const payrolls = payrollsOf(ways.map((unsaid) => ({ ...person, ...unsaid })));
    const fitting = ways.filter((_, at) => {
      const payroll = payrolls[at];
      if (!payroll?.ok) return false;
      const read = [{ name: person.name, rows, payroll }];
      const { doubts, unexplained } = heldAgainstList(list.titles, list.headings, list.bonuses, read);
      return !doubts && !unexplained;
    });
    if (fitting.length) return fitting.length === 1 ? (fitting[0] ?? null) : null;
  }
  return null;
}
