/*
 * Declares the contracts of the account risk scan: the scan of one analysis, a filtered list of
 * its accounts, the detail of one account, the overdue mark on account 368 and the rule catalogue.
 * A `runId` ties the first four to an analysis, while the catalogue needs none. The account and
 * rule schemas are built once and reused, so an account has the same fields in the scan, the list
 * and the detail. Only the mark asks for the `edit` permission, and its answer has the same shape
 * as the `overdue368` part of the detail.
 */
import { z } from 'zod';
import { HESAPRISK_BANDS, HESAPRISK_SEVERITIES, RULE_STATUSES } from '../../denetim/hesap-risk/scoring.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, reasonSchema } from '../fields.ts';
import { listOrder } from '../list-order.ts';

const severity = z.enum(HESAPRISK_SEVERITIES);
const band = z.enum(HESAPRISK_BANDS);
const texts = z.array(z.string());
/**
 * Amounts are whole numbers. `z.int` refuses fractions and values outside the safe integer range
 * but lets negative ones through, so a field that must have no sign depends on its producer.
 */
const minor = z.int();

/**
 * `verificationStatus` takes a single literal, so a rule with another status doesn't fit this
 * shape until the literal is widened. `severity` and `severityLabel` travel together so that
 * clients need not translate the code.
 */
const ruleSchema = z.object({
  code: z.string(),
  name: z.string(),
  severity,
  severityLabel: z.string(),
  basePoints: z.number(),
  appliesTo: z.string(),
  description: z.string(),
  basis: z.string(),
  thresholdText: z.string(),
  thresholdSource: z.string(),
  generalThreshold: z.boolean(),
  /** Of what one hit tells: of one account, or of all that it names together. */
  measures: z.enum(['hesap', 'ana_hesap', 'sirket']),
  treatment: z.array(z.object({ text: z.string(), role: z.string() })),
  documents: texts,
  related: z.array(
    z.object({
      route: z.string(),
      title: z.string(),
      ratioCode: z.string().optional(),
      indicator: z.string().optional(),
    }),
  ),
  verificationStatus: z.literal('DOGRULANMALI'),
});
export type HesapRiskRuleDto = z.output<typeof ruleSchema>;

/**
 * An account's score is a whole number and always has a band, unlike the summary's, which may have
 * neither. `hits` carries just enough to name a rule; the evidence comes with `hesapRisk.hesap`.
 * `missingRules` lists rules that reached no judgement, which is not the same as rules that didn't
 * hit.
 */
const accountSchema = z.object({
  code: z.string(),
  name: z.string(),
  klass: z.string(),
  group: z.string(),
  mainCode: nullableText,
  /** Without its sign, which `side` tells. */
  balanceMinor: minor,
  side: z.enum(['borc', 'alacak']).nullable(),
  exposureShare: nullableText,
  multiplier: z.string(),
  score: z.int(),
  band,
  hits: z.array(z.object({ code: z.string(), name: z.string(), severity })),
  missingCount: z.int(),
  /** The rules that couldn't judge it. */
  missingRules: z.array(z.string()),
});
export type HesapRiskAccount = z.output<typeof accountSchema>;

/**
 * `score` and `band` may both be null, so a client has to handle a summary without a result. In
 * `classHeat` the counts are a record keyed by the band enum, which needs every band, zeros
 * included: a class with 3 accounts in one band still sends 0 for the others. The `bands` array
 * has no such check.
 */
const summarySchema = z.object({
  score: z.number().nullable(),
  band: band.nullable(),
  accountCount: z.int(),
  hitAccountCount: z.int(),
  hitCount: z.int(),
  ruleCount: z.int(),
  missingRuleCount: z.int(),
  outOfScopeRuleCount: z.int(),
  notApplicableCount: z.int(),
  bands: z.array(z.object({ band, label: z.string(), count: z.int(), balanceShare: nullableText })),
  classHeat: z.array(
    z.object({ klass: z.string(), label: z.string(), counts: z.record(band, z.int()), total: z.int() }),
  ),
  top: z.array(accountSchema),
  weightBaseMinor: minor,
  aktifMinor: minor,
});
export type HesapRiskSummary = z.output<typeof summarySchema>;

