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
