/*
 * Answers the list and create requests for fiscal periods. Listing reads straight from the store,
 * while creating completes the input before it goes through the history-keeping save.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { periodsCreate, periodsList } from '#shared/contracts/periods.ts';
import { formatPeriod, periodRange } from '#shared/periods/periods.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { fiscalPeriods } from '../db/schema/index.ts';
import { listFiscalPeriods } from '../db/stores/periods.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';

export function registerPeriodService(router: Router): void {
  router.handle(periodsList, list);
  router.handle(periodsCreate, create);
}

function list({ companyId, includeArchived }: InputOf<typeof periodsList>, ctx: HandlerContext) {
  return listFiscalPeriods(ctx.db, companyId, { includeArchived });
}

function create(input: InputOf<typeof periodsCreate>, ctx: HandlerContext) {
  const range = periodRange(input);
  // Input is spread first so that the three fallbacks replace its missing fields. A given label or
  // date is kept; only null or undefined takes the computed one.
  const period = {
    ...input,
    label: input.label ?? formatPeriod(input),
    startDate: input.startDate ?? range.startDate,
    endDate: input.endDate ?? range.endDate,
  };
  return saveWithHistory(fiscalPeriods, period, ctx.repo);
}
