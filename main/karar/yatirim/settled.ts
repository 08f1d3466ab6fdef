// What a saved case took from the company's own records, and what they give today.
import { z } from 'zod';
import { type AcceptedSuggestion, acceptedSuggestionsSchema } from '#shared/karar/yatirim/analysis/inputs.ts';
import { type Basis, outdatedBy, storedBasis } from '#shared/money/settled.ts';
import { figureText } from '#shared/text/unit-text.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import type { InvestmentCaseRow } from '../../db/stores/karar/investment-cases.ts';
import { offersOfPeriod } from './suggestions.ts';

interface Taken {
  suggestions: readonly AcceptedSuggestion[];
}

/** The amounts that were accepted from an analysis, as the latest one of the same period gives them. */
export function basisOfCase(db: Db, companyId: string | null, { suggestions }: Taken): Basis {
  const basis: Record<string, string> = {};
  for (const { label, source } of companyId ? suggestions : []) {
    const run = source.table === 'analysis_runs' ? completedRunRef(db, source.id) : undefined;
    const offers = run && companyId ? offersOfPeriod(db, companyId, run.periodId) : null;
    const offer = offers?.suggestions.find((one) => one.label === label);
    const value = offer && figureText(offer.figure);
    if (value) basis[`${offers?.periodLabel} ${label}`] = value;
  }
  return basis;
}

const acceptedSchema = z.object({ suggestions: acceptedSuggestionsSchema });

/** Why a saved case no longer stands on the company's records. */
export function outdatedCase(
  db: Db,
  row: Pick<InvestmentCaseRow, 'companyId' | 'inputJson' | 'basisJson' | 'title'>,
): string | null {
  const then = storedBasis(row);
  if (!then || !Object.keys(then).length) return null;
  const taken = acceptedSchema.safeParse(parseJson(row.inputJson)).data;
  if (!taken) return null;
  const today = basisOfCase(db, row.companyId, taken);
  return outdatedBy(`"${row.title}" dosyası`, then, today, 'Önerileri yeniden alıp dosyayı kaydedin.');
}
