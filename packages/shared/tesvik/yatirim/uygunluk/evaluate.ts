// Which of the decision's five programmes takes a planned investment, and what each would give.
import { type Decimal, toMoney } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { GENEL_ORANLA } from '../../../vergi/tesvik/limits.ts';
import {
  INCENTIVE_PARAMETER_CODES,
  INCENTIVE_PROGRAM_NAMES,
  INCENTIVE_PROGRAMS,
} from '../../../vergi/tesvik/parameter-codes.ts';
import type { TesvikProgrami } from '../../../vergi/tesvik-input.ts';
import { INCENTIVE_SCOPE_NOTE } from '../definitions.ts';
import {
  type IncentiveParameter,
  type IncentiveParameterSet,
  missingParameterNote,
  parameterSource,
  statusOf,
  taxRatesOf,
} from '../parameters.ts';
import { type EligibilityFacts, factsOf } from './facts.ts';
import type { EligibilityEngineInput } from './input.ts';
import { checkMinimumInvestment, type MinimumInvestmentCheck } from './minimum-investment.ts';
import { evaluateProgram, type ProgramCondition, supportsOf, taxReductionBlocks } from './programs.ts';
import { type ContributionValue, presentValueOf, simulateUsage, type UsageSimulation } from './usage.ts';

/**
 * Ordered from best to worst. The ranking uses the position as its sort key, so moving an entry
 * changes which programme comes first and with it the overall outcome.
 */
export const ELIGIBILITY_OUTCOMES = ['uygun', 'belirsiz', 'uygun_degil'] as const;
export type EligibilityOutcome = (typeof ELIGIBILITY_OUTCOMES)[number];

export const ELIGIBILITY_OUTCOME_LABELS: Readonly<Record<EligibilityOutcome, string>> = {
  uygun: 'Uygun görünüyor',
  belirsiz: 'Belirsiz',
  uygun_degil: 'Uygun değil',
};

export const ELIGIBILITY_DISCLAIMER =
  'Bu bir ön değerlendirmedir; Bakanlığın kararı yerine geçmez. Girdiğiniz bilgilere, programdaki listelere ve Parametreler defterine dayanır. Başvurudan önce Karar metniyle ve Bakanlık duyurularıyla karşılaştırın.';

/**
 * One programme's judgement together with its money. Two kinds of absence occur: a figure without
 * a value carries a note saying why, while null means that the calculation was not made at all.
 */
export interface ProgramResult {
  program: TesvikProgrami;
  name: string;
  outcome: EligibilityOutcome;
  /**
   * One text for each condition, in the order of the conditions, whether it is met or not.
   */
  reasons: string[];
  /**
   * Covers the open conditions as well as the failed ones.
   */
  missingConditions: string[];
  /**
   * Kept even where the tax reduction is blocked; only the contribution loses its value then.
   */
  contributionRate: Figure;
  contribution: Figure;
  taxReductionAllowed: boolean;
  taxReductionBlock: string | null;
  supports: string[];
  /** 0 to 100: the share of the conditions that are met; an open one counts half. */
  score: number;
  /**
   * None without a contribution or without an annual taxable base; the discount rate plays no part
   * here.
   */
  usage: UsageSimulation | null;
  presentValue: Figure | null;
  nominalSaving: Figure | null;
  usageYears: Figure | null;
  /**
   * Empty where no present value was worked out.
   */
  schedule: ContributionValue['schedule'];
}

export interface EligibilityResult {
  asOf: string;
  /**
   * The outcome of the first programme in the ranking, so one suitable programme is enough for
   * "uygun".
   */
  overall: EligibilityOutcome;
  region: number | null;
  programs: ProgramResult[];
  /** The best first. */
  ranking: TesvikProgrami[];
  minimumInvestment: MinimumInvestmentCheck;
  taxRates: { normal: Figure; reduced: Figure; reduction: Figure } | null;
  commonWarnings: string[];
  spendingWarnings: string[];
  derivationNotes: string[];
  earthquakeNote: string | null;
  notes: string[];
  disclaimer: string;
  parameters: IncentiveParameter[];
  unresolvedParameters: string[];
}

/**
 * One failed condition outweighs any number of open ones: met, open and failed together give
 * "uygun_degil". Only when none has failed does an open one make the result uncertain.
 */
function outcomeOf(conditions: readonly ProgramCondition[]): EligibilityOutcome {
  if (conditions.some(({ met }) => met === false)) return 'uygun_degil';
  return conditions.some(({ met }) => met === null) ? 'belirsiz' : 'uygun';
}

/**
 * A met condition earns 2 points, an open one 1 and a failed one 0, and 50 scales two points to a
 * hundred. Two met, one open and one failed give 5 × 50 / 4 = 62.5, rounded to 63. The list must
 * not be empty, as 0 / 0 is not a number.
 */
function scoreOf(conditions: readonly ProgramCondition[]): number {
  // Null has to be asked for first; as a falsy value it would otherwise count as failed.
  const points = conditions.reduce((sum, { met }) => sum + (met === null ? 1 : met ? 2 : 0), 0);
  return Math.round((points * 50) / conditions.length);
}

/**
 * Multiplies the investment by the programme's rate: 20,000,000 at 0.5 gives 10,000,000. Where
 * that can't be done, the first reason wins: no rate in the parameters, then a block on the tax
 * reduction, then no amount entered.
 */
