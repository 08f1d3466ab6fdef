/*
 * Loads saved tax calculations and shapes them for the client. Single rows go through
 * requireTaxCalculation, which checks access; toTaxCalculationDto trusts its caller to have done
 * so and takes the company names as a ready map, so that a list needs one query for them.
 */
import { z } from 'zod';
import type { TaxCalculation } from '#shared/contracts/vergi/vergi-hesap.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ToolContext } from '../araclar/incentive-tools.ts';
import { savedResult } from './settled.ts';

/** A saved calculation of no company is everybody's. */
export function requireTaxCalculation(ctx: ToolContext, id: string): TaxCalculationRow {
  const row = findById(ctx, taxCalculations, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kayıtlı vergi hesabı'));
  // Throws for a company that the user may not reach; rows without one skip the check.
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  return row;
}

/**
 * The catch turns whatever is no object, such as null, into an empty record instead of an error.
 */
const storedInput = z.record(z.string(), z.unknown()).catch({});

/** Empty when it can't be read. */
export const inputOf = ({ inputJson }: TaxCalculationRow) => storedInput.parse(parseJson(inputJson));

export function companyNamesOf(db: Db, rows: readonly TaxCalculationRow[]): Map<string, string> {
  const companyIds = rows.flatMap(({ companyId }) => companyId ?? []);
  // Archived companies are included, or their old calculations would lose their names.
  return new Map(listCompanies(db, { companyIds, includeArchived: true }).map(({ id, name }) => [id, name]));
}

export const toTaxCalculationDto = (
  ctx: Pick<HandlerContext, 'db' | 'nowDate'>,
  row: TaxCalculationRow,
  companyNames: ReadonlyMap<string, string>,
): TaxCalculation => {
  // Null if the stored result can't be read; result and outdated are then null too, while the row
  // itself is still listed.
  const saved = savedResult(ctx, row);
  return {
    ...row,
    companyName: companyNames.get(row.companyId ?? '') ?? null,
    input: inputOf(row),
    result: saved?.result ?? null,
    outdated: saved?.outdated ?? null,
  };
};
