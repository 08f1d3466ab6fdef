// The support rate of some programmes falls with the number of projects that a company has had before.

import { D, toRatio } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatDate } from '../../text/dates.ts';
import { valueKey } from '../../text/folding.ts';

/**
 * Finds the rate and cap of a company's next project from the number of projects it had before.
 * resolveTier first asks ruleRefusal whether the rule may be used at all, then has each earlier
 * project judged as counted, skipped or unknown, and looks up the tier for the resulting place.
 * Unknown projects turn that place into a range, and the result depends on whether both ends of
 * the range meet the same tier. Each outcome has the same shape, with the rate and cap as figures
 * that carry either a value or the reason for its absence. Nothing is stored between calls.
 */
export interface PriorProject {
  id: string;
  label: string;
  programCode: string | null;
  contractDate: string | null;
  /** Of the company in that project. */
  role: string | null;
  contracted: boolean;
}

export interface ProgramTier {
  tierNo: number;
  /**
   * Both bounds are inclusive: a tier from 1 to 2 holds for the first and the second project.
   */
  fromCount: number;
  /** Open-ended without it. */
  toCount: number | null;
  rateText: string;
  capMinor: number | null;
}

export interface TierRule {
  versionId: string;
  versionLabel: string;
  /** Calls that opened earlier keep their own rule. */
  appliesFrom: string | null;
  /**
   * Null sets no lower limit; a contract signed on this very day still counts.
   */
  countFromDate: string | null;
  excludedProgramCodes: readonly string[];
  supplierOnlyProgramCodes: readonly string[];
  tiers: readonly ProgramTier[];
  /**
   * When false, no rate is given, however complete the tiers are.
   */
  verified: boolean;
  sourceLabel: string;
}

export type JudgedProject = PriorProject & { reason: string };

export interface PriorCounts {
  counted: readonly PriorProject[];
  skipped: readonly JudgedProject[];
  /** What lacks a date or a role may count or not. */
  unknown: readonly JudgedProject[];
}

export const TIER_STATUSES = ['hesaplandi', 'tahmini', 'belirsiz', 'hesaplanamiyor'] as const;

export interface TierResolution extends PriorCounts {
  status: (typeof TIER_STATUSES)[number];
  reason: string | null;
  /** Which counted project of the company the new one is. */
  ordinal: number | null;
  /**
   * Set while unknown projects remain, for a firm and for a shifting tier alike; ordinal is null
   * then. A refusal leaves both null.
   */
  ordinalRange: { min: number; max: number } | null;
  tier: ProgramTier | null;
  rate: Figure;
  cap: Figure;
}

const NOBODY: PriorCounts = { counted: [], skipped: [], unknown: [] };

/**
 * The counts in extra replace the empty lists, so a refusal after the counting can still show
 * which projects were judged and why. The fixed fields come last and cannot be overridden.
 */
export const refusal = (reason: string, extra: Partial<PriorCounts> = {}): TierResolution => ({
  ...NOBODY,
  ...extra,
  status: 'hesaplanamiyor',
  reason,
  ordinal: null,
  ordinalRange: null,
  tier: null,
  rate: missing(reason, [], ['kademe kuralı'], 'oran'),
  cap: missing(reason, [], ['kademe kuralı'], 'para'),
});

/**
 * The union makes a reason compulsory for the skipped and unknown lists, which is what lets
 * classifyPriorProjects read it without a check.
 */
type Verdict = { list: 'counted' } | { list: 'skipped' | 'unknown'; reason: string };

/**
 * The tests run in order and the first one that applies decides, so the reason shown is that of
 * the first obstacle, not a full list.
 */
function judge(rule: TierRule, { contracted, programCode, role, contractDate }: PriorProject): Verdict {
  const { excludedProgramCodes, supplierOnlyProgramCodes, countFromDate } = rule;
  const skip = (reason: string) => ({ list: 'skipped', reason }) as const;
  const doubt = (reason: string) => ({ list: 'unknown', reason }) as const;
  // Both codes go through valueKey, so they are compared by their keys and not by their raw
  // spelling.
  const isAmong = (codes: readonly string[]) =>
    programCode !== null && codes.some((code) => valueKey(code) === valueKey(programCode));
  if (!contracted) return skip('Sözleşmesi imzalanmamış proje sayıma girmez.');
  if (isAmong(excludedProgramCodes)) return skip(`${programCode} projeleri sayıma dahil değildir.`);
  if (isAmong(supplierOnlyProgramCodes)) {
    // No role leaves the question open, while a known role other than supplier settles it; the two
    // must not be merged.
    if (!role)
      return doubt(
        `${programCode} çağrısında yalnız tedarikçi / sağlayıcı kuruluşun projesi sayılır; şirketin rolü girilmemiş.`,
      );
    if (role !== 'tedarikci')
      return skip(`${programCode} çağrısında şirket tedarikçi olmadığı için proje sayılmaz.`);
  }
  if (!contractDate) return doubt('Sözleşme tarihi girilmemiş; sayıma girip girmediği belirlenemedi.');
  // The dates are compared as text, which gives the right order only for year-first dates with
  // padded months and days, such as 2023-09-30 before 2023-10-01.
  if (countFromDate && contractDate < countFromDate)
    return skip(`Sözleşme tarihi ${formatDate(countFromDate)} öncesinde olduğu için sayıma girmez.`);
  return { list: 'counted' };
}

