// Who moves from a centre to a technopark has a record under each law, but one exemption of the month's minimum wage.

import type { MonthPart } from '../../bordro/ucret/parameters.ts';
import { isWorkingDay } from '../../dates/due-day.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { holdsOn } from '../../dates/span.ts';
import { D } from '../../money/decimal.ts';
import { identityKey } from '../../text/folding.ts';
import type { ArgePathway, ArgeRole } from './records.ts';
import { employedRange } from './segments.ts';

interface Employee {
  id: string;
  personRef: string;
  displayName: string | null;
  sgkEmployeeId: string | null;
  pathway: ArgePathway;
  hireDate: string | null;
  exitDate: string | null;
}

interface Member {
  person: Employee;
  status: { role: ArgeRole } | null;
}

type Identified = Pick<Employee, 'displayName' | 'sgkEmployeeId'>;

/** What tells that two records are one person's: the insurance or the name. */
const identitiesOf = ({ sgkEmployeeId, displayName }: Identified): string[] => [
  ...(sgkEmployeeId ? [`sgk ${sgkEmployeeId}`] : []),
  ...(displayName ? [`ad ${identityKey(displayName)}`] : []),
];

/** Whether two records are one person's; none while neither a name nor the insurance tells. */
function isOnePerson(a: Identified, b: Identified): boolean | null {
  const own = identitiesOf(a);
  if (identitiesOf(b).some((identity) => own.includes(identity))) return true;
  return a.displayName && b.displayName ? false : null;
}

/** Gives the other record under which a person works on the same day: whoever moves is often left in the first one. */
export function alsoEmployedOn<One extends Employee & { companyId: string }>(
  people: readonly One[],
  day: string,
): (person: One) => One | undefined {
  const isHere = ({ hireDate: from, exitDate: to }: One) => holdsOn({ from, to }, day);
  const keysOf = (one: One) => identitiesOf(one).map((identity) => `${one.companyId} ${identity}`);
  const known = new Map<string, One[]>();
  for (const one of people.filter(isHere))
    for (const key of keysOf(one)) known.set(key, [...(known.get(key) ?? []), one]);
  return (person) =>
    isHere(person)
      ? keysOf(person)
          .flatMap((key) => known.get(key) ?? [])
          .find(({ id }) => id !== person.id)
      : undefined;
}

/** The second record begins where the first ends. */
function follows({ hireDate }: Employee, { exitDate }: Employee): boolean {
  if (!hireDate || !exitDate || hireDate <= exitDate) return false;
  let day = addDays(exitDate, 1);
  while (day < hireDate && !isWorkingDay(day)) day = addDays(day, 1);
  return day === hireDate;
}

const mayHaveMoved = (a: Employee, b: Employee): boolean =>
  isOnePerson(a, b) === null && a.pathway !== b.pathway && (follows(a, b) || follows(b, a));

/**
 * The person's other records of the month. Nameless ones are those of people who moved when as many begin as end: of a
 * group that moved together, whose is whose makes no difference.
 */
function otherRecords(people: readonly Employee[], person: Employee): Employee[] {
  const others = people.filter(({ id }) => id !== person.id);
  const known = others.filter((other) => isOnePerson(person, other));
  if (known.length) return known;
  const there = others.filter((other) => mayHaveMoved(person, other));
  const here = people.filter((one) => there.some((other) => mayHaveMoved(one, other)));
  const isOneGroup =
    here.length === there.length && here.every((one) => there.every((other) => mayHaveMoved(one, other)));
  const own = isOneGroup ? there[here.indexOf(person)] : undefined;
  return own ? [own] : [];
}

export interface SharedExemption extends MonthPart {
  /** The person's other records, as a user knows them. */
  others: string;
  otherIds: readonly string[];
}

/** What of the month's exemption belongs to one of a person's records, by its days; none when it is the only one. */
export function sharedExemption(
  staff: readonly Member[],
  personnelId: string,
  month: string,
): SharedExemption | null {
  const people = staff.flatMap(({ person, status }) =>
    status?.role !== 'kapsam_disi' && employedRange(person, month) ? person : [],
  );
  const person = people.find(({ id }) => id === personnelId);
  const others = person ? otherRecords(people, person) : [];
  if (!person || !others.length) return null;
  const spans = [person, ...others]
    .flatMap(({ id, ...employment }) => {
      const range = employedRange(employment, month);
      return range ? { id, from: range.from, days: (daysBetween(range.from, range.to) ?? 0) + 1 } : [];
    })
    .sort((a, b) => a.from.localeCompare(b.from) || a.id.localeCompare(b.id));
  const sumOf = (some: typeof spans) => some.reduce((sum, { days }) => sum + days, 0);
  const own = spans.findIndex(({ id }) => id === personnelId);
  const all = sumOf(spans);
  return {
    from: D(sumOf(spans.slice(0, own))).div(all),
    to: D(sumOf(spans.slice(0, own + 1))).div(all),
    others: others.map(({ personRef }) => personRef).join(', '),
    otherIds: others.map(({ id }) => id),
  };
}
