/*
 * Describes expected collections and planned payments, the items from which cash flow is read. An
 * item is created with a kind, may be corrected while it is pending, and is settled, cancelled or
 * reopened through its status. The list answers with a wider schema than the writes do, as it adds
 * what customers' promises have already brought in.
 */
import { z } from 'zod';
import {
  CASHFLOW_KINDS,
  CASHFLOW_SOURCES,
  CASHFLOW_STATUSES,
  PROBABILITIES,
} from '../../nakit/records/statuses.ts';
import { minorSchema } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  requiredDate,
} from '../fields.ts';
import {
  cashRead,
  cashWrite,
  cashWriteOnRecord,
  dueMonth,
  noteField,
  ownedRecord,
  settledOnField,
  storedRecord,
  viewScope,
} from './common.ts';

export const cashflowItemSchema = storedRecord.extend({
  kind: z.enum(CASHFLOW_KINDS),
  source: z.enum(CASHFLOW_SOURCES),
  title: z.string(),
  counterparty: nullableText,
  dueDate: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  probability: z.enum(PROBABILITIES),
  linkedTable: nullableText,
  linkedId: nullableText,
  status: z.enum(CASHFLOW_STATUSES),
  settledOn: nullableText,
});
export type CashflowItem = z.output<typeof cashflowItemSchema>;

/**
 * Only the list carries collectedMinor. Create, update and setStatus answer with the base schema,
 * so putting their answer in place of a listed item would lose this amount.
 */
const listedItemSchema = cashflowItemSchema.extend({
  /** What came for it with customers' promises. */
  collectedMinor: z.int(),
});
export type ListedCashflowItem = z.output<typeof listedItemSchema>;

/**
 * An item of 100000 for which promises brought in the full 100000 is listed among the settled
 * ones; with 60000 in, it is not yet whole.
 */
export const cashflowItemsList = defineProcedure({
  name: 'cashflowItems.list',
  description:
    'Beklenen tahsilatları ve planlı ödemeleri vade sırasıyla verir. Tahsilat sözleriyle bütünü gelen kalem gerçekleşenler arasındadır.',
  input: viewScope.extend({
    kind: z.enum(CASHFLOW_KINDS).optional(),
    status: z.enum(CASHFLOW_STATUSES).optional(),
  }),
  output: z.array(listedItemSchema),
  ...cashRead,
});

/**
 * kind is left out on purpose of reuse: create adds it, and update has no such field. The title is
 * trimmed before its length is checked, so one made of spaces becomes empty and fails.
 */
const itemFields = z.object({
  companyId: idSchema,
  source: z.enum(CASHFLOW_SOURCES).default('manuel'),
  title: z.string().trim().min(1, 'Kalemin adını yazın.').max(200),
  counterparty: optionalText(200),
  dueDate: requiredDate('Vadeyi seçin.'),
  /** Zero only for a deadline of the tax calendar that is known to end in nothing to pay. */
  amountMinor: minorSchema,
  currency: currencySchema.default('TRY'),
  probability: z.enum(PROBABILITIES).default('kesin'),
  note: noteField,
});

export const cashflowItemsCreate = defineProcedure({
  name: 'cashflowItems.create',
  description: 'Beklenen tahsilat ya da planlı ödeme ekler.',
  input: itemFields.extend({
    kind: z.enum(CASHFLOW_KINDS),
    /** The tax calendar's deadline that a tax payment is for; it then covers no other. */
    calendarId: idSchema.optional(),
  }),
  output: cashflowItemSchema,
  permission: 'create',
  ...cashWrite,
  period: dueMonth,
});

/**
 * The defaults of itemFields hold here too. A correction that omits probability arrives as
 * 'kesin', and one that omits currency as 'TRY', so the caller must send the present values even
 * where they do not change.
 */
export const cashflowItemsUpdate = defineProcedure({
  name: 'cashflowItems.update',
  description: 'Bekleyen tahsilatı ya da ödemeyi düzeltir.',
  input: itemFields.extend(ownedRecord.shape),
  output: cashflowItemSchema,
  permission: 'edit',
  ...cashWrite,
  period: dueMonth,
});

/**
 * settledOn and reason can both be left empty as far as this schema goes, since one request shape
 * serves settling, cancelling and reopening.
 */
export const cashflowItemsSetStatus = defineProcedure({
  name: 'cashflowItems.setStatus',
  description: 'Kalemi gerçekleşti olarak işaretler, iptal eder ya da yeniden açar.',
  input: ownedRecord.extend({
    status: z.enum(CASHFLOW_STATUSES),
    settledOn: settledOnField,
    reason: orNone(reasonSchema),
  }),
  output: cashflowItemSchema,
  permission: 'edit',
  ...cashWriteOnRecord,
});

export const cashflowItemContracts = [
  cashflowItemsList,
  cashflowItemsCreate,
  cashflowItemsUpdate,
  cashflowItemsSetStatus,
] as const;
