// What a saved month leaves to the next one, and whose next month rests on one that was corrected since.
import { z } from 'zod';
import { carriedOnwards, extrasAboveCeiling } from '#shared/bordro/ucret/compute.ts';
import { payrollCalculationSchema, type StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { addMonths } from '#shared/dates/months.ts';
import { D, Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { NOT_RECORDED, outdatedBy } from '#shared/money/settled.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import { figureDtoSchema } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { payrollCalculations } from '../../db/schema/index.ts';
import {
  listPayrollCalculations,
  type PayrollCalculationRow,
  payrollInputJson,
} from '../../db/stores/bordro/payroll-calculations.ts';

const monthSchema = z.object({
  cumulativeAfter: figureDtoSchema,
  grossTotal: figureDtoSchema,
  pekCeiling: figureDtoSchema,
});
const monthResults = z.union([
  z.object({ rows: z.array(z.object({ result: monthSchema.nullable() })) }),
  z.object({ payroll: monthSchema }),
  monthSchema,
]);

function monthsOf({ resultJson }: PayrollCalculationRow) {
  const { data } = monthResults.safeParse(parseJson(resultJson));
  if (!data) return [];
  return 'rows' in data ? data.rows.map(({ result }) => result) : ['payroll' in data ? data.payroll : data];
}

export const monthEndBases = (row: PayrollCalculationRow): (number | null)[] =>
  monthsOf(row).map((month) => {
    const { value, status } = month?.cumulativeAfter ?? {};
    return value && status === 'kesin' ? decimalToMinor(D(value)) : null;
  });

function askedIn({ kind, inputJson }: PayrollCalculationRow) {
  const { data } = payrollCalculationSchema.safeParse({ kind, input: parseJson(inputJson) });
  return data?.kind === 'toplu' ? data.input.rows : data ? [data.input] : [];
}

type AskedMonth = ReturnType<typeof askedIn>[number];

interface ExtrasLeft {
  own: Decimal;
  onwards: Decimal;
}

/** A staff list tells by name who is who; for one person alone, the amount does that one month leaves and the next takes over. */
const personOf = (input: AskedMonth, passedOn: number): string =>
  ('name' in input && foldText(input.name)) || String(passedOn);

/** What its premium ceiling leaves of each employee's extra payments: of this month's own, and of those carried into it. */
function extrasLeft(
  db: Db,
  row: PayrollCalculationRow,
  known = new Map<string, readonly ExtrasLeft[]>(),
): readonly ExtrasLeft[] {
  const found = known.get(row.id);
  if (found) return found;
  const months = monthsOf(row);
  const asked = askedIn(row);
  const hasCarried = asked.some((one) => 'carriedExtrasMinor' in one && one.carriedExtrasMinor);
  const expiring = hasCarried ? carriedTwice(db, row, known) : null;
  const left = asked.map((input, at) => {
    const { grossTotal, pekCeiling } = months[at] ?? {};
    if (!grossTotal?.value || !pekCeiling?.value || !('extraPaymentsMinor' in input))
      return { own: ZERO, onwards: ZERO };
    const [total, ceiling] = [D(grossTotal.value), D(pekCeiling.value)];
    const carriedMinor = input.carriedExtrasMinor ?? 0;
    const carried = minorToDecimal(carriedMinor);
    const ending = expiring?.get(personOf(input, carriedMinor)) ?? ZERO;
    return {
      own: extrasAboveCeiling(minorToDecimal(input.extraPaymentsMinor ?? 0), total, ceiling),
      onwards: carriedOnwards(carried, Decimal.min(carried, ending), total, ceiling),
    };
  });
  known.set(row.id, left);
  return left;
}

/** By person, what the month before had itself taken over: two months after it was paid it ends (5510 md. 80/1-d). */
function carriedTwice(
  db: Db,
  { companyId, period, kind }: PayrollCalculationRow,
  known: Map<string, readonly ExtrasLeft[]>,
): ReadonlyMap<string, Decimal> {
  const found = new Map<string, Decimal>();
  const ofCompany = companyId ? { companyId } : { companyIds: [], includeUnassigned: true };
  // The newest first.
  for (const saved of listPayrollCalculations(db, { ...ofCompany, statuses: ['aktif'] })) {
    if (saved.period !== addMonths(period, -1) || (saved.kind === 'toplu') !== (kind === 'toplu')) continue;
    const before = findById({ db }, payrollCalculations, saved.id);
    if (!before) continue;
    const left = extrasLeft(db, before, known);
    for (const [at, input] of askedIn(before).entries()) {
      const { own, onwards } = left[at] ?? { own: ZERO, onwards: ZERO };
      const key = personOf(input, decimalToMinor(own.plus(onwards)));
      if (!found.has(key)) found.set(key, onwards);
    }
  }
  return found;
}

export const leftOverExtras = (db: Db, row: PayrollCalculationRow): number[] =>
  extrasLeft(db, row).map(({ own, onwards }) => decimalToMinor(own.plus(onwards)));

/** What the newest payrolls of the month before left of the extra payments of a list's people, who don't take it up. */
export function leftToStaff(db: Db, companyId: string, period: string, staff: readonly StaffRow[]) {
  const left = new Map<string, number>();
  for (const saved of listPayrollCalculations(db, { companyId, kind: 'toplu', statuses: ['aktif'] })) {
    const row = saved.period === addMonths(period, -1) && findById({ db }, payrollCalculations, saved.id);
    if (!row) continue;
    const minors = leftOverExtras(db, row);
    for (const [at, input] of askedIn(row).entries()) {
      const key = personOf(input, 0);
      if (!left.has(key)) left.set(key, minors[at] ?? 0);
    }
  }
  return staff.flatMap(({ name, carriedExtrasMinor }) => {
    const minor = left.get(foldText(name));
    return minor && !carriedExtrasMinor ? [{ name, minor }] : [];
  });
}

const PASSED_ON = ['kümülatif matrahı', 'devreden ek ödemesi'] as const;
/** What a month took over from the one before, and what it left to the next. */
type PassedOn = Readonly<Record<(typeof PASSED_ON)[number], { taken: number | null; left: number | null }>>;

type Staff = ReadonlyMap<string, { name: string; passedOn: PassedOn }>;

/** By name, however a list writes it; none for a name that several people have. */
function staffOf(db: Db, id: string): Staff {
  const row = findById({ db }, payrollCalculations, id);
  const { data } = payrollCalculationSchema.safeParse(
    row && { kind: row.kind, input: parseJson(row.inputJson) },
  );
  if (!row || data?.kind !== 'toplu') return new Map();
  const [bases, extras] = [monthEndBases(row), leftOverExtras(db, row)];
  const people = data.input.rows.map(({ name, cumulativeBaseMinor, carriedExtrasMinor }, at) => ({
    name,
    passedOn: {
      // The year's first month begins without a tax base.
      'kümülatif matrahı': {
        taken: data.input.period.endsWith('-01') ? null : cumulativeBaseMinor,
        left: bases[at] ?? null,
      },
      'devreden ek ödemesi': { taken: carriedExtrasMinor ?? 0, left: extras[at] ?? null },
    },
  }));
  return new Map(
    [...Map.groupBy(people, ({ name }) => foldText(name))].flatMap(([key, [only, another]]) =>
      key && only && !another ? [[key, only] as const] : [],
    ),
  );
}

const NAMES_SHOWN = 3;

type Saved = Pick<PayrollCalculationRow, 'id' | 'companyId' | 'period' | 'kind' | 'createdAt'>;

interface Change {
  name: string;
  what: (typeof PASSED_ON)[number];
  /** None where nobody had saved a month before it. */
  was: number | null;
  now: number;
  /** The month before has itself taken over something else than it would today. */
  throughMonthBefore: boolean;
}

const namedSchema = z.object({ rows: z.array(z.object({ name: z.string() })) });

function namesOf(db: Db, id: string): ReadonlySet<string> {
  const { data } = namedSchema.safeParse(parseJson(payrollInputJson(db, id)));
  return new Set(data?.rows.map(({ name }) => foldText(name)));
}

/** Of a month's payrolls, a correction is about the people of the one that it replaces; each workplace has its own. */
const replaces = (later: ReadonlySet<string>, earlier: ReadonlySet<string>): boolean =>
  2 * [...later].filter((key) => earlier.has(key)).length > later.size;

/** What is read of each record only once. */
function once<Value>(read: (id: string) => Value): (saved: { id: string }) => Value {
  const known = new Map<string, Value>();
  return ({ id }) => {
    const found = known.get(id) ?? read(id);
    known.set(id, found);
    return found;
  };
}

/** What saved staff payrolls took over from the month before, and would take over otherwise today. */
function changesReader(db: Db): (saved: Saved) => readonly Change[] {
  const ofCompany = new Map<string, ReturnType<typeof listPayrollCalculations>>();
  const known = new Map<string, readonly Change[]>();
  const staffIn = once((id) => staffOf(db, id));
  const namesIn = once((id) => namesOf(db, id));

  function find(saved: Saved): readonly Change[] {
    const { companyId, period, kind, createdAt } = saved;
    if (kind !== 'toplu' || !companyId) return [];
    const all = ofCompany.get(companyId) ?? listPayrollCalculations(db, { companyId, kind });
    ofCompany.set(companyId, all);
    const before = all.filter((one) => one.period === addMonths(period, -1));
    const changesBehind = (one: Saved) => (period.endsWith('-01') ? [] : changesOf(one));
    // The newest first.
    const counting = before.filter((one) => one.status === 'aktif');
    const isReplaced = (one: Saved, newer: readonly Saved[]) =>
      newer.some((later) => replaces(namesIn(later), namesIn(one)));
    // Nothing was saved anew or archived, nor rests on such a month itself.
    if (
      !before.some((one, at) => one.updatedAt > createdAt || isReplaced(one, before.slice(0, at))) &&
      !counting.some((one) => changesBehind(one).length)
    )
      return [];

    /** What the month before leaves today, by the payrolls in which somebody stands. */
    function leftToday(key: string, what: Change['what']) {
      const having = counting.filter((one) => staffIn(one).has(key));
      return having
        .filter((one, at) => !isReplaced(one, having.slice(0, at)))
        .flatMap((one) => {
          const person = staffIn(one).get(key);
          const left = person?.passedOn[what].left ?? null;
          // A month adds its own tax base to whatever it took over.
          const behind =
            what === 'kümülatif matrahı' &&
            changesBehind(one).find((change) => change.name === person?.name && change.what === what);
          const shift = behind ? behind.now - (behind.was ?? 0) : 0;
          return left === null ? [] : [{ now: left + shift, throughMonthBefore: shift !== 0 }];
        });
    }

    return [...staffIn(saved)].flatMap(([key, { name, passedOn }]) =>
      PASSED_ON.flatMap((what) => {
        const { taken } = passedOn[what];
        const known = before.filter((one) => one.createdAt <= createdAt && staffIn(one).has(key));
        const isFromBefore = known.some((one) => staffIn(one).get(key)?.passedOn[what].left === taken);
        const beginsAnew = what === 'kümülatif matrahı' && period.endsWith('-01');
        const isUnknown = !taken && !known.length && !beginsAnew;
        if (!isUnknown && (taken === null || !isFromBefore)) return [];
        const today = leftToday(key, what);
        const [newest] = today;
        return newest && today.every(({ now }) => now !== (taken ?? 0))
          ? [{ name, what, was: isUnknown ? null : taken, ...newest }]
          : [];
      }),
    );
  }

  function changesOf(saved: Saved): readonly Change[] {
    const found = known.get(saved.id) ?? find(saved);
    known.set(saved.id, found);
    return found;
  }
  return changesOf;
}

/** Why the taxes and premiums of saved staff payrolls are others today, by the calculation: an earlier month was corrected. */
export function correctedBefore(db: Db, rows: readonly Saved[]): ReadonlyMap<string, string> {
  const changesOf = changesReader(db);
  return new Map(
    rows.flatMap((row) => {
      const all = changesOf(row);
      const changes = all.slice(0, NAMES_SHOWN);
      const others = new Set(
        all.map(({ name }) => name).filter((one) => !changes.some(({ name }) => name === one)),
      );
      const more = others.size ? `${others.size} kişinin daha tutarı değişti. ` : '';
      const basisOf = (day: 'was' | 'now') =>
        Object.fromEntries(
          changes.map((change) => {
            const minor = change[day];
            return [`${change.name} ${change.what}`, minor === null ? NOT_RECORDED : formatMoneyMinor(minor)];
          }),
        );
      const before = formatMonth(addMonths(row.period, -1));
      const outdated = outdatedBy(
        `${formatMonth(row.period)} bordrosu`,
        basisOf('was'),
        basisOf('now'),
        all.some(({ throughMonthBefore }) => throughMonthBefore)
          ? `${more}Önce ${before} bordrosunu, sonra bu ayı yeni tutarlarla hesaplayıp kaydedin.`
          : `${more}${before} bordrosu değişti; bu ayı da yeni tutarlarla hesaplayıp kaydedin.`,
      );
      return outdated ? [[row.id, outdated] as const] : [];
    }),
  );
}
