// From an analysis as it travels to the engines' decimals, and back.
import type { z } from 'zod';
import { ENGINE_VERSION } from '../../../data/versions.ts';
import { ZERO } from '../../../money/decimal.ts';
import { fromMinor, minorToLira } from '../../../money/minor.ts';
import { fromSourceRefDto } from '../../../wire/figure-dto.ts';
import { tahvilYevmiyesi, temettuYevmiyesi } from '../../kayitlar/securities.ts';
import { analyzeFeasibility, feasibilityHeadline } from '../cards/feasibility.ts';
import { bondCard, dividendCard } from '../cards/securities.ts';
import { dcfCard, multiplesCard, waccCard } from '../cards/valuation.ts';
import { evaluateBond } from '../degerleme/bond.ts';
import { evaluateDcf } from '../degerleme/dcf.ts';
import { evaluateDividend } from '../degerleme/dividend.ts';
import { type DcfSummary, evaluateMultiples } from '../degerleme/multiples.ts';
import { evaluateWacc } from '../degerleme/wacc.ts';
import { toDecimalOrNull } from '../figures.ts';
import type { FeasibilityInput } from '../fizibilite/prepare.ts';
import { compareScenarios } from '../fizibilite/scenarios.ts';
import { feasibilitySensitivity, type MatrixRequest } from '../fizibilite/sensitivity.ts';
import {
  type AcceptedSuggestion,
  type Analysis,
  type InputOfKind,
  NOT_ANNUALIZED,
  typedNumber,
} from './inputs.ts';
import {
  type ScenarioComparison,
  type SensitivityResult,
  type YatirimResult,
  yatirimResultSchema,
} from './results.ts';
import { serialize } from './serialize.ts';

/**
 * The side of the schema before parsing; evaluateAnalysis turns it into the finished result.
 */
type Answer = z.input<typeof yatirimResultSchema>;

/**
 * The arrow passes on the amount alone, without the index that map would add as a second argument.
 */
const amountsOf = (minors: readonly number[]) => minors.map((minor) => fromMinor(minor));
const stamp = ({ currency }: { currency: string }) => ({ currency, engineVersion: ENGINE_VERSION });

/**
 * Puts the suggestion's own label before that of its source, so a figure's origin also says which
 * value was taken over.
 */
const suggestionSources = (suggestions: readonly AcceptedSuggestion[]) =>
  suggestions.map(({ label, source }) => fromSourceRefDto({ ...source, label: `${label}: ${source.label}` }));

/**
 * Tax rate suggestions are kept apart from the rest so that the engines can cite them separately.
 * A suggestion lands in exactly one of the two lists.
 */
const sourcesApart = ({ suggestions }: Analysis['input']) => ({
  taxSources: suggestionSources(suggestions.filter(({ field }) => field === 'taxRate')),
  sources: suggestionSources(suggestions.filter(({ field }) => field !== 'taxRate')),
});

type Project = InputOfKind<'fizibilite'>;

/**
 * Spreads the input first and then adds the engine's own names in lira; the kuruş fields stay
 * beside them under their names ending in Minor. Periods are not touched, and absent working
 * capital stays absent.
 */
const toFeasibilityInput = (input: Project): FeasibilityInput => ({
  ...input,
  ...sourcesApart(input),
  netFlows: amountsOf(input.netFlowsMinor),
  investments: input.investments.map(({ period, amountMinor }) => ({
    period,
    amount: fromMinor(amountMinor),
  })),
  revenues: amountsOf(input.revenuesMinor),
  operatingCosts: amountsOf(input.operatingCostsMinor),
  salvageValue: minorToLira(input.salvageMinor),
  workingCapital: input.workingCapital && {
    ...input.workingCapital,
    amount: fromMinor(input.workingCapital.amountMinor),
  },
});

const computeFeasibility = (input: Project): Answer => ({
  ...serialize(analyzeFeasibility(toFeasibilityInput(input), input.currency)),
  ...stamp(input),
  kind: 'fizibilite',
});

/**
 * Gives the headline alone, without the currency and engine version that full answers carry.
 */
export const projectHeadline = (input: Project) => serialize(feasibilityHeadline(toFeasibilityInput(input)));

/**
 * An absent scenario stays undefined. Its own flows are converted only where it has some, so one
 * that merely changes percentages keeps them empty.
 */
const scenarioSpec = (spec: NonNullable<Project['scenario']>['kotu'] | undefined) =>
  spec && { ...spec, netFlows: spec.netFlowsMinor && amountsOf(spec.netFlowsMinor) };

export function computeScenarios(input: Project): ScenarioComparison {
  // A project without saved scenarios gives undefined for all three, and the comparison still
  // runs.
  const { kotu, iyi, weights } = input.scenario ?? {};
  const request = { kotu: scenarioSpec(kotu), iyi: scenarioSpec(iyi), weights };
  return { ...serialize(compareScenarios(toFeasibilityInput(input), request)), ...stamp(input) };
}

