// A declaration lists somebody once for each law and workplace; he still has one wage, one tax and one exemption.
import type { StaffRow } from '../../../contracts/bordro/inputs.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { FULL_MONTH } from './earnings.ts';

const IDENTITY =
  /^((t ?c ?)?(kimlik|vatandaslik)|s ?g( sicil)?|sosyal guvenlik( sicil)?)( (no|numarasi))?$|^t ?c( no)?$|^tckn$/;

/** In which column the number of identity stands; -1 for none. */
export const identityColumn = (titles: readonly Cell[]): number =>
  titles.findIndex((title) => IDENTITY.test(normalizeImportText(title)));

export const identityIn = (row: Row, column: number): string | null => {
  const text = cellText(row[column] ?? null);
  return /^\d{11}$/.test(text) ? text : null;
};

const added = (a: number | null, b: number | null) => (a === null && b === null ? null : (a ?? 0) + (b ?? 0));

/** None when the two aren't parts of one month. */
export function joinedParts(first: StaffRow, second: StaffRow): StaffRow | null {
  if (!first.days || !second.days || first.days + second.days > FULL_MONTH) return null;
  return {
    ...first,
    days: first.days + second.days,
    grossMinor: added(first.grossMinor, second.grossMinor),
    extraPaymentsMinor: added(first.extraPaymentsMinor, second.extraPaymentsMinor),
    carriedExtrasMinor: first.carriedExtrasMinor ?? second.carriedExtrasMinor,
    cumulativeBaseMinor: first.cumulativeBaseMinor ?? second.cumulativeBaseMinor,
  };
}
