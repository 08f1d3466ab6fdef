/*
 * Describes the data of a ratio's information panel as Zod schemas, from which the type is
 * derived. The definition of the ratio and its bands are required, while current, previous and
 * comment may be null, so a ratio can be explained without a calculated result. Numbers travel
 * with their formatted text, which spares the reader from formatting them again.
 */
import { z } from 'zod';
import { nullableText, orNone } from '../contracts/fields.ts';
import { figureDtoSchema } from '../wire/figure-dto.ts';
import { BAND_CODES, NOT_APPLICABLE_BAND_CODE } from './definitions/bands.ts';

/**
 * Used below as a shorthand property, so its name is also the name of the field; renaming it would
 * change the data.
 */
const band = z.enum(BAND_CODES).nullable();

/**
 * Either edge may be null, for a band that is open on that side.
 */
const bandSchema = z.object({
  band: z.enum(BAND_CODES),
  label: z.string(),
  min: nullableText,
  max: nullableText,
  meaning: z.string(),
  rangeText: z.string(),
});

/** The numerator or the denominator. */
const termSchema = z.object({ label: z.string(), valueText: z.string(), value: figureDtoSchema });

/**
 * Its band also accepts the code for "not applicable", which the bands of the current and previous
 * values refuse. The evidence maps names to text already formatted.
 */
const commentSchema = z.object({
  code: z.string(),
  title: z.string(),
  band: z.enum([...BAND_CODES, NOT_APPLICABLE_BAND_CODE]).nullable(),
  durum: z.string(),
  kanit: z.string(),
  neden: z.string(),
  etki: z.string(),
  aksiyon: z.string(),
  hedef: z.string(),
  evidence: z.record(z.string(), z.string()),
});

/** What a ratio is and, for an analysis run, what it says of the company. */
export const ratioInfoSchema = z.object({
  code: z.string(),
  name: z.string(),
  group: z.string(),
  groupLabel: z.string(),
  unit: z.string(),
  direction: z.string(),
  formulaText: z.string(),
  shortDescription: z.string(),
  meaning: z.string(),
  basis: z.object({ text: z.string(), verificationStatus: z.string(), validFrom: z.string() }),
  bands: z.array(bandSchema),
  idealBand: bandSchema.nullable(),
  thresholdSource: z.string(),
  sectorAvailable: z.boolean(),
  thresholdBadge: z.string(),
  naceCode: nullableText,
  context: z.object({
    runId: nullableText,
    companyId: nullableText,
    periodLabel: nullableText,
    runLabel: nullableText,
  }),
  current: z
    .object({
      value: figureDtoSchema,
      valueText: z.string(),
      status: z.string(),
      band,
      bandLabel: nullableText,
      bandMeaning: nullableText,
      numerator: termSchema,
      denominator: termSchema,
    })
    .nullable(),
  missingReason: nullableText,
  /** Why the ratio says nothing of a business without stock, credit sales or loans. */
  notApplicable: orNone(z.string()),
  previous: z
    .object({
      value: z.string(),
      valueText: z.string(),
      band,
      bandLabel: nullableText,
      periodLabel: z.string(),
      change: nullableText,
      changeText: nullableText,
    })
    .nullable(),
  comment: commentSchema.nullable(),
  whatToDo: z.array(z.object({ text: z.string(), source: z.string(), horizon: nullableText })),
  /** The text of each number that the comment and the actions use. */
  evidence: z.record(z.string(), z.string()),
  disclaimer: z.string(),
});
/**
 * The type after parsing, so it follows whatever the field helpers turn their input into. Change
 * the schema, not the type.
 */
export type RatioInfo = z.output<typeof ratioInfoSchema>;