function contributionOf(
  program: TesvikProgrami,
  investment: Decimal | null,
  parameters: IncentiveParameterSet,
  block: string | null,
): Pick<ProgramResult, 'contributionRate' | 'contribution'> {
  const parameter = parameters.contributionRates[program];
  if (!parameter) {
    const code = INCENTIVE_PARAMETER_CODES.contributionRate[program];
    // Rate and contribution share one note and one missing code and differ only in their unit.
    const unknown = (unit: 'yuzde' | 'para') =>
      missing(missingParameterNote(code, 'yatırıma katkı tutarı'), [], [code], unit);
    return { contributionRate: unknown('yuzde'), contribution: unknown('para') };
  }
  const status = statusOf(parameter);
  const source = parameterSource(parameter);
  const contributionRate = figure(parameter.value, [source], { unit: 'yuzde', status });
  // The contribution is forgone tax: without the reduced rate there is none.
  if (block)
    return {
      contributionRate,
      contribution: { ...missing(block, [source], [], 'para'), notCalculable: true },
    };
  const name = 'Sabit yatırım tutarı';
  const contribution = investment
    ? figure(
        toMoney(investment.times(parameter.value)),
        [
          src('girdi', 'yatirim-tutari', `Girilen ${name.toLocaleLowerCase('tr')}`, { amount: investment }),
          source,
        ],
        { unit: 'para', status },
      )
    : missing(`${name} girilmediği için katkı hesaplanamadı.`, [source], [name], 'para');
  return { contributionRate, contribution };
}

/**
 * The conditions come first, because they yield the block that decides on the contribution. The
 * contribution in turn feeds both the usage and the present value, so a programme without one has
 * neither.
 */
function programResult(
  program: TesvikProgrami,
  input: EligibilityEngineInput,
  facts: EligibilityFacts,
  parameters: IncentiveParameterSet,
  minimum: MinimumInvestmentCheck,
): ProgramResult {
  const blocks = taxReductionBlocks(input);
  const { conditions, taxReductionBlock } = evaluateProgram(
    program,
    input,
    facts,
    blocks,
    minimum,
    parameters,
  );
  const money = contributionOf(program, input.investment, parameters, taxReductionBlock);
  const { annualTaxableBase: base, discountRate } = input;
  const contribution = money.contribution.value;
  // Gives null as soon as one of the three is missing. Decimals are objects and therefore truthy,
  // so an entered zero does not stop the chain and reaches presentValueOf.
  const worth =
    contribution &&
    base &&
    discountRate &&
    presentValueOf(contribution, base, discountRate, parameters, program);
  // Compared with true, so that null stays in the list beside false.
  const open = conditions.filter(({ met }) => met !== true);
  return {
    program,
    name: INCENTIVE_PROGRAM_NAMES[program],
    outcome: outcomeOf(conditions),
    reasons: conditions.map(({ met, ok, fail }) => (met ? ok : fail)),
    missingConditions: open.map(({ fail }) => fail),
    ...money,
    taxReductionAllowed: taxReductionBlock === null,
    taxReductionBlock,
    supports: supportsOf(program, input, facts, taxReductionBlock === null),
    score: scoreOf(conditions),
    usage: contribution && base && simulateUsage(contribution, base, parameters),
    presentValue: worth?.presentValue ?? null,
    nominalSaving: worth?.nominal ?? null,
    usageYears: worth?.years ?? null,
    schedule: worth?.schedule ?? [],
  };
}

/**
 * 0 for the best outcome and 2 for the worst, so sorting upwards puts the suitable programmes
 * first.
 */
const rankOf = ({ outcome }: ProgramResult) => ELIGIBILITY_OUTCOMES.indexOf(outcome);

/** What the contribution is worth; by its amount where nobody entered what that depends on. */
const worthOf = ({ presentValue, contribution }: ProgramResult) =>
  (presentValue?.value ?? contribution.value)?.toNumber() ?? 0;

/**
 * Facts come first because the region found there selects the regional minimum. Both are worked
 * out once and shared by all programmes, which are then ranked and gathered with the warnings that
 * concern them together.
 */
export function evaluateEligibility(
  input: EligibilityEngineInput,
  parameters: IncentiveParameterSet,
): EligibilityResult {
  const facts = factsOf(input, parameters.asOf);
  const minimum = checkMinimumInvestment(input.investment, facts.region, parameters);
  const programs = INCENTIVE_PROGRAMS.map((program) =>
    programResult(program, input, facts, parameters, minimum),
  );
  // Outcome decides, and only on a tie does the larger worth come first: with equal outcomes,
  // 10,000,000 stands before 6,000,000. Sorting a copy leaves the programmes in their fixed order
  // for the result, and full ties keep that order too.
  const ranked = programs.toSorted((a, b) => rankOf(a) - rankOf(b) || worthOf(b) - worthOf(a));
  const unresolved = parameters.unresolved();
  return {
    asOf: parameters.asOf,
    overall: ranked[0]?.outcome ?? 'belirsiz',
    region: facts.region,
    programs,
    ranking: ranked.map(({ program }) => program),
    minimumInvestment: minimum,
    taxRates: taxRatesOf(parameters)?.figures ?? null,
    commonWarnings: [
      ...(minimum.note ? [minimum.note] : []),
      ...taxReductionBlocks(input),
      ...(programs.some(({ usage }) => usage) ? [GENEL_ORANLA] : []),
      ...(unresolved.length
        ? [
            `Parametreler defterinde bulunamayan değerler: ${unresolved.join(', ')}. İlgili tutarlar hesaplanmadı.`,
          ]
        : []),
    ],
    spendingWarnings: input.preApplicationSpending
      ? [
          'Müracaat tarihinden önceki harcamalar hiçbir desteğe esas alınmaz; yatırım tutarını bu harcamalar olmadan girin.',
        ]
      : [],
    derivationNotes: facts.notes,
    earthquakeNote: facts.earthquakeNote,
    notes: [INCENTIVE_SCOPE_NOTE.value],
    disclaimer: ELIGIBILITY_DISCLAIMER,
    parameters: parameters.resolved(),
    unresolvedParameters: unresolved,
  };
}