export function computeSensitivity(
  input: Project,
  wanted: { tornadoChange?: string | null; matrix?: MatrixRequest | null } = {},
): SensitivityResult {
  // What the caller wants comes first, then the saved settings, then the defaults. Because ?? also
  // passes over null, a null from the caller means "not given". A wanted matrix replaces the saved
  // one as a whole, while saved axes fall back one by one: with only matrixX saved, the other axis
  // is iskonto.
  const { tornadoChange, matrixX, matrixY } = input.sensitivity ?? {};
  const answer = feasibilitySensitivity(toFeasibilityInput(input), {
    tornadoChange: wanted.tornadoChange ?? tornadoChange,
    matrix: wanted.matrix ?? { x: matrixX ?? 'gelir', y: matrixY ?? 'iskonto' },
  });
  return { ...serialize(answer), ...stamp(input) };
}

function computeDcf(input: InputOfKind<'dcf'>): Answer {
  // Amounts are converted field by field, including those inside each advanced year, while typed
  // numbers such as the share count go through typedNumber, since they are not kuruş.
  const result = evaluateDcf({
    ...input,
    ...sourcesApart(input),
    firstYearSales: minorToLira(input.firstYearSalesMinor),
    baseSales: minorToLira(input.baseSalesMinor),
    baseWorkingCapital: minorToLira(input.baseWorkingCapitalMinor),
    advancedYears: input.advancedYears.map((year) => ({
      ...year,
      interest: minorToLira(year.interestMinor),
      netBorrowing: minorToLira(year.netBorrowingMinor),
    })),
    exitMultiple: typedNumber(input.exitMultiple),
    netDebt: fromMinor(input.netDebtMinor),
    minorityInterest: minorToLira(input.minorityInterestMinor),
    sharesOutstanding: typedNumber(input.sharesOutstanding),
  });
  // The card is made from the result while its figures are still decimals; both are then
  // serialized together.
  return { ...serialize({ ...result, card: dcfCard(result, input.currency) }), ...stamp(input), kind: 'dcf' };
}

function computeWacc(input: InputOfKind<'wacc'>): Answer {
  // The mode decides whether the weights come from two amounts or from a given share of debt. Only
  // the fields of the chosen mode are passed on in structure, so values typed for the other one
  // have no say there.
  const result = evaluateWacc({
    ...input,
    ...sourcesApart(input),
    beta: typedNumber(input.beta),
    structure:
      input.structureMode === 'tutar'
        ? { mode: 'tutar', equity: minorToLira(input.equityMinor), debt: minorToLira(input.debtMinor) }
        : { mode: 'oran', debtWeight: input.debtWeight },
  });
  return { ...serialize({ ...result, card: waccCard(result) }), ...stamp(input), kind: 'wacc' };
}

/** What a saved DCF case says; none when its result holds no equity value. */
export type SavedDcf =
  | (DcfSummary & {
      currency: string;
      /** Why it no longer fits the records. */
      outdated: string | null;
    })
  | null;

function computeMultiples(input: InputOfKind<'carpan'>, saved: SavedDcf): Answer {
  // Values in different currencies cannot share one range. Without a saved case the left side is
  // undefined, so this is false as well, and the note below has to test saved separately.
  const comparable = saved?.currency === input.currency;
  const result = evaluateMultiples({
    target: {
      price: typedNumber(input.price),
      earningsPerShare: typedNumber(input.earningsPerShare),
      bookValuePerShare: typedNumber(input.bookValuePerShare),
      salesPerShare: typedNumber(input.salesPerShare),
      dividendPerShare: typedNumber(input.dividendPerShare),
      shares: typedNumber(input.shares),
      epsGrowth: toDecimalOrNull(input.epsGrowth),
      enterpriseValue: minorToLira(input.enterpriseValueMinor),
      ebitda: minorToLira(input.ebitdaMinor),
      sales: minorToLira(input.salesMinor),
      netIncome: minorToLira(input.netIncomeMinor),
      bookValue: minorToLira(input.bookValueMinor),
      netDebt: minorToLira(input.netDebtMinor),
    },
    peers: input.peers.map((peer) => ({
      ...peer,
      pe: typedNumber(peer.pe),
      evEbitda: typedNumber(peer.evEbitda),
      evSales: typedNumber(peer.evSales),
      pb: typedNumber(peer.pb),
      ps: typedNumber(peer.ps),
    })),
    dcf: comparable ? saved : null,
    sources: suggestionSources(input.suggestions),
  });
  // Another currency is reported first and hides the outdated message, as the case is not used
  // anyway. A comparable but outdated case does enter the range, accompanied by its reason. With
  // no saved case, or one that is up to date, there is no note.
  const aboutDcf =
    saved && !comparable
      ? `"${saved.label}" DCF dosyası ${saved.currency} cinsinden olduğu için ${input.currency} değer aralığına alınmadı.`
      : saved?.outdated;
  const card = multiplesCard(result, input.currency);
  // The notes must follow the spread, or the serialized ones would replace the list with the DCF
  // remark.
  return {
    ...serialize({ ...result, card }),
    notes: [...result.notes, ...(aboutDcf ? [aboutDcf] : [])],
    ...stamp(input),
    kind: 'carpan',
  };
}

