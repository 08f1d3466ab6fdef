/*
 * Joins the contract lists of the customer area into one readonly tuple; spreading tuples under
 * `as const` keeps each procedure's exact type instead of widening them all to one array element
 * type.
 */
import { letterContracts } from './cari-mutabakat.ts';
import { customerContracts } from './customers.ts';
import { documentContracts } from './documents.ts';
import { fileRecordContracts } from './file-records.ts';
import { ledgerReportContracts } from './ledger-reports.ts';
import { ledgerContracts } from './ledgers.ts';
import { noteContracts } from './senet.ts';
import { promiseContracts } from './tahsilat-sozu.ts';

export const musteriOperations = [
  ...customerContracts,
  ...fileRecordContracts,
  ...documentContracts,
  ...ledgerContracts,
  ...ledgerReportContracts,
  ...letterContracts,
  ...noteContracts,
  ...promiseContracts,
] as const;
