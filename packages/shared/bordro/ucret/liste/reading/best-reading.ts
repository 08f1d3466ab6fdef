// The reading of a staff list that its own sums bear out best, and whom another would pay otherwise that fits as well.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { plainHeader } from '../columns/headings.ts';
import type { OwnSums } from '../columns/own-sums.ts';
import { minorIn } from '../columns/table.ts';
import { ROUND_WAGE } from '../earnings/measure.ts';
import { type People, peopleOf, type RowName } from './people.ts';
import { type Reading, withoutMonth } from './readings.ts';
import { MOST_TRIED, withUnsaid } from './unsaid-traits.ts';

/** "Sabit Brüt": what is paid beside it is no part of it. */
const NAMES_BARE_WAGE = /\b(sabit|temel|kok|ciplak)\b/;

export interface BestReading {
  reading: Reading;
  people: People;
  /** Whose bonus may stand in his wage, or beside it. */
  open: readonly StaffRow[];
  /** Who is taxed otherwise if the cumulative base doesn't hold the month's own, which no sum tells. */
  openBase: readonly StaffRow[];
}

/** Of the people who show which of several readings is right. */
type PeopleBy = (reading: Reading) => People;

export function bestReading(
  all: readonly Row[],
  readings: readonly Reading[],
  rowName: RowName,
): BestReading | null {
  const [first] = readings;
  if (!first) return null;
  const likeliest = peopleOf(all, first, rowName);
  const tried = tellingRows(likeliest, first);
  const some = all.map((row, index) => (index <= first.layout.headerRow || tried.has(row) ? row : []));
  const peopleBy: PeopleBy = (reading) => peopleOf(some, reading);
  const { doubted, unexplained } = likeliest.sums;
  const { reading, people } = surestOf(doubted.size || unexplained ? readings : [first], first, peopleBy);
  return {
    reading,
    people: withUnsaid(reading === first ? likeliest : peopleOf(all, reading, rowName), reading),
    open: openBonuses(reading, people, readings, peopleBy),
    openBase: openBases(reading, people, peopleBy),
  };
}

/** Whom the list contradicts, who is paid more than his wage, and others. */
function tellingRows({ sums, taken }: People, { earnings }: Reading): ReadonlySet<Row> {
  const isPaidMore = (row: Row) => earnings.extras.some(({ column }) => minorIn(row[column]) > 0);
  const rows = taken.map(({ row }) => row);
  const doubted = [...sums.doubted].flatMap((read) => read.rows);
  return new Set([doubted, rows.filter(isPaidMore), rows].flatMap((some) => some.slice(0, MOST_TRIED)));
}

function surestOf(readings: readonly Reading[], first: Reading, peopleBy: PeopleBy) {
  const openIn = ({ doubts, unexplained }: OwnSums) => doubts + unexplained;
  let best = { reading: first, people: peopleBy(first) };
  for (const reading of readings.slice(1)) {
    const people = peopleBy(reading);
    const [own, others] = [people.sums, best.people.sums];
    // An unknown tax base would explain any lower net pay.
    const isShown = !reading.earnings.isGuess || openIn(own) < openIn(others);
    const isSurer = (own.doubts - others.doubts || own.unexplained - others.unexplained) < 0;
    if (isShown && isSurer && people.rows.length >= best.people.rows.length) best = { reading, people };
  }
  return best;
}

function openBonuses(
  { layout, earnings, holdsMonth, month }: Reading,
  people: People,
  readings: readonly Reading[],
  peopleBy: PeopleBy,
): StaffRow[] {
  const { column, proof, byDays, holdsExtras } = earnings;
  const twin = readings.find(
    (other) =>
      other.earnings.column === column &&
      other.earnings.byDays === byDays &&
      other.earnings.holdsExtras !== holdsExtras &&
      other.holdsMonth === holdsMonth,
  );
  // The premium declaration has them in a column of their own.
  const isDeclared =
    layout.headings[column] === 'hak edilen ucret' && layout.headings.includes('prim ikramiye');
  if (!twin || proof === 'sum' || proof === 'days' || isDeclared) return [];
  const otherwise = peopleBy(twin);
  if (otherwise.sums.doubts > people.sums.doubts) return [];
  const paidTo = ({ grossMinor, extraPaymentsMinor }: StaffRow) =>
    (grossMinor ?? 0) + (extraPaymentsMinor ?? 0);
  const open = people.rows.flatMap((row, at) => {
    const other = otherwise.rows[at] ?? row;
    return paidTo(row) === paidTo(other) ? [] : [{ row, other }];
  });
  // Wages are agreed in round amounts, which a bonus within them would show.
  const isRound = ({ grossMinor }: StaffRow) =>
    grossMinor === month.least.gross || (grossMinor ?? 0) % ROUND_WAGE === 0;
  const areAgreed =
    !holdsExtras &&
    (byDays ||
      NAMES_BARE_WAGE.test(plainHeader(layout.titles[column] ?? null)) ||
      (open.some(({ row, other }) => isRound(row) && !isRound(other)) &&
        open.every(({ row, other }) => isRound(row) || !isRound(other))));
  return areAgreed ? [] : open.map(({ row }) => row);
}

function openBases(reading: Reading, people: People, peopleBy: PeopleBy): StaffRow[] {
  const { base, month } = reading;
  if (base?.assumed !== 'beside') return [];
  const rival = peopleBy({ ...reading, base: withoutMonth(base) });
  if (rival.sums.doubts > people.sums.doubts) return [];
  const [payrolls, taxes] = [people, rival].map(({ rows }) => month.payrollsOf(rows));
  return people.rows.filter((_, at) => {
    const [own, other] = [payrolls?.[at]?.payableTax.value, taxes?.[at]?.payableTax.value];
    return own && other && !own.eq(other);
  });
}