function computeDividend(input: InputOfKind<'temettu'>): Answer {
  const { gordon, twoStage } = input;
  // For the places that need a number: an amount that typedNumber cannot give counts as zero.
  // Fields passed through typedNumber directly keep the difference between unknown and zero.
  const known = (text: string) => typedNumber(text) ?? ZERO;
  const result = evaluateDividend({
    price: typedNumber(input.price),
    dividendPerShare: typedNumber(input.dividendPerShare),
    earningsPerShare: typedNumber(input.earningsPerShare),
    priorDividendPerShare: typedNumber(input.priorDividendPerShare),
    history: input.history.map(({ year, dividend }) => ({ year, dividend: known(dividend) })),
    gordon: gordon && { ...gordon, nextDividend: typedNumber(gordon.nextDividend) },
    twoStage: twoStage && { ...twoStage, currentDividend: known(twoStage.currentDividend) },
    sources: suggestionSources(input.suggestions),
  });
  // Takes nothing from the input, so these entries do not depend on the amounts typed.
  const journal = temettuYevmiyesi();
  return {
    ...serialize({ ...result, card: dividendCard(result) }),
    ...stamp(input),
    kind: 'temettu',
    journal,
  };
}

function computeBond(input: InputOfKind<'tahvil'>): Answer {
  const faceValue = fromMinor(input.faceValueMinor);
  const sources = suggestionSources(input.suggestions);
  // The price may be absent, as with a bill valued from a market yield, so it goes through
  // minorToLira and not through fromMinor like the face value.
  const result = evaluateBond({ ...input, faceValue, price: minorToLira(input.priceMinor), sources });
  // Built from the evaluated bond and the same decimal face value, so the entries and the figures
  // rest on one set of numbers.
  const journal = tahvilYevmiyesi(result, { currency: input.currency, faceValue });
  // The result has a kind of its own, the type of bond. The later kind overwrites it with that of
  // the analysis, which callers use to tell results apart, and bondKind keeps the original. An
  // empty journal is left out entirely, since spreading false adds nothing; readers must expect
  // the field to be missing.
  return {
    ...serialize({ ...result, card: bondCard(result) }),
    ...stamp(input),
    kind: 'tahvil',
    bondKind: result.kind,
    ...(journal.length > 0 && { journal }),
  };
}

/**
 * Switching on kind also narrows input to the matching shape. There is no default, so the declared
 * return type makes the compiler point here when a new kind is added. Only the multiples look at
 * the saved DCF.
 */
function answerOf({ kind, input }: Analysis, savedDcf: SavedDcf): Answer {
  switch (kind) {
    case 'fizibilite':
      return computeFeasibility(input);
    case 'dcf':
      return computeDcf(input);
    case 'wacc':
      return computeWacc(input);
    case 'carpan':
      return computeMultiples(input, savedDcf);
    case 'temettu':
      return computeDividend(input);
    case 'tahvil':
      return computeBond(input);
  }
}

/** Multiples and forecasts take every amount for a year's. */
function partYearNotes({ suggestions }: Analysis['input']): string[] {
  // The mark sits in the suggestion's label, so a label changed after it was accepted would no
  // longer be found. One note names all such amounts together.
  const partial = suggestions.filter(({ label }) => label.includes(NOT_ANNUALIZED));
  return partial.length
    ? [
        `Bir yıldan kısa dönemin tutarı yıllık sayıldı: ${partial.map(({ label }) => label).join('; ')}. Yıllık tutarı yazın veya tam yılın analizini seçin.`,
      ]
    : [];
}

/**
 * Callers without a saved DCF may leave it out, and the multiples are then computed without that
 * range.
 */
export function evaluateAnalysis(analysis: Analysis, savedDcf: SavedDcf = null): YatirimResult {
  // Parsing throws if an engine's answer does not fit the schema. It comes before the notes are
  // joined, so the notes spread below are already checked, and the part-year warning stands ahead
  // of them.
  const answer = yatirimResultSchema.parse(answerOf(analysis, savedDcf));
  return { ...answer, notes: [...partYearNotes(analysis.input), ...answer.notes] };
}
