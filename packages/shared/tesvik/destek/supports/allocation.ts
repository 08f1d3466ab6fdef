import { D, type Decimal, ZERO } from '../../../money/decimal.ts';
import { formatMoneyMinor } from '../../../text/display.ts';
import type { CompatRelation } from '../catalogue.ts';
import type { AllocationMode, AllocationSourceKind } from '../support-records.ts';
import { type CompatRule, lookupCompat } from './compat.ts';

/** One support's claim on one source. */
export interface AllocationClaim {
  mode: AllocationMode;
  amountMinor: number | null;
  /** Decimal text: "33.5". */
  percent: string | null;
}

export type ResolvedAllocation =
  { minor: number } | { error: 'tutar_yok' | 'yuzde_gecersiz' | 'kaynak_tutari_yok'; message: string };

const PERCENT = /^\d+(\.\d{1,6})?$/;

/** What the claim comes to in kuruş, rounded by itself; `resolveShare` fits it to the claims beside it. */
export function resolveAllocation(
  { mode, amountMinor, percent }: AllocationClaim,
  { totalMinor }: { totalMinor: number | null },
): ResolvedAllocation {
  if (mode === 'tutar')
    return amountMinor !== null && Number.isSafeInteger(amountMinor) && amountMinor > 0
      ? { minor: amountMinor }
      : { error: 'tutar_yok', message: 'Tutar ile tahsiste sıfırdan büyük bir tutar girilmelidir.' };
  if (percent === null || !PERCENT.test(percent))
    return {
      error: 'yuzde_gecersiz',
      message: 'Yüzde ile tahsiste 0 ile 100 arasında bir yüzde girilmelidir.',
    };
  const share = D(percent);
  if (share.isZero() || share.greaterThan(100))
    return { error: 'yuzde_gecersiz', message: 'Yüzde sıfırdan büyük ve en çok yüz olmalıdır.' };
  if (totalMinor === null)
    return {
      error: 'kaynak_tutari_yok',
      message: 'Hesaplanamadı: yüzde tahsisi için kaynağın tutarı girilmemiş; tutar sıfır sayılmadı.',
    };
  return { minor: exactShare(share, totalMinor).toDecimalPlaces(0).toNumber() };
}

const exactShare = (percent: Decimal, totalMinor: number) => percent.times(totalMinor).dividedBy(100);

/** The claims on one source before any rounding; those that can't be resolved add nothing. */
const exactSum = (claims: readonly AllocationClaim[], source: { totalMinor: number | null }): Decimal =>
  claims.reduce((sum, claim) => {
    const resolved = resolveAllocation(claim, source);
    if ('error' in resolved) return sum;
    const { mode, percent } = claim;
    return mode === 'yuzde' && percent !== null && source.totalMinor !== null
      ? sum.plus(exactShare(D(percent), source.totalMinor))
      : sum.plus(resolved.minor);
  }, ZERO);

/**
 * A claim beside those that the source already bears. Shares of up to 100 % always fit, however the kuruş fall: the
 * one that fills the source takes what is left.
 */
export function resolveShare(
  claim: AllocationClaim,
  others: readonly (AllocationClaim & { resolvedMinor: number | null })[],
  source: { totalMinor: number },
): ResolvedAllocation & { leftMinor: number } {
  const resolved = resolveAllocation(claim, source);
  const leftMinor = Math.max(
    0,
    others.reduce((left, { resolvedMinor }) => left - (resolvedMinor ?? 0), source.totalMinor),
  );
  if ('error' in resolved || claim.mode === 'tutar') return { ...resolved, leftMinor };
  const claimed = exactSum([...others, claim], source);
  if (claimed.greaterThan(source.totalMinor)) return { ...resolved, leftMinor };
  const fills = claimed.equals(source.totalMinor);
  return { minor: fills ? leftMinor : Math.min(resolved.minor, leftMinor), leftMinor };
}

/** An expense, an asset, staff time or a revenue of which supports take their shares. */
export interface AllocationSource {
  kind: AllocationSourceKind;
  id: string;
  label: string;
  totalMinor: number | null;
  projectId: string | null;
  partyId: string | null;
  /** How to settle what is found of it, where correcting an allocation isn't all. */
  settledBy?: string | undefined;
}

export interface AllocationSupport {
  id: string;
  label: string;
  /** Of its programme in the catalogue. */
  programCode: string | null;
  projectId: string | null;
  partyId: string | null;
}

export interface AllocationEntry extends AllocationClaim {
  id: string;
  supportId: string;
  sourceKey: string;
}

export const ALLOCATION_SEVERITIES = ['engel', 'uyari', 'bilgi'] as const;
export const ALLOCATION_SEVERITY_LABELS: Readonly<Record<(typeof ALLOCATION_SEVERITIES)[number], string>> = {
  engel: 'Engel',
  uyari: 'Dikkat',
  bilgi: 'Bilgi',
};
export const ALLOCATION_ISSUE_CODES = [
  'kaynak_asimi',
  'tahsis_cozulemedi',
  'kaynak_tutari_yok',
  'birlikte_kullanilamaz',
  'uyumluluk_dogrulanmali',
  'proje_farkli',
  'taraf_farkli',
  'farkli_pay',
] as const;

