import type { Company } from '#shared/contracts/sirket/companies.ts';
import { sirketBulunamadi } from '#shared/errors/zv-error.ts';
import { BOOK_TYPE_CODES } from '#shared/sirket/companies/book-types.ts';
import { NACE_EDITIONS, NACE_SOURCES } from '#shared/sirket/companies/nace.ts';
import type { Db } from '../../db/connection.ts';
import { type CompanyRow, getCompany } from '../../db/stores/sirket/companies.ts';

/** The member of a list that a stored text names, or none. */
const memberOf = <T extends string>(list: readonly T[], stored: string | null): T | null =>
  list.find((member) => member === stored) ?? null;

/** The record served to callers: a value that an older program or an import left behind never reaches them. */
export function toCompany(row: CompanyRow): Company {
  return {
    ...row,
    bookType: memberOf(BOOK_TYPE_CODES, row.bookType) ?? 'bilanco',
    naceSource: memberOf(NACE_SOURCES, row.naceSource),
    naceClassification: memberOf(NACE_EDITIONS, row.naceClassification),
  };
}

export function requireCompany(db: Db, id: string): CompanyRow {
  const company = getCompany(db, id);
  if (!company) throw sirketBulunamadi();
  return company;
}
