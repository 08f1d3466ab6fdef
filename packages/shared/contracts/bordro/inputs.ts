// What each payroll calculation is asked with; a saved one keeps exactly this.
import { z } from 'zod';
import { EXEMPT_WORKS, TREASURY_KINDS } from '../../bordro/kinds.ts';
import { needsDepositRate } from '../../bordro/tazminat/deposit-rate.ts';
import { isoDateSchema, monthSchema, orNone, yilSchema } from '../fields.ts';

/** A hundred billion lira: no wage, but far from where sums stop being exact. */
const MOST_MINOR = 10_000_000_000_000;
/**
 * Limits the rows of bulk payroll, the monthly incentive evaluation and the employee import alike,
 * so changing it moves all three.
 */
export const MOST_STAFF_ROWS = 5000;

/**
 * Whole minor units, a hundredth of a lira: 1,234.56 lira is 123456. Zero passes; negative and
 * fractional amounts are refused.
 */
export const wageMinor = z.int().min(0, 'Tutar eksi olamaz.').max(MOST_MINOR, 'Tutar çok büyük.');
/**
 * Zero days is a real answer and differs from none, which means that no number was given.
 */
export const premiumDays = orNone(z.int().min(0).max(31));
const optionalMinor = orNone(wageMinor);
/**
 * Kept as text so that no digit is lost to binary fractions. "0.25" and "12" pass; "100", ".5",
 * "-1" and "0,25" don't.
 */
const fraction = z
  .string()
  .regex(/^\d{1,2}(\.\d{1,12})?$/, 'Oranı sıfır veya daha büyük bir sayı olarak yazın.');

/** What of an employee changes his premiums and his tax, whoever asks for them. */
export const taxedEmployee = {
  cumulativeBaseMinor: optionalMinor,
  /** Extra payments of the two months before that their premium ceilings left out. */
  carriedExtrasMinor: optionalMinor,
  disabilityDegree: z.int().min(0).max(3).default(0),
  applyMinimumWageExemption: z.boolean().default(true),
  sgdp: z.boolean().default(false),
};

/**
 * Spread into the monthly, yearly and staff row inputs, so a field added here reaches all of them.
 * Left out, both incentives become 'yok'.
 */
const employee = {
  ...taxedEmployee,
  treasuryDiscount: z.enum(TREASURY_KINDS).default('yok'),
  exemptWork: z.enum(EXEMPT_WORKS).default('yok'),
};

/**
 * The common ground of both monthly calculations, which differ only in the amount they start from.
 */
const month = z.object({
  period: monthSchema,
  ...employee,
  extraPaymentsMinor: optionalMinor,
  exemptExtrasMinor: optionalMinor,
  days: premiumDays,
});

/**
 * The amounts have different names in the two directions, so an input meant for one fails in the
 * other instead of being computed from the wrong end.
 */
export const brutNetInput = month.extend({ grossMinor: wageMinor });
export const netBrutInput = month.extend({ targetNetMinor: wageMinor });

/**
 * Bonuses come as exactly twelve entries or not at all: a March bonus stands at index 2, and a
 * month without one holds null rather than being skipped, which would shift the later months.
 */
export const yillikInput = z.object({
  year: yilSchema,
  grossMinor: wageMinor,
  raiseMonth: orNone(z.int().min(1).max(12)),
  raiseRate: orNone(fraction),
  /** January first. */
  bonusesMinor: orNone(z.array(wageMinor.nullable()).length(12)),
  exemptExtrasMinor: optionalMinor,
  ...employee,
});

/**
 * Unlike in the single calculations, the gross wage may be missing and the name empty, so a
 * half-filled row still parses and keeps its place in the list.
 */
export const staffRowSchema = z.object({
  name: z.string().trim().max(200),
  grossMinor: optionalMinor,
  extraPaymentsMinor: optionalMinor,
  days: premiumDays,
  ...employee,
});
export type StaffRow = z.output<typeof staffRowSchema>;

/**
 * One period holds for all rows. An empty list passes; only the upper limit is checked.
 */
