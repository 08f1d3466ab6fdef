// What the files of TÜBİTAK and KOSGEB supports share.
import { z } from 'zod';
import { CASHFLOW_KINDS, PROBABILITIES } from '../../nakit/records/statuses.ts';
import { DOC_PHASES, DOC_REQUIREMENTS, TKD_DEADLINE_KINDS } from '../../tesvik/destek/catalogue.ts';
import { CARD_TONES } from '../../tesvik/destek/program/card-state.ts';
import { DEADLINE_STATES } from '../../tesvik/destek/program/deadlines.ts';
import { nullableText } from '../fields.ts';
import { nullableInt } from './records.ts';

/**
 * Shared by the lists of missing sources, expense classes and skipped payments. An empty list
 * passes but null doesn't, so "none" has to be sent as [].
 */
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
/**
 * `sourceState` and `state` are independent fields: the type allows a programme that is open for
 * application while its source is unverified, so a reader has to look at both. In a deadline,
 * `dueOn` is required, while `doneOn` and `daysLeft` can be null and need a check before use. The
 * enum fields become unions of the catalogue's values, so a value added there widens this type and
 * shows up in switches that are checked for completeness.
 */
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
