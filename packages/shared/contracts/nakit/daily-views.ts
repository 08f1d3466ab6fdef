/*
 * Describes the read-only views of the cash screens: the daily finance page, the attention page
 * with its full list of data warnings, and the choices offered in forms. They reuse the schemas
 * for balances, cash-flow items, tasks and issues, so a record looks the same here as in its own
 * list. Apart from the lookups, each view takes an optional company and covers all that the user
 * may see when none is given.
 */
import { z } from 'zod';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { colleagueSchema } from '../colleague.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { balanceViewSchema } from './balances.ts';
import { cashflowItemSchema } from './cashflow-items.ts';
import { cashIssueSchema, cashRead, currencyFigures, viewScope } from './common.ts';
import { taskSchema } from './task.ts';

/**
 * One row stands for an instalment, or for the product itself when installmentId is null. Its
 * companyId, productId, installmentId and sourceVersion are the very fields payments.pay asks for,
 * so a row can be paid without another read. plannedMinor and remainingMinor may be null, while
 * paidMinor is always a number.
 */
export const dueItemSchema = z.object({
  id: z.string(),
  productId: z.string(),
  installmentId: nullableText,
  seqNo: z.int(),
  installmentCount: z.int(),
  companyId: z.string(),
  bankId: z.string(),
  bankName: z.string(),
  productType: z.string(),
  contractNo: nullableText,
  currency: z.string(),
  dueDate: nullableText,
  followupDate: nullableText,
  trackingDate: nullableText,
  reminder: z.boolean(),
  overdue: z.boolean(),
  postponed: z.boolean(),
  plannedMinor: z.int().nullable(),
  paidMinor: z.int(),
  remaining: figureDtoSchema,
  remainingMinor: z.int().nullable(),
  amountKnown: z.boolean(),
  /** Of the instalment, or of a product that has none. */
  sourceVersion: z.int(),
  openApprovals: z.int(),
});
export type DueItem = z.output<typeof dueItemSchema>;

export const dueTotalsSchema = z.object({
  count: z.int(),
  byCurrency: currencyFigures,
  tryEquivalent: figureDtoSchema,
});

/**
 * Used twice in the forecast: once per currency with a currency key added, and once for the lira
 * equivalent, where no such key is needed.
 */
const projectionSchema = z.object({
  balance: figureDtoSchema,
  collections: figureDtoSchema,
  payments: figureDtoSchema,
  projected: figureDtoSchema,
});

/**
 * Payments without a date are counted apart in undatedPayments, as a missing date cannot be placed
 * before or after horizonEnd.
 */
export const forecastSchema = z.object({
  asOf: z.string(),
  horizonEnd: z.string(),
  byCurrency: z.array(projectionSchema.extend({ currency: z.string() })),
  tryEquivalent: projectionSchema,
  undatedPayments: z.int(),
  notes: z.array(z.string()),
});
export type ForecastView = z.output<typeof forecastSchema>;

/**
 * range is text, not a number: 'all', 'future' or one to four digits with no leading zero. So '7'
 * and '9999' pass, while '0', '030' and the number 30 fail. Left out, it becomes '30'. It sits
 * apart from the cards, each of which brings its own days, from and to.
 */
export const dailyFinanceGet = defineProcedure({
  name: 'dailyFinance.get',
  description:
    'Banka ödemelerini, hatırlatmaları, bakiyeleri, beklenen tahsilatları ve 30 gün sonu tahminini verir.',
  input: viewScope.extend({
    bankId: idSchema.optional(),
    range: z
      .string()
      .regex(/^(all|future|[1-9]\d{0,3})$/, 'Aralık gün sayısı olarak verilmelidir.')
      .default('30'),
  }),
  output: z.object({
    asOf: z.string(),
    cards: z.array(dueTotalsSchema.extend({ days: z.int(), from: z.string(), to: z.string() })),
    due: z.array(dueItemSchema),
    reminders: z.array(dueItemSchema),
    forecast: forecastSchema,
    balances: z.array(balanceViewSchema),
    balanceIssues: z.array(cashIssueSchema),
    collections: z.array(cashflowItemSchema),
    undatedCount: z.int(),
    hasPaymentData: z.boolean(),
  }),
  ...cashRead,
});
/**
 * Taken from the contract's own output, so the type follows any change made to the schema above.
 */
export type DailyFinanceView = z.output<typeof dailyFinanceGet.output>;

/**
 * dueToday and overdue share one row schema but stay separate lists. An alert may lack a company,
 * a due date or a linked record, so a screen must cope with null in each.
 */
export const attentionGet = defineProcedure({
  name: 'attention.get',
  description:
    'Bugün vadesi gelen ve geciken ödemeleri, açık görevleri, veri uyarılarını ve alarmları verir.',
  input: viewScope,
  output: z.object({
    asOf: z.string(),
    dueToday: z.array(dueItemSchema),
    overdue: z.array(dueItemSchema),
    tasks: z.array(taskSchema),
    issues: z.array(cashIssueSchema),
    alerts: z.array(
      z.object({
        id: z.string(),
        kind: z.string(),
        severity: z.enum(['kritik', 'uyari', 'bilgi']),
        title: z.string(),
        body: nullableText,
        status: z.string(),
        companyId: nullableText,
        dueDate: nullableText,
        entityTable: nullableText,
        entityId: nullableText,
        version: z.int(),
      }),
    ),
    pendingApprovals: z.int(),
  }),
  ...cashRead,
});
export type AttentionView = z.output<typeof attentionGet.output>;

/**
 * The input is an empty object, which still has to be sent. Each account's bankId refers to an id
 * among the banks, so the two lists are to be joined by the client.
 */
export const nakitLookupsGet = defineProcedure({
  name: 'nakitLookups.get',
  description:
    'Nakit ekranlarının seçtirdiği bankaları, kullanıcının şirketlerinin hesaplarını ve kullanıcıları verir.',
  input: z.object({}),
  output: z.object({
    banks: z.array(z.object({ id: z.string(), name: z.string(), shortName: z.string(), status: z.string() })),
    accounts: z.array(
      z.object({
        id: z.string(),
        companyId: z.string(),
        bankId: z.string(),
        label: z.string(),
        ibanLast4: nullableText,
        currency: z.string(),
        status: z.string(),
      }),
    ),
    users: z.array(colleagueSchema),
  }),
  ...cashRead,
});

/**
 * Gives the warnings alone, in the same shape as the issues of attention.get, so one component can
 * show both.
 */
export const attentionIssues = defineProcedure({
  name: 'attention.issues',
  description:
    'Kayıtlardaki bütün veri uyarılarını, en ağırı başta olmak üzere verir. Hiçbir kaydı değiştirmez.',
  input: viewScope,
  output: z.array(cashIssueSchema),
  permission: 'read',
  module: 'nakit',
});

export const dailyViewContracts = [dailyFinanceGet, attentionGet, attentionIssues, nakitLookupsGet] as const;
