/*
 * Checks the database schema against the history labels, so that a new column can't go unnoticed:
 * it must get a label or be listed as an exception.
 */
import { getTableColumns, getTableName } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { HISTORY_FIELD_LABELS } from '#shared/banka/kayit/field-labels.ts';
import { BANK_HISTORY_TABLES } from '#shared/contracts/banka/history.ts';
import { allTables } from '../../db/schema/initial-step.ts';

/**
 * These columns are exempt in every table, while NOT_TOLD exempts a column only in the table it is
 * listed under.
 */
const OF_EVERY_RECORD = ['id', 'companyId', 'version', 'createdAt', 'createdBy', 'updatedAt', 'updatedBy'];
/** What the program works out or keeps for itself. */
const NOT_TOLD: Readonly<Record<string, readonly string[]>> = {
  bank_accounts: ['formerLedgerCodesJson'],
  bank_costs: ['year'],
  offers: ['planJson'],
  products: ['importKey', 'importFileId', 'riskPaymentId', 'listPaidMinor'],
  renewals: ['sourceTable', 'sourceId'],
};

test.each(BANK_HISTORY_TABLES)('the history of %s tells of every field that a user fills in', (name) => {
  const table = allTables.find((candidate) => getTableName(candidate) === name);
  const known = [...Object.keys(HISTORY_FIELD_LABELS), ...OF_EVERY_RECORD, ...(NOT_TOLD[name] ?? [])];
  // Without this check a name that matches no table would give no columns, and the test would pass
  // on an empty list.
  expect(table).toBeDefined();
  expect(Object.keys(table ? getTableColumns(table) : {}).filter((field) => !known.includes(field))).toEqual(
    [],
  );
});
