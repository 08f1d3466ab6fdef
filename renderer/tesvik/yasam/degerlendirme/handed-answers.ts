// The answers of the eligibility wizard on their way to an assessment. They live until it opens, and are stored nowhere.
import { provinceNamed } from '#shared/tesvik/veri/provinces.ts';
import type { EligibilityInput } from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';

/**
 * One slot for the whole module: handing on a second set of answers replaces the first, and null
 * means that nothing is waiting.
 */
let handed: EligibilityInput | null = null;

/**
 * Pass null to empty the slot; reading it does not.
 */
export const handAnswersOn = (answers: EligibilityInput | null): void => {
  handed = answers;
};

export const handedAnswers = (): EligibilityInput | null => handed;

/**
 * `satisfies` checks these names against the eligibility input, not against the wizard's fields,
 * which must use the same keys.
 */
const FLAGS = [
  'industrialZone',
  'ek5District',
  'earthquakeZone',
  'priorityTopicDeclared',
  'localTopicDeclared',
  'usedAssets',
  'electricity',
  'financeInsurance',
  'buildOperateModel',
  'preApplicationSpending',
] as const satisfies readonly (keyof EligibilityInput)[];

/** The assessment's fields that the wizard has asked already. */
export function answeredFields(answers: EligibilityInput): [key: string, value: string][] {
  const { province, inIstanbul, region, district, naceCode, priorityClause } = answers;
  // A recognised province wins. İstanbul steps in when `inIstanbul` is set and no province was
  // given, not when a given name is unknown.
  const known = provinceNamed(province) ?? (inIstanbul && !province ? provinceNamed('İstanbul') : undefined);
  // With a known province the region is left out, since it follows from the province.
  const texts = {
    province: known?.name,
    manualRegion: known ? null : region?.toString(),
    district,
    investmentKind: answers.investmentKind,
    investmentMinor: minorToMoneyText(answers.investmentMinor),
    naceCode,
    declaredTechnology: answers.declaredTechnology,
    priorityClause,
  };
  // Empty texts are dropped so that they do not overwrite the wizard's defaults, while flags are
  // passed on even when they are no.
  return [
    ...Object.entries(texts).flatMap(([key, value]): [string, string][] => (value ? [[key, value]] : [])),
    ...FLAGS.map((key): [string, string] => [key, answers[key] ? 'evet' : 'hayir']),
  ];
}
