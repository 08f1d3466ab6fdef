// The forms of the calculators that begin with a wage and a month.
import { type FieldErrorMap, requiredMoney } from '#kit/fields/field-conversion.ts';
import { chosenOf } from '#kit/form/label-options.ts';
import { EXEMPT_WORKS, TREASURY_KINDS } from '#shared/bordro/kinds.ts';
import { leftOverNote } from '#shared/bordro/ucret/left-over.ts';
import type { PayrollMonthEnd } from '#shared/contracts/bordro/hesap.ts';
import type { CalculationOf, StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { addMonths } from '#shared/dates/months.ts';
import { listeMetni } from '#shared/rapor/degerlendirme/items.ts';
import { formatMonth, MONTH_NAMES } from '#shared/text/dates.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { fractionToPercentText } from '#shared/text/percent.ts';
import {
  currentMonth,
  moneyText,
  numberText,
  optionalMoney,
  optionalRate,
  premiumDaysOf,
} from '../cerceve/convert.ts';
import type { PayrollForm } from '../cerceve/use-calculator.ts';

/** A month's income-tax base before it, as the form holds it: 0 is known, only an empty one makes an estimate. */
const baseText = (minor: number | null | undefined) =>
  typeof minor === 'number' ? minorToMoneyText(minor) : '';

/** What is true of one month only. */
const OF_MONTH = { cumulative: '', carried: '', extra: '' };
/**
 * Texts that belong to a single month; moving the form to another month has to replace or clear
 * them, and `inMonth` does that field by field.
 */
type OfMonth = typeof OF_MONTH;

/** What an opened record says of its own month, and its base at the end for the next. */
interface Opened {
  /**
   * The record's month as `YYYY-MM`; the chosen month is compared with it as text.
   */
  period: string;
  /**
   * Kept as the text in the field, because `leftFromOpened` tells an untouched wage by comparing
   * it with the row's current text.
   */
  gross: string;
  /**
   * These must be the very texts the form was loaded with, or `inMonth` would take an untouched
   * field for one typed over.
   */
  own: OfMonth;
  /**
   * Blank when the record gives no base for the end of its month, so that the next month starts
   * from an unknown base and not from zero.
   */
  monthEnd: string;
  /** What its premium ceiling left of the extra payments. */
  leftOverMinor: number;
}

/**
 * Gives the record's own texts in its own month, and in the month right after it only the closing
 * base. Opened in 2026-03, the form gets `monthEnd` as `cumulative` in 2026-04 and blanks in
 * 2026-05. A record of 2025-12 brings nothing into 2026-01, since the income-tax base starts again
 * each January.
 */
function broughtInto(period: string, { period: opened, own, monthEnd }: Opened): OfMonth {
  if (period === opened) return own;
  const isNext = period === addMonths(opened, 1) && !period.endsWith('-01');
  return { ...OF_MONTH, cumulative: isNext ? monthEnd : '' };
}

/** What an opened record brings follows the chosen month, as long as nobody has typed something else. */
export function inMonth<Form extends OfMonth & { opened: Opened | null }>(
  form: Form,
  last: string,
  period: string,
): Form {
  // Without an opened record there is nothing to follow, so typed values stay whatever month is
  // chosen.
  if (!form.opened) return form;
  // `last` has to be the month the form showed before the change: `before` is what an untouched
  // form would hold there, and a wrong month would make untouched fields look typed.
  const [before, now] = [broughtInto(last, form.opened), broughtInto(period, form.opened)];
  // Decided separately for each field. If `cumulative` still holds what the record brought, it
  // takes the new month's text; if it was edited, it stays, while `carried` and `extra` may still
  // follow. Going back to the record's month therefore restores the fields that were left alone.
  const follow = (field: keyof OfMonth) => (form[field] === before[field] ? now[field] : form[field]);
  return {
    ...form,
    cumulative: follow('cumulative'),
    carried: follow('carried'),
    extra: follow('extra'),
  };
}

/**
 * The employee's part of the wage forms, all as the fields hold it: even the disability degree is
 * text until `employeeOf` turns it into a number.
 */
const EMPLOYEE = {
  cumulative: '',
  carried: '',
  disability: '0',
  treasury: 'genel',
  applyExemption: true,
  sgdp: false,
  exemptWork: 'yok',
};
export type EmployeeForm = typeof EMPLOYEE;

/** In a grid, `row` tells one row's errors from another's. */
const employeeOf = (form: EmployeeForm, errors: FieldErrorMap, row: number | '' = '') => ({
  cumulativeBaseMinor: optionalMoney(errors, `cumulative${row}`, form.cumulative),
  carriedExtrasMinor: optionalMoney(errors, `carried${row}`, form.carried),
  disabilityDegree: Number(form.disability),
  treasuryDiscount: chosenOf(TREASURY_KINDS, form.treasury) ?? 'genel',
  applyMinimumWageExemption: form.applyExemption,
  sgdp: form.sgdp,
  exemptWork: chosenOf(EXEMPT_WORKS, form.exemptWork) ?? 'yok',
});

/**
 * The way back from `employeeOf`. The base goes through `baseText`, because a stored 0 has to come
 * back as a known base and not as an empty field.
 */
const employeeForm = (input: ReturnType<typeof employeeOf>): EmployeeForm => ({
  cumulative: baseText(input.cumulativeBaseMinor),
  carried: moneyText(input.carriedExtrasMinor),
  disability: String(input.disabilityDegree),
  treasury: input.treasuryDiscount,
  applyExemption: input.applyMinimumWageExemption,
  sgdp: input.sgdp,
  exemptWork: input.exemptWork,
});

/**
 * The annotation matters: inferred from the value alone, `opened` would be just `null` in the
 * form's type, and `load` couldn't put a record there.
 */
const NOT_OPENED: { opened: Opened | null } = { opened: null };

/**
 * Stands in when `load` gets no month-end figures: `openedFrom` then finds nothing at its index
 * and gives a blank base and a remainder of 0.
 */
const NO_MONTH_END: PayrollMonthEnd = { monthEndBasesMinor: [], leftOverExtrasMinor: [] };

/**
 * `index` is the employee's place in the month-end lists, which must run in the order of the
 * record's rows. The form for one employee uses the default 0.
 */
const openedFrom = (
  period: string,
  { gross, cumulative, carried, extra }: OfMonth & { gross: string },
  { monthEndBasesMinor, leftOverExtrasMinor }: PayrollMonthEnd,
  index = 0,
): Opened => ({
  period,
  gross,
  own: { cumulative, carried, extra },
  monthEnd: baseText(monthEndBasesMinor[index]),
  leftOverMinor: leftOverExtrasMinor[index] ?? 0,
});

/**
 * A function and not a constant, so that the current month is read when the defaults are asked for
 * and not once when the module loads.
 */
const grossNetDefaults = () => ({
  ...EMPLOYEE,
  ...NOT_OPENED,
  mode: 'brut',
  period: currentMonth(),
  amount: '',
  extra: '',
  exempt: '',
  days: '',
});

/**
 * One form serves both directions: `mode` picks the kind in `build`, and the kind picks `mode` in
 * `load`. The single `amount` field is the gross in one and the target net in the other.
 */
export const GROSS_NET_FORM: PayrollForm<
  ReturnType<typeof grossNetDefaults>,
  CalculationOf<'brut_net' | 'net_brut'>
> = {
  kinds: ['brut_net', 'net_brut'],
  defaults: grossNetDefaults,
  example: () => ({ period: '2026-01', amount: '50.000,00', treasury: 'yok' }),
  // Messages are gathered in `errors` under the field's name, with no early return, so that
  // several fields can be reported at once.
  build(form, errors) {
    const fromGross = form.mode === 'brut';
    const amount = requiredMoney(
      errors,
      'amount',
      form.amount,
      fromGross ? 'Brüt ücreti yazın.' : 'Hedef net ücreti yazın.',
    );
    // What both directions share; only the name of the amount differs between the two inputs.
    const month = {
      ...employeeOf(form, errors),
      period: form.period,
      extraPaymentsMinor: optionalMoney(errors, 'extra', form.extra),
      exemptExtrasMinor: optionalMoney(errors, 'exempt', form.exempt),
      days: premiumDaysOf(errors, 'days', form.days),
    };
    return fromGross
      ? { kind: 'brut_net', input: { ...month, grossMinor: amount } }
      : { kind: 'net_brut', input: { ...month, targetNetMinor: amount } };
  },
  // `own` is made by the same conversions as the fields themselves, so they match until somebody
  // types. `gross` stays blank here, as only `leftFromOpened` reads it and that works on grid
  // rows.
  load: ({ kind, input }, monthEnd = NO_MONTH_END) => ({
    ...employeeForm(input),
    opened: openedFrom(
      input.period,
      { ...employeeForm(input), gross: '', extra: moneyText(input.extraPaymentsMinor) },
      monthEnd,
    ),
    mode: kind === 'brut_net' ? 'brut' : 'net',
    period: input.period,
    amount: minorToMoneyText(kind === 'brut_net' ? input.grossMinor : input.targetNetMinor),
    extra: moneyText(input.extraPaymentsMinor),
    exempt: moneyText(input.exemptExtrasMinor),
    days: numberText(input.days),
  }),
};

const yearlyDefaults = () => ({
  ...EMPLOYEE,
  year: String(new Date().getFullYear()),
  gross: '',
  raiseMonth: '',
  raiseRate: '',
  exempt: '',
  bonuses: MONTH_NAMES.map(() => ''),
});

/**
 * Covers a whole year from January's wage, so it keeps no opened record and nothing in it follows
 * a chosen month.
 */
export const YEARLY_FORM: PayrollForm<ReturnType<typeof yearlyDefaults>, CalculationOf<'yillik'>> = {
  kinds: ['yillik'],
  defaults: yearlyDefaults,
  example: () => ({ year: '2026', gross: '33.030,00', treasury: 'yok' }),
  build(form, errors) {
    const raiseRate = optionalRate(errors, 'raiseRate', form.raiseRate);
    // A raise month can't be worked out without its rate, so the message goes to the rate field,
    // which is the one to fill in.
    if (form.raiseMonth && !raiseRate) errors.raiseRate = 'Zam ayını seçtiyseniz zam oranını da yazın.';
    // The keys count from 0: a mistake in January's bonus is reported as `bonus0`, one in
    // December's as `bonus11`.
    const bonuses = form.bonuses.map((text, index) => optionalMoney(errors, `bonus${index}`, text));
    // No raise month gives `Number('')`, which is 0 and becomes null, while '7' becomes 7. The
    // bonus list is kept whole, with its gaps, as soon as one month has an amount, since the place
    // in it is the month; with none it is null.
    const input = {
      ...employeeOf(form, errors),
      year: Number(form.year),
      grossMinor: requiredMoney(errors, 'gross', form.gross, 'Ocak ayı brüt ücretini yazın.'),
      raiseMonth: Number(form.raiseMonth) || null,
      raiseRate,
      bonusesMinor: bonuses.some(Boolean) ? bonuses : null,
      exemptExtrasMinor: optionalMoney(errors, 'exempt', form.exempt),
    };
    return { kind: 'yillik', input };
  },
  // The bonuses are built over the month names and not over the stored list, so that a null list
  // still gives the form one field for each month.
  load: ({ input }) => ({
    ...employeeForm(input),
    year: String(input.year),
    gross: minorToMoneyText(input.grossMinor),
    raiseMonth: numberText(input.raiseMonth),
    raiseRate: fractionToPercentText(input.raiseRate),
    exempt: moneyText(input.exemptExtrasMinor),
    bonuses: MONTH_NAMES.map((_, index) => moneyText(input.bonusesMinor?.[index])),
  }),
};

/**
 * Shared by all rows made in this module and only ever counted up, so a deleted row's key isn't
 * given to a later one. Error names and the bulk screen's set of imported rows rely on that.
 */
let lastRowKey = 0;
export const emptyRow = () => ({
  ...EMPLOYEE,
  ...NOT_OPENED,
  key: ++lastRowKey,
  name: '',
  gross: '',
  extra: '',
  days: '',
});
export type GridRow = ReturnType<typeof emptyRow>;

/**
 * Each call makes a row with a new key, even for the same `StaffRow`. `opened` stays null, as with
 * rows read from a file; `BULK_FORM.load` adds it afterwards.
 */
export const gridRowOf = (row: StaffRow): GridRow => ({
  ...emptyRow(),
  ...employeeForm(row),
  name: row.name,
  gross: moneyText(row.grossMinor),
  extra: moneyText(row.extraPaymentsMinor),
  days: numberText(row.days),
});

const NAMES_SHOWN = 3;

/** Whoever worked for a part of the opened record's month still has the pay of those days in another one. */
export function leftFromOpened(rows: readonly GridRow[], period: string): string[] {
  // Days and gross don't follow the month in `inMonth`, hence the check. A row opened in 2026-03
  // with 12 days and 20.000,00 is named in 2026-04 while both are still there; clearing the days
  // or changing the gross takes it off the list.
  const left = rows.filter(
    ({ opened, days, gross }) => opened && opened.period !== period && days && gross === opened.gross,
  );
  // The first row's month can speak for the others, because `BULK_FORM.load` gives all rows the
  // period of the one record.
  const [first] = left;
  return first?.opened
    ? [
        `${listeMetni(
          left.map(({ name }) => name || 'Adsız satır'),
          NAMES_SHOWN,
        )}: brüt ücret ve prim günü, tam çalışılmayan ${formatMonth(first.opened.period)} ayından kaldı. Bu ayınkileri yazın.`,
      ]
    : [];
}

/** The grid has no column for it: a list's taxes told, or an opened record. */
export function withoutExemption(rows: readonly Pick<GridRow, 'name' | 'applyExemption'>[]): string[] {
  const names = rows.flatMap(({ name, applyExemption }) => (applyExemption ? [] : name || 'Adsız satır'));
  return names.length
    ? [
        `${listeMetni(names, NAMES_SHOWN)}: asgari ücret istisnası uygulanmıyor; daha yüksek ücretini başka işverenden alıyorsa doğrudur (GVK md. 23/18). Artık almıyorsa satırını silip yeniden ekleyin.`,
      ]
    : [];
}

/** What the opened record's premium ceiling left of a bonus, where the month after it doesn't take it up. */
export const leftOverNotes = (
  rows: readonly { name?: string; carried: string; opened: Opened | null }[],
  period: string,
): string[] =>
  leftOverNote(
    period,
    rows.flatMap(({ name, carried, opened }) =>
      opened?.leftOverMinor && !carried && period === addMonths(opened.period, 1)
        ? [{ name, minor: opened.leftOverMinor }]
        : [],
    ),
  );

/**
 * Holds one month for the whole list and a form row for each employee. `build` and `load` both
 * keep the order of the rows, which results and month-end figures are matched by.
 */
export const BULK_FORM: PayrollForm<{ period: string; rows: readonly GridRow[] }, CalculationOf<'toplu'>> = {
  kinds: ['toplu'],
  defaults: () => ({ period: currentMonth(), rows: [emptyRow(), emptyRow(), emptyRow()] }),
  example: () => ({
    period: '2026-01',
    rows: ['50.000,00', '33.030,00'].map((gross, index) => ({
      ...emptyRow(),
      name: `Örnek personel ${index + 1}`,
      gross,
      treasury: 'yok',
    })),
  }),
  build({ period, rows: typed }, errors) {
    // By the row's key: a message must stay with its row when another is deleted.
    const rows = typed.map((row) => ({
      ...employeeOf(row, errors, row.key),
      name: row.name.trim(),
      grossMinor: optionalMoney(errors, `gross${row.key}`, row.gross),
      extraPaymentsMinor: optionalMoney(errors, `extra${row.key}`, row.extra),
      days: premiumDaysOf(errors, `days${row.key}`, row.days),
    }));
    // Rows with no gross stay in the input, since the screen finds a result's row by its index
    // there. The calculation is refused only if no row has an amount, and a gross of 0 doesn't
    // count as one.
    if (!rows.some(({ grossMinor }) => grossMinor)) errors.rows = 'En az bir personelin brüt ücretini yazın.';
    return { kind: 'toplu', input: { period, rows } };
  },
  // `openedFrom` reads the texts from the finished row, so that `own` and `gross` equal what the
  // grid shows. The index must be the row's place in the record, which is why no row may be
  // dropped before it.
  load: ({ input: { period, rows } }, monthEnd = NO_MONTH_END) => ({
    period,
    rows: rows.map(gridRowOf).map((row, index) => ({
      ...row,
      opened: openedFrom(period, row, monthEnd, index),
    })),
  }),
};

const incentiveDefaults = () => ({ period: currentMonth(), earnings: '', days: '', manufacturing: false });

/**
 * Needs no employee fields and no opened record: nothing here depends on the months before.
 */
export const INCENTIVE_FORM: PayrollForm<ReturnType<typeof incentiveDefaults>, CalculationOf<'tesvik'>> = {
  kinds: ['tesvik'],
  defaults: incentiveDefaults,
  example: () => ({ period: '2026-06', earnings: '297.270,00' }),
  build: ({ period, earnings, days, manufacturing }, errors) => ({
    kind: 'tesvik',
    input: {
      period,
      manufacturing,
      earningsMinor: requiredMoney(errors, 'earnings', earnings, 'Sigortalının prime esas kazancını yazın.'),
      days: premiumDaysOf(errors, 'days', days),
    },
  }),
  // Turns the stored input back into field texts; `manufacturing` and `period` are the same on
  // both sides and pass unchanged.
  load: ({ input: { period, earningsMinor, days, manufacturing } }) => ({
    period,
    manufacturing,
    earnings: minorToMoneyText(earningsMinor),
    days: numberText(days),
  }),
};
