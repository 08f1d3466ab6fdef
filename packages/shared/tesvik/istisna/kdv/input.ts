// A wizard's input as the window sends it and as it is stored with its run: amounts in kuruş.
import { z } from 'zod';
import { nullableMinor } from '../../../contracts/amounts.ts';
import { isoDateSchema, optionalText } from '../../../contracts/fields.ts';
import { issueAt } from '../../../contracts/rules/issue-at.ts';
import { ANSWERS } from '../catalogue.ts';
import {
  EXEMPTION_RATE_KINDS,
  G20_COMPONENT_KINDS,
  IMPORT_LINE_KINDS,
  M13_RECIPIENT_KINDS,
  MACHINE_EVENT_KINDS,
  SERVICE_EXPORT_KINDS,
} from './vocabulary.ts';

/** A question without an answer is an open one. */
const answer = z.enum(ANSWERS).default('bilinmiyor');
const date = isoDateSchema;
/**
 * No default is filled in here: an absent rate stays undefined, and rateCodeOf turns that into the
 * general rate.
 */
const rate = z.enum(EXEMPTION_RATE_KINDS).optional();

/**
 * Unlike a default, a prefault is parsed as input: when the whole block is left out, an empty
 * object runs through the schema, so each amount's own schema settles what an absent amount
 * becomes.
 */
const vat = z
  .object({
    loadedDirectMinor: nullableMinor,
    loadedSharedMinor: nullableMinor,
    otherCalculatedVatMinor: nullableMinor,
    carriedInMinor: nullableMinor,
  })
  .prefault({});

/**
 * Also the limit for the events of an m13 purchase.
 */
const MOST_LINES = 100;

/** The parts of a transaction. Figures name the part they come from by its key. */
function partsOf<Part extends z.ZodType<{ key: string }>>(part: Part) {
  return z
    .array(part)
    .min(1, 'En az bir kalem girin.')
    .max(MOST_LINES, `En fazla ${MOST_LINES} kalem girilebilir.`)
    .superRefine((parts, issues) => {
      const keys = new Set<string>();
      parts.forEach(({ key }, index) => {
        // The repeated part is reported, not the first one: keys a, b, a give one issue, at index
        // 2.
        if (keys.has(key)) issueAt(issues, [index, 'key'], 'Bu kalem iki kez gönderilmiş.');
        // Added after the test, or else each part would find its own key.
        keys.add(key);
      });
    });
}

/**
 * Import lines build on these fields directly and not through componentOf, because their amount is
 * a VAT base with a name of its own.
 */
const partFields = { key: z.string().min(1).max(60), label: optionalText(200), rate };
/**
 * The const type parameter keeps the literal kinds, so the parsed kind is a union of them and not
 * a plain string.
 */
const componentOf = <const Kinds extends readonly string[]>(kinds: Kinds) =>
  z.object({ ...partFields, kind: z.enum(kinds), amountMinor: nullableMinor });

/**
 * Today may be left out here, but Purchase in machines.ts requires it, so it has to be filled in
 * before the evaluation.
 */
const purchase = { date, today: isoDateSchema.optional(), rate, vat };

/**
 * The wizard's name selects the shape. The condition fields bear the same names as in the
 * evaluators' inputs, since answers are looked up by name. Amounts arrive in minor units with a
 * Minor suffix, while the evaluators take Decimals without it, so a conversion lies between the
 * two.
 */
export const kdvWizardInputSchema = z.discriminatedUnion('wizard', [
  z.object({
    wizard: z.literal('gecici20'),
    date,
    producedInZone: answer,
    entrepreneurInZone: answer,
    earningsExemptPeriod: answer,
    components: partsOf(componentOf(G20_COMPONENT_KINDS)),
    vat,
  }),
  z.object({
    wizard: z.literal('m13'),
    ...purchase,
    recipient: z.enum(M13_RECIPIENT_KINDS).nullable().default(null),
    recipientDocumentKnown: answer,
    newAmountMinor: nullableMinor,
    usedAmountMinor: nullableMinor,
    outOfScopeAmountMinor: nullableMinor,
    exclusiveUse: answer,
    isNew: answer,
    taxOfficeDocument: answer,
    machineList: answer,
    events: z
      .array(z.object({ date, kind: z.enum(MACHINE_EVENT_KINDS), note: optionalText(500) }))
      .max(MOST_LINES)
      .default([]),
  }),
  z.object({
    wizard: z.literal('d13'),
    ...purchase,
    certificateHolder: answer,
    withinValidity: answer,
    inList: answer,
    realisedAsPlanned: answer,
    machineAmountMinor: nullableMinor,
    softwareAmountMinor: nullableMinor,
    outOfListAmountMinor: nullableMinor,
  }),
  z.object({
    wizard: z.literal('hizmet_ihracati'),
    date,
    foreignCustomer: answer,
    benefitAbroad: answer,
    alsoGecici20: answer,
    components: partsOf(componentOf(SERVICE_EXPORT_KINDS)),
    vat,
  }),
  z.object({
    wizard: z.literal('ithalat'),
    date,
    recipientQualifies: answer,
    exclusiveUse: answer,
    certificateCovers: answer,
    deductionRight: answer,
    lines: partsOf(z.object({ ...partFields, kind: z.enum(IMPORT_LINE_KINDS), vatBaseMinor: nullableMinor })),
  }),
]);
/**
 * After parsing, unanswered questions hold bilinmiyor, so the evaluators needn't deal with an
 * undefined answer.
 */
export type KdvWizardInput = z.output<typeof kdvWizardInputSchema>;
/** As a caller may send it: what has a usual value can be left out. */
export type KdvWizardRequest = z.input<typeof kdvWizardInputSchema>;
