/*
 * Declares the covenant contracts: a rule compares one ratio from the library with a threshold.
 * The stored rule is the base, and the listed form adds the last measurement, which keeps its own
 * copy of the rule so that an old result can still be explained after an edit.
 */
import { z } from 'zod';
import {
  COVENANT_BASES,
  COVENANT_OPERATORS,
  COVENANT_RESULTS,
  PLAIN_STATUSES,
} from '../../banka/kayit/vocabulary.ts';
import { findRatioDefinition } from '../../oran/library/library.ts';
import { idSchema, nullableText, orNone } from '../fields.ts';
import { fractionText, recordContracts, recordSchema, requiredText } from './record.ts';

const covenantSchema = recordSchema(PLAIN_STATUSES, {
  bankId: nullableText,
  name: z.string(),
  metricCode: z.string(),
  operator: z.enum(COVENANT_OPERATORS),
  threshold: z.string(),
  warnBufferPct: nullableText,
  basis: z.enum(COVENANT_BASES),
});

/**
 * With a rule that asks for at least 1.25, a value of 1.40 has a margin of 0.15 and 1.10 one of
 * -0.15. value and margin can both be null, so a result may come without numbers.
 */
const lastMeasurementSchema = z.object({
  runId: z.string(),
  runNo: z.int(),
  periodLabel: z.string(),
  measuredAt: z.string(),
  value: nullableText,
  unit: nullableText,
  result: z.enum(COVENANT_RESULTS),
  /** The rule as it was when it was measured. */
  metricCode: z.string(),
  operator: z.enum(COVENANT_OPERATORS),
  threshold: z.string(),
  warnBufferPct: nullableText,
  basis: z.enum(COVENANT_BASES),
  /** The rule has changed since. */
  stale: z.boolean(),
  /** The distance from the threshold, positive on the side that the rule allows. */
  margin: nullableText,
  /** What the ratio doesn't count; none of a measurement that was stored. */
  leftOut: nullableText,
});
export type LastMeasurement = z.output<typeof lastMeasurementSchema>;

/**
 * Null means that there is no measurement to show, which isn't the same as a failed one.
 */
const listedCovenantSchema = covenantSchema.extend({ lastMeasurement: lastMeasurementSchema.nullable() });
export type Covenant = z.output<typeof listedCovenantSchema>;

const METRIC = 'Ölçülecek oranı listeden seçin.';
const THRESHOLD = 'Eşiği sayı olarak yazın (örneğin 1,25).';

/**
 * metricCode must exist in the ratio library when saved, though stored rows accept any text. The
 * threshold is kept as text with a dot, up to 15 digits before it and six after: "-0.5" and "1.25"
 * pass, "1,25" and ".5" don't, so a typed comma must be converted first. warnBufferPct is a
 * fraction, where "0.1" means 10%.
 */
export const covenantContracts = recordContracts('covenants', {
  noun: 'kovenant kaydını',
  fields: {
    bankId: orNone(idSchema),
    name: requiredText(160, 'Kovenantın adını yazın.'),
    metricCode: requiredText(60, METRIC).refine((code) => findRatioDefinition(code) !== undefined, METRIC),
    operator: z.enum(COVENANT_OPERATORS),
    threshold: z.string(THRESHOLD).regex(/^-?\d{1,15}(\.\d{1,6})?$/, THRESHOLD),
    warnBufferPct: orNone(
      fractionText().refine((fraction) => !(Number(fraction) > 1), 'Uyarı tamponu en fazla %100 olabilir.'),
    ),
    basis: z.enum(COVENANT_BASES).default('raporlanan'),
  },
  status: covenantSchema.shape.status,
  stored: covenantSchema,
  listed: listedCovenantSchema,
});
