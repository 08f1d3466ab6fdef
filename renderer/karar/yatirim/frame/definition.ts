import type { ComponentType } from 'react';
import type { Suggestion } from '#shared/contracts/karar/yatirim.ts';
import type {
  AcceptedSuggestion,
  AnalysisDraft,
  DraftOfKind,
} from '#shared/karar/yatirim/analysis/inputs.ts';
import type { ResultOfKind, YatirimResult } from '#shared/karar/yatirim/analysis/results.ts';
import type { YatirimKind } from '#shared/karar/yatirim/kinds.ts';
import type { FieldErrorMap } from '../../form/convert.ts';
import type { Badges, Offer } from './badges.ts';
import type { Reader, Values } from './values.ts';

export interface TextForm {
  values: Values;
  errors: FieldErrorMap;
  badges?: Badges;
  set(change: Values): void;
}

export interface ToolForm extends TextForm {
  currency: string;
  badges: Badges;
  /** Writes a suggested value into the field and marks it with its source. */
  accept(field: string, offer: Offer, also?: Values): void;
  /** The analysis that the form holds; none when a field can't be read, which then says why. */
  convert(): AnalysisDraft | null;
}

export interface DetailsProps<Kind> {
  result: ResultOfKind<Kind>;
  /** What the result was computed from. */
  input: DraftOfKind<Kind>;
  form: ToolForm;
}

/** What one investment tool adds to the frame that they all share. */
export interface ToolDefinition<Kind extends YatirimKind> {
  kind: Kind;
  explain: string;
  /** But for the currency. */
  defaults: Values;
  sample: DraftOfKind<Kind>;
  valuesFrom(input: DraftOfKind<Kind>): Values;
  toAnalysis(read: Reader, common: { currency: string; suggestions: AcceptedSuggestion[] }): AnalysisDraft;
  /** The field that each suggestion fills, and what else changes with it. */
  targets?(values: Values): Partial<Record<Suggestion['field'], { field: string; also?: Values }>>;
  Form: ComponentType<{ form: ToolForm }>;
  Details: ComponentType<DetailsProps<Kind>>;
}

/** The input of an analysis, when it is that tool's. */
export function inputOf<Kind extends YatirimKind>(
  analysis: AnalysisDraft | null | undefined,
  kind: Kind,
): DraftOfKind<Kind> | null;
export function inputOf(analysis: AnalysisDraft | null | undefined, kind: YatirimKind): unknown {
  return analysis?.kind === kind ? analysis.input : null;
}

export const isResultOf = <Kind extends YatirimKind>(
  result: YatirimResult | undefined,
  kind: Kind,
): result is ResultOfKind<Kind> => result?.kind === kind;
