// What the general summary of a run is made from.

import type { BandCode, RatioBand } from '../../analiz/bands.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { RatioDirection, RatioUnit } from '../../oran/definitions/definition.ts';
import type { ActionPlanInput } from '../../oran/health/action-plan.ts';
import type { RunStanding } from '../../oran/health/ratio-gravity.ts';
import type { StressTarget } from '../../oran/stres/break-even.ts';
import type { SummarySeverity } from '../../rapor/degerlendirme/labels.ts';
import type { LostCapital } from '../../sirket/companies/capital-rules.ts';
import type { SummaryScreenKey } from '../screens.ts';

/**
 * One side of a ratio's division, with its value in this run and in the compared one.
 */
export interface SummaryTerm {
  label: string;
  value: Decimal | null;
  /** In the run with which this one was compared. */
  previous: Decimal | null;
}

/**
 * One ratio as the summary needs it: ratioJudgement reads value and band, and the glance row reads
 * the previous value and the direction.
 */
export interface SummaryRatio {
  code: string;
  name: string;
  group: string;
  unit: RatioUnit;
  direction: RatioDirection;
  figure: Figure;
  /**
   * A bare number without a status. Whether it was an estimate is told by previousEstimated, where
   * leaving it out means it was not.
   */
  previous: Decimal | null;
  previousEstimated?: boolean;
  /**
   * Null leaves negativeIsCritical as the only ground for a finding.
   */
  band: BandCode | null;
  bandLabel: string | null;
  /**
   * Empty for a ratio without thresholds, whose wording then comes from storedTier.
   */
  bands: readonly RatioBand[];
  /** What its stored comment advises. */
  action: string | null;
  /**
   * Decides which of the two ratio screens and source labels its finding points to.
   */
  extended: boolean;
  negativeIsCritical: boolean;
  numerator: SummaryTerm;
  denominator: SummaryTerm;
  sector: { value: Decimal; label: string } | null;
}

/**
 * The reasons a section can lack data. The state 'var' is kept out of this list because it is the
 * one that carries data.
 */
export const ABSENT_STATES = ['bekliyor', 'kilitli', 'hata'] as const;

export interface AbsentSection {
  state: (typeof ABSENT_STATES)[number];
  reason: string;
  /** Where the missing data is supplied. */
  where: SummaryScreenKey | null;
}

/**
 * The state tells the two forms apart, so it has to be checked before data or reason can be read.
 */
export type SummarySection<Data> = { state: 'var'; data: Data } | AbsentSection;

/**
 * Gives null both for a section that was left out and for one without data. A caller that must
 * tell these apart needs the state or reasonOf.
 */
export const dataOf = <Data>(section: SummarySection<Data> | undefined): Data | null =>
  section?.state === 'var' ? section.data : null;

/**
 * Null when the section was left out as well as when it has data, so null does not prove that data
 * is there.
 */
export const reasonOf = (section: SummarySection<unknown> | undefined): string | null =>
  section && section.state !== 'var' ? section.reason : null;

export interface NegativeWeek {
  /**
   * Position in the cash plan, where a lower number is sooner; cashFindings compares it with
   * URGENT_WEEKS.
   */
  week: number;
  currency: string;
  start: string;
  end: string;
  closing: Figure;
}

