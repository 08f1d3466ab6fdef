/*
 * Describes bank commissions entered by hand, one amount per bank, currency and month. Create and
 * update share their fields and build the accounting month from year and month, as an entry has no
 * day. Archiving names only the stored record, so its month is checked from that record.
 */
import { z } from 'zod';
import { monthKey } from '../../dates/months.ts';
import { minorSchema } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, nullableText, optionalText, reasonSchema, yilSchema } from '../fields.ts';
import {
  cashRead,
  cashWrite,
  cashWriteOnRecord,
  noteField,
  ownedRecord,
  storedRecord,
  viewScope,
} from './common.ts';

export const commissionSchema = storedRecord.extend({
  bankId: z.string(),
  bankName: z.string(),
  currency: z.string(),
  year: z.int(),
  month: z.int(),
  amountMinor: z.int(),
  description: nullableText,
  status: z.enum(['aktif', 'arsiv']),
});
export type CommissionEntry = z.output<typeof commissionSchema>;

export const commissionsList = defineProcedure({
  name: 'manualCommissions.list',
  description: 'Elle girilen banka komisyonlarını, en yeni ay önde, verir.',
  input: viewScope.extend({ bankId: idSchema.optional(), includeArchived: z.boolean().optional() }),
  output: z.array(commissionSchema),
  ...cashRead,
});

/**
 * bankId is checked with z.ulid directly so that an empty choice gets its own message. Months run
 * from 1 for January to 12 for December; 0 and 13 are refused.
 */
const commissionFields = z.object({
  companyId: idSchema,
  bankId: z.ulid('Bankayı seçin.'),
  currency: currencySchema,
  year: yilSchema,
  month: z.int().min(1).max(12),
  amountMinor: minorSchema,
  description: optionalText(500),
  note: noteField,
});

/**
 * An entry has no day, so date receives what monthKey builds from year and month, where the other
 * cash contracts pass a full date.
 */
const commissionMonth = ({ companyId, year, month }: z.output<typeof commissionFields>) => ({
  companyId,
  date: monthKey(year, month),
});

/**
 * Bank, currency and month together identify an entry: a second currency at the same bank in the
 * same month is a separate one.
 */
export const commissionsCreate = defineProcedure({
  name: 'manualCommissions.create',
  description:
    'Bir bankanın aylık komisyonunu girer. Aynı banka, para birimi ve ay için ikinci giriş yapılmaz.',
  input: commissionFields,
  output: commissionSchema,
  permission: 'create',
  ...cashWrite,
  period: commissionMonth,
});

/**
 * The same rule applies as on create, and since the month comes from the request, it is the
 * corrected month that period names.
 */
export const commissionsUpdate = defineProcedure({
  name: 'manualCommissions.update',
  description: 'Elle girilmiş komisyonu düzeltir.',
  input: commissionFields.extend(ownedRecord.shape),
  output: commissionSchema,
  permission: 'edit',
  ...cashWrite,
  period: commissionMonth,
});

export const commissionsSetStatus = defineProcedure({
  name: 'manualCommissions.setStatus',
  description: 'Elle girilmiş komisyonu arşive alır ya da yeniden etkinleştirir.',
  input: ownedRecord.extend({ status: z.enum(['aktif', 'arsiv']), reason: reasonSchema }),
  output: commissionSchema,
  permission: 'edit',
  ...cashWriteOnRecord,
});

export const commissionContracts = [
  commissionsList,
  commissionsCreate,
  commissionsUpdate,
  commissionsSetStatus,
] as const;
