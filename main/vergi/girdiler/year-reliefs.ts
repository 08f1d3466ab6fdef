import type { QuarterReliefs } from '#shared/beyanname/estimates/provisional-tax.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import type { Db } from '../../db/connection.ts';
import { incentiveTools } from '../araclar/incentive-tools.ts';
import { lossesBefore } from './past-losses.ts';

const added = (...reliefs: readonly (Figure | null)[]): Decimal =>
  reliefs.reduce((sum, one) => sum.plus(one?.value ?? ZERO), ZERO);

interface Asked {
  companyId: string;
  periodId: string | null;
}

type OfEarnings = Omit<QuarterReliefs, 'pastLosses' | 'lossesFrom' | 'sparedTax' | 'sparedOfMinimumToo'>;

interface Found {
  zone: Figure | null;
  research: Figure | null;
}

/** What the incentives on record add to the earnings of a fiscal year until a day, and take off them. */
function* incentivesOf(db: Db, asked: Asked, year: number, until: string): Steps<OfEarnings & Found> {
  const tools = incentiveTools.get();
  const lostInZone = yield* tools.teknokentZarari(db, asked, year, until);
  const zone = yield* tools.teknokentIstisnasi(db, asked, year, { until });
  const research = yield* tools.kesinArgeIndirimi(db, asked, year, { until });
  const ofOrdinaryTax = [
    tools.patentIstisnasi(db, asked, year, until),
    tools.hizmetIhracatiIndirimi(db, asked.companyId, year, until),
    tools.yatirimciIndirimi(db, asked, year, until),
  ];
  return {
    lostInZone: added(lostInZone),
    ofMinimumToo: added(zone, research),
    ofOrdinaryTax: added(...ofOrdinaryTax),
    doubts: [lostInZone, zone, research, ...ofOrdinaryTax].flatMap((one) =>
      one?.status === 'kismi' && one.note
        ? `Hesaba katılan istisna ve indirimler kesin değil. ${one.note}`
        : [],
    ),
    zone,
    research,
  };
}

/** What a company's records add to the earnings of a fiscal year until a day, and take off them. */
export function* quarterReliefs(db: Db, asked: Asked, year: number, until: string): Steps<QuarterReliefs> {
  const { label = '', figure = null } = (yield* lossesBefore(db, { ...asked, year })) ?? {};
  const unknown = figure?.missing?.length ? `; bilinmeyen: ${figure.missing.join(', ')}` : '';
  const { zone, research, doubts, ...reliefs } = yield* incentivesOf(db, asked, year, until);
  // Nobody has finalised them yet: the tax is that without them.
  const { arge, teknokent, ...others } = incentiveTools.get().acikIndirimler(db, asked, year, until);
  const open = [!research && arge, !zone && teknokent, ...Object.values(others)].filter(
    (text) => typeof text === 'string',
  );
  const { eski, yeni } = incentiveTools.get().yilinKatkisi(db, asked.companyId, year, until);
  const spared = [eski, yeni].flatMap((one) => (one && one.status !== 'kesin' && one.note) || []);
  return {
    ...reliefs,
    sparedTax: added(eski, yeni),
    sparedOfMinimumToo: added(eski),
    doubts: [...doubts, ...open, ...spared],
    pastLosses: added(figure),
    lossesFrom: `${label}${unknown}`,
  };
}

/** What incentives take off a year's earnings, all of them together. */
export function* yearReliefs(...asked: Parameters<typeof incentivesOf>): Steps<Decimal> {
  const { lostInZone, ofMinimumToo, ofOrdinaryTax } = yield* incentivesOf(...asked);
  return ofMinimumToo.plus(ofOrdinaryTax).minus(lostInZone);
}
