// What a staff list leaves unsaid of those whom its own sums contradict.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { hasOwnSums } from '../columns/own-sums.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { unsaidInAnyBracket, unsaidOf } from '../person/unsaid.ts';
import { type People, sumsOf } from './people.ts';
import type { Reading } from './readings.ts';

/** So many people are tried. */
export const MOST_TRIED = 200;

/**
 * Lays the traits found over the people's rows and over `taken`, then holds the list's sums
 * against the changed rows, since the old `sums` were reckoned without them. Where nothing is
 * found, the same object comes back and no payroll is run again.
 */
export function withUnsaid(people: People, reading: Reading): People {
  const found = unsaidIn(people, reading);
  if (!found.size) return people;
  const rows = people.rows.map((person, at) => ({
    ...person,
    ...found.get(people.sources[at]?.[0] ?? []),
  }));
  return {
    ...people,
    rows,
    taken: people.taken.map((one) => ({ ...one, ...found.get(one.row) })),
    sums: sumsOf(rows, people.sources, reading),
  };
}

/** By the rows of the list. */
function unsaidIn(people: People, reading: Reading): ReadonlyMap<Row, Partial<StaffRow>> {
  const { layout, bonuses, base, holdsMonth, month } = reading;
  const { titles, headings } = layout;
  const list = { titles, headings, bonuses, employer: reading.people.employer };
  // Only for somebody with a single row whose base column still includes this month's own base; an
  // empty or zero cell gives null.
  const baseThrough = ([row, another]: readonly Row[]) =>
    row && !another && base && (holdsMonth || typeof base.less === 'function')
      ? minorIn(cellIn(row, base.column)) || null
      : null;
  // Matched by reference: `has(rows)` below holds only for the very arrays in `people.sources`, so
  // copying these would leave nobody doubted.
  const doubted = new Set([...people.sums.doubted].slice(0, MOST_TRIED).map(({ rows }) => rows));
  const found = new Map<Row, Partial<StaffRow>>();
  const open: { person: StaffRow; rows: readonly Row[] }[] = [];
  for (const [at, person] of people.rows.entries()) {
    const rows = people.sources[at] ?? [];
    const unsaid = doubted.has(rows) && unsaidOf(list, person, rows, month.payrollsOf, baseThrough(rows));
    // Each of his rows gets the traits, as `taken` looks them up by its own row but `rows` by the
    // first source.
    if (unsaid) for (const row of rows) found.set(row, unsaid);
    else if (!person.sgdp && !person.disabilityDegree && person.cumulativeBaseMinor === null)
      open.push({ person, rows });
  }
  // January has no base of earlier months to be missing. The limit counts anew here: of 250
  // doubted and 300 open, 200 each are tried.
  if (!month.period.endsWith('-01') && hasOwnSums(headings, bonuses))
    for (const [rows, unsaid] of unsaidInAnyBracket(list, open.slice(0, MOST_TRIED), month.payrollsOf))
      for (const row of rows) found.set(row, unsaid);
  return found;
}
