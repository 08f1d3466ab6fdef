// Where an investment under a certificate stands: how much of it is done, what it has earned and what is left.

import { combineRatio } from '../../../money/combine.ts';
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatMoneyMinor, formatPercent, formatTRY } from '../../../text/display.ts';
import { sifirAlti } from '../../../vergi/hesap/arithmetic.ts';
import { yuzdeMetni } from '../../../vergi/hesap/texts.ts';
import type { CertificateStatus, PoolBasis } from '../../../vergi/tesvik/certificates.ts';
import { classifyDeadline, daysLeftFigure, deadlinePhrase } from '../deadline.ts';
import { extraNote, type ManufacturingExtra } from './manufacturing.ts';
import {
  certificateSource,
  type SpendingRecord,
  type SpendingSummary,
  summarizeSpendings,
} from './spendings.ts';

/**
 * The order runs from mildest to worst, and worstOf depends on it: a new level has to be put in by
 * its severity, not at the end.
 */
export const INCENTIVE_LEVELS = ['iyi', 'dikkat', 'risk'] as const;
export type IncentiveLevel = (typeof INCENTIVE_LEVELS)[number];

/** What earlier years and events have made of the contribution. */
export interface PastUse {
  /** Added by revaluation since the investment's completion. */
  raised: Decimal;
  /** Left unused although there were earnings. */
  lost: Decimal;
  /** Why nothing of it may be used any more. */
  ended: string | null;
  /** Nobody needs to extend or complete the certificate. */
  settled: boolean;
  /** Why what is left may be more. */
  unsure: readonly string[];
  /** Why more or less of it may be left than the records give. */
  doubt?: string | null;
}

/** The contribution arises from all that was spent under the certificate, by whomever. */
export const ALL_SPENDING =
  'Önceki yılların harcamalarını da girin; belgeyi devraldıysanız önceki sahibininkileri de. Yıllık toplamları yeter.';

/**
 * Amounts are Decimals in lira, save for `repeated`, which is in kuruş. The contribution rate is a
 * fraction: it multiplies the investment as it stands, so 0.5 means half.
 */
export interface CertificateEvaluationInput {
  id: string;
  certificateNo: string;
  startDate: string | null;
  /**
   * Without it no days are counted, so no comment on the deadline arises either.
   */
  endDate: string | null;
  status: CertificateStatus;
  investment: Decimal;
  contributionRate: Decimal;
  discountRate: Decimal;
  /** Used before the program kept the ledger. */
  carriedUse: Decimal;
  /**
   * Added to `carriedUse` without any check for overlap, so a use must stand in only one of the
   * two.
   */
  ledgerUse: Decimal;
  /**
   * Nothing here filters by date: the caller has to leave out what lies after `asOf` and pass it
   * as `laterTaxBasis`. Spendings without tags stay in the total but count as excluded.
   */
  spendings: readonly SpendingRecord[];
  /** What was spent for the tax reduction after the day up to which `spendings` reach. */
  laterTaxBasis?: Decimal | undefined;
  /** Spendings that look like another one, in kuruş. */
  repeated?: { count: number; amountMinor: number } | undefined;
  /** What manufacturers' outlays earn beside the certificate's rate. */
  extra?: ManufacturingExtra | null | undefined;
  past?: PastUse | undefined;
  /** Why nothing can be earned by the day, whatever is planned. */
  notBegun?: string | null | undefined;
  /**
   * The clock is never read here; days left and the texts go by this day.
   */
  asOf: string;
}

export interface CertificateEvaluation {
  spendingTotal: Figure;
  eligibleSpending: Figure;
  taxBasisSpending: Figure;
  excludedSpending: Figure;
  realization: Figure;
  contributionPool: Figure;
  poolBasis: PoolBasis;
  used: Figure;
  /**
   * Missing, not zero, where the pool itself is unknown.
   */
  remaining: Figure;
  daysLeft: Figure;
  level: IncentiveLevel;
  comments: string[];
}

interface Comment {
  level: IncentiveLevel;
  text: string;
}

/**
 * findLast searches from the worst level down, so one 'dikkat' among several 'iyi' gives 'dikkat'.
 * Without comments the result is 'iyi'.
 */
const worstOf = (comments: readonly Comment[]): IncentiveLevel =>
  INCENTIVE_LEVELS.findLast((level) => comments.some((comment) => comment.level === level)) ?? 'iyi';

