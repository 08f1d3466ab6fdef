/*
 * Registers the handlers that list, read and create companies, and the guard that protects closed
 * ones. Rows come from the store and leave through toCompany; a new row goes through
 * saveWithHistory.
 */
import { companiesCreate, companiesGet, companiesList } from '#shared/contracts/companies.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { companies } from '../db/schema/index.ts';
import { getCompany, listCompanies } from '../db/stores/companies.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';
import { closedCompanyGuard } from './closed-company.ts';
import { toCompany } from './company.ts';

export function registerCompanyService(router: Router): void {
  // Added on the router and not per handler, so it also covers changes made by other services.
  router.addMutationGuard(closedCompanyGuard);
  router.handle(companiesList, list);
  router.handle(companiesGet, get);
  router.handle(companiesCreate, create);
}

function list({ includeArchived }: InputOf<typeof companiesList>, ctx: HandlerContext) {
  const { allCompanies, companyIds } = ctx.requireUser();
  // An undefined id list stands for no restriction; a user without access to all companies gets
  // just their own.
  return listCompanies(ctx.db, { includeArchived, companyIds: allCompanies ? undefined : companyIds }).map(
    toCompany,
  );
}

function get({ id }: InputOf<typeof companiesGet>, ctx: HandlerContext) {
  const row = getCompany(ctx.db, id);
  if (!row) throw new ZvError('BULUNAMADI');
  return toCompany(row);
}

function create(input: InputOf<typeof companiesCreate>, ctx: HandlerContext) {
  // Turkish rules turn "izmir" into "İZMİR", where the default ones would give "IZMIR".
  const row = { ...input, code: input.code.toLocaleUpperCase('tr') };
  return toCompany(saveWithHistory(companies, row, ctx.repo));
}
