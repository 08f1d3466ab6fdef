import type { Defined } from '../../../money/defined.ts';
import type { TaxRiskCode } from '../../../uyum/applicability/rows/trial-balance-risks.ts';
import type { AuditInputKind } from '../inputs.ts';
import type { AuditAgency } from '../labels.ts';
import type { AuditSource } from '../sources.ts';
import type { AuditUnit, ThresholdCode } from '../thresholds.ts';

/** "ozel": the evaluator sets the level; "bayrak": a condition that holds or doesn't. */
export type LevelRule = 'ust' | 'ust_yuksek' | 'ust_orta' | 'alt' | 'ozel' | 'bayrak';

/** What an inspector looks at. It holds no number and no code: the evaluator of its `code` computes it. */
export interface AuditScenario {
  code: string;
  agency: readonly AuditAgency[];
  family: string;
  title: string;
  whatItChecks: string;
  inputs: readonly AuditInputKind[];
  thresholdCodes: readonly ThresholdCode[];
  rule: LevelRule;
  flagLevel?: 'yuksek' | 'orta';
  unit: AuditUnit;
  weight: number;
  reasonTemplate: string;
  remedy: string;
  evidence: readonly string[];
  documents: readonly string[];
  sources: readonly AuditSource[];
  /** Its outcome is that of this tax-risk signal. */
  taxRiskCode?: TaxRiskCode;
  /** The first month to which it no longer applies. */
  retiredFrom?: Defined<string>;
  retiredReason?: string;
}

export const RATIO_DOCS = ['Mizan ve muavin döküm', 'Hesap bakiyelerini açıklayan yönetim notu'] as const;

export const measure = (
  code: string,
  rule: LevelRule,
  unit: AuditUnit,
  weight: number,
  inputs: readonly AuditInputKind[],
  thresholdCodes: readonly ThresholdCode[] = [],
) => ({ code, rule, unit, weight, inputs, thresholdCodes });

type Member = Omit<AuditScenario, 'family' | 'agency' | 'sources'> & Partial<AuditScenario>;

/** Rows with the family's agencies and source, unless they name their own. */
export const family = (
  key: string,
  agency: readonly AuditAgency[],
  source: AuditSource,
  rows: readonly Member[],
): AuditScenario[] => rows.map((row) => ({ family: key, agency, sources: [source], ...row }));

export const isScenarioRetired = ({ retiredFrom }: AuditScenario, periodEnd: string): boolean =>
  retiredFrom !== undefined && periodEnd.slice(0, 'yyyy-mm'.length) >= retiredFrom.value;
