import { and, asc, desc, eq, gte, isNull, lte, ne, or, sql } from 'drizzle-orm';
import type {
  LegalParameterStatus,
  ParameterSourceKind,
  ParameterVerification,
} from '#shared/parametre/record-values.ts';
import type { Db } from '../../connection.ts';
import { legalParameters } from '../../schema/index.ts';
import { inList, ofKinds, same } from '../conditions.ts';
import { type HistoryRow, listHistoryOfTable } from '../history.ts';
import { countRows } from '../totals.ts';

export type LegalParameterRow = typeof legalParameters.$inferSelect;

/** The version in force on the date. Of versions that start on one day an approved one goes first, then the latest entry. */
export const findLegalParameter = (db: Db, code: string, date: string): LegalParameterRow | undefined =>
  db
    .select()
    .from(legalParameters)
    .where(
      and(
        eq(legalParameters.code, code),
        ne(legalParameters.status, 'pasif'),
        lte(legalParameters.validFrom, date),
        or(isNull(legalParameters.validTo), gte(legalParameters.validTo, date)),
      ),
    )
    .orderBy(
      desc(legalParameters.validFrom),
      desc(sql`${legalParameters.status} = 'onayli'`),
      desc(legalParameters.createdAt),
    )
    .get();

export interface ParameterVersionFilter {
  code?: string;
  codes?: readonly string[];
  category?: string;
  /** Without any, withdrawn versions too. */
  statuses?: readonly LegalParameterStatus[];
  packageVersion?: string;
  sourceKinds?: readonly ParameterSourceKind[];
  verifications?: readonly ParameterVerification[];
}

const LEDGER_ORDER = [
  asc(legalParameters.code),
  desc(legalParameters.validFrom),
  desc(legalParameters.createdAt),
  desc(legalParameters.id),
];

export const listLegalParameterVersions = (
  db: Db,
  filter: ParameterVersionFilter = {},
): LegalParameterRow[] =>
  db
    .select()
    .from(legalParameters)
    .where(
      and(
        same(legalParameters.code, filter.code),
        filter.codes && inList(legalParameters.code, filter.codes),
        same(legalParameters.category, filter.category),
        ofKinds(legalParameters.status, filter.statuses),
        same(legalParameters.packageVersion, filter.packageVersion),
        ofKinds(legalParameters.sourceKind, filter.sourceKinds),
        ofKinds(legalParameters.verification, filter.verifications),
      ),
    )
    .orderBy(...LEDGER_ORDER)
    .all();

const {
  id,
  code,
  name,
  value,
  validFrom,
  validTo,
  basis,
  officialSource,
  packageVersion,
  status,
  sourceKind,
  verification,
} = legalParameters;
const CALCULATION_COLUMNS = {
  id,
  code,
  name,
  value,
  validFrom,
  validTo,
  basis,
  officialSource,
  packageVersion,
  status,
  sourceKind,
  verification,
};

export type UsableParameterRow = Pick<LegalParameterRow, keyof typeof CALCULATION_COLUMNS>;

/** What calculations read of the versions that are not withdrawn. */
export const listUsableLegalParameters = (db: Db): UsableParameterRow[] =>
  db
    .select(CALCULATION_COLUMNS)
    .from(legalParameters)
    .where(ne(status, 'pasif'))
    .orderBy(...LEDGER_ORDER)
    .all();

/** Differs after every write, by this connection or by another one. */
const ANY_WRITE = "total_changes() || '|' || (SELECT data_version FROM pragma_data_version)";

/** Changes with every write to the ledger, also with one that is taken back: that isn't counted, so the ledger itself tells. */
export const legalParametersState = (db: Db): string =>
  String(
    db.statements
      .prepare(
        db.statements.isInTransaction
          ? `SELECT count(*) || '|' || total(version) || '|' || max(updated_at) || '|' || ${ANY_WRITE} AS state FROM legal_parameters`
          : `SELECT ${ANY_WRITE} AS state`,
      )
      .get()?.state,
  );

export const countLegalParametersEnteredBy = (db: Db, enteredBy: string): number =>
  countRows(db, legalParameters, eq(legalParameters.enteredBy, enteredBy));

/** What happened to the versions, oldest first. */
export const listLegalParameterHistory = (db: Db, ids: readonly string[]): HistoryRow[] =>
  listHistoryOfTable(db, 'legal_parameters', ids);

/** The legal values in force on the day; without a ledger none, since the built-in ones never change. */
export const valuesInForce = (db: Db, day: string) =>
  db
    .select({ code, value })
    .from(legalParameters)
    .where(and(ne(status, 'pasif'), lte(validFrom, day), or(isNull(validTo), gte(validTo, day))))
    .orderBy(...LEDGER_ORDER)
    .all();
