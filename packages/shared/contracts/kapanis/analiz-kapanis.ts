/*
 * Declares two procedures, both with read permission, that work on the trial balance of an
 * analysis run: one checks whether the closing entries were made, the other looks for traces of
 * inflation adjustment and estimates its effect. The view types are inferred from the output
 * schemas, so a change to a schema reaches callers as a type change. Most codes and statuses come
 * from the `kapanis` lists, and a value added there is accepted here without an edit. Labels and
 * messages travel as finished text beside the codes.
 */
import { z } from 'zod';
import {
  CLOSING_CHECKLIST_CODES,
  CLOSING_CHECKLIST_STATUSES,
  CLOSING_QUALITY_LEVELS,
} from '../../kapanis/closing-checklist.ts';
import {
  CLASS_VERIFICATIONS,
  COEFFICIENT_STATES,
  INFLATION_APPLICATION_STATUSES,
  INFLATION_CHECK_STATUSES,
  MONETARY_CLASSES,
} from '../../kapanis/inflation-effect.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema } from '../fields.ts';

/**
 * Spread into the closing items and the inflation checks, so a field added here becomes required
 * in both outputs.
 */
const checkTexts = { title: z.string(), statusLabel: z.string(), message: z.string(), basis: z.string() };

/**
 * Both ids are optional, so `{}` passes the schema too. `run` is nullable because 'calistirma_yok'
 * is an ordinary answer with its own `message`, not an error. `counts` is a record keyed by an
 * enum, for which Zod wants a number under every status: one without items has to be sent as 0,
 * not left out.
 */
export const analizKapanisKontrol = defineProcedure({
  name: 'analiz.kapanisKontrol',
  description:
    'Bir çalıştırmanın ya da dönemin son çalıştırmasının mizanında kapanış kayıtlarının yapılıp yapılmadığını denetler. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema.optional(), periodId: idSchema.optional() }),
  output: z.object({
    run: analysisRunSummarySchema.nullable(),
    state: z.enum(['var', 'calistirma_yok', 'satir_yok']),
    /** Why there is no checklist. */
    message: z.string().nullable(),
    periodLabel: z.string().nullable(),
    interim: z.boolean(),
    months: z.int(),
    /** The period whose closing balance sheet opens this one. */
    openingLabel: z.string().nullable(),
    items: z.array(
      z.object({
        code: z.enum(CLOSING_CHECKLIST_CODES),
        status: z.enum(CLOSING_CHECKLIST_STATUSES),
        ...checkTexts,
        recommendation: z.string(),
        evidence: figureDtoSchema,
        impact: figureDtoSchema.nullable(),
        impactLabel: z.string().nullable(),
      }),
    ),
    counts: z.record(z.enum(CLOSING_CHECKLIST_STATUSES), z.int()),
    quality: z.object({
      level: z.enum(CLOSING_QUALITY_LEVELS),
      headline: z.string(),
      openItems: z.array(z.string()),
    }),
    note: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type KapanisView = z.output<(typeof analizKapanisKontrol)['output']>;

/**
 * Needs a run, so `run` can't be null as it can in the closing check. `recordedEffect` may be null
 * while `estimatedEffect` is required; compare the two only after testing the first.
 * `unverifiedCount` is given for each group and again for the whole answer.
 */
export const analizEnflasyonEtkisi = defineProcedure({
  name: 'analiz.enflasyonEtkisi',
  description:
    'Bir çalıştırmanın mizanında enflasyon düzeltmesinin izlerini arar, hesapları sınıflar ve düzeltmenin etkisini tahmin eder. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: analysisRunSummarySchema,
    application: z.object({
      status: z.enum(INFLATION_APPLICATION_STATUSES),
      label: z.string(),
      message: z.string(),
      suspendedYears: z.array(z.int()),
      basis: z.string(),
    }),
    alreadyAdjusted: z.boolean(),
    groups: z.array(
      z.object({
        key: z.string(),
        label: z.string(),
        total: figureDtoSchema,
        lineCount: z.int(),
        unverifiedCount: z.int(),
      }),
    ),
    lines: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        side: z.enum(['aktif', 'pasif']),
        monetaryClass: z.enum(MONETARY_CLASSES),
        classLabel: z.string(),
        ruleLabel: z.string(),
        verification: z.enum(CLASS_VERIFICATIONS),
        note: z.string().nullable(),
        /** Negative when it stands against its side of the balance sheet. */
        balance: figureDtoSchema,
      }),
    ),
    netMonetaryPosition: figureDtoSchema,
    checks: z.array(
      z.object({
        code: z.string(),
        status: z.enum(INFLATION_CHECK_STATUSES),
        ...checkTexts,
        figure: figureDtoSchema,
      }),
    ),
    coefficient: z.object({
      state: z.enum(COEFFICIENT_STATES),
      value: figureDtoSchema,
      baseMonth: z.string(),
      endMonth: z.string(),
      baseIndex: figureDtoSchema,
      endIndex: figureDtoSchema,
    }),
    estimatedEffect: figureDtoSchema,
    recordedEffect: figureDtoSchema.nullable(),
    ratios: z.array(
      z.object({
        code: z.string(),
        name: z.string(),
        unit: z.enum(['kat', '%']),
        reported: figureDtoSchema,
        adjusted: figureDtoSchema,
      }),
    ),
    unverifiedCount: z.int(),
    note: z.string(),
    disclaimer: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type EnflasyonView = z.output<(typeof analizEnflasyonEtkisi)['output']>;

/**
 * `as const` keeps this a tuple, so each contract retains its own type when the list is spread
 * elsewhere.
 */
export const analizKapanisContracts = [analizKapanisKontrol, analizEnflasyonEtkisi] as const;
