// What a saved month leaves to the next one, and whose next month rests on one that was corrected since.
import { z } from 'zod';
import { carriedOnwards, extrasAboveCeiling } from '#shared/bordro/ucret/compute.ts';
import { sharedMonths } from '#shared/bordro/ucret/one-month.ts';
import { isAfterJanuary } from '#shared/bordro/ucret/parameters.ts';
import { payrollCalculationSchema, type StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { addMonths } from '#shared/dates/months.ts';
import { D, Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { NOT_RECORDED, outdatedBy } from '#shared/money/settled.ts';
import { listeMetni } from '#shared/rapor/degerlendirme/items.ts';
import { formatDateTime, formatMonth } from '#shared/text/dates.ts';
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

export function askedIn({ kind, inputJson }: Pick<PayrollCalculationRow, 'kind' | 'inputJson'>) {
  const { data } = payrollCalculationSchema.safeParse({ kind, input: parseJson(inputJson) });
  return data?.kind === 'toplu' ? data.input.rows : data ? [data.input] : [];
}

type AskedMonth = ReturnType<typeof askedIn>[number];

export function monthEndBases(row: PayrollCalculationRow): (number | null)[] {
  const asked = askedIn(row);
  const months = monthsOf(row);
  const bases = months.map((month, at) => {
    if (!month) return unpaidBase(asked[at], row.period);
    const { value, status } = month.cumulativeAfter;
    return value && status === 'kesin' ? decimalToMinor(D(value)) : null;
  });
  // Whoever retired amid the month goes on with what both of his wages came to, whichever of his rows is kept.
  const paid = asked.flatMap((input, at) => ('name' in input && months[at] ? [{ ...input, at }] : []));
  const shared = [...sharedMonths(paid, row.period)];
  for (const own of Map.groupBy(shared, ([, person]) => person).values()) {
    const ends = own.map(([{ at }]) => bases[at] ?? null);
    const last = ends.reduce((most, end) => (most === null || end === null ? null : Math.max(most, end)));
    for (const [{ at }] of own) bases[at] = last;
  }
  return bases;
}

/** Who had no pay in a month, on unpaid leave for instance, goes on with the base that he had. */
function unpaidBase(input: AskedMonth | undefined, period: string): number | null {
  const base = input && 'cumulativeBaseMinor' in input ? input.cumulativeBaseMinor : null;
  return base ?? (isAfterJanuary(period) ? null : 0);
}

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
    const month = months[at];
    // Without pay there is no room below the ceiling either.
    const [total, ceiling] =
      month === null
        ? [ZERO, ZERO]
        : [month?.grossTotal, month?.pekCeiling].map((figure) => figure?.value && D(figure.value));
    if (!total || !ceiling || !('extraPaymentsMinor' in input)) return { own: ZERO, onwards: ZERO };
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

type Staff = ReadonlyMap<string, { name: string; baseMinor: number | null; passedOn: PassedOn }>;

/** By name, however a list writes it; none for a name that several people have. */
export function staffOf(db: Db, id: string): Staff {
  const row = findById({ db }, payrollCalculations, id);
  const { data } = payrollCalculationSchema.safeParse(
    row && { kind: row.kind, input: parseJson(row.inputJson) },
  );
  if (!row || data?.kind !== 'toplu') return new Map();
  const [bases, extras] = [monthEndBases(row), leftOverExtras(db, row)];
  const shared = sharedMonths(data.input.rows, data.input.period);
  const people = data.input.rows.map((wage, at) => ({
    name: wage.name,
    baseMinor: wage.cumulativeBaseMinor,
    isShared: shared.has(wage),
    passedOn: {
      // The year's first month begins without a tax base.
      'kümülatif matrahı': {
        taken: data.input.period.endsWith('-01') ? null : wage.cumulativeBaseMinor,
        left: bases[at] ?? null,
      },
      'devreden ek ödemesi': { taken: wage.carriedExtrasMinor ?? 0, left: extras[at] ?? null },
    },
  }));
  return new Map(
    [...Map.groupBy(people, ({ name }) => foldText(name))].flatMap(([key, [only, another]]) =>
      key && only && (!another || only.isShared) ? [[key, only] as const] : [],
    ),
  );
}

const NAMES_SHOWN = 3;

type Saved = Pick<PayrollCalculationRow, 'id' | 'companyId' | 'period' | 'kind' | 'createdAt'>;

interface Change extends Left {
  name: string;
  what: (typeof PASSED_ON)[number];
  /** None where nobody had saved a month before it. */
  was: number | null;
}

const namedSchema = z.object({ rows: z.array(z.object({ name: z.string() })) });

function namesOf(db: Db, id: string): ReadonlySet<string> {
  const { data } = namedSchema.safeParse(parseJson(payrollInputJson(db, id)));
  return new Set(data?.rows.map(({ name }) => foldText(name)).filter(Boolean));
}

/** Of a month's payrolls, a correction is about the people of the one that it replaces; each workplace has its own. */
export const replaces = (later: ReadonlySet<string>, earlier: ReadonlySet<string>): boolean =>
  2 * inBoth(later, earlier) > later.size;

const inBoth = (ones: ReadonlySet<string>, others: ReadonlySet<string>): number =>
  [...ones].filter((key) => others.has(key)).length;

/** "Işık Ayşe" or "Ayşe Nur Işık" in another list. */
function isOtherSpelling(name: string, other: string): boolean {
  const [words, others] = [name.split(' '), other.split(' ')];
  return words.every((word) => others.includes(word)) || others.every((word) => words.includes(word));
}

/** "Ayşe Işık" may be "Ayşe Su" since her wedding. */
const mayHaveMarried = (name: string, other: string): boolean => name.split(' ')[0] === other.split(' ')[0];

/** What is read of each record only once. */
function once<Value>(read: (id: string) => Value): (saved: { id: string }) => Value {
  const known = new Map<string, Value>();
  return ({ id }) => {
    const found = known.get(id) ?? read(id);
    known.set(id, found);
    return found;
  };
}

interface Left {
  now: number;
  /** The month before has itself taken over something else than it would today. */
  throughMonthBefore: boolean;
}

/** What saved staff payrolls took over from the month before, and would take over otherwise today. */
function staffMonths(db: Db) {
  const ofCompany = new Map<string, ReturnType<typeof listPayrollCalculations>>();
  const known = new Map<string, readonly Change[]>();
  const staffIn = once((id) => staffOf(db, id));
  const namesIn = once((id) => namesOf(db, id));
  const isReplaced = (one: Saved, newer: readonly Saved[]) =>
    newer.some((later) => replaces(namesIn(later), namesIn(one)));

  /** Those of the month before, the newest first. */
  function payrollsBefore(companyId: string, period: string) {
    const all = ofCompany.get(companyId) ?? listPayrollCalculations(db, { companyId, kind: 'toplu' });
    ofCompany.set(companyId, all);
    return all.filter((one) => one.period === addMonths(period, -1));
  }

  /** What the month before leaves somebody today, by the payrolls in which he stands. */
  function leftTo(companyId: string, period: string, key: string, what: Change['what']): Left[] {
    const having = payrollsBefore(companyId, period).filter(
      (one) => one.status === 'aktif' && staffIn(one).has(key),
    );
    return having
      .filter((one, at) => !isReplaced(one, having.slice(0, at)))
      .flatMap((one) => {
        const person = staffIn(one).get(key);
        const left = person?.passedOn[what].left ?? null;
        // A month adds its own tax base to whatever it took over.
        const behind =
          what === 'kümülatif matrahı' &&
          changesOf(one).find((change) => change.name === person?.name && change.what === what);
        const shift = behind ? behind.now - (behind.was ?? 0) : 0;
        return left === null ? [] : [{ now: left + shift, throughMonthBefore: shift !== 0 }];
      });
  }

  function find(saved: Saved): readonly Change[] {
    const { companyId, period, kind, createdAt } = saved;
    if (kind !== 'toplu' || !companyId) return [];
    const before = payrollsBefore(companyId, period);
    // Nothing was saved anew or archived, nor rests on such a month itself.
    if (
      !before.some((one, at) => one.updatedAt > createdAt || isReplaced(one, before.slice(0, at))) &&
      !(isAfterJanuary(period) && before.some((one) => one.status === 'aktif' && changesOf(one).length))
    )
      return [];

    return [...staffIn(saved)].flatMap(([key, { name, passedOn }]) =>
      PASSED_ON.flatMap((what) => {
        const { taken } = passedOn[what];
        const known = before.filter((one) => one.createdAt <= createdAt && staffIn(one).has(key));
        const isFromBefore = known.some((one) => staffIn(one).get(key)?.passedOn[what].left === taken);
        const beginsAnew = what === 'kümülatif matrahı' && !isAfterJanuary(period);
        const isUnknown = !taken && !known.length && !beginsAnew;
        if (!isUnknown && (taken === null || !isFromBefore)) return [];
        const today = leftTo(companyId, period, key, what);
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

  /**
   * With which tax base of the year somebody goes on, and which month left it, if any: whoever had no pay in a month stands
   * in none of its payrolls. `colleagues` (he is one of them) tell whether the payroll of his workplace was saved at all.
   * That doesn't matter for whoever was hired this month.
   */
  function baseLeftTo(
    companyId: string,
    period: string,
    key: string,
    colleagues: ReadonlySet<string>,
    isHired: boolean,
  ) {
    for (let month = period; isAfterJanuary(month); month = addMonths(month, -1)) {
      const saved = payrollsBefore(companyId, month).filter((one) => one.status === 'aktif');
      if (saved.some((one) => namesIn(one).has(key))) {
        const [left, another] = new Set(
          leftTo(companyId, month, key, 'kümülatif matrahı').map(({ now }) => now),
        );
        return left === undefined || another !== undefined ? null : { left, month: addMonths(month, -1) };
      }
      if (!isHired && !saved.some((one) => 2 * inBoth(colleagues, namesIn(one)) > colleagues.size - 1))
        return null;
      // Whoever left months ago is another Ayşe.
      const isOne = (name: string) =>
        isOtherSpelling(name, key) || (month === period && mayHaveMarried(name, key));
      if (saved.some((one) => [...namesIn(one)].some((name) => !colleagues.has(name) && isOne(name))))
        return null;
    }
    return { left: 0, month: null };
  }

  /** A bonus that is paid by itself is taxed on top of the month's wage. */
  const isOnTopOf = (later: Saved, earlier: Saved): boolean =>
    [...staffIn(later)].some(
      ([key, { baseMinor }]) =>
        baseMinor && baseMinor === staffIn(earlier).get(key)?.passedOn['kümülatif matrahı'].left,
    );

  /** Of a payroll that was saved anew. One for a single leaver of many stands beside it. */
  function replacedBecause(saved: Saved): string | null {
    const { id, companyId, period, kind } = saved;
    if (kind !== 'toplu' || !companyId) return null;
    const ofMonth = payrollsBefore(companyId, addMonths(period, 1));
    const newer = ofMonth.slice(
      0,
      ofMonth.findIndex((one) => one.id === id),
    );
    const later = newer.find(
      (one) =>
        one.status === 'aktif' &&
        replaces(namesIn(one), namesIn(saved)) &&
        replaces(namesIn(saved), namesIn(one)) &&
        !isOnTopOf(one, saved),
    );
    return later
      ? `Aynı kişilerin ${formatMonth(period)} için daha yeni bir bordrosu kayıtlı (${formatDateTime(later.createdAt)}); sonraki aylar onunla devam eder. Geçersiz olanı arşive alın.`
      : null;
  }
  return { changesOf, baseLeftTo, replacedBecause };
}

/** A list without tax bases goes on with those of the year's saved payrolls. */
export function withBasesLeft(
  db: Db,
  companyId: string,
  period: string,
  staff: readonly StaffRow[],
): { rows: StaffRow[]; notes: string[] } {
  if (!isAfterJanuary(period)) return { rows: [...staff], notes: [] };
  const { baseLeftTo } = staffMonths(db);
  const byName = Map.groupBy(staff, ({ name }) => foldText(name));
  const colleagues = new Set(byName.keys());
  const shared = sharedMonths(staff, period);
  const taken = new Map<string | null, Set<string>>();
  const tellsBases = staff.some(({ cumulativeBaseMinor }) => cumulativeBaseMinor);
  const rows = staff.map((row) => {
    const key = foldText(row.name);
    // By his day of hire alone somebody has none yet. Whoever was hired again, as a pensioner for instance, goes on.
    const isHired = row.cumulativeBaseMinor === 0 && !tellsBases;
    const isOnePerson = byName.get(key)?.length === 1 || shared.has(row);
    const isKnown = (row.cumulativeBaseMinor !== null && !isHired) || !key || !isOnePerson;
    const base = isKnown ? null : baseLeftTo(companyId, period, key, colleagues, isHired);
    if (!base || (isHired && !base.left)) return row;
    taken.set(base.month, (taken.get(base.month) ?? new Set()).add(row.name));
    return { ...row, cumulativeBaseMinor: base.left };
  });
  return {
    rows,
    notes: [...taken].map(
      ([month, names]) =>
        `${listeMetni([...names], NAMES_SHOWN)}: ${month ? `kümülatif matrah, kayıtlı ${formatMonth(month)} bordrosunun ay sonundan alındı` : 'yılın kayıtlı bordrolarında yok, kümülatif matrah sıfır alındı'}.`,
    ),
  };
}

/** Why the taxes and premiums of saved staff payrolls are others today, by the calculation: that month or an earlier one was corrected. */
export function correctedBefore(db: Db, rows: readonly Saved[]): ReadonlyMap<string, string> {
  const { changesOf, replacedBecause } = staffMonths(db);
  return new Map(
    rows.flatMap((row) => {
      const replaced = replacedBecause(row);
      if (replaced) return [[row.id, replaced] as const];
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
