// What saved payrolls tell of people whose new list doesn't: who draws a pension is no less a pensioner next month.
import { FULL_MONTH } from '#shared/bordro/ucret/liste/earnings/part-of-month.ts';
import type { PaidBefore } from '#shared/bordro/ucret/liste/person/paid-before.ts';
import type { StaffTrait } from '#shared/bordro/ucret/staff-list.ts';
import { payrollCalculationSchema, type StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { addMonths } from '#shared/dates/months.ts';
import { listeMetni } from '#shared/rapor/degerlendirme/items.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { foldText } from '#shared/text/folding.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listPayrollCalculations, payrollInputJson } from '../../db/stores/bordro/payroll-calculations.ts';

const LONGEST_MONTHS = 12;
const NAMES_SHOWN = 3;

const TRAIT_LABELS: Readonly<Record<StaffTrait, string>> = {
  sgdp: 'SGDP',
  disabilityDegree: 'engellilik derecesi',
  exemptWork: 'vergiden istisna',
  applyMinimumWageExemption: 'asgari ücret istisnasının başka işverende uygulandığı',
  treasuryDiscount: 'Hazine indirimi',
};

/** What a list that says nothing of somebody means. */
const ORDINARY: Readonly<Pick<StaffRow, StaffTrait>> = {
  sgdp: false,
  disabilityDegree: 0,
  exemptWork: 'yok',
  applyMinimumWageExemption: true,
  treasuryDiscount: 'genel',
};

type Staff = ReadonlyMap<string, StaffRow>;

/** By name; none for a name that several people have. */
function byName(rows: readonly StaffRow[]): Staff {
  return new Map(
    [...Map.groupBy(rows, ({ name }) => foldText(name))].flatMap(([key, [only, another]]) =>
      key && only && !another ? [[key, only] as const] : [],
    ),
  );
}

function staffIn(db: Db, id: string): Staff {
  const input = parseJson(payrollInputJson(db, id));
  const { data } = payrollCalculationSchema.safeParse({ kind: 'toplu', input });
  return byName(data?.kind === 'toplu' ? data.input.rows : []);
}

/** The saved payrolls of the last year, the newest first. */
const savedOf = (db: Db, companyId: string, period: string) =>
  listPayrollCalculations(db, { companyId, kind: 'toplu', statuses: ['aktif'] })
    .filter((one) => one.period <= period && one.period >= addMonths(period, -LONGEST_MONTHS))
    .sort((one, other) => other.period.localeCompare(one.period));

interface KnownStaff {
  /** None for whom no payroll names, or only as one of several. */
  of(name: string): (PaidBefore & { row: StaffRow; month: string }) | undefined;
  newestMonth: string;
}

const inAnyOrder = (key: string): string => key.split(' ').toSorted().join(' ');

/** Whom the payrolls of the last year name, "TAN AYSEL" also where a list has "Aysel Tan". */
export function knownStaff(db: Db, companyId: string, period: string): KnownStaff {
  const saved = savedOf(db, companyId, period);
  const people = new Map<string, PaidBefore & { row: StaffRow; month: string }>();
  for (const { id, period: month } of saved)
    for (const [key, row] of staffIn(db, id)) {
      const known = people.get(key) ?? { row, month, wholeMonthMinor: null };
      people.set(key, known);
      if (month < period && (row.days ?? FULL_MONTH) >= FULL_MONTH) known.wholeMonthMinor ||= row.grossMinor;
    }
  const ofWords = Map.groupBy(people.keys(), inAnyOrder);
  return {
    of(name) {
      const key = foldText(name);
      const [only = '', another] = ofWords.get(inAnyOrder(key)) ?? [];
      return people.get(key) ?? (another ? undefined : people.get(only));
    },
    newestMonth: saved[0]?.period ?? period,
  };
}

/** Whom of the payrolls a row of the list is; "Can Ali" beside "Ali Can" is somebody else. */
function knownIn(
  staff: readonly StaffRow[],
  known: KnownStaff,
): (row: StaffRow) => ReturnType<KnownStaff['of']> {
  const listed = new Set(staff.map(({ name }) => foldText(name)));
  return ({ name }) => {
    const one = known.of(name);
    const key = foldText(one?.row.name ?? '');
    return key !== foldText(name) && listed.has(key) ? undefined : one;
  };
}

/** Each by the name that he has in the payrolls, since the next ones know him by it. */
export function withKnownNames(staff: readonly StaffRow[], known: KnownStaff): StaffRow[] {
  const personOf = knownIn(staff, known);
  return staff.map((row) => {
    const name = personOf(row)?.row.name ?? row.name;
    return foldText(name) === foldText(row.name) ? row : { ...row, name };
  });
}

/**
 * `untold` is what the list leaves open, and `openDegrees` whose degree of disability; the newest payroll of the last year in
 * which somebody stands tells it.
 */
export function withKeptTraits(
  staff: readonly StaffRow[],
  known: KnownStaff,
  untold: readonly StaffTrait[],
  openDegrees: readonly string[],
): { rows: StaffRow[]; notes: string[] } {
  const ones = byName(staff);
  const personOf = knownIn(staff, known);
  const before = new Map(staff.map((row) => [row, ones.has(foldText(row.name)) ? personOf(row) : undefined]));
  const colleagues = [...before.values()].filter((one) => one !== undefined);
  // A workplace has one discount: whoever is new among those who are known has it, too.
  const [discount, another] = new Set(
    colleagues.flatMap(({ row }) => (row.sgdp ? [] : row.treasuryDiscount)),
  );
  const isShared = !another && colleagues.length * 2 > staff.length;
  const ofWorkplace: Partial<StaffRow> = isShared ? { treasuryDiscount: discount } : {};
  const taken: { name: string; from: string }[] = [];
  const rows = staff.map((row) => {
    const own = before.get(row);
    const source = own?.row ?? ofWorkplace;
    const open = openDegrees.includes(row.name) ? new Set([...untold, 'disabilityDegree' as const]) : untold;
    const kept = [...open].filter(
      (trait) => row[trait] === ORDINARY[trait] && ![undefined, ORDINARY[trait]].includes(source[trait]),
    );
    if (!kept.length) return row;
    const what = kept.map((trait) => TRAIT_LABELS[trait]).join(', ');
    const month = own?.month ?? known.newestMonth;
    taken.push({ name: row.name, from: `${what} listede yok, kayıtlı ${formatMonth(month)} bordrosundan` });
    return { ...row, ...Object.fromEntries(kept.map((trait) => [trait, source[trait]])) };
  });
  return {
    rows,
    notes: [...Map.groupBy(taken, ({ from }) => from)].map(
      ([from, people]) =>
        `${listeMetni(
          people.map(({ name }) => name),
          NAMES_SHOWN,
        )}: ${from} alındı; değiştiyse düzeltin.`,
    ),
  };
}
