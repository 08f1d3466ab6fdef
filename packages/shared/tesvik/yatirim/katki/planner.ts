// What a new record of the contribution ledger would use, or why it can't be written.
import { type Decimal, toMoney, toRatio, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { formatTRY } from '../../../text/display.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import { unusedWarning } from '../../../vergi/tesvik/lapse.ts';
import {
  ESKI_HAK_SINIRI,
  kullanim,
  oncekiDigerNotu,
  sonrakiHarcama,
  ZARARSIZ_TOPLAM,
} from '../../../vergi/tesvik/limits.ts';
import type { KatkiKullanimi } from '../../../vergi/tesvik/use-capping.ts';
import { ALL_SPENDING, contributionDoubt } from '../belge/evaluate.ts';
import { certificateSource } from '../belge/spendings.ts';
import { type IncentiveParameterSet, parameterSource, statusOf } from '../parameters.ts';
import { CONTRIBUTION_SOURCE_LABELS, type ContributionSource } from '../records.ts';
import {
  endedUse,
  entitlementOf,
  GENEL_ORAN_NOTU,
  isBlock,
  type LedgerCertificate,
  type LedgerUse,
  NO_SPECIAL_EARNINGS,
  type PlanBlock,
  reducedRateOf,
  type SpecialEarnings,
  savingsOf,
  usedIn,
} from './entitlement.ts';
import { comparePeriods, isQuarter, periodLabel, periodYear } from './periods.ts';

export interface UsePlanInput {
  period: string;
  source: ContributionSource;
  /** From the start of the year to the end of the period. */
  taxableBase: Decimal;
  /** What of it comes from production and exports; none where nobody has said. */
  special?: SpecialEarnings;
  /** The company's earnings from the source in the same time; none while nobody has entered them. */
  periodEarning: Decimal | null;
  /** The same of the year's later periods: a base that grows now is part of theirs too. */
  laterEarnings?: readonly { period: string; earning: Decimal }[];
  /** Other certificates may have a part in the investment's earnings. */
  earningsShared?: boolean;
  investmentPeriod: boolean;
  certificate: LedgerCertificate;
  /** The active records of the certificate, and of the company's other ones. */
  existing: readonly LedgerUse[];
  otherCertificates: readonly LedgerUse[];
}

export interface UsePlan {
  ok: boolean;
  block: PlanBlock | null;
  used: Figure;
  remainingAfter: Figure;
  reducedRate: Figure;
  /** The year's use from the source, this record included. */
  cumulativeUsed: Figure;
  /** What the base would have saved without the limits. */
  unusable: Figure;
  baseDelta: Figure;
  /** The year's earnings that got the reduced rate, this record included. */
  reducedBase: Figure;
  cappedBy: KatkiKullanimi['sinir'];
  /** The year's first record, or the difference to its earlier ones. */
  kind: 'ilk' | 'fark';
  earningsCheck: 'gerekmez' | 'eksik' | 'uygun';
  warnings: string[];
  message: string;
}

export function blocked(code: string, message: string): UsePlan {
  const unknown = missing(message, [], [], 'para');
  return {
    ok: false,
    block: { code, message },
    used: unknown,
    remainingAfter: unknown,
    reducedRate: missing(message, [], [], 'yuzde'),
    cumulativeUsed: unknown,
    unusable: unknown,
    baseDelta: unknown,
    reducedBase: unknown,
    cappedBy: null,
    kind: 'ilk',
    earningsCheck: 'gerekmez',
    warnings: [],
    message,
  };
}

/** The plan of a certificate whose contribution can't be told; `note` says why. */
export function unknownPoolPlan(note?: string | null): UsePlan {
  const why = note ? ` (${note.replace(/\.$/, '')})` : '';
  return blocked(
    'parametre_eksik',
    `Bu belgenin katkı havuzu hesaplanamadı${why}; havuz bilinmeden katkı kullanımı eklenemez. Belgedeki yatırım tutarını ve katkı oranını kontrol edin.`,
  );
}

/** The year's records of one source: their bases and uses add up to those of its last period. */
export const chainOf = <Use extends Pick<LedgerUse, 'period' | 'source'>>(
  uses: readonly Use[],
  { period, source }: Pick<LedgerUse, 'period' | 'source'>,
): Use[] =>
  uses
    .filter((use) => use.source === source && periodYear(use.period) === periodYear(period))
    .sort((a, b) => comparePeriods(a.period, b.period));

const baseOf = (uses: readonly LedgerUse[]) => topla(uses.map(({ taxableBase }) => taxableBase));

function chainBlock(chain: readonly LedgerUse[], { period, taxableBase }: UsePlanInput): PlanBlock | null {
  const name = periodLabel(period);
  if (chain.some((use) => use.period === period))
    return {
      code: 'donem_kayitli',
      message: `${name} için bu kaynakta zaten bir kullanım kaydı var; önce onu iptal edin.`,
    };
  const later = chain.find((use) => comparePeriods(use.period, period) > 0);
  if (later)
    return {
      code: 'sonraki_donem_var',
      message: `${periodLabel(later.period)} için kayıt var; geçici vergi kayıtları kümülatiftir. ${name} kaydını eklemeden önce sonraki kayıtları iptal edin.`,
    };
  const before = baseOf(chain);
  return taxableBase.lessThan(before)
    ? {
        code: 'matrah_azaldi',
        message: `Matrah yılbaşından dönem sonuna kadar yazılır; önceki kayıtların toplamından (${formatTRY(before)}) düşük olamaz. Kazanç azaldıysa önce yılın son kayıtlarını iptal edin.`,
      }
    : null;
}

/** All certificates together can't claim more than the company has earned, neither now nor by the year's end. */
function earningsBlock(input: UsePlanInput): PlanBlock | null {
  const { period, periodEarning, laterEarnings = [], taxableBase, otherCertificates } = input;
  const others = chainOf(otherCertificates, input);
  for (const { period: until, earning } of [{ period, earning: periodEarning }, ...laterEarnings]) {
    const claimed = taxableBase.plus(baseOf(others.filter((use) => comparePeriods(use.period, until) <= 0)));
    if (earning?.lessThan(claimed))
      return {
        code: 'kazanc_asildi',
        message: `Belgelere yazılan matrahların toplamı (${formatTRY(claimed)}) dönem kazancını (${formatTRY(earning)}) aşıyor. Matrahı ya da dönem kazancını düzeltin.${input.source === 'yatirim' ? ` ${ZARARSIZ_TOPLAM}` : ''}`,
      };
  }
  return null;
}

export function planContributionUse(input: UsePlanInput, parameters: IncentiveParameterSet): UsePlan {
  const { period, source, taxableBase, periodEarning, certificate, existing } = input;
  const pool = certificate.pool;
  if (!pool.value) return unknownPoolPlan(pool.note);
  const refuse = ({ code, message }: PlanBlock) => blocked(code, message);

  const chain = chainOf(existing, input);
  const block = endedUse(certificate, periodYear(period)) ?? chainBlock(chain, input) ?? earningsBlock(input);
  if (block) return refuse(block);
  const right = entitlementOf(certificate, pool.value, existing, input, parameters);
  if (isBlock(right)) return refuse(right);

  const { corporateRate, left, otherLeft, lapses, warnings } = right;
  const { special = NO_SPECIAL_EARNINGS } = input;
  const slices = savingsOf(taxableBase, special, right, parameters);
  if (isBlock(slices)) return refuse(slices);
  const year = kullanim(slices, left, otherLeft);
  const used = year.kullanilan.minus(usedIn(chain));
  // A year whose last months add nothing is still written: its quarters alone don't stand for it.
  const closesYear = used.isZero() && chain.length > 0 && !isQuarter(period);
  if (used.lessThanOrEqualTo(0) && !closesYear)
    return blocked(
      'kullanim_yok',
      left.lessThanOrEqualTo(usedIn(chain))
        ? [
            `${certificate.certificateNo} belgesinin bu dönemde kullanılabilecek katkısı yok; deftere yazılacak bir kullanım yok.`,
            ...sonrakiHarcama(certificate.certificateNo, certificate.laterSpending),
            ...(certificate.carriedUse.greaterThan(pool.value) ? [ALL_SPENDING] : []),
            ...(!lapses && otherLeft?.greaterThan(usedIn(chain)) ? [ESKI_HAK_SINIRI] : []),
          ].join(' ')
        : otherLeft?.lessThanOrEqualTo(usedIn(chain))
          ? `${certificate.certificateNo} belgesinde katkının diğer faaliyet kazancında kullanılabilecek payı bitti; kalanı yatırımın kendi kazancında kullanılır.`
          : 'Bu matrah, yılın önceki kayıtlarına göre yeni bir katkı kullanımı doğurmuyor; deftere yazılacak bir tutar yok.',
    );

  const doubt = contributionDoubt(pool);
  const isEarnedLess = source === 'diger' && !lapses && year.sinir === 'kalan_katki';
  const carriedDoubt = otherLeft
    ? oncekiDigerNotu(
        certificate.certificateNo,
        certificate.carriedUse.minus(certificate.carriedOther ?? 0),
        otherLeft,
        year.kullanilan,
      )
    : [];
  const isSure = right.isSure && !isEarnedLess && !carriedDoubt.length;
  const status = isSure ? statusOf(corporateRate) : 'tahmini';
  const sources: SourceRef[] = [
    src('girdi', 'donem-matrahi', `${periodLabel(period)}: ${CONTRIBUTION_SOURCE_LABELS[source]}`, {
      amount: taxableBase,
    }),
    parameterSource(corporateRate),
    certificateSource(certificate),
    ...chain.map((use) =>
      src('kayit', use.id, `Katkı kullanımı ${use.certificateNo} · ${use.period}`, {
        amount: use.used,
        table: 'contribution_uses',
      }),
    ),
  ];
  const money = (amount: Decimal) => figure(toMoney(amount), sources, { unit: 'para', status });
  // The rest of a certificate that was handed over is the new owner's.
  const remaining = certificate.transferred ? ZERO : left.minus(year.kullanilan);
  const claimed = taxableBase.plus(baseOf(chainOf(input.otherCertificates, input)));
  return {
    ok: true,
    block: null,
    used: money(used),
    remainingAfter: money(remaining),
    reducedRate: figure(toRatio(reducedRateOf(right, slices, certificate)), sources, {
      unit: 'yuzde',
      status: statusOf(corporateRate),
    }),
    cumulativeUsed: money(year.kullanilan),
    unusable: money(year.kullanilamayan),
    baseDelta: figure(taxableBase.minus(baseOf(chain)), sources, { unit: 'para' }),
    reducedBase: money(year.matrah),
    cappedBy: year.sinir,
    kind: chain.length ? 'fark' : 'ilk',
    earningsCheck: periodEarning ? 'uygun' : 'eksik',
    warnings: [
      ...warnings,
      ...(right.higherRate && left.greaterThan(year.kullanilan) ? [right.higherRate] : []),
      ...carriedDoubt,
      // A quarter's rest can still be used by the year's end, and earnings that are all told can use no more.
      ...(lapses && source === 'yatirim' && !isQuarter(period) && !periodEarning?.lessThanOrEqualTo(claimed)
        ? unusedWarning(certificate.certificateNo, {
            earning: periodEarning,
            shared: input.earningsShared ?? false,
            // Its earnings are taxed like those of the base.
            difference: topla(slices.map(({ tutar, fark }) => tutar.times(fark))).dividedBy(taxableBase),
            left,
            used: year.kullanilan,
          })
        : []),
      ...(doubt ? [`${certificate.certificateNo}: ${doubt}`] : []),
      ...(isEarnedLess ? [`${certificate.certificateNo}: ${ESKI_HAK_SINIRI}`] : []),
      ...(special.uretim || special.ihracat ? [] : [GENEL_ORAN_NOTU]),
      ...(periodEarning ? [] : ['Dönem kazancı girilmediği için belgelerin toplam matrahı denetlenemedi.']),
      ...(year.kullanilamayan.greaterThan(ZERO)
        ? [`${formatTRY(year.kullanilamayan)} katkı, sınır nedeniyle bu dönemde kullanılamadı.`]
        : []),
    ],
    message: `${certificate.certificateNo}: ${periodLabel(period)} için ${formatTRY(used)} katkı kullanımı; kalan katkı ${formatTRY(remaining)}.`,
  };
}
