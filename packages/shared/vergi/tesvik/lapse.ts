// What earlier years did to a contribution. What their earnings could have used and didn't is lost under the new regime
// (KVK md. 32/A-1), and the rest rises once the investment is complete (32/A-2).
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { sifirAlti, topla } from '../hesap/arithmetic.ts';
import { tlMetni } from '../hesap/texts.ts';

export interface PastYear {
  year: number;
  /** The contribution that spending had earned by the year's end. */
  earned: Decimal;
  /** The corporate rate less the reduced one; none where the ledger lacks the rate. */
  difference: Decimal | null;
  /** The investment's own earnings; none where nobody entered them or has told them apart. */
  earning: Decimal | null;
  /** By which the year raised what was left: zero up to the year of completion, none where the ledger lacks it. */
  revaluation: Decimal | null;
  /** Before the investment operates it has no earnings that could use anything. */
  idle?: boolean;
}

export interface Lapse {
  lost: { year: number; amount: Decimal }[];
  /** Years with earnings of which it can't be told. */
  unknown: number[];
  /** What revaluation has added. */
  raised: Decimal;
  /** Years whose revaluation rate isn't known. */
  unraised: number[];
}

interface Use {
  year: number;
  source: 'yatirim' | 'diger';
  used: Decimal;
  /** The earnings that got the reduced rate. */
  base: Decimal;
}

/**
 * `years` in their order; `uses` are all active records of the certificate, which may keep what it doesn't use. `raised`
 * is what the years before them have added.
 */
export function lapseOf(
  years: readonly PastYear[],
  uses: readonly Use[],
  carriedUse: Decimal,
  { keepsUnused = false, raised = ZERO }: { keepsUnused?: boolean; raised?: Decimal } = {},
): Lapse {
  const lapse: Lapse = { lost: [], unknown: [], raised, unraised: [] };
  const usedIn = (some: readonly Use[]) => topla(some.map(({ used }) => used));
  const firstRecorded = Math.min(...uses.map((use) => use.year));
  for (const { year, earned, difference, earning, revaluation, idle = false } of years) {
    const usedBefore = carriedUse.plus(usedIn(uses.filter((use) => use.year < year)));
    const opening = sifirAlti(earned.plus(lapse.raised).minus(usedBefore).minus(lostIn(lapse)));
    if (revaluation) lapse.raised = lapse.raised.plus(toMoney(opening.times(revaluation)));
    else if (opening.greaterThan(0)) lapse.unraised.push(year);
    if (keepsUnused || idle) continue;

    const own = uses.filter((use) => use.year === year && use.source === 'yatirim');
    // What was used before the ledger began may have been this year's.
    const isRecorded = carriedUse.isZero() || year >= firstRecorded;
    if (!earning || !difference || !isRecorded) {
      lapse.unknown.push(year);
      continue;
    }
    const gone = carriedUse.plus(usedIn(uses.filter((use) => use.year <= year))).plus(lostIn(lapse));
    // Earnings from production or exports save less than others: what was used tells how much.
    const base = topla(own.map((use) => use.base));
    const saved = base.greaterThan(0) ? usedIn(own).dividedBy(base) : difference;
    const missed = toMoney(sifirAlti(earning.minus(base)).times(saved));
    const amount = Decimal.min(missed, sifirAlti(earned.plus(lapse.raised).minus(gone)));
    if (amount.greaterThan(0)) lapse.lost.push({ year, amount });
  }
  return lapse;
}

export const lostIn = (lapse: Lapse | undefined): Decimal =>
  lapse ? topla(lapse.lost.map(({ amount }) => amount)) : ZERO;

/** The company's losses and deductions may leave less than the investment has earned. */
const BASE_IS_LESS =
  'şirketin matrahı daha fazlasına yetmiyorsa dönem kazancını matraha giren tutar olarak yazın';

const BASIS = 'kazanç varken kullanılmayan katkı sonraki yıllarda kullanılamaz (KVK md. 32/A-1)';

export const lapseWarnings = (certificateNo: string, lapse: Lapse | undefined): string[] => [
  ...(lapse?.lost ?? []).map(
    ({ year, amount }) =>
      `${certificateNo}: ${year} yılının yatırım kazancında kullanılabilecek ${tlMetni(amount)} katkı deftere yazılmadı ve kalan katkıdan düşülür; ${BASIS}. O yılın kullanımı eksik yazıldıysa önce onu tamamlayın; ${BASE_IS_LESS}.`,
  ),
  ...(lapse?.unknown.length
    ? [
        `${certificateNo}: ${lapse.unknown.join(', ')} yılında kullanılmayan katkı kalıp kalmadığı denetlenemedi; ${BASIS}. O yılın kullanımını kontrol edin, yatırım kazancını Katkı Kullanım Defteri’nin Kazanç ve rejim sekmesine yazın.`,
      ]
    : []),
];

/** What to say before a year is saved that leaves contribution unused. */
export function unusedWarning(
  certificateNo: string,
  {
    earning,
    shared,
    difference,
    left,
    used,
  }: { earning: Decimal | null; shared: boolean; difference: Decimal; left: Decimal; used: Decimal },
): string[] {
  const remaining = left.minus(used);
  if (remaining.lessThanOrEqualTo(0)) return [];
  if (!earning || shared)
    return [
      `${certificateNo}: ${tlMetni(remaining)} katkı kullanılmadan kalıyor; ${BASIS}. Yatırımdan elde edilen kazancın tamamını yazdığınızdan emin olun.`,
    ];
  const missed = Decimal.min(toMoney(earning.times(difference)), left).minus(used);
  return missed.greaterThan(0)
    ? [
        `${certificateNo}: yatırımın yıl kazancı ${tlMetni(missed)} katkı daha kullanmaya yetiyor; ${BASIS}. Kaydetmeden önce matrahı kontrol edin; ${BASE_IS_LESS}.`,
      ]
    : [];
}
