/*
 * Defines the shapes of all payroll results as zod schemas: one month, the way from net to gross,
 * the year and the staff list. Three tables of labels are the source of the amounts: forFields
 * turns the keys of a table into the fields of a schema, and payroll.ts fills its results by the
 * same function, so a new label reaches both. The year and the staff list nest the schema of the
 * month. The wire types are inferred from the schemas, and Computed derives from them the types
 * that the calculation works with.
 */
import { z } from 'zod';
import { listeMetni } from '../../rapor/degerlendirme/items.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { type Computed, summarySchema, texts } from '../calculation.ts';

/** The amounts of a payroll month, in the order of its computation. */
export const PAYROLL_FIELD_LABELS = {
  grossTotal: 'Brüt toplam',
  pekFloor: 'Prime esas kazanç alt sınırı',
  pekCeiling: 'Prime esas kazanç üst sınırı',
  pek: 'Prime esas kazanç',
  sgkEmployee: 'SGK işçi payı',
  unemploymentEmployee: 'İşsizlik işçi payı',
  disabilityDeduction: 'Engellilik indirimi',
  taxBase: 'Gelir vergisi matrahı',
  cumulativeBefore: 'Kümülatif matrah (ay başı)',
  cumulativeAfter: 'Kümülatif matrah (ay sonu)',
  computedTax: 'Hesaplanan gelir vergisi',
  minimumWageExemption: 'Asgari ücret istisnası',
  payableTax: 'Ödenecek gelir vergisi',
  stampDuty: 'Damga vergisi',
  stampExemption: 'Damga vergisi istisnası',
  payableStamp: 'Ödenecek damga vergisi',
  exemptExtras: 'İstisna yan ödemeler',
  totalDeductions: 'Kesintiler toplamı',
  net: 'Net ücret',
  sgkEmployer: 'SGK işveren payı',
  unemploymentEmployer: 'İşsizlik işveren payı',
  treasuryDiscount: 'Hazine indirimi',
  employerCost: 'İşveren maliyeti',
} as const;
export type PayrollField = keyof typeof PAYROLL_FIELD_LABELS;

/** One value for each key of a table of labels. */
export function forFields<Field extends string, Value>(
  labels: Readonly<Record<Field, string>>,
  make: (field: Field) => Value,
): Record<Field, Value>;
/**
 * The loose signature of the implementation; callers see the overload above it, which keeps the
 * exact keys. It calls make once for each key, in the table's order, and that order becomes the
 * order of the fields.
 */
export function forFields(labels: Readonly<Record<string, string>>, make: (field: string) => unknown) {
  const made: Record<string, unknown> = {};
  for (const field in labels) made[field] = make(field);
  return made;
}

/**
 * A failed month must fit this schema too, so ok and errors stand beside the figures and none of
 * the fields is optional.
 */
export const payrollResultSchema = summarySchema.extend({
  ok: z.boolean(),
  errors: texts,
  period: z.string(),
  asOf: z.string(),
  /** 0 for a full month. */
  days: z.int(),
  floorApplied: z.boolean(),
  ceilingApplied: z.boolean(),
  ...forFields(PAYROLL_FIELD_LABELS, () => figureDtoSchema),
  marginalRate: figureDtoSchema,
  steps: texts,
  warnings: texts,
});
export type PayrollDto = z.output<typeof payrollResultSchema>;
export type PayrollResult = Computed<PayrollDto>;

/**
 * Holds a whole payroll for the gross that was found, so a reader can check the achieved net
 * without computing again.
 */
export const netToGrossSchema = z.object({
  converged: z.boolean(),
  targetNet: z.string(),
  gross: figureDtoSchema,
  achievedNet: figureDtoSchema,
  difference: figureDtoSchema,
  iterations: z.int(),
  payroll: payrollResultSchema,
  notes: texts,
});
export type NetToGrossResult = Computed<z.output<typeof netToGrossSchema>>;

/**
 * Only amounts that may be added up over months. Bases, limits and rates of a month are left out.
 */
export const YEARLY_TOTAL_LABELS = {
  grossTotal: 'Yıllık brüt',
  sgkEmployee: 'Yıllık SGK işçi payı',
  unemploymentEmployee: 'Yıllık işsizlik işçi payı',
  payableTax: 'Yıllık gelir vergisi',
  minimumWageExemption: 'Yıllık asgari ücret istisnası',
  payableStamp: 'Yıllık damga vergisi',
  net: 'Yıllık net ücret',
  employerCost: 'Yıllık işveren maliyeti',
} as const;

/**
 * The months keep their full results, failed ones included, so a year can show where it stopped.
 */
export const yearlyResultSchema = summarySchema.extend({
  ok: z.boolean(),
  errors: texts,
  year: z.int(),
  months: z.array(payrollResultSchema),
  /** The months, from 1, in which the marginal rate rose. */
  bracketChangeMonths: z.array(z.int()),
  totals: z.object(forFields(YEARLY_TOTAL_LABELS, () => figureDtoSchema)),
});
export type YearlyResult = Computed<z.output<typeof yearlyResultSchema>>;

/**
 * Both employee premiums share one total here, unlike in the month and the year, where they are
 * apart.
 */
export const BULK_TOTAL_LABELS = {
  grossTotal: 'Toplam brüt',
  employeeDeductions: 'Toplam SGK ve işsizlik işçi payı',
  payableTax: 'Toplam gelir vergisi',
  payableStamp: 'Toplam damga vergisi',
  net: 'Toplam net',
  employerCost: 'Toplam işveren maliyeti',
} as const;

/**
 * A skipped row and a failed one differ: a row may have no result at all, hence nullable, while a
 * failed one has a result that says why.
 */
export const bulkResultSchema = summarySchema.extend({
  period: z.string(),
  rows: z.array(
    z.object({
      index: z.int(),
      name: z.string(),
      skipped: z.boolean(),
      result: payrollResultSchema.nullable(),
    }),
  ),
  computedCount: z.int(),
  failedCount: z.int(),
  totals: z.object(forFields(BULK_TOTAL_LABELS, () => figureDtoSchema)),
});
export type BulkDto = z.output<typeof bulkResultSchema>;
export type BulkResult = Computed<BulkDto>;

/**
 * How many names a note may list before the others are only counted.
 */
const NAMES_SHOWN = 3;

/** Each different error and warning of a staff list once, with whom it concerns. */
export function bulkNotes({ rows }: Pick<BulkDto, 'rows'>, kind: 'errors' | 'warnings'): string[] {
  // A row without a result adds nothing. Each text is paired with the row's name before the
  // grouping, which would otherwise lose whom it concerns.
  const notes = rows.flatMap(({ name, result }) => (result?.[kind] ?? []).map((text) => ({ name, text })));
  // Grouping by the text keeps the order in which the texts first appeared, so the notes follow
  // the rows of the list.
  return [...Map.groupBy(notes, ({ text }) => text)].map(
    ([text, concerned]) =>
      `${listeMetni(
        concerned.map(({ name }) => name),
        NAMES_SHOWN,
      )}: ${text}`,
  );
}