/**
 * Shared by the procedures that ask only to read. It is spread last, so a `permission` or `module`
 * written above it in a definition would be overridden.
 */
const reads = { permission: 'read', module: 'analiz' } as const;

/**
 * `summary` is nullable and `emptyReason` can say why, so a client must check it before showing
 * scores. By its description the scan also writes its hits as findings for the period's last
 * analysis, so calling it may change what the `bulgu` procedures return, although it asks only for
 * the read permission.
 */
export const hesapRiskTarama = defineProcedure({
  name: 'hesapRisk.tarama',
  description:
    'Bir analizin mizanındaki her hesabı risk kurallarıyla puanlar. Dönemin son analizinde isabetleri bulgu olarak yazar.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: analysisRunSummarySchema,
    applicable: z.boolean(),
    applicability: z.object({
      bookType: z.string(),
      bookTypeLabel: z.string(),
      status: z.string(),
      statusLabel: z.string(),
      reason: z.string(),
      alternative: nullableText,
      alternativeTitle: nullableText,
    }),
    emptyReason: nullableText,
    summary: summarySchema.nullable(),
    /** The riskiest first. Of a long trial balance `hesapRisk.hesaplar` gives the others. */
    accounts: z.array(accountSchema),
    rules: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        status: z.enum(RULE_STATUSES),
        statusLabel: z.string(),
        reason: nullableText,
        hitCount: z.int(),
        scopeCount: z.int(),
        missingCount: z.int(),
      }),
    ),
    catalog: z.array(ruleSchema),
    formulaText: z.string(),
    disclaimer: z.string(),
    generalThresholdBadge: z.string(),
    parametersVerified: z.boolean(),
    parameterNote: z.string(),
    parameters: z.array(
      z.object({ code: z.string(), value: z.string(), status: z.string(), validFrom: z.string() }),
    ),
    months: z.int(),
    hasMovementTotals: z.boolean(),
    hasPrevious: z.boolean(),
    previousLabel: nullableText,
    packVersion: z.string(),
  }),
  ...reads,
});
export type HesapRiskScan = z.output<(typeof hesapRiskTarama)['output']>;

/**
 * Filters left out arrive with a default, such as null for `bant`, 0 for `enAz` and false for
 * `isabetli`, so the handler never meets undefined there. The input has no limit: the page size is
 * the handler's, and a caller should advance `offset` by the number of accounts received until it
 * reaches `total`.
 */
export const hesapRiskHesaplar = defineProcedure({
  name: 'hesapRisk.hesaplar',
  description:
    'Taranan hesaplardan süzgeçlere uyanları sayfa sayfa verir; uzun mizanların listesi içindir. Hiçbir kaydı değiştirmez.',
  input: z.object({
    runId: idSchema,
    ara: z.string().max(1000).default(''),
    bant: band.nullable().default(null),
    sinif: z.string().max(10).default(''),
    enAz: z.number().default(0),
    isabetli: z.boolean().default(false),
    offset: z.int().min(0).default(0),
    sira: listOrder(['hesap', 'bakiye', 'pay', 'puan']),
  }),
  output: z.object({ accounts: z.array(accountSchema), total: z.int() }),
  ...reads,
});

/**
 * A bare shape shared by the account's own balance and each evidence line, so the two can be
 * compared field by field. The movement totals may be null, which a client must keep apart from a
 * total of 0.
 */
const balances = {
  debitBalanceMinor: minor,
  creditBalanceMinor: minor,
  debitTotalMinor: minor.nullable(),
  creditTotalMinor: minor.nullable(),
};

/**
 * `version` has no lower bound here, and the marking input accepts 0, which the shared
 * `versionSchema` would refuse. A caller can therefore send back the version it got here even when
 * that is 0.
 */
const overdueSchema = z.object({
  /** The account is one of 368 with a credit balance. */
  applicable: z.boolean(),
  marked: z.boolean(),
  note: nullableText,
  markedAt: nullableText,
  markedBy: nullableText,
  version: z.int(),
  periodLabel: z.string(),
});

