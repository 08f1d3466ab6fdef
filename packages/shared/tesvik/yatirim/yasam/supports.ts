// A certificate's supports from their estimate to their collection, and spendings that two of them count.
import { Decimal } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing, partial } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { formatTRY } from '../../../text/display.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import { SUPPORT_AMOUNT_LABELS } from '../../veri/support-amounts.ts';
import type { SpendingRecord } from '../belge/spendings.ts';
import { DECISION_BASIS } from '../definitions.ts';
import { SUPPORT_TYPE_BY_CODE, type SupportType } from './support-types.ts';

/** A support as it is recorded. */
export interface SupportInput {
  id: string;
  supportType: SupportType;
  basisNote: string | null;
  periodStart: string | null;
  periodEnd: string | null;
  /**
   * The most that the support may give; null means that no ceiling is checked.
   */
  limit: Decimal | null;
  eligibleBase: Decimal | null;
  /** The user's note on counting the same spendings for another support. */
  combineNote: string | null;
  estimated: Decimal | null;
  approved: Decimal | null;
  /**
   * Counts only together with `approvalDate`: with one of the two lacking, the approved amount is
   * shown as missing.
   */
  approvalRef: string | null;
  approvalDate: string | null;
  earned: Decimal | null;
  used: Decimal | null;
  collected: Decimal | null;
  /** What the contribution ledger holds of the same support. */
  ledgerUse?: Decimal | null;
}

interface AmountOptions {
  /** Why the amount doesn't count, whatever was entered. */
  blockedNote?: string | undefined;
  /**
   * Marks the figure as `tahmini` instead of `kesin`, which `columnTotal` later reads to mark the
   * sum.
   */
  estimate?: boolean;
}

/**
 * Makes one recorded amount a figure that names its support as the source. The block is tested
 * before the amount, so an amount that was entered but doesn't count shows the reason for that and
 * not "girilmemiş".
 */
export function amountFigure(
  label: string,
  amount: Decimal | null,
  supportId: string,
  { blockedNote, estimate = false }: AmountOptions = {},
): Figure {
  if (blockedNote) return missing(blockedNote, [], [label], 'para');
  // Only null is missing here: a `Decimal` of zero is an object, hence truthy, and passes as an
  // entered amount.
  if (!amount) return missing(`${label} girilmemiş; bilgi bekleniyor.`, [], [label], 'para');
  return figure(amount, [src('kayit', supportId, label, { amount, table: 'incentive_supports' })], {
    unit: 'para',
    status: estimate ? 'tahmini' : 'kesin',
  });
}

/**
 * Adds one kind of amount over several supports. Approved amounts of 100 and 200 beside a third
 * without a value give a partial 300, with a note about 1 support. No supports, or none with a
 * value, give a missing figure and not zero.
 */
export function columnTotal(label: string, figures: readonly Figure[]): Figure {
  const unknown = (note: string) => missing(note, [], [label], 'para');
  if (!figures.length) return unknown(`${label}: destek kaydı yok.`);
  const known = figures.flatMap(({ value }) => value ?? []);
  if (!known.length) return unknown(`${label}: hiçbir destekte girilmemiş.`);
  const total = topla(known);
  const sources = figures.flatMap((each) => each.sources);
  const lacking = figures.length - known.length;
  // Tested before the estimates: a sum that lacks a support is partial even if some of its amounts
  // are estimated.
  if (lacking)
    return partial(
      total,
      sources,
      [label],
      'para',
      `${lacking} destekte ${label.toLocaleLowerCase('tr')} girilmediği için toplam eksiktir.`,
    );
  // A single estimate makes the whole sum an estimate.
  return figures.some(({ status }) => status === 'tahmini')
    ? estimated(total, sources, undefined, 'para')
    : figure(total, sources, { unit: 'para' });
}

const AMOUNTS = {
  estimated: SUPPORT_AMOUNT_LABELS.tahmin,
  approved: SUPPORT_AMOUNT_LABELS.onaylanan,
  earned: SUPPORT_AMOUNT_LABELS.hak_edilen,
  used: SUPPORT_AMOUNT_LABELS.kullanilan,
  collected: SUPPORT_AMOUNT_LABELS.tahsil_edilen,
} as const;
/**
 * Ties the figures to the keys of `AMOUNTS`, so a new amount there must also be filled in the
 * totals and in each evaluation.
 */
