// A declaration lists somebody once for each law and workplace; he still has one wage, one tax and one exemption.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { foldText } from '../../../../text/folding.ts';
import { FULL_MONTH } from '../earnings/part-of-month.ts';

const IDENTITY =
  /^((t ?c ?)?(kimlik|vatandaslik)|s ?g( sicil)?|sosyal guvenlik( sicil)?)( (no|numarasi))?$|^t ?c( no)?$|^tckn$/;

/** The employer's own number. */
const PERSONNEL_NO = /^sicil( no| numarasi)?$|^(personel|calisan|isci|kart) (no|numarasi|kod|kodu)$/;

export interface Identity {
  /** -1 for none. */
  column: number;
  of(row: Row, name: string): string | null;
}

/** By which number a list tells its people apart. */
export function identityIn(titles: readonly Cell[]): Identity {
  const columnOf = (named: RegExp) => titles.findIndex((title) => named.test(normalizeImportText(title)));
  const column = columnOf(IDENTITY);
  if (column >= 0)
    return {
      column,
      of(row) {
        const text = cellText(row[column]);
        return /^\d{11}$/.test(text) ? text : null;
      },
    };
  const own = columnOf(PERSONNEL_NO);
  // Each workplace may count its people from 1.
  return { column: own, of: (row, name) => cellText(row[own]) && `${cellText(row[own])} ${foldText(name)}` };
}

const added = (a: number | null, b: number | null) => (a === null && b === null ? null : (a ?? 0) + (b ?? 0));

/** None when the two aren't parts of one month, or pay premiums of their own. */
export function joinedParts(first: StaffRow, second: StaffRow): StaffRow | null {
  if (first.sgdp !== second.sgdp) return null;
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