/**
 * Each hit is the catalogue rule with some fields dropped and the results for this account added.
 * `code` and `name` return as `ruleCode` and `ruleName`, which keeps them apart from the account
 * codes in `evidenceLines`. Those lines may be fewer than `evidenceCount`, so the count must not
 * be taken from the array's length. The account code is trimmed before its length is checked, so
 * one made of spaces is refused.
 */
export const hesapRiskHesap = defineProcedure({
  name: 'hesapRisk.hesap',
  description:
    'Taranan bir hesabın teşhisini, kanıtlarını ve tedavi adımlarını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema, accountCode: z.string().trim().min(1).max(200) }),
  output: z.object({
    run: analysisRunSummarySchema,
    account: accountSchema,
    balance: z.object({ netMinor: minor, ...balances }),
    exposure: z.object({
      share: nullableText,
      multiplier: z.string(),
      note: nullableText,
      aktifMinor: minor,
    }),
    hits: z.array(
      ruleSchema
        .omit({
          code: true,
          name: true,
          appliesTo: true,
          description: true,
          measures: true,
          verificationStatus: true,
        })
        .extend({
          ruleCode: z.string(),
          ruleName: z.string(),
          multiplier: z.string(),
          contribution: z.string(),
          diagnosis: z.string(),
          suggestions: texts,
          evidence: z.record(z.string(), z.string()),
          /** The first of `evidenceCount`. */
          evidenceLines: z.array(
            z.object({ code: z.string(), name: z.string(), ...balances, previousNetMinor: minor.nullable() }),
          ),
          evidenceCount: z.int(),
        }),
    ),
    notApplicable: z.array(z.object({ ruleCode: z.string(), ruleName: z.string(), reason: z.string() })),
    score: z.object({
      raw: z.string(),
      cap: z.int(),
      capped: z.boolean(),
      total: z.int(),
      band,
      bandLabel: z.string(),
    }),
    formulaText: z.string(),
    disclaimer: z.string(),
    adjusted: z.object({
      available: z.boolean(),
      items: z.array(
        z.object({
          sourceCode: z.string(),
          sourceName: z.string(),
          targetAccount: z.string(),
          description: z.string(),
          amountMinor: minor,
        }),
      ),
      runReclassificationCount: z.int(),
      note: z.string(),
    }),
    overdue368: overdueSchema,
  }),
  ...reads,
});
export type HesapRiskDetail = z.output<(typeof hesapRiskHesap)['output']>;

/**
 * One procedure both sets and removes the mark: `overdue` true sets it, false removes it, and a
 * reason is needed either way. The note is optional and arrives as null when it is left out or
 * holds only spaces. It writes out its own settings because `reads` would give it the wrong
 * permission.
 */
export const hesapRiskVadesiGecmisIsaretle = defineProcedure({
  name: 'hesapRisk.vadesiGecmisIsaretle',
  description:
    'Dönemin 368 bakiyesini gerekçeyle vadesi geçmiş olarak işaretler ya da işareti kaldırır. Arşivdeki şirketi reddeder.',
  input: z.object({
    runId: idSchema,
    overdue: z.boolean(),
    note: optionalText(500),
    reason: reasonSchema,
    version: z.int().min(0),
  }),
  output: overdueSchema,
  permission: 'edit',
  module: 'analiz',
  audit: true,
  periodExempt: 'İşaret yalnız risk puanını etkiler; muhasebe tutarını değiştirmez.',
});

/**
 * The input is an empty object rather than nothing, so a caller still sends an object. Without a
 * `runId` the rules can be shown before any analysis exists.
 */
export const hesapRiskKurallar = defineProcedure({
  name: 'hesapRisk.kurallar',
  description: 'Hesap risk taramasının kurallarını ve puan formülünü verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    rules: z.array(ruleSchema),
    formulaText: z.string(),
    generalThresholdBadge: z.string(),
  }),
  ...reads,
});

export const hesapRiskContracts = [
  hesapRiskTarama,
  hesapRiskHesaplar,
  hesapRiskHesap,
  hesapRiskVadesiGecmisIsaretle,
  hesapRiskKurallar,
] as const;