export interface AllocationIssue {
  code: (typeof ALLOCATION_ISSUE_CODES)[number];
  severity: (typeof ALLOCATION_SEVERITIES)[number];
  message: string;
  sourceKey: string;
}

export const sourceKeyOf = ({ kind, id }: { kind: AllocationSourceKind; id: string }): string =>
  `${kind}:${id}`;

/** What the claims on one source come to together, to the kuruş. */
const allocatedMinor = (claims: readonly AllocationClaim[], source: { totalMinor: number | null }): number =>
  exactSum(claims, source).toDecimalPlaces(0).toNumber();

type Found = Omit<AllocationIssue, 'sourceKey'>;

function amountIssues(source: AllocationSource, entries: readonly AllocationEntry[]): Found[] {
  const { label, totalMinor } = source;
  if (totalMinor === null)
    return [
      {
        code: 'kaynak_tutari_yok',
        severity: 'uyari',
        message: `${label}: Kaynağın tutarı girilmemiş; tahsislerin kaynağı aşıp aşmadığı denetlenemedi.`,
      },
    ];
  const unresolved = entries.flatMap((entry): Found[] => {
    const resolved = resolveAllocation(entry, source);
    return 'error' in resolved
      ? [{ code: 'tahsis_cozulemedi', severity: 'uyari', message: `${label}: ${resolved.message}` }]
      : [];
  });
  const allocated = allocatedMinor(entries, source);
  if (allocated <= totalMinor) return unresolved;
  const [claimed, total, excess] = [allocated, totalMinor, allocated - totalMinor].map((minor) =>
    formatMoneyMinor(minor),
  );
  return [
    ...unresolved,
    {
      code: 'kaynak_asimi',
      severity: 'engel',
      message: `${label}: Tahsislerin toplamı ${claimed}, kaynağın tutarı ${total}; ${excess} fazla tahsis edilmiş.`,
    },
  ];
}

/** What it means that two supports whose programmes stand so to each other share a source. */
const SHARED_SOURCE: Readonly<Record<CompatRelation, Pick<Found, 'code' | 'severity'> | null>> = {
  birlikte_kullanilamaz: { code: 'birlikte_kullanilamaz', severity: 'engel' },
  dogrulanmali: { code: 'uyumluluk_dogrulanmali', severity: 'uyari' },
  farkli_gider_pay_donem: { code: 'farkli_pay', severity: 'bilgi' },
  birlikte_kullanilabilir: null,
};

function pairIssues(
  { label }: AllocationSource,
  supports: readonly AllocationSupport[],
  rules: readonly CompatRule[],
): Found[] {
  return supports.flatMap((first, index) =>
    supports.slice(index + 1).flatMap((second) => {
      if (first.programCode !== null && first.programCode === second.programCode) return [];
      const { relation, message } = lookupCompat(rules, first.programCode, second.programCode);
      const meaning = SHARED_SOURCE[relation];
      return meaning
        ? { ...meaning, message: `${label}: "${first.label}" ve "${second.label}". ${message}` }
        : [];
    }),
  );
}

/** In a project of several parties each has its own supports and its own expenses. */
const partyIssues = ({ label, partyId }: AllocationSource, supports: readonly AllocationSupport[]): Found[] =>
  supports
    .filter((support) => partyId !== null && support.partyId !== null && support.partyId !== partyId)
    .map((support) => ({
      code: 'taraf_farkli',
      severity: 'uyari',
      message: `${label}: "${support.label}" başka bir proje tarafının desteğidir.`,
    }));

/** A support is granted for the expenses of its own project. */
const projectIssues = (
  { label, projectId }: AllocationSource,
  supports: readonly AllocationSupport[],
): Found[] =>
  supports
    .filter((support) => projectId !== null && support.projectId !== null && support.projectId !== projectId)
    .map((support) => ({
      code: 'proje_farkli',
      severity: 'uyari',
      message: `${label}: "${support.label}" başka bir projenin desteğidir; tahsisi arşive alın ya da desteğin projesini düzeltin.`,
    }));

/** Whether each source covers its allocations, and whether the supports that share it may do so. */
export function checkAllocations(
  sources: readonly AllocationSource[],
  supports: readonly AllocationSupport[],
  entries: readonly AllocationEntry[],
  rules: readonly CompatRule[],
): { issues: AllocationIssue[] } {
  const bySource = Map.groupBy(entries, ({ sourceKey }) => sourceKey);
  const supportById = new Map(supports.map((support) => [support.id, support]));
  const issues = sources.flatMap((source) => {
    const sourceKey = sourceKeyOf(source);
    const claims = bySource.get(sourceKey);
    if (!claims) return [];
    const sharing = [...new Set(claims.map(({ supportId }) => supportId))].flatMap(
      (id) => supportById.get(id) ?? [],
    );
    return [
      ...amountIssues(source, claims),
      ...pairIssues(source, sharing, rules),
      ...projectIssues(source, sharing),
      ...partyIssues(source, sharing),
    ].map((found) => ({
      ...found,
      message: source.settledBy ? `${found.message} ${source.settledBy}` : found.message,
      sourceKey,
    }));
  });
  return { issues };
}