type PoolInput = Pick<
  CertificateEvaluationInput,
  'id' | 'certificateNo' | 'investment' | 'contributionRate' | 'laterTaxBasis' | 'extra' | 'notBegun'
>;

/** Spending above the certificate's amount earns nothing until a revision raises that amount. */
const excessOf = (investment: Decimal, taxBasis: Decimal): Decimal =>
  investment.greaterThan(0) ? sifirAlti(taxBasis.minus(investment)) : ZERO;

const excessText = (excess: Decimal) =>
  `Vergi indirimine esas harcama belgedeki yatırım tutarını ${formatTRY(excess)} aşıyor; aşan kısım belge revize edilmeden katkı doğurmaz.`;

/** The contribution of the whole investment, of which other income may use a share; none without an amount. */
export const totalContributionOf = ({
  investment,
  contributionRate,
}: Pick<PoolInput, 'investment' | 'contributionRate'>): Decimal | null =>
  investment.greaterThan(0) ? toMoney(investment.times(contributionRate)) : null;

/**
 * The part above the investment is cut off before the rate applies: with an investment of 1,000, a
 * rate of 0.5 and 1,200 spent, 200 is excess and 1,000 × 0.5 = 500 is earned. An extra is added on
 * top only when it is sure; an unsure one stays out of the amount. Where the certificate has no
 * amount, nothing is cut off.
 */
export const earnedContribution = (
  { investment, contributionRate, extra }: Pick<PoolInput, 'investment' | 'contributionRate' | 'extra'>,
  taxBasis: Decimal,
): Decimal =>
  toMoney(taxBasis.minus(excessOf(investment, taxBasis)).times(contributionRate)).plus(
    extra?.isSure ? extra.contribution : 0,
  );

/** The contribution to the investment: of what was spent, else of what the certificate plans. */
export function contributionPoolOf(
  certificate: PoolInput,
  { hasTaxBasis, lostTaxBasis, taxBasis }: Pick<SpendingSummary, 'hasTaxBasis' | 'lostTaxBasis' | 'taxBasis'>,
): { pool: Figure; basis: PoolBasis } {
  const { investment, contributionRate, laterTaxBasis, extra } = certificate;
  const source = certificateSource(certificate);
  const rate = yuzdeMetni(contributionRate);
  // A Decimal of zero is an object and so truthy; only a missing value fails the first test.
  // Spending that was lost or lies ahead also leads here, which gives a pool without that spending
  // instead of falling back to the plan: whoever has begun to enter spendings must not be shown
  // the planned contribution as theirs.
  if (taxBasis.value && (hasTaxBasis || lostTaxBasis || laterTaxBasis?.greaterThan(0))) {
    // Needed for the note only; earnedContribution takes the excess off by itself.
    const excess = excessOf(investment, taxBasis.value);
    return {
      basis: 'hak_edilen',
      pool: figure(earnedContribution(certificate, taxBasis.value), taxBasis.sources, {
        unit: 'para',
        status: extra && !extra.isSure ? 'tahmini' : taxBasis.status,
        note: [
          `Vergi indirimine esas harcama ${formatTRY(taxBasis.value.minus(excess))} × katkı oranı ${rate}.`,
          ...(extra ? [extraNote(extra)] : []),
          ...(excess.isZero() ? [] : [excessText(excess)]),
          ...(taxBasis.note ? [taxBasis.note] : []),
        ].join(' '),
      }),
    };
  }
  // Comes after the branch for spendings, so recorded ones win, and before the plan, so a
  // certificate that can't earn yet gets zero and not its planned contribution.
  if (certificate.notBegun)
    return {
      basis: 'hak_edilen',
      pool: figure(ZERO, [source], { unit: 'para', note: certificate.notBegun }),
    };
  // Neither spendings nor an amount to plan from: the pool is left without a value, and commentsOf
  // shows this note as a comment.
  if (investment.lessThanOrEqualTo(0))
    return {
      basis: 'bilinmiyor',
      pool: missing(
        'Belgede yatırım tutarı, kayıtlarda da vergi indirimine esas harcama yok.',
        [source],
        ['Yatırım tutarı'],
        'para',
      ),
    };
  // An estimate from the plan: 1,000 × 0.5 gives 500 before anything is spent. The manufacturers'
  // extra is not in it, since that arises from outlays.
  return {
    basis: 'planlanan',
    pool: figure(toMoney(investment.times(contributionRate)), [source], {
      unit: 'para',
      status: 'tahmini',
      note: `Vergi indirimine esas harcama girilmediği için belgedeki tutardan hesaplandı: ${formatTRY(investment)} × katkı oranı ${rate}. Hak, harcama yapıldıkça doğar; henüz harcama yoksa katkı kullanılamaz.`,
    }),
  };
}

