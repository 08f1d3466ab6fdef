/*
 * Reads saved calculations back from the database and turns their rows into what the windows
 * receive. A row is fetched by id together with the check of company access, and a mapper then
 * parses its JSON columns, adds names and marks a result whose sources have changed since. The
 * mapper is built once per request and applied to as many rows as there are.
 */
import { z } from 'zod';
import type { Calculation } from '#shared/contracts/karar/hesap.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { storedHesapSonuc, summaryOf } from '#shared/karar/hesap/result.ts';
import { sourceRefDtoSchema } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { findById } from '../../db/history/save.ts';
import { calculations } from '../../db/schema/index.ts';
import type { CalculationRow } from '../../db/stores/karar/calculations.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { settledResult } from './settled.ts';

/** One that belongs to no company is everybody's. */
export function requireCalculation(
  ctx: HandlerContext,
  id: string,
  subject = 'Kayıtlı hesap',
): CalculationRow {
  const row = findById(ctx, calculations, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  return row;
}

/**
 * A stored value of the wrong shape becomes an empty object instead of throwing, so one damaged
 * row does not break a whole list.
 */
const inputSchema = z.record(z.string(), z.unknown()).catch({});
/**
 * The fallback covers the array as a whole: one source that does not fit empties the list, not
 * just its own place.
 */
const sourcesSchema = z.array(sourceRefDtoSchema).catch([]);

export const storedInput = (json: string) => inputSchema.parse(parseJson(json));
export const storedSources = (json: string) => sourcesSchema.parse(parseJson(json));

/** Reads the names of companies and users once, for all rows of a request. */
export function calculationMapper({ db }: HandlerContext): (row: CalculationRow) => Calculation {
  // Archived companies are included so that their calculations keep their names. An id that is
  // still not found shows as 'Şirket', while a row without a company keeps null.
  const companies = new Map(listCompanies(db, { includeArchived: true }).map(({ id, name }) => [id, name]));
  const users = userNames(db);
  return (row) => {
    // The marking happens on reading and the row stays as stored. The summary below is taken from
    // the marked result, so the two agree. Unlike the two maps above, this step may query the
    // database again for each row.
    const result = settledResult(db, row, storedHesapSonuc(row.resultJson));
    return {
      ...row,
      companyName: row.companyId && (companies.get(row.companyId) ?? 'Şirket'),
      input: storedInput(row.inputJson),
      result,
      sources: storedSources(row.sourcesJson),
      status: row.status === 'arsiv' ? 'arsiv' : 'aktif',
      summary: summaryOf(result),
      createdByName: users.get(row.createdBy ?? '') ?? null,
    };
  };
}
