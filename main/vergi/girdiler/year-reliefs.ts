import type { QuarterReliefs } from '#shared/beyanname/estimates/provisional-tax.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { NOT_DEDUCTIBLE_SINCE, YEARS_OF_LOSS } from '#shared/vergi/past-losses.ts';
import type { Db } from '../../db/connection.ts';
import { namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { incentiveTools } from '../araclar/incentive-tools.ts';
import { declaredTaxes } from './declared.ts';

const added = (...reliefs: readonly (Figure | null)[]): Decimal =>
  reliefs.reduce((sum, one) => sum.plus(one?.value ?? ZERO), ZERO);

/** What a company's records add to the earnings of a fiscal year until a day, and take off them. */
export function* quarterReliefs(
  db: Db,
  asked: { companyId: string; periodId: string | null },
  year: number,
  until: string,
): Steps<QuarterReliefs> {
  const tools = incentiveTools.get();
  return {
    lostInZone: added(yield* tools.teknokentZarari(db, asked, year, until)),
    ofMinimumToo: added(
      yield* tools.teknokentIstisnasi(db, asked, year, { until }),
      yield* tools.kesinArgeIndirimi(db, asked, year, { until }),
    ),
    ofOrdinaryTax: added(
      tools.patentIstisnasi(db, asked, year, until),
      tools.hizmetIhracatiIndirimi(db, asked.companyId, year, until),
      tools.yatirimciIndirimi(db, asked, year, until),
    ),
    pastLosses: yield* declaredLosses(db, { ...asked, year }),
  };
}

/** What a corporation's returns leave of its losses before a year; nothing where one since then is missing. */
function* declaredLosses(
  db: Db,
  asked: { companyId: string; periodId: string | null; year: number },
): Steps<Decimal> {
  const { zarar } = declaredTaxes.get();
  if (!zarar(db, asked, new Map(), [])) return ZERO;
  const left = zarar(db, asked, yield* exemptBefore(db, asked.companyId, asked.year), [])?.figure;
  const isTold = left?.missing?.every((one) => one === NOT_DEDUCTIBLE_SINCE) ?? true;
  return isTold ? added(left ?? null) : ZERO;
}

/** What incentives take off a year's earnings, all of them together. */
export function* yearReliefs(...asked: Parameters<typeof quarterReliefs>): Steps<Decimal> {
  const { lostInZone, ofMinimumToo, ofOrdinaryTax } = yield* quarterReliefs(...asked);
  return ofMinimumToo.plus(ofOrdinaryTax).minus(lostInZone);
}

/**
 * What technoparks and patents have exempted in the years whose losses and profits may still tell on one: less than
 * nothing where the exempt activity lost.
 */
export function* exemptBefore(db: Db, companyId: string, yil: number): Steps<ReadonlyMap<number, number>> {
  const { teknokentIstisnasi, teknokentZarari, patentIstisnasi } = incentiveTools.get();
  const asked = { companyId, periodId: null };
  const exempt = new Map<number, number>();
  for (let of = yil - 2 * YEARS_OF_LOSS; of < yil; of++) {
    const { endDate: until } = namedFiscalYear(db, companyId, of);
    const minorOf = (one: Figure | null) => (one?.value ? decimalToMinor(one.value) : 0);
    const zone = minorOf(yield* teknokentIstisnasi(db, asked, of, { until }));
    const lost = minorOf(yield* teknokentZarari(db, asked, of, until));
    exempt.set(of, zone - lost + minorOf(patentIstisnasi(db, asked, of)));
  }
  return exempt;
}