/** Why what is used of it may not be right after all. */
export const contributionDoubt = ({ status, note }: Figure): string | undefined =>
  status === 'kesin' ? undefined : note;

/**
 * A pool of 500 with 50 raised and 20 lost gives 530. Uses are not taken off yet; the caller does
 * that.
 */
const entitledTo = (pool: Decimal, past: PastUse | undefined): Decimal =>
  past ? pool.plus(past.raised).minus(past.lost) : pool;

/**
 * Parts that don't apply come out as false or undefined and are filtered away. If none is left,
 * the empty text becomes undefined, so that no blank note arises.
 */
const changeText = (past: PastUse | undefined): string | undefined =>
  [
    past?.raised.greaterThan(0) && `Yeniden değerlemeyle ${formatTRY(past.raised)} arttı.`,
    past?.lost.greaterThan(0) && `Kazanç varken kullanılmayan ${formatTRY(past.lost)} düşüldü.`,
    ...(past?.unsure ?? []),
  ]
    .filter(Boolean)
    .join(' ') || undefined;

/**
 * Sums up the spendings, derives the pool from them, takes the uses off and words the comments
 * last, because these compare all the earlier results. Nothing is stored; the same input gives the
 * same evaluation.
 */
export function evaluateCertificate(input: CertificateEvaluationInput): CertificateEvaluation {
  const { investment, carriedUse, ledgerUse, spendings, endDate, asOf, past } = input;
  const certificate = certificateSource(input);
  const summary = summarizeSpendings(input, spendings);
  const { repeated } = input;
  // Possible repeats make a sum uncertain but don't change it. Only a 'kesin' figure is touched,
  // so a figure that is already an estimate keeps its own note.
  const whole = (total: Figure): Figure =>
    repeated && total.status === 'kesin'
      ? { ...total, status: 'tahmini', note: repeatedText(repeated) }
      : total;
  const { pool: earned, basis } = contributionPoolOf(input, summary);
  const { doubt } = past ?? {};
  // The doubt lowers the status and leaves the amount alone. `remaining` takes its status from
  // this pool, so the doubt has to be worked in first.
  const pool: Figure =
    doubt && earned.status === 'kesin'
      ? { ...earned, status: 'tahmini', note: `${earned.note} ${doubt}` }
      : earned;
  const use = carriedUse.plus(ledgerUse);
  // Both parts are listed as sources, so that a sum of 150 can be traced to 100 entered by hand
  // and 50 from the ledger.
  const used = figure(
    use,
    [
      src('kayit', input.id, `Belgeye girilen önceki kullanım (${input.certificateNo})`, {
        amount: carriedUse,
        table: 'incentive_certificates',
      }),
      src('hesap', 'katki-defteri', 'Katkı Kullanım Defteri', {
        amount: ledgerUse,
        table: 'contribution_uses',
      }),
    ],
    { unit: 'para' },
  );
  // The test is for a missing value: a pool of zero still gives a figure. From 530 after past
  // changes and 150 used, 380 is left. Once the right has ended nothing is left, whatever the sum
  // says, and the reason replaces the other notes.
  const remaining = pool.value
    ? figure(
        past?.ended ? ZERO : sifirAlti(entitledTo(pool.value, past).minus(use)),
        [...pool.sources, ...used.sources],
        {
          unit: 'para',
          status: past?.unsure.length && pool.status === 'kesin' ? 'tahmini' : pool.status,
          note:
            past?.ended ??
            ([changeText(past), doubt, summary.taxBasis.note].filter(Boolean).join(' ') || undefined),
        },
      )
    : missing('Katkı havuzu bilinmediği için kalan katkı hesaplanamadı.', pool.sources, pool.missing, 'para');
  const planned = figure(investment, [certificate], { unit: 'para' });
  // Measured by spendings that any support counts, not just by those for the tax reduction.
  const realization = combineRatio(summary.eligible, planned, 'yuzde', 'Gerçekleşme');
  const daysLeft = daysLeftFigure(endDate, asOf, 'Teşvik belgesi');
  // The level and the texts are both taken from this one list, so they can't contradict each
  // other.
  const comments = commentsOf(input, { ...summary, pool, basis, use, realization, daysLeft });
  return {
    spendingTotal: whole(summary.total),
    eligibleSpending: summary.eligible,
    taxBasisSpending: summary.taxBasis,
    excludedSpending: summary.excludedCount ? whole(summary.excluded) : summary.excluded,
    realization,
    contributionPool: pool,
    poolBasis: basis,
    used,
    remaining,
    daysLeft,
    level: worstOf(comments),
    comments: comments.map(({ text }) => text),
  };
}

