import { attentionGet, dailyFinanceGet, nakitLookupsGet } from '#shared/contracts/nakit/daily-views.ts';
import {
  financingGet,
  fxGapGet,
  maturityCalendarGet,
  paymentDensityGet,
} from '#shared/contracts/nakit/period-views.ts';
import { listBankAccounts, listBanks } from '../../db/stores/banka/banks.ts';
import { listUsers } from '../../db/stores/users/users.ts';
import { companyIdsInReach } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { requestData } from '../records/cash-data.ts';
import { attentionView, dailyFinanceView } from './daily.ts';
import { financingView, fxGapView, maturityView, paymentDensityView } from './periods.ts';

export function registerViewService(router: Router): void {
  router.handle(dailyFinanceGet, (input, ctx) => dailyFinanceView(requestData(ctx, input.companyId), input));
  router.handle(attentionGet, (input, ctx) =>
    attentionView(ctx.db, requestData(ctx, input.companyId), ctx.requireUser()),
  );
  router.handle(fxGapGet, (input, ctx) => fxGapView(requestData(ctx, input.companyId), input));
  router.handle(paymentDensityGet, (input, ctx) =>
    paymentDensityView(requestData(ctx, input.companyId), input),
  );
  router.handle(financingGet, (input, ctx) => financingView(requestData(ctx, input.companyId), input));
  router.handle(maturityCalendarGet, (input, ctx) => maturityView(requestData(ctx, input.companyId), input));
  router.handle(nakitLookupsGet, (_, { db, scope }) => ({
    banks: listBanks(db, { includeArchived: true }),
    accounts: listBankAccounts(db, { companyIds: companyIdsInReach(scope) }),
    users: listUsers(db).filter(({ status }) => status === 'aktif'),
  }));
}
