/*
 * Declares the input and output schemas, permission and audit settings for saving nakit plans as
 * snapshots and for listing, reading, archiving and comparing them. A plan request with a company
 * and title goes in through save; a summary comes out and gives the id that get, setStatus and a
 * comparison side take. The reads share the settings of planRead, the two writes those of a local
 * constant. The exported types derive from the schemas, so changing a schema changes them too.
 */
import { z } from 'zod';
import { NEGATIVE_CHANGES } from '../../nakitplan/compare.ts';
import { NEGATIVE_STATUSES } from '../../nakitplan/plan.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText, reasonSchema } from '../fields.ts';
import { ownedRecord } from '../nakit/common.ts';
import { planRead, planRequestSchema, planSchema } from './plan.ts';

/**
 * The list's output schema doesn't check this number: an array of 101 summaries would still parse.
 * The cap has to be applied where the list is built.
 */
export const SNAPSHOT_LIST_LIMIT = 100;
export const LONGEST_SNAPSHOT_TITLE = 120;

/**
 * The summary and the input of setStatus share this enum, so a status that can be asked for can
 * also be returned.
 */
const snapshotStatus = z.enum(['aktif', 'arsiv']);

export const snapshotSummarySchema = z.object({
  id: z.string(),
  companyId: z.string(),
  title: z.string(),
  startWeek: z.string(),
  status: snapshotStatus,
  scenarioActive: z.boolean(),
  negatives: z.array(
    z.object({
      currency: z.string(),
      converted: z.boolean(),
      status: z.enum(NEGATIVE_STATUSES),
      firstNegativeWeek: z.int().nullable(),
    }),
  ),
  note: nullableText,
  version: z.int(),
  createdAt: z.string(),
  createdBy: nullableText,
  createdByName: nullableText,
});
export type PlanSnapshot = z.output<typeof snapshotSummarySchema>;

/**
 * Permission is left out because saving needs 'create' and a status change needs 'edit'. The
 * spread comes last in both contracts, so a key added here would override one of the same name
 * written above it.
 */
const write = {
  output: snapshotSummarySchema,
  module: 'analiz',
  audit: true,
  periodExempt: 'Anlık görüntü bir tahmini saklar; muhasebe tutarını değiştirmez.',
} as const;

export const cashPlansList = defineProcedure({
  name: 'cashPlans.list',
  description: 'Kaydedilmiş nakit planlarının en yenilerini verir.',
  input: z.object({ companyId: idSchema.optional(), includeArchived: z.boolean().optional() }),
  output: z.array(snapshotSummarySchema),
  ...planRead,
});

export const cashPlansGet = defineProcedure({
  name: 'cashPlans.get',
  description: 'Kaydedilmiş planı, kaydedildiği günkü haliyle verir.',
  input: z.object({ id: idSchema }),
  output: z.object({ summary: snapshotSummarySchema, plan: planSchema }),
  ...planRead,
});

/**
 * The title is trimmed before its length is checked: three spaces become an empty text and fail
 * min(1), while 120 letters with spaces around them pass.
 */
export const cashPlansSave = defineProcedure({
  name: 'cashPlans.save',
  description: 'Bugünün planını varsayımlarıyla birlikte saklar. Kayıt sonradan değişmez.',
  input: planRequestSchema.extend({
    companyId: idSchema,
    title: z
      .string()
      .trim()
      .min(1, 'Plana bir ad verin.')
      .max(LONGEST_SNAPSHOT_TITLE, `Ad en fazla ${LONGEST_SNAPSHOT_TITLE} karakter olabilir.`),
    note: optionalText(1000),
  }),
  permission: 'create',
  ...write,
});

export const cashPlansSetStatus = defineProcedure({
  name: 'cashPlans.setStatus',
  description: 'Kaydedilmiş planı arşive alır ya da yeniden etkinleştirir.',
  input: ownedRecord.extend({ status: snapshotStatus, reason: reasonSchema }),
  permission: 'edit',
  ...write,
});

/**
 * A saved side needs only its id, while a current side carries a full plan request. The two sides
 * are independent, so a snapshot can be set against a current plan, another snapshot or even
 * itself as far as this schema goes.
 */
const sideSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('snapshot'), id: idSchema }),
  z.object({ kind: z.literal('current'), request: planRequestSchema }),
]);
export type ComparisonSide = z.output<typeof sideSchema>;

/**
 * The three figures are parsed separately. Nothing here checks that diff follows from a and b, so
 * its sign is settled where it is computed.
 */
const difference = z.object({ a: figureDtoSchema, b: figureDtoSchema, diff: figureDtoSchema });
export type PlanDifference = z.output<typeof difference>;
const flows = z.object({ collections: difference, payments: difference, net: difference });

/**
 * Weeks are paired by their position, not their date. When sameStart is false, the same index
 * stands for different calendar weeks in the two plans, and startA and startB are needed to label
 * them.
 */
export const cashPlansCompare = defineProcedure({
  name: 'cashPlans.compare',
  description:
    'Aynı şirketin iki planını hafta sırasına göre karşılaştırır. Kayıtlı değerler yeniden hesaplanmaz.',
  input: z.object({ a: sideSchema, b: sideSchema }),
  output: z.object({
    labelA: z.string(),
    labelB: z.string(),
    startA: z.string(),
    startB: z.string(),
    sameStart: z.boolean(),
    series: z.array(
      z.object({
        currency: z.string(),
        converted: z.boolean(),
        opening: difference,
        weeks: z.array(flows.extend({ index: z.int(), closing: difference })),
        totals: flows,
        finalClosing: difference,
        firstNegativeWeek: z.object({
          a: z.int().nullable(),
          b: z.int().nullable(),
          change: z.enum(NEGATIVE_CHANGES),
        }),
      }),
    ),
    onlyInA: z.array(z.string()),
    onlyInB: z.array(z.string()),
  }),
  ...planRead,
});
export type PlanComparison = z.output<typeof cashPlansCompare.output>;

export const snapshotContracts = [
  cashPlansList,
  cashPlansGet,
  cashPlansSave,
  cashPlansSetStatus,
  cashPlansCompare,
] as const;
