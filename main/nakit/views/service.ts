/*
 * Answers the requests for the cash views: daily finance, attention, currency gap, payment
 * density, financing and maturities. Most handlers load a data set with requestData, up to a last
 * day that a small function works out from the as-of date, and hand it to a view function that
 * computes the answer. Issues take another path: whether asked for, run as a control or judged
 * again after a change, they go through recordIssues, which also stores them as findings of the
 * company.
 */
import { nakitKontrolBulgulari } from '#engine/bulgu/of-cash.ts';
import type { InputOf, ProcedureContract } from '#shared/contracts/define.ts';
import {
  attentionGet,
  attentionIssues,
  dailyFinanceGet,
  nakitLookupsGet,
} from '#shared/contracts/nakit/daily-views.ts';
import {
  financingGet,
  fxGapGet,
  maturityCalendarGet,
  paymentDensityGet,
} from '#shared/contracts/nakit/period-views.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { bulgulariYazIzinli } from '../../bulgu/write.ts';
import { withTransaction } from '../../db/connection.ts';
import { listBankAccounts, listBanks } from '../../db/stores/banka/banks.ts';
import { companiesToldOf } from '../../db/stores/bulgu/findings.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { listColleagues } from '../../users/colleagues.ts';
import { requestData } from '../records/cash-data.ts';
import { attentionView, collectIssues, dailyFinanceView, dailyHorizon } from './daily.ts';
import { financingView, fxGapView, maturityView, paymentDensityView } from './periods.ts';

/**
 * The first month counts too, hence count - 1: three months from 2026-01 end with March. Without a
 * first month, the month of asOf begins.
 */
const monthsHorizon = (first: string | undefined, count: number) => (asOf: string) =>
  monthEnd(addMonths(first ?? monthOf(asOf), count - 1));

const untilToday = (asOf: string) => asOf;

export function registerViewService(router: Router): void {
  router.handle(
    dailyFinanceGet,
    (input, ctx) => dailyFinanceView(requestData(ctx, input.companyId, dailyHorizon(input.range)), input),
    { aside: true },
  );
  router.handle(attentionIssues, recordIssues, { aside: true });
  router.addMutationGuard(judgeCorrected);
  offerRunControl({
    ad: 'Nakit kontrolleri',
    // The outer call merely binds the company and the context; issues are collected when the
    // returned function runs.
    hazirla:
      ({ companyId }, ctx) =>
      () =>
        recordIssues({ companyId }, ctx),
  });
  router.handle(
    attentionGet,
    (input, ctx) => attentionView(ctx.db, requestData(ctx, input.companyId, untilToday), ctx.requireUser()),
    { aside: true },
  );
  router.handle(
    fxGapGet,
    (input, ctx) =>
      fxGapView(requestData(ctx, input.companyId, monthsHorizon(input.fromMonth, input.months)), input),
    { aside: true },
  );
  router.handle(
    paymentDensityGet,
    (input, ctx) =>
      paymentDensityView(requestData(ctx, input.companyId, monthsHorizon(input.month, 1)), input),
    { aside: true },
  );
  router.handle(
    financingGet,
    (input, ctx) => financingView(requestData(ctx, input.companyId, untilToday), input),
    { aside: true },
  );
  // A range other than '30' is loaded as 'all'; maturityView still gets the input with the range
  // that was asked for.
  router.handle(
    maturityCalendarGet,
    (input, ctx) =>
      maturityView(
        requestData(ctx, input.companyId, dailyHorizon(input.range === '30' ? '30' : 'all')),
        input,
      ),
    { aside: true },
  );
  router.handle(nakitLookupsGet, (_, { db, scope }) => ({
    banks: listBanks(db, { includeArchived: true }),
    accounts: listBankAccounts(db, { companyIds: companyIdsEvenArchived({ scope }) }),
    users: listColleagues(db),
  }));
}

/** Whoever corrects a record of which a finding tells sees it judged anew; he needn't open the list of issues. */
function judgeCorrected({ module }: ProcedureContract, input: unknown, ctx: HandlerContext): void {
  if (module !== 'nakit' && module !== 'banka') return;
  // The input goes in whole as JSON, so no field has to be known by name. The companies are looked
  // up here, while the judging waits for beforeAnswer: done at once, it would still see the record
  // as it was.
  for (const companyId of companiesToldOf(ctx.db, 'nakit_kontrol', JSON.stringify(input)))
    ctx.beforeAnswer(async () => {
      withTransaction(ctx.handle, () => recordIssues({ companyId }, ctx));
    });
}

function recordIssues(input: InputOf<typeof attentionIssues>, ctx: HandlerContext) {
  // The findings are for everybody who sees the company, so they name no customer.
  const data = requestData({ ...ctx, user: null }, input.companyId);
  const issues = collectIssues(ctx.db, data);
  // A finding belongs to one company, so the view of all companies only shows them.
  const companyId = data.companyIds?.find((id) => id === input.companyId);
  // Without a company, or with one outside data.companyIds, nothing is written, yet the issues are
  // returned. An empty list of issues is written like any other, so that findings settled
  // meanwhile can go.
  if (companyId)
    bulgulariYazIzinli(ctx, {
      companyId,
      periodId: null,
      runId: null,
      restsOn: [],
      unjudged: [],
      sourceType: 'nakit_kontrol',
      items: nakitKontrolBulgulari(issues),
    });
  return issues;
}