/**
 * Serves both as the note of the uncertain sums and as a comment.
 */
const repeatedText = ({ count, amountMinor }: NonNullable<CertificateEvaluationInput['repeated']>) =>
  `${count} harcama (${formatMoneyMinor(amountMinor)}) başka bir harcamayla aynı günü, türü, tutarı ve açıklamayı taşıyor; iki kez yazıldıysa birini arşive alın, yoksa katkı fazla hesaplanır.`;

/**
 * The results that commentsOf compares, handed over so that it doesn't work them out a second
 * time.
 */
interface Found {
  taxBasis: Figure;
  excluded: Figure;
  excludedCount: number;
  pool: Figure;
  basis: PoolBasis;
  use: Decimal;
  realization: Figure;
  daysLeft: Figure;
}

function commentsOf(
  { status, investment, carriedUse, past, laterTaxBasis, repeated, asOf }: CertificateEvaluationInput,
  { taxBasis, excluded, excludedCount, pool, basis, use, realization, daysLeft }: Found,
): Comment[] {
  // Undefined where the end date is missing or unreadable; the next check then treats the deadline
  // as far off.
  const days = daysLeft.value?.toNumber();
  const excess = excessOf(investment, taxBasis.value ?? ZERO);
  // Only an active certificate that somebody still has to extend or complete gets a warning. With
  // limits of 30 and 90 days, 20 days left is a 'risk', 60 is 'dikkat' and 120 gives no comment.
  const deadline =
    days === undefined || status !== 'aktif' || past?.settled ? 'uzak' : classifyDeadline(days);
  // The order here is the order in which the comments are shown. The first check adds what
  // revaluation raised but leaves out what was lost: with a pool of 500 and 50 raised, a use of
  // 550 passes and 551 is a 'risk'.
  const comments: (Comment | false)[] = [
    Boolean(pool.value?.plus(past?.raised ?? 0).lessThan(use)) && {
      level: 'risk',
      text: `Kullanılan katkı ${formatTRY(use)}, katkı havuzunu (${formatTRY(pool.value)}) aşıyor; harcamaları ve kullanım kayıtlarını kontrol edin.${carriedUse.greaterThan(0) && !past?.doubt ? ` ${ALL_SPENDING}` : ''}`,
    },
    Boolean(past?.doubt) && { level: 'dikkat', text: past?.doubt ?? '' },
    deadline !== 'uzak' && {
      level: deadline === 'kritik' ? 'risk' : 'dikkat',
      text: `Belge süresi ${deadlinePhrase(days ?? 0)}; tamamlama vizesi ya da süre uzatımı başvurusunu kontrol edin.`,
    },
    excess.greaterThan(0) && { level: 'dikkat', text: excessText(excess) },
    Boolean(laterTaxBasis?.greaterThan(0)) && {
      level: 'dikkat',
      text: `${formatDateTR(asOf)} sonrasına yazılan ${formatTRY(laterTaxBasis)} harcama henüz sayılmadı; günü gelince katkı doğurur.`,
    },
    repeated !== undefined && {
      level: 'dikkat',
      text: repeatedText(repeated),
    },
    excludedCount > 0 && {
      level: 'dikkat',
      text: `${excludedCount} harcama (${formatTRY(excluded.value)}) hiçbir desteğe esas alınmıyor.`,
    },
    basis === 'planlanan' && {
      level: 'iyi',
      text: 'Katkı havuzu belgedeki planlanan tutardan alındı; harcamaları girdikçe hak edilen tutar hesaplanır.',
    },
    basis === 'bilinmiyor' && { level: 'dikkat', text: pool.note ?? '' },
    realization.value !== null && {
      level: 'iyi',
      text: `Yatırımın ${formatPercent(realization.value)} kadarı gerçekleşti.`,
    },
  ];
  // Drops false and nothing else, which is why conditions that may be undefined are wrapped in
  // Boolean above.
  return comments.filter((comment) => comment !== false);
}
