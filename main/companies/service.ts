import { companiesCreate, companiesList } from '#shared/contracts/companies.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { companies } from '../db/schema/index.ts';
import { listCompanies } from '../db/stores/companies.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';

export function registerCompanyService(router: Router): void {
  router.handle(companiesList, list);
  router.handle(companiesCreate, create);
}

function list(input: InputOf<typeof companiesList>, ctx: HandlerContext) {
  const { allCompanies, companyIds } = ctx.requireUser();
  return listCompanies(ctx.db, { ...input, companyIds: allCompanies ? undefined : companyIds });
}

function create(input: InputOf<typeof companiesCreate>, ctx: HandlerContext) {
  return saveWithHistory(companies, input, ctx.repo);
}
