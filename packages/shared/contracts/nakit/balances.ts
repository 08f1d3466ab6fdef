/*
 * Describes how account balances are entered, corrected, archived and shown. Stored records carry
 * plain whole amounts, while the overview's per-account view and currency totals carry figures.
 * Create and update share one set of fields and one rule for the month, and update adds the id and
 * version of the record last seen. Balances that came from a bank statement can be read here but
 * not edited.
 */
import { z } from 'zod';
import { BALANCE_SOURCES } from '../../nakit/records/statuses.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { signedMinor, zeroMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  orNone,
  reasonSchema,
  requiredDate,
} from '../fields.ts';
import {
  cashIssueSchema,
  cashRead,
  cashWrite,
  cashWriteOnRecord,
  noteField,
  ownedRecord,
  storedRecord,
  viewScope,
} from './common.ts';

/**
 * A plain object of schemas, not a z.object, so that it can be spread into both the record and the
 * view. Bank and account are nullable because a balance may also belong to a cash desk.
 */
const balancePlace = {
  bankId: nullableText,
  bankName: nullableText,
  bankAccountId: nullableText,
  accountLabel: nullableText,
  currency: z.string(),
  balanceDate: z.string(),
  source: z.enum(BALANCE_SOURCES),
  /** It came from a bank statement. */
  readOnly: z.boolean(),
};

export const balanceRecordSchema = storedRecord.extend({
  ...balancePlace,
  totalMinor: z.int(),
  blockedMinor: z.int(),
  freeMinor: z.int(),
  status: z.enum(['aktif', 'arsiv']),
});
export type BalanceRecord = z.output<typeof balanceRecordSchema>;

/**
 * Spread into each account's view and into each currency total, which keeps the keys of the two
 * alike.
 */
const amounts = { total: figureDtoSchema, blocked: figureDtoSchema, free: figureDtoSchema };

/** An account's latest balance. */
export const balanceViewSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  ...balancePlace,
  ...amounts,
  ageDays: z.int(),
  stale: z.boolean(),
  invalid: z.boolean(),
  version: z.int(),
});
export type BalanceView = z.output<typeof balanceViewSchema>;

/**
 * The records array in the overview's schema has no length check of its own, so this number does
 * not limit it by itself.
 */
export const BALANCE_RECORD_LIMIT = 300;

/**
 * asOf is optional in the request but required in the answer, so a caller who names no day still
 * learns which one the balances are for.
 */
export const balancesOverview = defineProcedure({
  name: 'accountBalances.overview',
  description: 'Hesapların son bakiyelerini, para birimi toplamlarını ve en yeni bakiye kayıtlarını verir.',
  input: viewScope.extend({
    bankId: idSchema.optional(),
    currency: currencySchema.optional(),
    includeArchived: z.boolean().optional(),
    asOf: isoDateSchema.optional(),
  }),
  output: z.object({
    asOf: z.string(),
    accounts: z.array(balanceViewSchema),
    totals: z.array(z.object({ currency: z.string(), ...amounts })),
    issues: z.array(cashIssueSchema),
    records: z.array(balanceRecordSchema),
  }),
  ...cashRead,
});

/**
 * Account and bank may both be left empty, which is how the balance of a cash desk is entered.
 */
const balanceFields = z.object({
  companyId: idSchema,
  bankAccountId: orNone(idSchema),
  bankId: orNone(idSchema),
  balanceDate: requiredDate('Bakiye tarihini seçin.'),
  currency: currencySchema,
  /** Below zero for an overdrawn account. */
  totalMinor: signedMinor,
  blockedMinor: zeroMinor,
  note: noteField,
});

/**
 * Serves create and update alike: the update input is these fields plus id and version, so it fits
 * the same parameter type.
 */
const balanceMonth = ({ companyId, balanceDate }: z.output<typeof balanceFields>) => ({
  companyId,
  date: balanceDate,
});

export const balancesCreate = defineProcedure({
  name: 'accountBalances.create',
  description:
    'Bir hesabın, bankanın ya da kasanın bakiyesini girer. Aynı yer ve tarih için ikinci kayıt girilmez.',
  input: balanceFields,
  output: balanceRecordSchema,
  permission: 'create',
  ...cashWrite,
  period: balanceMonth,
});

/**
 * companyId occurs in both shapes and the later one wins; both are idSchema, so nothing changes.
 * All balance fields are sent again, not just the corrected ones.
 */
export const balancesUpdate = defineProcedure({
  name: 'accountBalances.update',
  description: 'Elle girilmiş bakiyeyi düzeltir. Ekstreden gelen bakiye değiştirilmez.',
  input: balanceFields.extend(ownedRecord.shape),
  output: balanceRecordSchema,
  permission: 'edit',
  ...cashWrite,
  period: balanceMonth,
});

/**
 * The request holds no balance date, so the month has to come from the stored record; hence the
 * exempt variant of the write settings.
 */
export const balancesSetStatus = defineProcedure({
  name: 'accountBalances.setStatus',
  description: 'Elle girilmiş bakiyeyi arşive alır ya da yeniden etkinleştirir.',
  input: ownedRecord.extend({ status: z.enum(['aktif', 'arsiv']), reason: reasonSchema }),
  output: balanceRecordSchema,
  permission: 'edit',
  ...cashWriteOnRecord,
});

export const balanceContracts = [
  balancesOverview,
  balancesCreate,
  balancesUpdate,
  balancesSetStatus,
] as const;
