// What a planned investment could get, as far as its activity code is certain.
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { incentiveDatasets } from '../../veri/datasets.ts';
import type { IncentiveLevel } from '../belge/evaluate.ts';
import type { IncentiveParameterSet } from '../parameters.ts';
import { type EligibilityOutcome, evaluateEligibility, type ProgramResult } from '../uygunluk/evaluate.ts';
import type { EligibilityEngineInput } from '../uygunluk/input.ts';
import type { MinimumInvestmentCheck } from '../uygunluk/minimum-investment.ts';
import { evaluateNaceGate, type NaceGate, type NaceGateInput } from './nace-gate.ts';

/**
 * The fields left out are the ones that previewAssessment fills in itself.
 */
export type AssessmentInput = Omit<
  EligibilityEngineInput,
  'annualTaxableBase' | 'discountRate' | 'inIstanbul'
> &
  Omit<NaceGateInput, 'naceCode'> & {
    /** None compares all programmes. */
    targetProgram: ProgramResult['program'] | null;
  };

export interface AssessmentPreview {
  headline: string;
  level: IncentiveLevel;
  region: Figure;
  gate: { allowed: boolean } & Pick<NaceGate, 'technologyClass' | 'missing'>;
  minimumInvestment: Pick<MinimumInvestmentCheck, 'met' | 'required' | 'entered'>;
  /**
   * Holds the outcome after the gate for the activity code and, beside it, the engine's own, so a
   * reader can tell which of the two held a programme back.
   */
  programs: (Pick<ProgramResult, 'program' | 'name' | 'contributionRate' | 'contribution' | 'reasons'> & {
    outcome: EligibilityOutcome;
    /** Before the activity code was looked at. */
    engineOutcome: EligibilityOutcome;
  })[];
  warnings: string[];
  disclaimer: string;
}

/**
 * Expects outcomes already lowered by the gate. One suitable programme is enough for 'iyi', and
 * then the open ones are not named. With none suitable, an open one gives 'dikkat'; with none open
 * either, or an empty list, the level is 'risk'.
 */
function verdict(programs: AssessmentPreview['programs'], allowed: boolean): [IncentiveLevel, string] {
  const names = (outcome: EligibilityOutcome) =>
    programs.filter((each) => each.outcome === outcome).map(({ name }) => name);
  const fit = names('uygun');
  if (fit.length) return ['iyi', `Uygun görünen: ${fit.join(', ')}.`];
  const open = names('belirsiz');
  if (!open.length) return ['risk', 'Girilen bilgilerle programların şartları sağlanmıyor.'];
  return [
    'dikkat',
    allowed
      ? `Doğrulama bekleyen: ${open.join(', ')}.`
      : `NACE kodu doğrulanmadığı için uygunluk verilemedi; doğrulama bekleyen: ${open.join(', ')}.`,
  ];
}

export function previewAssessment(
  { classification, verified, targetProgram, ...input }: AssessmentInput,
  parameters: IncentiveParameterSet,
): AssessmentPreview {
  // Runs first because its result decides both whether the engine sees the code and whether a
  // positive outcome may stand.
  const gate = evaluateNaceGate({ naceCode: input.naceCode, classification, verified }, incentiveDatasets());
  // The preview takes no tax base or discount rate, so both go in as null. When the code is
  // withheld, sectorCondition answers null, which keeps the sector open instead of refusing it.
  const result = evaluateEligibility(
    {
      ...input,
      // A code of another classification says nothing about the technology.
      naceCode: gate.normalizedCode && gate.technologyClass ? input.naceCode : null,
      inIstanbul: false,
      annualTaxableBase: null,
      discountRate: null,
    },
    parameters,
  );
  const allowed = gate.autoEligibilityAllowed;
  // Only a positive outcome is lowered: 'uygun' becomes 'belirsiz' while the gate is closed, and
  // engineOutcome keeps 'uygun'. A refusal stays, since confirming the code is not what it lacks.
  // The reasons and contributions are passed on unchanged.
  const programs = result.programs
    .filter(({ program }) => !targetProgram || program === targetProgram)
    .map(({ program, name, outcome, contributionRate, contribution, reasons }) => ({
      program,
      name,
      outcome: outcome === 'uygun' && !allowed ? ('belirsiz' as const) : outcome,
      engineOutcome: outcome,
      contributionRate,
      contribution,
      reasons,
    }));
  // Takes the filtered and lowered list, so the headline speaks only of the chosen programme when
  // there is one.
  const [level, headline] = verdict(programs, allowed);
  const { met, required, entered } = result.minimumInvestment;
  // An unknown region becomes a missing figure that names the input to supply. The Set removes
  // warnings that the engine and the gate both give and keeps the place of the first.
  return {
    headline,
    level,
    region:
      result.region === null
        ? missing('İl veya bölge girilmediği için bölge belirlenemedi.', [], ['Yatırım bölgesi'], 'adet')
        : figure(result.region, [src('girdi', 'bolge', result.derivationNotes[0] ?? 'Bölge')], {
            unit: 'adet',
          }),
    gate: { allowed, technologyClass: gate.technologyClass, missing: gate.missing },
    minimumInvestment: { met, required, entered },
    programs,
    warnings: [
      ...new Set([
        ...result.commonWarnings,
        ...result.spendingWarnings,
        ...gate.notes,
        ...(result.earthquakeNote ? [result.earthquakeNote] : []),
      ]),
    ],
    disclaimer: result.disclaimer,
  };
}
