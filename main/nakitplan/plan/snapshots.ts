/*
 * Stores computed cash plans as snapshots and lists, opens, archives and compares them. Saving
 * computes the plan on the server and keeps the result as JSON; reading parses that JSON and
 * doesn't compute again, so later changes to the records leave a snapshot as it was. The list
 * reads a small part of the result and puts up with damage, while opening or comparing needs the
 * whole plan and fails without it. A comparison may also set a snapshot against the live plan.
 */
import { z } from 'zod';
import type { InputOf } from '#shared/contracts/define.ts';
import { type PlanDto, planSchema, planSeriesSchema } from '#shared/contracts/nakitplan/plan.ts';
import {
  type ComparisonSide,
  cashPlansCompare,
  cashPlansGet,
  cashPlansList,
  cashPlansSave,
  cashPlansSetStatus,
  type PlanSnapshot,
  SNAPSHOT_LIST_LIMIT,
} from '#shared/contracts/nakitplan/snapshots.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { basisJson } from '#shared/money/settled.ts';
import { type ComparablePlan, comparableOf, comparePlans } from '#shared/nakitplan/compare.ts';
import { seriesOf } from '#shared/nakitplan/plan.ts';
import { formatDate } from '#shared/text/dates.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { cashPlans } from '../../db/schema/index.ts';
import { type CashPlanRow, listCashPlans } from '../../db/stores/nakitplan/cash-plans.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { auditStatus } from '../../nakit/records/record-writes.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { planFromRequest, toPlanDto } from './compute.ts';

export function registerSnapshotService(router: Router): void {
  router.handle(cashPlansList, list, { aside: true });
  router.handle(cashPlansGet, read);
  router.handle(cashPlansSave, save);
  router.handle(cashPlansSetStatus, setStatus);
  router.handle(cashPlansCompare, compare);
}

const LABEL = 'Plan anlık görüntüsü';

/**
 * Picked from the contract's own series schema, so these fields keep the same rules as in a full
 * plan.
 */
const verdictSchema = planSeriesSchema.pick({
  currency: true,
  converted: true,
  negativeStatus: true,
  firstNegativeWeek: true,
});
/**
 * Names just what a list row shows. Zod doesn't check keys that an object schema leaves out, so a
 * fault in a snapshot's weeks or lines doesn't cost the row its verdicts.
 */
const headSchema = z.object({
  scenarioActive: z.boolean(),
  currencies: z.array(verdictSchema),
  tryEquivalent: verdictSchema.nullable(),
});

/** One damaged result mustn't keep the list from showing. */
function summaryOf(row: CashPlanRow, users: ReadonlyMap<string, string>): PlanSnapshot {
  // safeParse gives no data when the result doesn't fit. The row then shows no active scenario and
  // no negative weeks, which looks the same as a plan that has neither.
  const head = headSchema.safeParse(parseJson(row.resultJson)).data;
  // A row without a creator keeps its empty value as the name, while a creator id that has no
  // known name becomes "Kullanıcı".
  return {
    ...row,
    scenarioActive: head?.scenarioActive ?? false,
    negatives: head
      ? seriesOf(head).map(({ negativeStatus, ...series }) => ({ ...series, status: negativeStatus }))
      : [],
    createdByName: row.createdBy && (users.get(row.createdBy) ?? 'Kullanıcı'),
  };
}

/**
 * The way to a single snapshot for both read and compare. Company access is asserted before the
 * result is parsed, so the message about an unreadable result comes after that check.
 */
function requireSnapshot(ctx: HandlerContext, id: string): { row: CashPlanRow; plan: PlanDto } {
  const row = findById(ctx, cashPlans, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi(LABEL));
  ctx.assertCompanyAccess(row.companyId);
  const plan = planSchema.safeParse(parseJson(row.resultJson)).data;
  if (!plan)
    throw new ZvError(
      'DOGRULAMA',
      'Bu anlık görüntünün sonucu okunamıyor. Kaydı arşive alıp planı yeniden kaydedin.',
    );
  return { row, plan };
}

