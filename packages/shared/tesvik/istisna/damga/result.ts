/*
 * Defines the verdicts on a claimed stamp duty exemption, their labels, and the Zod schema of a
 * finished evaluation. The verdict list is the source: the union type, the keys of the labels and
 * an enum in the schema derive from it, so a new verdict starts there.
 */
import { z } from 'zod';
import { type Computed, texts } from '../../../bordro/calculation.ts';
import { parameterUseSummarySchema } from '../../../parametre/uses.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { DAMGA_DOC_KINDS, DAMGA_EXEMPTION_BASES } from '../../veri/stamp-duty-kinds.ts';
import { ANSWERS } from '../catalogue.ts';
import { RESULT_STATUSES } from '../kdv/result.ts';

/**
 * Without `as const` the entries would widen to string, and the type below would accept any text.
 */
export const DAMGA_VERDICTS = ['istenmedi', 'dogrulandi', 'dogrulanmali'] as const;
export type DamgaVerdict = (typeof DAMGA_VERDICTS)[number];

/**
 * The Record over the union makes the compiler ask for a label when a verdict is added.
 */
export const DAMGA_VERDICT_LABELS: Readonly<Record<DamgaVerdict, string>> = {
  istenmedi: 'İstisna istenmedi',
  dogrulandi: 'İstisna uygulandı',
  dogrulanmali: 'Doğrulanmadı',
};

/** An evaluation as it crosses to the window and is stored with its record. */
export const damgaResultSchema = parameterUseSummarySchema.extend({
  docKind: z.enum(DAMGA_DOC_KINDS),
  docLabel: z.string(),
  paper: z.string(),
  paperNote: z.string(),
  date: z.string(),
  basis: z.enum(DAMGA_EXEMPTION_BASES),
  basisLabel: z.string(),
  basisText: z.string(),
  basisVerdict: z.enum(DAMGA_VERDICTS),
  conditions: z.array(z.object({ key: z.string(), label: z.string(), answer: z.enum(ANSWERS) })),
  messages: texts,
  currency: z.string(),
  baseTry: figureDtoSchema,
  fxNote: z.string().nullable(),
  /** Of a paper with a fixed duty: that amount. */
  rate: figureDtoSchema,
  copies: z.int(),
  taxBeforeExemption: figureDtoSchema,
  exemptTax: figureDtoSchema,
  taxPayable: figureDtoSchema,
  /** What would be payable if the claimed basis were confirmed. */
  taxIfExempt: figureDtoSchema,
  azamiApplied: z.boolean(),
  wageCap: figureDtoSchema.nullable(),
  fee: figureDtoSchema,
  feeNote: z.string(),
  otherBases: z.array(z.object({ basis: z.enum(DAMGA_EXEMPTION_BASES), label: z.string() })),
  steps: texts,
  warnings: texts,
  status: z.enum(RESULT_STATUSES),
});
export type DamgaResultDto = z.output<typeof damgaResultSchema>;
/**
 * Built from the DTO type, so the schema stays the one place where the fields are declared.
 */
export type DamgaResult = Computed<DamgaResultDto>;
