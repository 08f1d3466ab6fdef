/*
 * Connects the compliance views to the router, and offers a report and a run control for the same
 * area. Handlers that take a run id resolve it through requireUyumRun before anything is built.
 * The long views are generators run in a prepare step through withPauses and setImmediate, which
 * lets other work in between; the handler proper then receives the finished view. For Benford that
 * split also keeps the calculation apart from the writing of findings, which happens only after
 * the view is complete.
 */
import { setImmediate } from 'node:timers/promises';
import { benfordBulgusu } from '#engine/bulgu/of-views.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { uyumDefterTuruOnerisi } from '#shared/contracts/uyum/book-type.ts';
import { uyumCalistirmalar } from '#shared/contracts/uyum/run.ts';
import { type BenfordView, uyumBenford, uyumVergiRiski } from '#shared/contracts/uyum/tax-risk.ts';
import { type UyumTestlerView, uyumTestler } from '#shared/contracts/uyum/tests.ts';
import { withPauses } from '#shared/data/steps.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { defterTuruOnerisi177, IS_TURLERI } from '#shared/sirket/companies/book-type-suggestion.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { createComplianceReport } from './report.ts';
import { listUyumRuns, requireUyumRun } from './run.ts';
import { benfordInSteps, buildVergiRiski } from './tax-risk.ts';
import { uyumTestlerInSteps } from './tests-view.ts';

export function registerComplianceHandlers(router: Router): void {
  router.handle(uyumCalistirmalar, ({ companyId, ekran }, { db }) => listUyumRuns(db, companyId, ekran));
  router.handle(uyumTestler, (_input, _ctx, view: UyumTestlerView) => view, {
    prepare: ({ runId }, ctx) =>
      withPauses(uyumTestlerInSteps(ctx.db, requireUyumRun(ctx, runId), ctx.nowDate), setImmediate),
  });
  router.handle(uyumVergiRiski, ({ runId }, ctx) => buildVergiRiski(ctx.db, requireUyumRun(ctx, runId)));
  // Looking at another basis is no new verdict: the automatic choice alone writes findings and resolves them.
  router.handle(
    uyumBenford,
    (input, ctx, view: BenfordView) =>
      ['toplam', 'bakiye'].includes(input.basis) ? view : recordBenford(input, ctx, view),
    { prepare: benfordOfRun },
  );
  router.handle(uyumDefterTuruOnerisi, suggestBookType);
  offerReports(createComplianceReport());
  offerRunControl({
    ad: 'Benford',
    // Works in two phases: the slow analysis runs here, and the returned function does only the
    // short write. Passing 'otomatik' gives the run control the same basis that the screen handler
    // records findings for.
    async hazirla({ id: runId }, ctx) {
      const view = await benfordOfRun({ runId, basis: 'otomatik' }, ctx);
      return () => recordBenford({ runId }, ctx, view);
    },
  });
}

const benfordOfRun = ({ runId, basis }: InputOf<typeof uyumBenford>, ctx: HandlerContext) =>
  withPauses(benfordInSteps(ctx.db, requireUyumRun(ctx, runId), basis), setImmediate);

function recordBenford({ runId }: { runId: string }, ctx: HandlerContext, view: BenfordView): BenfordView {
  // The run is resolved again at the moment of writing, because the view was computed over several
  // pauses before this call.
  const run = requireUyumRun(ctx, runId);
  const items = benfordBulgusu(view);
  // Only a null or undefined result skips the write. An empty array is truthy, so it still reaches
  // writeViewFindings under the 'benford' scope.
  if (items)
    writeViewFindings(ctx, run, {
      sourceType: 'beneish_benford',
      scopeKey: 'benford',
      items,
      unjudged: [],
    });
  return view;
}

/**
 * Keeps an amount that was not given as null, so that it does not turn into a turnover of zero.
 */
const lira = (minor: number | null) => (minor === null ? null : minorToDecimal(minor));

function suggestBookType(
  input: InputOf<typeof uyumDefterTuruOnerisi>,
  { db }: HandlerContext,
): ResultOf<typeof uyumDefterTuruOnerisi> {
  const asOf = lawDayOf(input.year);
  // A kind of business that is not in IS_TURLERI is treated as 'birlikte'. The limits and
  // parameter references are split off because they are reshaped below; the rest of the suggestion
  // passes through as it is.
  const { hadler, parameterRefs, ...suggestion } = defterTuruOnerisi177(
    {
      isTuru: IS_TURLERI.find((kind) => kind === input.isTuru) ?? 'birlikte',
      yillikAlis: lira(input.yillikAlisMinor),
      yillikSatis: lira(input.yillikSatisMinor),
      isHasilati: lira(input.isHasilatiMinor),
    },
    legalParameterSet(db).set,
    asOf,
  );
  // Parameters without a value do not count towards verification. The length check below matters
  // because every() is true for an empty list: with no parameter used, the answer must be false,
  // and with two used of which one is not 'ONAYLI', it is false as well.
  const used = parameterRefs.filter(({ value }) => value !== null);
  return {
    ...suggestion,
    asOf,
    hadler: hadler.map(({ code, label, value }) => ({ code, label, valueMinor: decimalToMinor(value) })),
    parametersVerified: used.length > 0 && used.every(({ status }) => status === 'ONAYLI'),
  };
}