function list({ companyId, includeArchived }: InputOf<typeof cashPlansList>, { db, scope }: HandlerContext) {
  // Names are fetched once for the whole list and looked up per row.
  const users = userNames(db);
  // Archived rows are asked for with an empty status list, not by naming a second status.
  const rows = listCashPlans(db, {
    companyIds: companyIdsInReach({ db, scope }, companyId),
    statuses: includeArchived ? [] : ['aktif'],
    limit: SNAPSHOT_LIST_LIMIT,
  });
  return rows.map((row) => summaryOf(row, users));
}

function read({ id }: InputOf<typeof cashPlansGet>, ctx: HandlerContext) {
  const { row, plan } = requireSnapshot(ctx, id);
  return { summary: summaryOf(row, userNames(ctx.db)), plan };
}

function save({ title, note, ...request }: InputOf<typeof cashPlansSave>, ctx: HandlerContext) {
  // options is whatever remains of the request once company and scenario are taken out, so a new
  // plan option gets into the stored assumptions and the audit record with no change here.
  const { companyId, scenario, ...options } = request;
  requireActiveCompany(ctx, companyId);
  // Whoever sees the company reads it, so it names no customer.
  const plan = toPlanDto(planFromRequest({ ...ctx, user: null }, request), request);
  // These come from the computed plan and not from the request, so the stored start week and
  // calculation date are those the result was really built on.
  const { asOf, startDate: startWeek, scenarioActive } = plan;
  // Inputs and result are kept side by side: assumptionsJson tells how the plan was asked for,
  // resultJson what came out. The result holds all of the plan's lines, not one page as in a live
  // request.
  const row = saveWithHistory(
    cashPlans,
    {
      companyId,
      title,
      note,
      startWeek,
      assumptionsJson: canonicalJson({ asOf, companyId, options, scenario }),
      resultJson: canonicalJson(plan),
      basisJson: basisJson({}),
    },
    ctx.repo,
    'Nakit planı anlık görüntüsü kaydedildi',
  );
  // The audit record carries title, options and scenario but leaves out the bulky result, which
  // can be found through the row id.
  auditRecord(ctx, {
    table: 'cash_plans',
    id: row.id,
    companyId,
    after: { title, startWeek, options, scenario, scenarioActive },
  });
  return summaryOf(row, userNames(ctx.db));
}

function setStatus(input: InputOf<typeof cashPlansSetStatus>, ctx: HandlerContext) {
  // The earlier row must be in hand before the status changes, because the audit entry takes both
  // states.
  const before = requireOwned(ctx, cashPlans, input, LABEL);
  const after = changeStatus(ctx, cashPlans, before, input, ['aktif']);
  auditStatus(ctx, 'cash_plans', before, after, input.reason);
  return summaryOf(after, userNames(ctx.db));
}

/**
 * Brings either kind of side to the one shape comparePlans takes, along with its company. A live
 * side is computed with the caller's own context; a stored one passes through requireSnapshot, so
 * the access check and the readable result hold there too.
 */
function resolveSide(
  ctx: HandlerContext,
  side: ComparisonSide,
): { companyId: string | undefined; plan: ComparablePlan } {
  if (side.kind === 'current')
    return {
      companyId: side.request.companyId,
      plan: comparableOf('Güncel plan', planFromRequest(ctx, side.request)),
    };
  const { row, plan } = requireSnapshot(ctx, side.id);
  return {
    companyId: row.companyId,
    plan: comparableOf(`${row.title} (${formatDate(row.createdAt)})`, plan),
  };
}

function compare(input: InputOf<typeof cashPlansCompare>, ctx: HandlerContext) {
  const [a, b] = [resolveSide(ctx, input.a), resolveSide(ctx, input.b)];
  // Checked after both sides are resolved, since a snapshot's company is known just from its row.
  // A live plan without a company has undefined here, so it can't be compared with a snapshot,
  // though two such live plans can be compared with each other.
  if (a.companyId !== b.companyId)
    throw new ZvError(
      'DOGRULAMA',
      'Karşılaştırılan planlar aynı şirkete ait olmalıdır. Güncel plan için üst çubuktan anlık görüntünün şirketini seçin.',
    );
  return figuresToDto(comparePlans(a.plan, b.plan));
}