type Amounts = Record<keyof typeof AMOUNTS, Figure>;

export const totalSupportWorkflows = (supports: readonly Amounts[]): Amounts => {
  const total = (column: keyof typeof AMOUNTS) =>
    columnTotal(
      AMOUNTS[column],
      supports.map((support) => support[column]),
    );
  return {
    estimated: total('estimated'),
    approved: total('approved'),
    earned: total('earned'),
    used: total('used'),
    collected: total('collected'),
  };
};

/**
 * Extends `Amounts`, so evaluations can be handed to `totalSupportWorkflows` as they are.
 */
export interface SupportEvaluation extends Amounts {
  id: string;
  supportType: SupportType;
  name: string;
  periodStart: string | null;
  periodEnd: string | null;
  warnings: string[];
}

const UNAPPROVED = 'Onaylanan tutar, resmî onay numarası ve tarihi girilmeden sayılmaz.';

/**
 * Gives the five amounts as figures and compares them along the way from limit to collection. The
 * warnings use the amounts as recorded, so an approved amount that is blocked for want of its
 * approval is still checked against the limit and the earned amount. They don't change the
 * figures.
 */
export function evaluateSupport(support: SupportInput, asOf: string): SupportEvaluation {
  const { id, supportType, periodStart, periodEnd, limit, approved, earned, used, collected, ledgerUse } =
    support;
  const isApproved = support.approvalRef && support.approvalDate;
  // Returns an array so that the result can be spread into `warnings`. It stays silent when either
  // side is null, and equality is no excess. With a limit of 600, 500 approved and 620 earned, the
  // larger 620 is held against the limit, and 620 is also reported as above the approved 500.
  const exceeds = (amount: Decimal | null, most: Decimal | null, text: string) =>
    amount && most && amount.greaterThan(most)
      ? [`${text} (${formatTRY(amount)} > ${formatTRY(most)}).`]
      : [];
  // Used and collected are each measured alone, never as a sum: 1,000 earned with 600 used and 500
  // collected isn't drawn. Only a drawn support escapes the warning that its period has ended, so
  // one without an earned amount gets it from the day after `periodEnd`.
  const isDrawn = earned && [used, collected].some((amount) => amount?.greaterThanOrEqualTo(earned));
  return {
    id,
    supportType,
    name: SUPPORT_TYPE_BY_CODE.get(supportType)?.name ?? supportType,
    periodStart,
    periodEnd,
    estimated: amountFigure(AMOUNTS.estimated, support.estimated, id, { estimate: true }),
    approved: amountFigure(AMOUNTS.approved, approved, id, {
      blockedNote: approved && !isApproved ? UNAPPROVED : undefined,
    }),
    earned: amountFigure(AMOUNTS.earned, earned, id),
    used: amountFigure(AMOUNTS.used, used, id),
    collected: amountFigure(AMOUNTS.collected, collected, id),
    warnings: [
      ...exceeds(
        approved && earned ? Decimal.max(approved, earned) : (approved ?? earned),
        limit,
        'Tutar desteğin üst sınırını aşıyor',
      ),
      ...exceeds(earned, approved, 'Hak edilen tutar onaylananı aşıyor'),
      ...exceeds(used, earned, 'Kullanılan tutar hak edileni aşıyor'),
      ...exceeds(collected, earned, 'Tahsil edilen tutar hak edileni aşıyor'),
      ...(used && ledgerUse?.greaterThan(0) && !used.equals(ledgerUse)
        ? [
            `Kullanılan tutar (${formatTRY(used)}) Katkı Kullanım Defterindekinden (${formatTRY(ledgerUse)}) farklı; doğru olmayanı düzeltin.`,
          ]
        : []),
      ...(periodEnd && periodEnd < asOf && !isDrawn ? ['Desteğin süresi doldu.'] : []),
    ],
  };
}

/**
 * The order of `a` and `b` carries no meaning; `findingOf` tries both ways round.
 */
interface CombinationRule {
  a: SupportType;
  b: SupportType;
  verdict: 'evet' | 'hayir' | 'dogrulanmali';
  basis: string;
}

