// Who worked only a part of a month whose list counts no days. His net pay may tell whether the gross beside it is that
// of the whole month or of his days.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { listeMetni } from '../../../../rapor/degerlendirme/items.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import type { PayrollResult } from '../../results.ts';
import { netColumns } from '../columns/net-pay.ts';
import { TOLERATED_MINOR } from '../columns/own-sums.ts';
import { minorIn } from '../columns/table.ts';
import { HELD_BACK } from '../columns/withheld.ts';
import { FULL_MONTH } from '../earnings/part-of-month.ts';

const NAMES_SHOWN = 3;
/** So many people are tried with each count of days. */
const MOST_TRIED = 200;

type PayrollsOf = (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[];

const netOf = (payroll: PayrollResult | null | undefined): number | null =>
  payroll?.ok && payroll.net.value ? decimalToMinor(payroll.net.value) : null;

const ofDays = (row: StaffRow, days: number): StaffRow => ({
  ...row,
  days,
  grossMinor: Math.round(((row.grossMinor ?? 0) * days) / FULL_MONTH),
});

/** Corrects the rows whose days their net pay proves, and names those of whom the list leaves them open. */
export function readPartMonths(
  rows: StaffRow[],
  sources: readonly (readonly Row[])[],
  headings: readonly string[],
  payrollsOf: PayrollsOf,
): { isCorrected: boolean; notes: string[] } {
  const columns = netColumns(headings);
  const payrolls = payrollsOf(rows);
  const proven: string[] = [];
  const open: string[] = [];
  let tried = 0;
  for (const [at, row] of rows.entries()) {
    const payroll = payrolls[at];
    const due = netOf(payroll);
    if (!payroll?.ok || due === null || row.days !== null) continue;
    const isBelowWage = payroll.pek.value?.gt(payroll.grossTotal.value ?? payroll.pek.value) ?? false;
    const listed = columns.map((column) =>
      (sources[at] ?? []).reduce((sum, source) => sum + (minorIn(source[column]) || 0), 0),
    );
    const [left = 0] = listed.filter((amount) => amount > 0);
    const heldBack = (sources[at] ?? [])
      .flatMap((source) =>
        headings.map((heading, column) => (HELD_BACK.test(heading) && minorIn(source[column])) || 0),
      )
      .reduce((sum, amount) => sum + amount, 0);
    // An advance was a part of the net pay, too.
    const net = Math.abs(due - left - heldBack) <= TOLERATED_MINOR ? due : left;
    const isLess = net > 0 && due - net > TOLERATED_MINOR;
    if (isLess && tried < MOST_TRIED) {
      tried += 1;
      const shares = Array.from({ length: FULL_MONTH - 1 }, (_, index) => ofDays(row, index + 1));
      const nets = payrollsOf(shares).map(netOf);
      const fitting = shares.filter((_, index) => Math.abs((nets[index] ?? 0) - net) <= TOLERATED_MINOR);
      const [only, another] = fitting;
      if (only && !another) {
        rows[at] = only;
        proven.push(`${row.name} (${only.days} gün)`);
        continue;
      }
    }
    // Without the base before it a tax may be too low, and the net too high.
    if (isBelowWage || (isLess && payroll.net.status !== 'tahmini')) open.push(row.name);
  }
  const notes = [
    ...(proven.length
      ? [
          `${listeMetni(proven, NAMES_SHOWN)}: net ücretine göre ayın bir kısmında çalışmış; brütü tam ayın ücreti sayıldı ve günlerinin payı alındı.`,
        ]
      : []),
    ...(open.length
      ? [
          `${listeMetni(open, NAMES_SHOWN)}: listede gün yok; brütün tam ayın mı, çalışılan günlerin mi ücreti olduğu anlaşılmıyor. Ayı tam çalışmadıysa gününü ve o günlerin brütünü yazın.`,
        ]
      : []),
  ];
  return { isCorrected: proven.length > 0, notes };
}
