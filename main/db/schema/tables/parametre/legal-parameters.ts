import { index, text } from 'drizzle-orm/sqlite-core';
import type {
  LegalDocumentType,
  LegalParameterStatus,
  LegalValueType,
  ParameterCallStatus,
  ParameterProgramStatus,
  ParameterSourceKind,
  ParameterVerification,
} from '#shared/parametre/record-values.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** The dated versions of every legal rate, limit, amount and date. */
export const legalParameters = table(
  'legal_parameters',
  {
    id: idColumn(),
    /** Shared by all versions of one parameter. */
    code: text().notNull(),
    category: text().notNull(),
    name: text().notNull(),
    valueType: text().$type<LegalValueType>().notNull(),
    value: text().notNull(),
    unit: text(),
    validFrom: text().notNull(),
    /** The last day on which it applies; empty while it is in force. */
    validTo: text(),
    basis: text().notNull(),
    officialSource: text(),
    /** A user, or what put it there: the built-in set or a package. */
    enteredBy: text().notNull(),
    /** Another user than the one who entered it, or the mark of an automatic approval. */
    approvedBy: text(),
    approvedAt: text(),
    packageVersion: text(),
    // The record of the source. What is not known stays empty and is shown as missing.
    documentType: text().$type<LegalDocumentType>(),
    article: text(),
    accessedAt: text(),
    sourceVersion: text(),
    institution: text(),
    programId: text(),
    callId: text(),
    documentVersion: text(),
    documentHash: text(),
    checkedAt: text(),
    checkedBy: text(),
    programStatus: text().$type<ParameterProgramStatus>(),
    callStatus: text().$type<ParameterCallStatus>(),
    changeReason: text(),
    /** When it applies: a list of fields with their values; empty means always. */
    conditionsJson: text(),
    sourceKind: text().$type<ParameterSourceKind>().notNull().default('kullanici'),
    verification: text().$type<ParameterVerification>().notNull().default('dogrulanmali'),
    ...recordColumns<LegalParameterStatus>('dogrulanmali'),
  },
  (t) => [
    index('legal_parameters_code_valid_idx').on(t.code, t.validFrom),
    index('legal_parameters_status_idx').on(t.status),
  ],
);

/** The parameter packages that were imported; rows are only ever added. */
export const parameterPackages = table('parameter_packages', {
  id: idColumn(),
  /** The label that the publisher gave the package. */
  version: text().notNull(),
  publishedAt: text().notNull(),
  signatureOk: flagColumn().notNull(),
  importedAt: text().notNull(),
  /** A user, or "sistem". */
  importedBy: text().notNull(),
  summaryJson: text().notNull(),
});
