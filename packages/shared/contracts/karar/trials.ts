/*
 * Declares how decision trials are listed, saved and archived. A save sends a tool with its inputs
 * and gets back the stored trial, in the same shape that the list and the status change return.
 * The tool names at the top feed the type, the labels, the list filter and the stored shape, and
 * the save accepts the same names through its own branches.
 */
import { z } from 'zod';
import {
  creditTrialInputSchema,
  earlySettlementInputSchema,
  investmentInputSchema,
  saleFinancingInputSchema,
} from '../../karar/deneme/inputs.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import {
  KARAR_READ,
  KARAR_WRITE,
  savedFilter,
  savedName,
  savedNote,
  savedRecord,
  statusChange,
} from './saved.ts';

/**
 * A new tool added here needs a label, or the Record below fails to type-check. It also needs its
 * own branch in the save's union, which the compiler does not ask for.
 */
export const DECISION_TOOLS = ['kredi_denemesi', 'erken_kapama', 'satis_finansman', 'yatirim'] as const;
export type DecisionTool = (typeof DECISION_TOOLS)[number];

export const DECISION_TOOL_LABELS: Readonly<Record<DecisionTool, string>> = {
  kredi_denemesi: 'Kredi Denemesi',
  erken_kapama: 'Erken Kapama',
  satis_finansman: 'Satış Finansman Maliyeti',
  yatirim: 'Yatırım Değerlendirme',
};

const toolSchema = z.enum(DECISION_TOOLS);

const decisionTrialSchema = savedRecord.extend({
  companyId: z.string(),
  tool: toolSchema,
  title: z.string(),
  productId: nullableText,
  validUntil: nullableText,
  /** As stored; an imported trial may fit no schema of today. */
  inputs: z.unknown(),
  result: z.unknown(),
});

export const decisionTrialsList = defineProcedure({
  name: 'decisionTrials.list',
  description: 'Kayıtlı karar denemelerini en yeniden başlayarak verir.',
  input: savedFilter.extend({ tool: toolSchema.optional() }),
  output: z.array(decisionTrialSchema),
  ...KARAR_READ,
});

/**
 * The value of tool picks the single branch that checks the inputs: with 'yatirim' they must fit
 * investmentInputSchema, and the other schemas are not tried. No result is taken from the caller,
 * since it is calculated again from the inputs.
 */
export const decisionTrialsSave = defineProcedure({
  name: 'decisionTrials.save',
  description: 'Denemeyi girdilerinden yeniden hesaplayıp saklar; gerçek bir kredi veya ödeme oluşturmaz.',
  input: z.object({
    companyId: idSchema,
    title: savedName,
    note: savedNote,
    trial: z.discriminatedUnion('tool', [
      z.object({ tool: z.literal('kredi_denemesi'), inputs: creditTrialInputSchema }),
      z.object({ tool: z.literal('erken_kapama'), inputs: earlySettlementInputSchema }),
      z.object({ tool: z.literal('satis_finansman'), inputs: saleFinancingInputSchema }),
      z.object({ tool: z.literal('yatirim'), inputs: investmentInputSchema }),
    ]),
  }),
  output: decisionTrialSchema,
  permission: 'create',
  ...KARAR_WRITE,
});

/**
 * Adds the company to the shared status change, so a call names both the trial and its owner.
 */
export const decisionTrialsSetStatus = defineProcedure({
  name: 'decisionTrials.setStatus',
  description: 'Karar denemesini arşive alır ya da yeniden etkinleştirir.',
  input: statusChange.extend({ companyId: idSchema }),
  output: decisionTrialSchema,
  permission: 'edit',
  ...KARAR_WRITE,
});

export const savedTrialContracts = [decisionTrialsList, decisionTrialsSave, decisionTrialsSetStatus] as const;