/**
 * Each project lands in exactly one list, in the order given. Judged ones are copied with their
 * reason; the input objects stay unchanged.
 */
export function classifyPriorProjects(rule: TierRule, priors: readonly PriorProject[]): PriorCounts {
  const counted: PriorProject[] = [];
  const lists = { skipped: [] as JudgedProject[], unknown: [] as JudgedProject[] };
  for (const prior of priors) {
    const verdict = judge(rule, prior);
    if (verdict.list === 'counted') counted.push(prior);
    else lists[verdict.list].push({ ...prior, reason: verdict.reason });
  }
  return { counted, ...lists };
}

/** The first by its place when rows overlap. */
export const tierFor = (tiers: readonly ProgramTier[], ordinal: number): ProgramTier | null =>
  tiers.find(({ fromCount, toCount }) => fromCount <= ordinal && (toCount === null || ordinal <= toCount)) ??
  null;

function ruleRefusal(rule: TierRule | null, opensOn: string | null): string | null {
  if (!rule)
    return 'Bu program için sürümlü bir kademe kuralı katalogda yok; oran hesaplanamıyor. Oranı karar yazısından girin.';
  if (!rule.verified)
    return 'Kademe kuralının kaynağı katalogda doğrulanmış değil (dayanak, belge sürümü ya da özet eksik); oran hesaplanamıyor.';
  if (!rule.tiers.length) return 'Kademe kuralında kademe satırı yok; oran hesaplanamıyor.';
  // With a start date in the rule, a call without an opening date is refused too, since it cannot
  // be shown to fall under the rule. A rule without a start date holds for any call.
  if (rule.appliesFrom && (!opensOn || opensOn < rule.appliesFrom))
    return `Kademe kuralı ${formatDate(rule.appliesFrom)} ve sonrasında açılan çağrılar içindir; bu çağrı için geçerli kural katalogda yok. Eski çağrının oranına yeni kural uygulanmaz.`;
  return null;
}

/** The tier that a company's next project falls into. */
export function resolveTier(
  rule: TierRule | null,
  priors: readonly PriorProject[],
  call: { opensOn: string | null },
): TierResolution {
  const refused = ruleRefusal(rule, call.opensOn);
  if (!rule || refused) return refusal(refused ?? '');
  const counts = classifyPriorProjects(rule, priors);
  const doubts = counts.unknown.length;
  // The new project comes after the counted ones, and each unknown could push it one place
  // further: 2 counted and 1 unknown give a range of 3 to 4.
  const min = counts.counted.length + 1;
  const max = min + doubts;
  const tier = tierFor(rule.tiers, min);
  const last = tierFor(rule.tiers, max);
  if (!tier || !last)
    return refusal(`Proje sırası (${max}) için kademe satırı yok; oran hesaplanamıyor.`, counts);

  const sources = [src('parametre', rule.versionId, rule.sourceLabel)];
  // With tiers 1–2 and 3–5, one counted and one unknown project give places 2 to 3, which meet
  // different tiers, so no rate is shown. Two counted and one unknown give 3 to 4, both in the
  // second tier, and the rate can be estimated.
  if (tier.tierNo !== last.tierNo) {
    const reason = `Sayıma girip girmediği belirsiz ${doubts} proje var; projenin sırası ${min}–${max} arasında ve kademe değişiyor. Önce belirsiz projelerin tarih ve rolünü girin.`;
    return {
      ...counts,
      status: 'belirsiz',
      reason,
      ordinal: null,
      ordinalRange: { min, max },
      tier: null,
      rate: missing(reason, sources, ['belirsiz proje sayımı'], 'oran'),
      cap: missing(reason, sources, ['belirsiz proje sayımı'], 'para'),
    };
  }
  const rate = toRatio(D(tier.rateText));
  const cap =
    tier.capMinor === null
      ? missing('Bu kademe için proje başına tavan kaynakta yok.', sources, ['tavan'], 'para')
      : figure(minorToDecimal(tier.capMinor), sources, { unit: 'para' });
  // Without unknown projects min equals max, so the place is exact and the rate needs no
  // reservation.
  if (!doubts)
    return {
      ...counts,
      status: 'hesaplandi',
      reason: null,
      ordinal: min,
      ordinalRange: null,
      tier,
      rate: figure(rate, sources, { unit: 'oran' }),
      cap,
    };
  const reason = `Sayıma girip girmediği belirsiz ${doubts} proje var; hepsi aynı kademeye düştüğü için oran ön hesap olarak gösterildi.`;
  return {
    ...counts,
    status: 'tahmini',
    reason,
    ordinal: null,
    ordinalRange: { min, max },
    tier,
    rate: estimated(rate, sources, reason, 'oran'),
    cap,
  };
}