/** What other domains tell of the company. */
export interface SectionData {
  stress: {
    /**
     * A shock maps driver codes to decimal numbers written as text. A driver that is absent counts
     * as zero, and a preset serves to measure a break-even only if it holds a single driver.
     */
    presets: readonly { name: string; shock: Readonly<Partial<Record<string, string>>> }[];
    breakEven: readonly {
      driver: string;
      driverLabel: string;
      target: StressTarget;
      targetLabel: string;
      /**
       * Only 'bulundu' together with a value leads to a finding.
       */
      status: string;
      value: Decimal | null;
      text: string;
    }[];
    /**
     * A shortfall above zero is the extra financing the scenario calls for.
     */
    scenarios: readonly { code: string; name: string; shortfall: Figure }[];
  };
  riskChain: {
    findings: readonly {
      id: string;
      /**
       * riskChainFindings skips 'standart' and shapes each of the others differently, so a new
       * origin needs a branch there.
       */
      origin: 'standart' | 'mutabakat' | 'kullanici' | 'nakit';
      /**
       * For a 'kullanici' rule this is matched against the names of ratios to find the area.
       */
      item: string;
      title: string;
      reason: string;
      level: SummarySeverity;
      figure: Figure | null;
    }[];
  };
  compliance: readonly {
    code: string;
    name: string;
    /**
     * DIKKAT and RISKLI lead to findings; the other two do not.
     */
    status: 'UYGUN' | 'DIKKAT' | 'RISKLI' | 'HESAPLANAMADI';
    resultText: string;
    action?: string | null;
    /** Rests on a legal parameter that isn't approved. */
    unverified: boolean;
    parameterRefs: readonly { code: string; status: string }[];
    sources: readonly SourceRef[];
  }[];
  taxRisk: readonly {
    code: string;
    name: string;
    /**
     * Levels other than 'yuksek' and 'orta' are dropped by taxRiskFindings.
     */
    level: string;
    message: string;
    valueText: string;
    thresholdText: string;
    evidence: readonly SourceRef[];
    figure: Figure;
  }[];
  crossCheck: readonly {
    /**
     * Also decides the area of the finding: a key containing 'kredi' belongs to debt, any other to
     * cash.
     */
    key: string;
    label: string;
    accounting: Figure;
    recorded: Figure;
    diff: Figure;
    status: string;
  }[];
  limits: {
    /**
     * Both thresholds are fractions of the limit, as 0.80 for eighty percent, since warn is
     * multiplied by the limit amount.
     */
    warn: Decimal;
    breach: Decimal;
    /** The total of a currency has no bank. */
    usage: readonly {
      bankName: string | null;
      currency: string;
      /**
       * 'uyari' and 'asim' are the bands that limitFindings reports.
       */
      band: string | null;
      usage: Figure;
      limit: Figure;
      risk: Figure;
      /** What more is owed to a bank than it allows. */
      overruns?: readonly string[];
    }[];
  };
  covenants: {
    items: readonly { name: string; bankName: string | null; rule: string; result: string; value: Figure }[];
  };
  /**
   * The weeks of all currencies stand in one list, and cashFindings separates them. The forecast
   * is a single amount in TRY.
   */
  cash: { forecast30: Figure; horizonEnd: string; negativeWeeks: readonly NegativeWeek[] };
  alerts: { total: Figure; critical: number; warning: number };
  incentives: {
    /** What is left of the certificates' contribution; none without a certificate. */
    contribution: Figure | null;
    deadlines: readonly {
      id: string;
      title: string;
      advice: string | null;
      critical: boolean;
      daysLeft: Figure;
      screen: SummaryScreenKey;
    }[];
  };
}

/** A section that nobody reads is left out, and is no gap. */
export type SummarySections = { [Key in keyof SectionData]?: SummarySection<SectionData[Key]> };

/**
 * The previous figure is null when there is nothing to compare with, and the glance item then has
 * no trend.
 */
export interface StatementValue {
  current: Figure;
  previous: Figure | null;
}

/**
 * The sections inherited from SummarySections may be left out, whereas the fields declared here
 * must be given, with null where a value is unknown.
 */
export interface CompanySummaryInput extends SummarySections {
  companyType: string;
  /**
   * Consulted only when equity has a value that is not negative, because negative equity is
   * reported first.
   */
  lostCapital: LostCapital | null;
  standing: RunStanding;
  ratios: readonly SummaryRatio[];
  /**
   * Total assets, or else net sales, also serve as the base against which the money impact of a
   * finding is weighed.
   */
  statements: Record<
    'workingCapital' | 'netProfit' | 'netSales' | 'equity' | 'totalAssets',
    StatementValue
  > & { operatingCashflow: Figure };
  incomeAvailable: boolean;
  /** What one day of a ratio in days is worth. */
  workingCapitalDays: Readonly<Record<'sales' | 'costs', Figure>>;
  /**
   * Null means the run has no health record: no component findings arise, and the glance row shows
   * the score as missing.
   */
  health: {
    figure: Figure;
    previous: number | null;
    coverageNote: string;
    /**
     * A null score leaves the component out of the findings, while 0 is reported as a weak score.
     */
    components: readonly { code: string; label: string; score: number | null; effectiveWeight: number }[];
  } | null;
  confidence: { figure: Figure; previous: number | null } | null;
  quality: {
    /** On which the compliance tests rest. */
    unverifiedParameters: number | null;
    incomeEstimated: boolean;
    /** What misleads in the ratios unless it is said beside them. */
    ratioNotes: readonly string[];
    warningsAccepted: boolean;
    warningReason: string | null;
    failedChecks: readonly { severity: 'ERROR' | 'WARNING' | 'INFO'; message: string }[];
  };
  contradictions: readonly string[];
  plan: Omit<ActionPlanInput, 'outOfBand'>;
  previousLabel: string | null;
}

/**
 * Gives undefined for a null code and for one the run does not hold, so callers have to handle an
 * absent ratio.
 */
export const ratioOf = (
  { ratios }: Pick<CompanySummaryInput, 'ratios'>,
  code: string | null,
): SummaryRatio | undefined => ratios.find((ratio) => ratio.code === code);