/** Whether two supports may go together. The decision names only one pair; it holds for the whole certificate. */
export const COMBINATION_RULES: readonly CombinationRule[] = [
  { a: 'faiz_destegi', b: 'makine_destegi', verdict: 'hayir', basis: `${DECISION_BASIS} md. 16` },
];

export interface CombinationFinding {
  a: SupportType;
  b: SupportType;
  /**
   * `kullanici_notu` arises only where no rule names the pair and both supports carry a note.
   */
  verdict: CombinationRule['verdict'] | 'kullanici_notu';
  sharedAmount: Decimal;
  /**
   * Counts spending items, not records: a record adds its own `count`, or 1 if it has none.
   */
  sharedCount: number;
  message: string;
}

type Combined = Pick<SupportInput, 'supportType' | 'combineNote'>;

const RULE_WORDS = {
  evet: 'birlikte kullanılabilir',
  hayir: 'birlikte kullanılamaz',
  dogrulanmali: 'birlikte kullanılabilirliği doğrulanmalıdır',
};

/**
 * Compares each support with those after it, so a pair is seen once: three supports give three
 * pairs. Pairs without a finding come back as null and are dropped by `?? []`.
 */
export const checkCombinations = (
  supports: readonly Combined[],
  spendings: readonly Pick<SpendingRecord, 'tags' | 'amount' | 'count'>[],
  rules: readonly CombinationRule[] = COMBINATION_RULES,
): CombinationFinding[] =>
  supports.flatMap((first, index) =>
    supports.slice(index + 1).flatMap((second) => findingOf(first, second, spendings, rules) ?? []),
  );

/**
 * Judges one pair. A rule comes first, then the notes of the user, and what is left has to be
 * confirmed, so a note can't override an exclusion.
 */
function findingOf(
  first: Combined,
  second: Combined,
  spendings: Parameters<typeof checkCombinations>[1],
  rules: readonly CombinationRule[],
): CombinationFinding | null {
  const [a, b] = [first.supportType, second.supportType];
  const [typeA, typeB] = [SUPPORT_TYPE_BY_CODE.get(a), SUPPORT_TYPE_BY_CODE.get(b)];
  const [tagA, tagB] = [typeA?.spendingTag, typeB?.spendingTag];
  const rule = rules.find((each) => (each.a === a && each.b === b) || (each.a === b && each.b === a));
  // A spending is shared when it has the tags of both supports. A support with a null tag, such as
  // `sgk_isveren`, therefore shares none and can only be reported by a rule that excludes the
  // pair.
  const shared = spendings.filter(({ tags }) => tagA && tagB && tags.includes(tagA) && tags.includes(tagB));
  // Supports that exclude each other do so whatever they pay for.
  if (!shared.length && rule?.verdict !== 'hayir') return null;
  const sharedAmount = topla(shared.map(({ amount }) => amount));
  // Two shared records, one without a count and one with a count of 2, make 3 items.
  const sharedCount = shared.reduce((sum, { count = 1 }) => sum + count, 0);
  const found = { a, b, sharedAmount, sharedCount };
  const names = `${typeA?.name} ile ${typeB?.name} aynı`;

  // An exclusion is worded for the certificate ("belgede") because it holds without a shared
  // spending; the other verdicts speak of the spending ("harcamada").
  if (rule)
    return {
      ...found,
      verdict: rule.verdict,
      message: `${names} ${rule.verdict === 'hayir' ? 'belgede' : 'harcamada'} ${RULE_WORDS[rule.verdict]} (${rule.basis}).`,
    };
  // Both notes must have text. One note, or a note of blanks only, leaves the pair to be confirmed
  // below.
  if (first.combineNote?.trim() && second.combineNote?.trim())
    return {
      ...found,
      verdict: 'kullanici_notu',
      message: `${names} harcamada esas gösteriliyor; birleştirme koşulu iki destekte de notlarınızla kayıtlı, Bakanlık metniyle doğrulanmamıştır.`,
    };
  return {
    ...found,
    verdict: 'dogrulanmali',
    message: `${names} ${sharedCount} harcama kaleminde (${formatTRY(sharedAmount)}) esas gösteriliyor; birlikte kullanılabilirlik koşulu Bakanlık metniyle doğrulanmalı ve her iki destekte birleştirme koşulu notu girilmelidir.`,
  };
}
