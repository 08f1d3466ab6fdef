// Saved trials keep their results; those that rest on a loan's records say when these have changed.
import { z } from 'zod';
import { outdatedBy, settledFigures, storedBasis } from '#shared/money/settled.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { DecisionTrialRow } from '../../db/stores/karar/decision-trials.ts';
import { owedBasis } from '../deneme/early-settlement.ts';

const settlementSchema = z.object({ asOf: z.string(), productId: z.string() });

export function trialResultOf(db: Db, row: DecisionTrialRow): unknown {
  const result = parseJson(row.resultJson);
  const then = storedBasis(row);
  const settlement = row.tool === 'erken_kapama' ? settlementSchema.safeParse(result).data : undefined;
  if (!settlement || !then) return result;
  const today = owedBasis(db, settlement.productId, settlement.asOf);
  return settledFigures(
    result,
    outdatedBy(`"${row.title}" denemesi`, then, today, 'Denemeyi forma yükleyip yeniden hesaplayın.'),
  );
}
