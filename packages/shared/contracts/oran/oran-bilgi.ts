/*
 * Defines two reads about ratios: a catalogue of those the program knows, and the full description
 * of one of them. A code from the catalogue goes into the second call, which also accepts a run
 * and a company. The general part of the answer, such as formula and bands, is required, while the
 * parts that depend on a run, such as current, previous and comment, may be null.
 */
import { z } from 'zod';
import { BAND_CODES } from '../../analiz/bands.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { ratioBandSchema, ratioCommentSchema } from '../analiz/analiz-gorunum.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone } from '../fields.ts';

/**
 * Used for the list of bands and for the ideal band alike, so both carry a range text ready to
 * show.
 */
const bandSchema = ratioBandSchema.extend({ rangeText: z.string() });
const bandCode = z.enum(BAND_CODES).nullable();
const termSchema = z.object({ label: z.string(), valueText: z.string(), value: figureDtoSchema });
/**
 * Nullable but not optional: the key must be present. A context of {} fails to parse, while one
 * with its four fields set to null passes.
 */
const text = z.string().nullable();

/** All there is to tell of a ratio, in general and in one run. */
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
  naceCode: text,
  /** The run that is described; nothing but the company without one. */
  context: z.object({ runId: text, companyId: text, periodLabel: text, runLabel: text }),
  current: z
    .object({
      value: figureDtoSchema,
      valueText: z.string(),
      status: z.string(),
      band: bandCode,
      bandLabel: text,
      bandMeaning: text,
      numerator: termSchema,
      denominator: termSchema,
    })
    .nullable(),
  missingReason: text,
  notCalculable: z.boolean(),
  notApplicable: text,
  previous: z
    .object({
      value: z.string(),
      valueText: z.string(),
      band: bandCode,
      bandLabel: text,
      periodLabel: z.string(),
      change: text,
      changeText: text,
    })
    .nullable(),
  comment: ratioCommentSchema.nullable(),
  whatToDo: z.array(
    z.object({
      text: z.string(),
      source: z.enum(['genel', 'yorum', 'plan']),
      /** In days. */
      horizon: text,
    }),
  ),
  /** The text of each number that the comment and the steps quote. */
  evidence: z.record(z.string(), z.string()),
  disclaimer: z.string(),
});
export type RatioInfoDto = z.output<typeof ratioInfoSchema>;

/**
 * Names no module, unlike the run-based analysis contracts, because the list depends on no run or
 * company.
 */
export const analizOranKatalog = defineProcedure({
  name: 'analiz.oranKatalog',
  description:
    'Programın tanıdığı bütün oranları grupları ve birimleriyle listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      group: z.string(),
      groupLabel: z.string(),
      unit: z.string(),
      /** "temel": stored in every run. */
      scope: z.enum(['temel', 'ek']),
    }),
  ),
  permission: 'read',
});

/**
 * No module is named since a definition can be asked for without a run. The description still
 * requires the Analiz module once a run is given, so that check depends on the input and has to be
 * made while the call is handled. The code must have 1 to 60 characters and isn't trimmed, so
 * surrounding spaces would reach the lookup.
 */
export const analizOranBilgi = defineProcedure({
  name: 'analiz.oranBilgi',
  description:
    'Bir oranın tanımını, bantlarını ve dayanağını, çalıştırma verilirse şirketteki değerini ve yorumunu verir. Çalıştırma için Analiz modülü açık olmalıdır. Hiçbir kaydı değiştirmez.',
  input: z.object({ code: z.string().min(1).max(60), runId: orNone(idSchema), companyId: orNone(idSchema) }),
  output: ratioInfoSchema,
  permission: 'read',
});

export const oranBilgiContracts = [analizOranKatalog, analizOranBilgi] as const;
