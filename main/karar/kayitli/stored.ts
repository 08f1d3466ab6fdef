import type { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';

/** What a stored text holds; none when it no longer fits, so that one old record doesn't break a list. */
export const stored = <Schema extends z.ZodType>(
  schema: Schema,
  json: string | null,
): z.output<Schema> | null => schema.safeParse(parseJson(json ?? '')).data ?? null;

/** A result with errors is neither saved nor printed. */
export function faultless<Result extends { errors: readonly string[] }>(result: Result): Result {
  if (result.errors.length) throw new ZvError('DOGRULAMA', result.errors.join(' '));
  return result;
}

export const companyNames = (db: Db, companyIds: readonly string[] | undefined): Map<string, string> =>
  new Map(listCompanies(db, { companyIds, includeArchived: true }).map(({ id, name }) => [id, name]));
