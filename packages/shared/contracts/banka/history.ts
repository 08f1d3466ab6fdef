/*
 * Declares the read of one bank record's versions: the caller names a table and a record id, and
 * gets the entries newest first, each with the fields that changed in it. One list of table names
 * serves as the input check and as the source of the table type.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/**
 * A table that isn't listed here is refused as input. Without as const the derived type would
 * widen to string.
 */
export const BANK_HISTORY_TABLES = [
  'banks',
  'bank_accounts',
  'bank_limits',
  'products',
  'installments',
  'collaterals',
  'insurances',
  'merchants',
  'bank_processes',
  'bank_process_notes',
  'offers',
  'bank_costs',
  'renewals',
  'guarantee_returns',
  'covenants',
] as const;
export type BankHistoryTable = (typeof BANK_HISTORY_TABLES)[number];

/**
 * A change holds both values as text; null can stand on either side.
 */
const entrySchema = z.object({
  version: z.int(),
  action: z.string(),
  at: z.string(),
  byName: nullableText,
  reason: nullableText,
  changes: z.array(
    z.object({ field: z.string(), label: z.string(), before: nullableText, after: nullableText }),
  ),
});
export type BankHistoryEntry = z.output<typeof entrySchema>;

export const bankHistoryList = defineProcedure({
  name: 'bankHistory.list',
  description:
    'Bir banka kaydının sürümlerini, her birinde değişen alanlarla birlikte en yenisinden başlayarak verir.',
  input: z.object({ table: z.enum(BANK_HISTORY_TABLES), recordId: idSchema }),
  output: z.array(entrySchema),
  permission: 'history',
  module: 'banka',
});
