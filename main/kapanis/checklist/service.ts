/*
 * Connects the closing checklist and the inflation effect to the router and offers both as run
 * controls. Each has two phases: a slow one that computes the view in steps with pauses, and a
 * short one that writes the view's findings and returns the view. The router and the run controls
 * use the same pair of functions, so both ways lead to the same findings.
 */
import { setImmediate } from 'node:timers/promises';
import { enflasyonBulgulari, kapanisBulgulari } from '#engine/bulgu/of-views.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  analizEnflasyonEtkisi,
  analizKapanisKontrol,
  type EnflasyonView,
  type KapanisView,
} from '#shared/contracts/kapanis/analiz-kapanis.ts';
import { atOnce, withPauses } from '#shared/data/steps.ts';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { writeViewFindings } from '../../bulgu/of-run.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { ledgerOpeningInSteps } from '../../db/stores/belge/ledger-opening.ts';
import { revaluedAtEnd } from '../../db/stores/belge/revalued-at-end.ts';
import { fxRatesTrace } from '../../db/stores/kur/fx-rates.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { earlierBalancesTrace } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYearTrace } from '../../db/stores/vergi/year-ledger.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { partnersInterest } from '../../vergi/girdiler/partners-interest.ts';
import { yearReliefs } from '../../vergi/girdiler/year-reliefs.ts';
import { enflasyonInSteps } from '../enflasyon/view.ts';
import { revaluationKey, revaluedAccounts } from '../kur-degerleme/record.ts';
import { unbookedPartnerInterest } from './partners-interest.ts';
import { kapanisInSteps } from './view.ts';

/**
 * Besides the handlers, this gives partnersInterest its function for interest not booked; until
 * this has run, that input has not received it from here.
 */
export function registerKapanisHandlers(router: Router): void {
  partnersInterest.provide({ untold: unbookedPartnerInterest });
  router.handle(analizKapanisKontrol, recordChecklist, { prepare: closingChecklist });
  router.handle(analizEnflasyonEtkisi, recordInflation, { prepare: inflationEffect });
  offerRunControl({
    ad: 'Kapanış kontrolü',
    // Returns traces of stored data that the checklist reads beside the trial balance: exchange
    // rates, partner ledger, earlier balances, year-end revaluations, the ledger's opening and the
    // reliefs. This function is synchronous, so atOnce runs the step generators to their end
    // without pauses and yields their values instead of unfinished generators.
    okunan({ db, company, period }) {
      const place = { companyId: company.id, periodId: period.id };
      // Without a stored revaluation this is undefined: the first entry of the list is then empty
      // and the rates are traced without an early bound. With one, the trace starts at the lowest
      // date allowed.
      const revaluation = getSettingRow(db, revaluationKey(place))?.version;
      return [
        // Bank accounts in other currencies are valued with those that were entered.
        revaluation && [revaluation, revaluedAccounts(db, place, period.endDate).hesaplar],
        fxRatesTrace(db, period.endDate, revaluation ? DATE_RANGE.value.from : undefined),
        partnerYearTrace(db, period),
        earlierBalancesTrace(db, period),
        atOnce(revaluedAtEnd(db, period)),
        atOnce(
          ledgerOpeningInSteps(db, period, companyYears(db, company.id).fiscalYearOf(period).startDate),
        ).map(
          ({ accountCode, debitBalance, creditBalance }) => `${accountCode} ${debitBalance} ${creditBalance}`,
        ),
        // A technopark's exemption may take off the profit for which a tax provision is missed.
        decimalText(atOnce(yearReliefs(db, place, period.year, period.endDate))),
      ];
    },
    // Computing and writing are kept apart: the view is ready when the promise resolves, but
    // findings are written only when the returned function is called.
    async hazirla({ id: runId }, ctx) {
      const view = await closingChecklist({ runId }, ctx);
      return () => recordChecklist({ runId }, ctx, view);
    },
  });
  offerRunControl({
    ad: 'Enflasyon muhasebesi',
    async hazirla({ id: runId }, ctx) {
      const view = await inflationEffect({ runId }, ctx);
      return () => recordInflation({ runId }, ctx, view);
    },
  });
}

/**
 * Awaiting setImmediate between steps lets the event loop serve other work while a large trial
 * balance is gone through.
 */
const closingChecklist = (request: InputOf<typeof analizKapanisKontrol>, ctx: HandlerContext) =>
  withPauses(kapanisInSteps(ctx, request), setImmediate);

/**
 * A view without a run, or with a state other than 'var', writes nothing, so an empty checklist
 * doesn't touch the findings stored before. The view goes back unchanged either way.
 */
function recordChecklist(_request: unknown, ctx: HandlerContext, view: KapanisView): KapanisView {
  if (view.run && view.state === 'var')
    writeViewFindings(ctx, view.run, { sourceType: 'kapanis', ...kapanisBulgulari(view) });
  return view;
}

const inflationEffect = ({ runId }: InputOf<typeof analizEnflasyonEtkisi>, ctx: HandlerContext) =>
  withPauses(enflasyonInSteps(ctx, runId), setImmediate);

/**
 * Here the checks decide: with none of them there is nothing to write, and the view is still
 * returned.
 */
function recordInflation(_request: unknown, ctx: HandlerContext, view: EnflasyonView): EnflasyonView {
  if (view.checks.length)
    writeViewFindings(ctx, view.run, { sourceType: 'enflasyon', ...enflasyonBulgulari(view) });
  return view;
}
