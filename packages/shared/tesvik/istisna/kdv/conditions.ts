/*
 * Turns answers into checks and checks into a judgement. checksOf pairs each condition with its
 * answer, weigh records the open ones in the context or neutralises the whole list, and judgeBy
 * reads the effects to settle a treatment. weigh belongs once in an evaluation, since each run
 * pushes the open labels again.
 */
import { ANSWER_LABELS, type Answer } from '../catalogue.ts';
import type { Judgement, WizardContext } from './calculation.ts';
import type { Condition, Conditions } from './condition-texts.ts';
import type { Check, CheckEffect } from './result.ts';

/**
 * `satisfies` makes an answer without an effect a compile error, yet keeps the literal types,
 * which leave out 'etkisiz' as checkOf demands.
 */
const EFFECTS = {
  evet: 'saglandi',
  hayir: 'engel',
  bilinmiyor: 'dogrulanmali',
} as const satisfies Readonly<Record<Answer, CheckEffect>>;

function messageOf({ proof, unmet }: Condition, effect: CheckEffect): string {
  if (effect === 'saglandi') return `Koşul sağlanıyor. Saklanacak belge: ${proof}.`;
  if (effect === 'engel') return `${unmet} İstisna uygulanmadı, KDV hesaplandı.`;
  return `Henüz doğrulanmadı; istisna uygulanmadı. Bakılacak belge: ${proof}.`;
}

export const checkOf = (
  key: string,
  condition: Condition,
  answer: string,
  effect: Exclude<CheckEffect, 'etkisiz'>,
): Check => ({
  key,
  label: condition.label,
  answer,
  effect,
  basis: condition.basis,
  message: messageOf(condition, effect),
});

export const checksOf = <Key extends string>(
  conditions: Conditions<Key>,
  answers: Readonly<Record<NoInfer<Key>, Answer>>,
  ...keys: readonly Key[]
): Check[] =>
  keys.map((key) => checkOf(key, conditions[key], ANSWER_LABELS[answers[key]], EFFECTS[answers[key]]));

/** The conditions as they bear on the result: where nothing could be exempt, they decide nothing. */
export function weigh(ctx: WizardContext, checks: readonly Check[], matter: boolean): Check[] {
  // judgeBy finds neither a bar nor an open condition among neutralised checks and so grants the
  // exemption; its judgement may be applied only to components that count towards `matter`.
  if (!matter)
    return checks.map((check) => ({
      ...check,
      effect: 'etkisiz',
      message: 'Bu işlemde istisnası sorulan bir kalem yok; yanıt sonucu etkilemedi.',
    }));
  const open = checks.filter(({ effect }) => effect === 'dogrulanmali');
  ctx.unverified.push(...open.map(({ label }) => label));
  return [...checks];
}

/** One condition that doesn't hold taxes the component; one that is open leaves it to be verified. */
export function judgeBy(checks: readonly Check[], granted: string): Judgement {
  // The first bar in the list supplies the reason, so the order of the checks decides which one
  // the user reads.
  const barred = checks.find(({ effect }) => effect === 'engel');
  if (barred) return { treatment: 'vergili', reason: barred.message };
  const open = checks.filter(({ effect }) => effect === 'dogrulanmali');
  if (open.length)
    return {
      treatment: 'dogrulanmali',
      reason: `Doğrulanacak koşul: ${open.map(({ label }) => label).join('; ')}.`,
    };
  return { treatment: 'istisna', reason: granted };
}

/** The papers that the conditions call for. */
export const proofsOf = (conditions: Conditions<string>): string[] =>
  Object.values(conditions).map(({ proof }) => proof.charAt(0).toLocaleUpperCase('tr') + proof.slice(1));
