// What the files of TÜBİTAK and KOSGEB supports share.
import { z } from 'zod';
import { CASHFLOW_KINDS, PROBABILITIES } from '../../../nakit/records/statuses.ts';
import { DOC_PHASES, DOC_REQUIREMENTS, TKD_DEADLINE_KINDS } from '../../../tesvik/destek/catalogue.ts';
import { CARD_TONES } from '../../../tesvik/destek/program/card-state.ts';
import { DEADLINE_STATES } from '../../../tesvik/destek/program/deadlines.ts';
import { AMOUNT_STATES, BENEFIT_KIND_CODES } from '../../../tesvik/destek/support-records.ts';
import { idSchema, nullableText } from '../../fields.ts';
import { companyInput, nullableInt, SUPPORT_WRITE, supportRecordSchema } from '../records.ts';

/** A record inside a file. */
export const ofFileSchema = supportRecordSchema.extend({ companyId: z.string(), fileId: z.string() });

const texts = z.array(z.string());

/** What the catalogue says of the programme, version and call to which a file refers. */
export const programBaglamiSchema = z.object({
  programCode: z.string(),
  programName: z.string(),
  institution: z.string(),
  versionLabel: nullableText,
  officialUrl: nullableText,
  sourceState: z.enum(['kaynak_dogrulandi', 'kaynak_dogrulanamadi']),
  missingSources: texts,
  state: z.object({
    openForApplication: z.boolean(),
    tone: z.enum(CARD_TONES),
    label: z.string(),
    reason: z.string(),
  }),
  documents: z.array(
    z.object({
      id: z.string(),
      phase: z.enum(DOC_PHASES),
      code: z.string(),
      label: z.string(),
      requirement: z.enum(DOC_REQUIREMENTS),
      conditionText: nullableText,
      templateVersion: nullableText,
      officialUrl: nullableText,
    }),
  ),
  deadlines: z.array(
    z.object({
      kind: z.enum(TKD_DEADLINE_KINDS),
      label: z.string(),
      dueOn: z.string(),
      doneOn: nullableText,
      state: z.enum(DEADLINE_STATES),
      daysLeft: nullableInt,
      message: z.string(),
    }),
  ),
  expenseClasses: texts,
  benefitNature: nullableText,
});
export type ProgramBaglami = z.output<typeof programBaglamiSchema>;

/** The expected payments that can enter the cash plan, and why others can't. */
export const cashPlanSchema = z.object({
  entries: z.array(
    z.object({
      paymentId: z.string(),
      kind: z.enum(CASHFLOW_KINDS),
      dueOn: z.string(),
      amountMinor: z.int(),
      probability: z.enum(PROBABILITIES),
      title: z.string(),
    }),
  ),
  skipped: texts,
});

/** Adds a file's expected payments to the cash plan. */
export const PLAN_TRANSFER = {
  ...SUPPORT_WRITE,
  input: z.object({ ...companyInput, fileId: idSchema }),
  output: z.object({ created: z.int(), skipped: texts }),
  auditFields: ['companyId', 'fileId'],
} as const;

/** The general support record that follows a file. */
export const syncedSupportSchema = z.object({
  supportId: z.string(),
  benefitKind: z.enum(BENEFIT_KIND_CODES),
  amountState: z.enum(AMOUNT_STATES),
  amountMinor: nullableInt,
});
