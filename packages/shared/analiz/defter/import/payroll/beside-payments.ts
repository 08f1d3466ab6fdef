// What a payroll's payments have beside it counts though their user leaves out the payments, unless he leaves out that, too: what they
// pay in January may be December's.
import { type PayingStaff, supportsOfPayroll, taxesOfPayroll } from '../book/told-already.ts';
import { placeOf } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { ofSupportsEarned, partsOfSupport, supportsEarned } from './support-taken-off.ts';
import { costsBesideWages, ofCostsBesideWages } from './taxes-paid.ts';

export function besidePayments(
  told: PayingStaff,
  isTaken: (entry: ImportedEntry) => boolean,
  leftOut: readonly string[] = [],
): { entries: ImportedEntry[]; assumptions: string[] } {
  // A payment's own place says nothing of them.
  const minorOf = (entry: ImportedEntry, part: string, minor: number) =>
    leftOut.includes(placeOf({ ...entry, part })) ? 0 : minor;
  const supports = supportsOfPayroll(told)
    .filter(([entry]) => !isTaken(entry))
    .map(([entry, taken]) => {
      const [support, relief] = partsOfSupport(taken);
      const less = {
        ...taken,
        supportMinor: minorOf(entry, support, taken.supportMinor),
        reliefMinor: minorOf(entry, relief, taken.reliefMinor),
      };
      return [entry, less] as const;
    });
  const taxes = taxesOfPayroll(told)
    .filter(([entry]) => !isTaken(entry))
    .map(([entry, tax]) => {
      const beside = {
        ...tax,
        dutyMinor: minorOf(entry, '1', tax.dutyMinor),
        rentTaxMinor: minorOf(entry, '2', tax.rentTaxMinor),
      };
      return [entry, beside] as const;
    });
  return {
    entries: [...costsBesideWages(taxes), ...supportsEarned(supports)],
    assumptions: [...ofSupportsEarned(supports), ...ofCostsBesideWages(taxes.map(([, tax]) => tax))],
  };
}
