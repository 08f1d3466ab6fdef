/*
 * Turns payroll rows into validated employee records and collects a warning for each row that the
 * schema refuses. Codes are looked at over all rows first, because only then can a shared one be
 * told from an employee's own.
 */
import type { z } from 'zod';
import { disabledOf, enteredDate } from '../../bordro/uygunluk/employee-cells.ts';
import { employeeInputSchema } from '../../contracts/bordro/sgk-kayitlar.ts';
import { formatInteger } from '../../text/display.ts';
import type { SqlRow } from '../sql/task.ts';
import { cellOf } from './queries.ts';

export type Calisan = z.output<typeof employeeInputSchema>;

const displayNameOf = (row: SqlRow) => [cellOf(row, 'ad'), cellOf(row, 'soyad')].filter(Boolean).join(' ');

/** Codes that stand beside several names are not the employees' own, but say their workplace's or occupation's. */
function sharedCodes(rows: readonly SqlRow[]): ReadonlySet<string | null> {
  // Several rows of one person under one code count as one name, so that code isn't taken for a
  // shared one.
  const names = Map.groupBy(rows, (row) => cellOf(row, 'kod'));
  return new Set(
    [...names].flatMap(([code, own]) => (new Set(own.map(displayNameOf)).size > 1 ? [code] : [])),
  );
}

const NAMED_PROBLEMS = 10;

/** Payroll rows as the incentive records take them; a row that they would refuse is named and left out. */
export function calisanlarOf(rows: readonly SqlRow[]): { satirlar: Calisan[]; uyarilar: string[] } {
  const satirlar: Calisan[] = [];
  const problems: string[] = [];
  const shared = sharedCodes(rows);
  for (const [index, row] of rows.entries()) {
    const displayName = displayNameOf(row);
    const code = cellOf(row, 'kod');
    // A missing or shared code is replaced by the name, cut to 60 characters.
    const { data, error } = employeeInputSchema.safeParse({
      code: code && !shared.has(code) ? code : displayName.slice(0, 60),
      displayName,
      birthDate: enteredDate(cellOf(row, 'dogum')),
      hireDate: enteredDate(cellOf(row, 'giris')),
      exitDate: enteredDate(cellOf(row, 'cikis')),
      disabled: disabledOf(cellOf(row, 'engelli')),
    });
    if (data) satirlar.push(data);
    else problems.push(`${index + 1}. satır alınmadı: ${error.issues[0]?.message}`);
  }
  // With 13 refused rows, 10 are named and the last warning counts the other 3.
  const more = problems.length - NAMED_PROBLEMS;
  return {
    satirlar,
    uyarilar: [
      ...problems.slice(0, NAMED_PROBLEMS),
      ...(more > 0 ? [`${formatInteger(more)} satır daha alınmadı.`] : []),
    ],
  };
}
