/*
 * Describes the compliance test view of one run and the procedure that returns it. Saved test
 * items sit beside sections on capital, group debt, thin capitalisation, adjusted balance and
 * closing checks, which the procedure's description says are worked out from current records, so
 * the two parts can differ in age. Each section has its own schema and exported type. Three plain
 * field sets and aliases near the top are shared among the sections, so editing one changes
 * several shapes together.
 */
import { z } from 'zod';
import { parameterRefSchema } from '../../parametre/uses.ts';
import { COMPLIANCE_STATUSES } from '../../uyum/compliance/status.ts';
import {
  RELATED_PARTY_EXPENSE_EFFECTS,
  THIN_CAP_EQUITY_BASES,
  THIN_CAP_OUTCOMES,
} from '../../uyum/compliance/thin-cap.ts';
import { figureDtoSchema as figure, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { READING_UYUM, uyumRunSchema } from './run.ts';

/**
 * Some objects below use this constant in shorthand, which makes a field that is itself called
 * text; renaming the constant would rename that field in the output.
 */
const text = z.string();
const texts = z.array(text);
const status = z.enum(COMPLIANCE_STATUSES);
/**
 * available does not make the rest optional: a section marked unavailable must still supply its
 * figures, labels and lists, with reason there to explain the gap.
 */
const availability = { available: z.boolean(), reason: nullableText };
/**
 * Common to the saved items and the capital tests. Each adds its own lines, under detail in the
 * first and detailLines in the second.
 */
const verdict = { code: text, name: text, status, resultText: text, basis: text, action: text };

/**
 * parameterId must be present but may be null, so a reference without a linked parameter can still
 * be shown.
 */
const referenceSchema = parameterRefSchema.extend({ parameterId: nullableText });
export type ViewReference = z.output<typeof referenceSchema>;

const itemSchema = z.object({
  id: text,
  ...verdict,
  detail: texts,
  packVersion: text,
  parameterRefs: z.array(referenceSchema),
  sources: z.array(sourceRefDtoSchema),
  missingParameters: texts,
  unverified: z.boolean(),
});
export type ComplianceItem = z.output<typeof itemSchema>;

/** Amounts are decimal texts in lira. */
const capitalSchema = z.object({
  durum: status,
  ozetBaslik: text,
  ozetMetin: text,
  artirimGerekli: z.boolean(),
  gerekceler: texts,
  kalemler: z.array(z.object({ etiket: text, tutar: text })),
  gostergeler: z.array(z.object({ etiket: text, deger: text })),
  testler: z.array(z.object({ ...verdict, detailLines: texts })),
  senaryolar: z.array(z.object({ baslik: text, tutar: text, aciklama: text })),
  vergiAvantaji: z.object({ tutar: nullableText, aciklama: text }).nullable(),
  oneriler: texts,
  uyarilar: texts,
  kaynakca: texts,
});
export type CapitalBlock = z.output<typeof capitalSchema>;

/**
 * status and outcome come from different enums and are set separately. equityBasis may be null
 * while equityBasisLabel is required, so there is text to show even without a basis. Each
 * component pairs its balance with the counted part; the two need not be equal.
 */
const thinCapSchema = z.object({
  ...availability,
  status,
  outcome: z.enum(THIN_CAP_OUTCOMES),
  outcomeLabel: text,
  equityBasis: z.enum(THIN_CAP_EQUITY_BASES).nullable(),
  equityBasisLabel: text,
  equity: figure,
  periodEndEquity: figure,
  limit: figure,
  excess: figure,
  partnerDebt: figure,
  markedDebt: figure,
  relatedDebt: figure,
  expenseEffect: z.enum(RELATED_PARTY_EXPENSE_EFFECTS),
  expenseEffectLabel: text,
  components: z.array(
    z.object({
      code: text,
      label: text,
      relationLabel: text,
      balance: figure,
      counted: figure,
      expenseEffectLabel: text,
    }),
  ),
  resultText: text,
  detail: texts,
  action: text,
  markCount: z.int(),
});
export type ThinCapView = z.output<typeof thinCapSchema>;

/**
 * Limit and excess are given with lower and upper ends, so the answer can be a range rather than
 * one number. In entries, amountMinor belongs with the currency beside it, so amounts in different
 * currencies must not be summed; counted is a separate figure.
 */
const groupDebtSchema = z.object({
  ...availability,
  asOf: text,
  parameter: referenceSchema.nullable(),
  equity: figure,
  partnerDebt: figure,
  groupDebt: figure,
  limit: figure,
  lowerBound: figure,
  upperBound: figure,
  excessLower: figure,
  excessUpper: figure,
  status,
  text,
  note: text,
  entries: z.array(
    z.object({
      id: text,
      entryDate: text,
      reference: nullableText,
      currency: text,
      amountMinor: z.int(),
      counted: figure,
    }),
  ),
  foreignCurrencyCount: z.int(),
});
export type GroupDebtView = z.output<typeof groupDebtSchema>;

/**
 * Each metric holds the reported and the adjusted figure side by side, so a screen needs no second
 * call to compare them.
 */
const adjustedBalanceSchema = z.object({
  ...availability,
  changed: z.boolean(),
  reclassifications: z.array(
    z.object({
      sourceCode: text,
      sourceName: text,
      targetAccount: text,
      description: text,
      targetLabel: text,
      amount: figure,
    }),
  ),
  metrics: z.array(z.object({ code: text, label: text, reported: figure, adjusted: figure })),
  note: text,
});
export type AdjustedBalanceView = z.output<typeof adjustedBalanceSchema>;

/**
 * Both the status of a check and the key of counts, so the two cannot drift apart.
 */
const closingStatus = z.enum(['tamam', 'eksik_gorunuyor', 'belirlenemedi', 'uygulanmaz']);
/**
 * counts needs all four statuses. Three checks, two 'tamam' and one 'belirlenemedi', give 2 and 1,
 * with 0 for the other two. The schema does not compare the sum with the number of items; the code
 * that fills it has to.
 */
const closingChecksSchema = z.object({
  ...availability,
  interim: z.boolean(),
  months: z.int(),
  items: z.array(
    z.object({
      code: text,
      title: text,
      status: closingStatus,
      statusLabel: text,
      message: text,
      basis: text,
      figure,
    }),
  ),
  counts: z.record(closingStatus, z.int()),
  note: text,
});
export type ClosingChecksView = z.output<typeof closingChecksSchema>;

/**
 * capital is null when there is no such block, while the other four sections are required and
 * report their absence through available. Callers therefore need two different checks.
 */
export const uyumTestler = defineProcedure({
  name: 'uyum.testler',
  description:
    'Bir çalıştırmanın kayıtlı uyum testlerini; güncel kayıtlarla hesaplanan örtülü sermaye, grup borcu, düzeltilmiş bilanço ve kapanış bölümleriyle verir.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: uyumRunSchema,
    items: z.array(itemSchema),
    capital: capitalSchema.nullable(),
    groupDebt: groupDebtSchema,
    thinCap: thinCapSchema,
    adjustedBalance: adjustedBalanceSchema,
    closingChecks: closingChecksSchema,
    parameters: z.object({ source: nullableText, count: z.int().nullable(), unverified: z.int().nullable() }),
    hasUnverified: z.boolean(),
    disclaimers: texts,
    temporaryNote: text,
  }),
  ...READING_UYUM,
});
export type UyumTestlerView = z.output<(typeof uyumTestler)['output']>;
