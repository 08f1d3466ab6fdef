import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { Db } from '../../db/connection.ts';
import { incentiveTools } from '../araclar/incentive-tools.ts';

/** What a company's technopark, research, patents and exported services take off the earnings of a fiscal year. */
export function* yearReliefs(
  db: Db,
  asked: { companyId: string; periodId: string | null },
  year: number,
  until: string,
): Steps<Decimal> {
  const tools = incentiveTools.get();
  const reliefs = [
    yield* tools.teknokentIstisnasi(db, asked, year, { until }),
    yield* tools.kesinArgeIndirimi(db, asked, year, { until }),
    tools.patentIstisnasi(db, asked, year, until),
    tools.hizmetIhracatiIndirimi(db, asked.companyId, year, until),
  ];
  return reliefs.reduce((sum, one) => sum.plus(one?.value ?? ZERO), ZERO);
}

/**
 * What a technopark and research take off the earnings until the end of a provisional period; none without any. Of all
 * reliefs these alone lower the minimum tax, too.
 */
export function* quarterReliefs(
  db: Db,
  asked: { companyId: string; periodId: string | null },
  year: number,
  until: string,
): Steps<Decimal> {
  const tools = incentiveTools.get();
  const exempt = yield* tools.teknokentIstisnasi(db, asked, year, { until });
  const deducted = yield* tools.kesinArgeIndirimi(db, asked, year, { until });
  return (exempt?.value ?? ZERO).plus(deducted?.value ?? ZERO);
}
