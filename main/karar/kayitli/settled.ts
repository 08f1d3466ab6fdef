// Saved trials keep their results; an early settlement says when the loan's records have changed or the offer has ended.
import { z } from 'zod';
import { outdatedBy, settledFigures, storedBasis } from '#shared/money/settled.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { DecisionTrialRow } from '../../db/stores/karar/decision-trials.ts';
import { owedBasis } from '../deneme/early-settlement.ts';

/**
 * Just the two members needed to look up the loan's basis again; a result lacking either is
 * returned as stored.
 */
const settlementSchema = z.object({ asOf: z.string(), productId: z.string() });

/**
 * ISO dates compare correctly as text. The last day still counts: an offer valid until 2026-01-30
 * has ended from 2026-01-31 on.
 */
const endedOffer = ({ title, validUntil }: DecisionTrialRow, today: string): string | null =>
  validUntil && validUntil < today
    ? `"${title}" denemesindeki kapama teklifi ${formatDateTR(validUntil)} gününe kadar geçerliydi; bankadan güncel kapama tutarını alın.`
    : null;

export function trialResultOf(db: Db, row: DecisionTrialRow, today: string): unknown {
  const result = parseJson(row.resultJson);
  const then = storedBasis(row);
  const settlement = row.tool === 'erken_kapama' ? settlementSchema.safeParse(result).data : undefined;
  // Other tools, and settlements without a stored basis, have nothing to compare and leave here
  // unchanged.
  if (!settlement || !then) return result;
  const now = owedBasis(db, settlement.productId, settlement.asOf);
  if (!now) return result;
  const renew = 'Denemeyi forma yükleyip yeniden hesaplayın.';
  // One message is passed on at most: changed loan records come first, and the ended offer is
  // looked at only when outdatedBy gives none.
  return settledFigures(
    result,
    outdatedBy(`"${row.title}" denemesi`, then, now, renew) ?? endedOffer(row, today),
  );
}