export const topluInput = z.object({
  period: monthSchema,
  rows: z
    .array(staffRowSchema)
    .max(MOST_STAFF_ROWS, `Bir toplu bordroda en çok ${MOST_STAFF_ROWS} satır olabilir.`),
});

/**
 * ISO dates sort as text in date order, so comparing them needs no parsing: '2024-02-01' comes
 * after '2023-12-31'. Leaving on the day of hiring is accepted.
 */
const employment = z
  .object({
    dressedGrossMinor: wageMinor,
    hireDate: isoDateSchema,
    exitDate: isoDateSchema,
    contractNoticeWeeks: orNone(z.int().min(1).max(104)),
  })
  .refine(({ hireDate, exitDate }) => exitDate >= hireDate, {
    path: ['exitDate'],
    message: 'İşten çıkış tarihi işe giriş tarihinden önce olamaz.',
  });

/**
 * safeExtend carries over the date check of the employment schema, so an exit before the hire date
 * is refused here with the same message.
 */
export const kidemIhbarInput = employment.safeExtend({
  age: orNone(z.int().min(14).max(99)),
  cumulativeBaseMinor: optionalMinor,
});

export const tesvikInput = z.object({
  period: monthSchema,
  earningsMinor: wageMinor,
  days: premiumDays,
  manufacturing: z.boolean().default(false),
});

/**
 * Hours may have fractions, such as 7.5, while day counts must be whole.
 */
const hours = z.number().min(0).max(100_000, 'Saat sayısı çok büyük.');
const dayCount = z.int().min(0).max(3660).default(0);

/**
 * Claims left out count as zero hours or days. The last check refuses interest only when its rate
 * is null and needsDepositRate finds, from the kind and the other claims, that one is needed;
 * without interest it passes at once. The interest must end after the day it starts, so equal
 * dates fail here although they pass for an employment.
 */
export const iscilikInput = z
  .object({
    asOf: isoDateSchema,
    monthlyGrossMinor: wageMinor,
    contractWeeklyHours: orNone(hours),
    overtimeHours: hours.default(0),
    extraHours: hours.default(0),
    nightExcessHours: hours.default(0),
    weeklyRestDays: dayCount,
    holidayDays: dayCount,
    unusedLeaveDays: dayCount,
    severance: orNone(employment),
    interest: orNone(
      z
        .object({
          kind: z.enum(['kanuni', 'yasal', 'mevduat']),
          startDate: isoDateSchema,
          endDate: isoDateSchema,
          annualRate: orNone(fraction),
        })
        .refine(({ startDate, endDate }) => endDate > startDate, {
          path: ['endDate'],
          message: 'Bitiş tarihi başlangıçtan sonra olmalıdır.',
        }),
    ),
  })
  .refine(
    ({ interest, ...claims }) =>
      !interest || interest.annualRate !== null || !needsDepositRate(interest.kind, claims),
    { path: ['interest', 'annualRate'], message: 'Yıllık mevduat faizi oranını yazın.' },
  );

/**
 * The kind picks the one input schema that is tried, so errors speak of that calculation alone. A
 * new calculation needs its entry here, and the types below follow from it.
 */
export const payrollCalculationSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('brut_net'), input: brutNetInput }),
  z.object({ kind: z.literal('net_brut'), input: netBrutInput }),
  z.object({ kind: z.literal('yillik'), input: yillikInput }),
  z.object({ kind: z.literal('toplu'), input: topluInput }),
  z.object({ kind: z.literal('kidem_ihbar'), input: kidemIhbarInput }),
  z.object({ kind: z.literal('tesvik'), input: tesvikInput }),
  z.object({ kind: z.literal('iscilik'), input: iscilikInput }),
]);
export type PayrollCalculation = z.output<typeof payrollCalculationSchema>;
/**
 * Picks the union member with the given kind: for 'toplu' the input is a period with its rows.
 * These are output types, so defaults are already filled in.
 */
export type CalculationOf<Kind> = Extract<PayrollCalculation, { kind: Kind }>;
export type InputOfKind<Kind> = CalculationOf<Kind>['input'];
