// What saved payrolls tell of people whose new list doesn't: who draws a pension is no less a pensioner next month.
import { FULL_MONTH } from '#shared/bordro/ucret/liste/earnings.ts';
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

/** What each was last paid for a whole month before this one, by folded name. */
export function wagesBefore(db: Db, companyId: string, period: string): ReadonlyMap<string, number> {
  const wages = new Map<string, number>();
  for (const { id, period: month } of savedOf(db, companyId, period))
    if (month < period)
      for (const [key, { grossMinor, days }] of staffIn(db, id))
        if (grossMinor && (days ?? FULL_MONTH) >= FULL_MONTH && !wages.has(key)) wages.set(key, grossMinor);
  return wages;
}

/** `untold` is what the list leaves open; the newest payroll of the last year in which somebody stands tells it. */
export function withKeptTraits(
  db: Db,
  companyId: string,
  period: string,
  staff: readonly StaffRow[],
  untold: readonly StaffTrait[],
): { rows: StaffRow[]; notes: string[] } {
  const open = new Set(byName(staff).keys());
  const known = new Map<string, { row: StaffRow; month: string }>();
  const saved = savedOf(db, companyId, period);
  for (const { id, period: month } of saved) {
    if (!open.size) break;
    for (const [key, row] of staffIn(db, id)) if (open.delete(key)) known.set(key, { row, month });
  }
  // A workplace has one discount: whoever is new among those who are known has it, too.
  const [discount, another] = new Set(
    [...known.values()].flatMap(({ row }) => (row.sgdp ? [] : row.treasuryDiscount)),
  );
  const isShared = !another && known.size * 2 > staff.length;
  const ofWorkplace: Partial<StaffRow> = isShared ? { treasuryDiscount: discount } : {};
  const taken: { name: string; from: string }[] = [];
  const rows = staff.map((row) => {
    const before = known.get(foldText(row.name));
    const source = before?.row ?? ofWorkplace;
    const kept = untold.filter(
      (trait) => row[trait] === ORDINARY[trait] && ![undefined, ORDINARY[trait]].includes(source[trait]),
    );
    if (!kept.length) return row;
    const what = kept.map((trait) => TRAIT_LABELS[trait]).join(', ');
    const month = before?.month ?? saved[0]?.period ?? period;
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
