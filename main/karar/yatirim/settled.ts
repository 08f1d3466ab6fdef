// What a saved case took from the company's own records, and what they give today.

import { z } from 'zod';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { type AcceptedSuggestion, acceptedSuggestionsSchema } from '#shared/karar/yatirim/analysis/inputs.ts';
import { dcfResultSchema, waccResultSchema } from '#shared/karar/yatirim/analysis/results.ts';
import { type Basis, outdatedBy, storedBasis } from '#shared/money/settled.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import { figureText } from '#shared/text/unit-text.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { investmentCases } from '../../db/schema/index.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import type { InvestmentCaseRow } from '../../db/stores/karar/investment-cases.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { stored } from '../kayitli/stored.ts';
import { fromLedger, offersOfPeriod } from './suggestions.ts';

/**
 * Database and date are enough here, so callers need no full request context.
 */
type Clocked = Pick<HandlerContext, 'db' | 'nowDate'>;

interface Taken {
  suggestions: readonly AcceptedSuggestion[];
  /** The saved valuation beside which multiples stand. */
  dcfCaseId?: string | null | undefined;
}

/**
 * An archived case counts as absent, exactly like an empty id. A result that rested on it is then
 * told that the figure is gone.
 */
function activeCase(db: Db, id: string | null | undefined): InvestmentCaseRow | undefined {
  const row = id ? findById({ db }, investmentCases, id) : undefined;
  return row?.status === 'aktif' ? row : undefined;
}

/** The saved cases of other tools on whose results a case rests. */
function casesUnder(db: Db, companyId: string | null, { suggestions, dcfCaseId }: Taken) {
  // Only the first suggestion taken from another case is followed.
  const taken = suggestions.find(({ source }) => source.table === 'investment_cases');
  const wacc = activeCase(db, taken?.source.id);
  return {
    dcf: activeCase(db, dcfCaseId),
    // A case without a company is everybody's, and tells nothing of a company's.
    wacc: !wacc?.companyId || wacc.companyId === companyId ? wacc : undefined,
  };
}

/**
 * What was accepted from an analysis, as the latest one of the same period gives it, and what other saved cases say
 * today.
 */
export function basisOfCase({ db, nowDate }: Clocked, companyId: string | null, taken: Taken): Basis {
  // Maps a label to a formatted text. Comparison thus happens at the precision shown to the user:
  // a cost of capital moving from 0.29761 to 0.29762 stays 29.76% and raises nothing. A value that
  // cannot be found gets no key.
  const basis: Record<string, string> = {};
  const { dcf, wacc } = casesUnder(db, companyId, taken);
  const equity = dcf && stored(dcfResultSchema, dcf.resultJson)?.equityValue.value;
  if (equity) basis['DCF dosyasındaki özkaynak değeri'] = formatMoney(equity, dcf.currency);
  const cost = wacc && stored(waccResultSchema, wacc.resultJson)?.wacc.value;
  if (cost) basis['WACC dosyasındaki sermaye maliyeti'] = formatPercent(cost, 2);
  // Amounts of an analysis belong to a company, so a case without one skips this loop.
  for (const { label, source } of companyId ? taken.suggestions : []) {
    // The accepted run only tells the period; the figures come from that period's latest analysis.
    const run = source.table === 'analysis_runs' ? completedRunRef(db, source.id) : undefined;
    const offers = run && companyId ? offersOfPeriod(db, companyId, run.periodId) : null;
    // Matching is by label. Rewording a label in suggestions.ts makes amounts saved under the old
    // wording look as if they had vanished.
    const offer = offers?.suggestions.find((one) => one.label === label);
    const value = offer && figureText(offer.figure);
    if (value) basis[`${offers?.periodLabel} ${label}`] = value;
  }
  const company = companyId ? requireCompany(db, companyId) : null;
  const isUntaxed = company && corporateTaxExemption(taxedTypeOn(company, localDateIso(nowDate)));
  // For an exempt company no tax rate is entered, so a rate saved earlier reads as gone.
  for (const { label, source } of isUntaxed ? [] : taken.suggestions) {
    if (source.table !== 'legal_parameters') continue;
    const offer = fromLedger(db, localDateIso(nowDate), company?.naceCode ?? null).find(
      (one) => one.label === label,
    );
    const value = offer && figureText(offer.figure);
    if (value) basis[label] = value;
  }
  return basis;
}

/**
 * Picks these two fields out of whichever tool's input was stored; the other keys are ignored.
 */
const takenSchema = z.object({ suggestions: acceptedSuggestionsSchema, dcfCaseId: z.string().nullish() });

type SavedCase = Pick<InvestmentCaseRow, 'companyId' | 'inputJson' | 'basisJson' | 'title'>;

function changeUnder(ctx: Clocked, { companyId, title, ...row }: SavedCase, taken: Taken): string | null {
  const then = storedBasis(row);
  // A case that took nothing from the records has nothing that could change.
  if (!then || !Object.keys(then).length) return null;
  const today = basisOfCase(ctx, companyId, taken);
  return outdatedBy(`"${title}" dosyası`, then, today, 'Dosyayı açıp güncel tutarlarla yeniden kaydedin.');
}

/** Why a saved case no longer stands on the company's records, or another case on which it rests. */
export function outdatedCase(ctx: Clocked, row: SavedCase): string | null {
  // Input that does not fit the schema yields undefined, and the case is then passed over without
  // a message.
  const takenBy = ({ inputJson }: SavedCase) => takenSchema.safeParse(parseJson(inputJson)).data;
  const taken = takenBy(row);
  if (!taken) return null;
  const { dcf, wacc } = casesUnder(ctx.db, row.companyId, taken);
  // The case itself comes first, then the cases it rests on, each against its own basis and
  // company. The first change found is the one reported. The search goes one step down and no
  // further: multiples hear that their DCF's sales fell from 250 to 180.
  for (const one of [row, dcf, wacc]) {
    const its = one && takenBy(one);
    const change = its && changeUnder(ctx, one, its);
    if (change) return change;
  }
  return null;
}
