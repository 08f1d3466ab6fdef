/*
 * Declares the contracts for a company's own risk rules and for the view that joins an analysis's
 * risk findings with its document reconciliation. The rule procedures work on a company and answer
 * with rules; the view works on a `runId` and reports how each rule came out. One set of rule
 * fields serves both the inputs and the stored rule, so a limit changed there applies to what is
 * accepted and to what is returned. Corrections and status changes send the version from an
 * earlier answer.
 */
import { z } from 'zod';
import { WATCH_STATUSES } from '../../denetim/kpi.ts';
import {
  RECON_STATUSES,
  RISK_CHAIN_LEVELS,
  RISK_FINDING_ORIGINS,
  RISK_RULE_COMPARATORS,
  WEIGHT_RULE,
} from '../../denetim/risk-zinciri/labels.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, reasonSchema, recordMetaSchema, versionSchema } from '../fields.ts';

const level = z.enum(RISK_CHAIN_LEVELS);
/**
 * Texts are trimmed before their length is checked, so a name of spaces fails as empty. `weight`
 * passes the same sentence to each of its checks: 0, 11 and 2.5 are all refused with
 * `WEIGHT_RULE`. Tightening a limit here also affects answers, since rules stored under the old
 * limit go through the same fields.
 */
const ruleFields = {
  name: z.string().trim().min(1, 'Kurala bir ad verin.').max(120),
  metricCode: z.string().max(60),
  comparator: z.enum(RISK_RULE_COMPARATORS),
  /** In the ratio's own scale: a percentage as a fraction. */
  threshold: z.string().trim().max(40),
  weight: z.int(WEIGHT_RULE).min(1, WEIGHT_RULE).max(10, WEIGHT_RULE),
  level,
  message: z.string().trim().min(1, 'Kural tetiklenince gösterilecek uyarıyı yazın.').max(500),
};

/**
 * Adds to the editable fields what a caller can't set when adding a rule: id, status and the
 * record columns, among them the `version` that later writes send back.
 */
export const riskRuleSchema = recordMetaSchema.extend({
  id: z.string(),
  ...ruleFields,
  status: z.enum(WATCH_STATUSES),
});
export type RiskRule = z.output<typeof riskRuleSchema>;

const ofCompany = z.object({ companyId: idSchema });
const ofRule = { id: idSchema, version: versionSchema };
const writes = {
  output: riskRuleSchema,
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'Risk kuralı bir izleme ayarıdır; muhasebe tutarını değiştirmez.',
} as const;

export const analizGelismisKurallar = defineProcedure({
  name: 'analizGelismis.kurallar',
  description: 'Şirketin kendi risk kurallarını, arşivdekilerle birlikte listeler. Hiçbir kaydı değiştirmez.',
  input: ofCompany,
  output: z.array(riskRuleSchema),
  permission: 'read',
  module: 'analiz',
});

/**
 * Takes no status, id or version. The schema only bounds the length of `metricCode`, so the
 * refusal of an unknown metric that the description mentions falls to the handler.
 */
export const analizGelismisKuralEkle = defineProcedure({
  name: 'analizGelismis.kuralEkle',
  description: 'Şirkete bir risk kuralı ekler. Tanımsız göstergeyi reddeder.',
  input: ofCompany.extend(ruleFields),
  ...writes,
});

/**
 * All rule fields are required again, so a caller that changes only the weight still sends the
 * name, metric, comparator, threshold, level and message.
 */
export const analizGelismisKuralGuncelle = defineProcedure({
  name: 'analizGelismis.kuralGuncelle',
  description: 'Şirketin bir risk kuralını düzeltir. Arşivdeki kuralı reddeder.',
  input: ofCompany.extend({ ...ofRule, ...ruleFields }),
  ...writes,
});

/**
 * The only write that takes a status, and it wants a reason for each change. The contract asks for
 * `edit`; the further right needed for archiving depends on the chosen status, so it can't be
 * expressed here.
 */
export const analizGelismisKuralDurum = defineProcedure({
  name: 'analizGelismis.kuralDurum',
  description:
    'Bir risk kuralını gerekçeyle durdurur, etkinleştirir ya da arşive alır. Arşive almak silme yetkisi ister.',
  input: ofCompany.extend({ ...ofRule, status: z.enum(WATCH_STATUSES), reason: reasonSchema }),
  ...writes,
});

/**
 * One side of a reconciliation test. `left` and `right` use the same shape, so a client can draw
 * both alike, each with its own label.
 */
const side = z.object({ label: z.string(), value: figureDtoSchema });

/**
 * `triggered` has three states: true, false and null, so a client must not treat null as "not
 * triggered". `byLevel` and the reconciliation `summary` are records keyed by enums and need every
 * key, so a level without findings is sent as 0. `ruleId` and `value` of a finding may be null, so
 * neither can serve as its key; `id` does.
 */
export const analizGelismisRiskZinciri = defineProcedure({
  name: 'analizGelismis.riskZinciri',
  description:
    'Bir analizin risk bulgularını hesaplarıyla ve belge mutabakatıyla verir. Dönemin son analizinde bunları bulgu olarak yazar.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: analysisRunSummarySchema,
    findings: z.array(
      z.object({
        id: z.string(),
        origin: z.enum(RISK_FINDING_ORIGINS),
        title: z.string(),
        level,
        weight: z.int(),
        period: z.string(),
        item: z.string(),
        sourceDoc: z.string(),
        calculation: z.string(),
        reason: z.string(),
        check: z.string(),
        chain: z.array(z.object({ label: z.string(), text: z.string() })),
        value: figureDtoSchema.nullable(),
        ruleId: nullableText,
      }),
    ),
    summary: z.object({
      byLevel: z.record(level, z.int()),
      userRules: z.int(),
      standard: z.int(),
      reconciliation: z.int(),
      cash: z.int(),
    }),
    /** Ids of the findings that these books allow nobody to judge. */
    untold: z.array(z.string()),
    ruleEvaluations: z.array(
      z.object({
        ruleId: z.string(),
        name: z.string(),
        metricName: z.string(),
        triggered: z.boolean().nullable(),
        value: figureDtoSchema.nullable(),
        reason: z.string(),
      }),
    ),
    reconciliation: z.object({
      tests: z.array(
        z.object({
          code: z.string(),
          group: z.string(),
          groupLabel: z.string(),
          title: z.string(),
          left: side,
          right: side,
          difference: figureDtoSchema,
          differencePct: figureDtoSchema,
          status: z.enum(RECON_STATUSES),
          possibleCause: nullableText,
          checkSource: nullableText,
          note: nullableText,
          existingCheck: nullableText,
        }),
      ),
      summary: z.record(z.enum(RECON_STATUSES), z.int()),
      declarationLabel: nullableText,
    }),
    disclaimer: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type RiskChainView = z.output<(typeof analizGelismisRiskZinciri)['output']>;

export const riskZinciriContracts = [
  analizGelismisRiskZinciri,
  analizGelismisKurallar,
  analizGelismisKuralEkle,
  analizGelismisKuralGuncelle,
  analizGelismisKuralDurum,
] as const;
