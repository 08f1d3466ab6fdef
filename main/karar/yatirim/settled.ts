// What a saved case took from the company's own records, and what they give today.
import { z } from 'zod';
import { type AcceptedSuggestion, acceptedSuggestionsSchema } from '#shared/karar/yatirim/analysis/inputs.ts';
import { dcfResultSchema } from '#shared/karar/yatirim/analysis/results.ts';
import { type Basis, outdatedBy, storedBasis } from '#shared/money/settled.ts';
import { formatMoney } from '#shared/text/display.ts';
import { figureText } from '#shared/text/unit-text.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { investmentCases } from '../../db/schema/index.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import type { InvestmentCaseRow } from '../../db/stores/karar/investment-cases.ts';
import { stored } from '../kayitli/stored.ts';
import { offersOfPeriod } from './suggestions.ts';

interface Taken {
  suggestions: readonly AcceptedSuggestion[];
  /** The saved valuation beside which multiples stand. */
  dcfCaseId?: string | null | undefined;
}

/** The amounts that were accepted from an analysis, as the latest one of the same period gives them. */
export function basisOfCase(db: Db, companyId: string | null, { suggestions, dcfCaseId }: Taken): Basis {
  const basis: Record<string, string> = {};
  const dcf = dcfCaseId ? findById({ db }, investmentCases, dcfCaseId) : undefined;
  const equity = dcf?.status === 'aktif' && stored(dcfResultSchema, dcf.resultJson)?.equityValue.value;
  if (dcf && equity) basis['DCF dosyasındaki özkaynak değeri'] = formatMoney(equity, dcf.currency);
  for (const { label, source } of companyId ? suggestions : []) {
    const run = source.table === 'analysis_runs' ? completedRunRef(db, source.id) : undefined;
    const offers = run && companyId ? offersOfPeriod(db, companyId, run.periodId) : null;
    const offer = offers?.suggestions.find((one) => one.label === label);
    const value = offer && figureText(offer.figure);
    if (value) basis[`${offers?.periodLabel} ${label}`] = value;
  }
  return basis;
}

const takenSchema = z.object({ suggestions: acceptedSuggestionsSchema, dcfCaseId: z.string().nullish() });

/** Why a saved case no longer stands on the company's records. */
export function outdatedCase(
  db: Db,
  row: Pick<InvestmentCaseRow, 'companyId' | 'inputJson' | 'basisJson' | 'title'>,
): string | null {
  const then = storedBasis(row);
  if (!then || !Object.keys(then).length) return null;
  const taken = takenSchema.safeParse(parseJson(row.inputJson)).data;
  if (!taken) return null;
  const today = basisOfCase(db, row.companyId, taken);
  return outdatedBy(
    `"${row.title}" dosyası`,
    then,
    today,
    'Dosyayı açıp güncel tutarlarla yeniden kaydedin.',
  );
}
