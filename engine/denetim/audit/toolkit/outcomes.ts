/*
 * Defines what an evaluator receives and what it may answer, and turns amounts into graded
 * outcomes. A ratio goes through `ratioOutcome` to `valueOutcome`, which fetches the row's
 * threshold, grades the value by the row's rule and words the result. Any step that lacks
 * something returns an outcome in place of its data, and callers check for it with `isOutcome` and
 * pass it on. Missing data thus travels as a value, while exceptions are kept for a catalogue row
 * that doesn't fit the helper. Nothing here keeps state between calls.
 */
import type { AuditScenario, LevelRule } from '#shared/denetim/audit/catalogue/scenario.ts';
import type { AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import type { RatedLevel } from '#shared/denetim/audit/labels.ts';
import { AUDIT_HIGH_FACTOR } from '#shared/denetim/audit/method.ts';
import type { ThresholdCode } from '#shared/denetim/audit/thresholds.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { PartnerInterest } from '../../../kapanis/items/partners.ts';
import type { AuditInput } from '../input.ts';
import { type Amount, type Books, sourcesOf } from './books.ts';
import { FIGURE_UNIT, formatByUnit, formatThreshold, ratioOf, valueTextByUnit } from './values.ts';

export interface AuditEvalContext {
  input: AuditInput;
  cur: Books | null;
  prev: Books | null;
  opening: Books | null;
  /** What partners owed over the year, and whether its interest is booked; none without a trial balance. */
  partnerInterest: PartnerInterest | null;
  threshold(code: ThresholdCode): Decimal | null;
}

/** What fills the row's reason. */
type Vars = Readonly<Record<string, string>>;

/**
 * `sonuc` is the only kind with a level. `eksik` waits for inputs or explains in its note why
 * there is no value, `esik_yok` lacks a threshold's value, and `kapsam_disi` doesn't apply to the
 * company.
 */
export type ScenarioOutcome =
  | { kind: 'sonuc'; level: RatedLevel; value: Figure; valueText: string; vars: Vars }
  | { kind: 'kapsam_disi'; reason: string }
  | { kind: 'esik_yok'; codes: readonly ThresholdCode[] }
  | { kind: 'eksik'; missing: readonly AuditInputKind[]; note?: string };

export type Evaluator = (ctx: AuditEvalContext, row: AuditScenario) => ScenarioOutcome;
export type Evaluators = Readonly<Record<string, Evaluator>>;

/**
 * Looks for nothing but a `kind` property, so data that a guard returns must not have one, or it
 * would be taken for an outcome.
 */
export const isOutcome = (value: object): value is ScenarioOutcome => 'kind' in value;
export const need = (...missing: AuditInputKind[]): ScenarioOutcome => ({ kind: 'eksik', missing });

/** The data is there, but allows no value. */
export const notComputable = (note: string, ...missing: AuditInputKind[]): ScenarioOutcome => ({
  kind: 'eksik',
  missing,
  note,
});

/** There is something to look at. */
export const isRaised = (outcome: ScenarioOutcome): boolean =>
  outcome.kind === 'sonuc' && outcome.level !== 'dusuk';

/** The rule behind the scenario isn't made for this company. */
export const outsideScope = (reason: string): ScenarioOutcome => ({ kind: 'kapsam_disi', reason });

/**
 * The distance between `orta` and `yuksek` in `levelByRule`. It has to be above 1, or the middle
 * level vanishes.
 */
export const K = AUDIT_HIGH_FACTOR.value;

/**
 * `high` wins, so callers may pass overlapping conditions.
 */
export const graded = (high: boolean, medium: boolean): RatedLevel => {
  if (high) return 'yuksek';
  return medium ? 'orta' : 'dusuk';
};

/**
 * Limits are inclusive. With a threshold of 10, and taking K as 2 for the example: `ust` gives
 * `orta` from 10 and `yuksek` from 20; `ust_yuksek` gives `orta` from 5 and `yuksek` from 10;
 * `ust_orta` stops at `orta` from 10; `alt` gives `orta` down from 10 and `yuksek` down from 5.
 * These bands presume a positive threshold. Rows with another rule must not come here, as they
 * throw.
 */
export function levelByRule(rule: LevelRule, value: Decimal, threshold: Decimal): RatedLevel {
  switch (rule) {
    case 'ust':
      return graded(value.gte(threshold.times(K)), value.gte(threshold));
    case 'ust_yuksek':
      return graded(value.gte(threshold), value.gte(threshold.div(K)));
    case 'ust_orta':
      return graded(false, value.gte(threshold));
    case 'alt':
      return graded(value.lte(threshold.div(K)), value.lte(threshold));
    default:
      throw new Error(`Eşikli seviye eşlemesi bu kural için tanımlı değil: ${rule}`);
  }
}

export interface Limit {
  value: Decimal;
  esik: string;
}

/** A threshold of the row; without its value, the outcome that names all that the row lacks. */
export function limitOf(ctx: AuditEvalContext, row: AuditScenario, index = 0): Limit | ScenarioOutcome {
  const code = row.thresholdCodes[index];
  if (!code) throw new Error(`${row.code} için eşik kodu tanımlı değil.`);
  const value = ctx.threshold(code);
  // A Decimal is an object, so a threshold of zero passes this test; only null means that there is
  // no value.
  if (value) return { value, esik: formatThreshold(code, value) };
  return { kind: 'esik_yok', codes: row.thresholdCodes.filter((each) => !ctx.threshold(each)) };
}

/** The value in the row's unit; a `text` words it in its place. */
export function result(
  row: AuditScenario,
  level: RatedLevel,
  { value, sources, estimated, note }: Amount,
  vars: Vars,
  text?: string,
): ScenarioOutcome {
  // `vars` is spread last, so a caller's own `deger` replaces the formatted one. A `text` changes
  // the wording only: the figure keeps the number and its sources.
  return {
    kind: 'sonuc',
    level,
    value: figure(value, sources, {
      unit: FIGURE_UNIT[row.unit],
      status: estimated ? 'tahmini' : 'kesin',
      note,
    }),
    valueText: text ?? valueTextByUnit(value, row.unit),
    vars: { deger: text ?? formatByUnit(value, row.unit), ...vars },
  };
}

/** A condition: its figure is 1 when it holds, and then its level is the row's. */
export const flagOutcome = (
  row: AuditScenario,
  holds: boolean,
  sources: readonly SourceRef[],
  valueText: string,
  vars: Vars,
): ScenarioOutcome => ({
  kind: 'sonuc',
  level: holds ? (row.flagLevel ?? 'yuksek') : 'dusuk',
  value: figure(Number(holds), sources, { unit: 'metin' }),
  valueText,
  vars,
});

export const NOT_MET = 'Koşul oluşmadı';

/**
 * Grades against the row's first threshold, so the amount must be in that threshold's unit. Unlike
 * `deger`, `esik` is set after the caller's vars and can't be overridden by them.
 */
export function valueOutcome(
  ctx: AuditEvalContext,
  row: AuditScenario,
  amount: Amount,
  vars: Vars = {},
  text?: string,
): ScenarioOutcome {
  const limit = limitOf(ctx, row);
  if (isOutcome(limit)) return limit;
  return result(
    row,
    levelByRule(row.rule, amount.value, limit.value),
    amount,
    { ...vars, esik: limit.esik },
    text,
  );
}

export function ratioOutcome(
  ctx: AuditEvalContext,
  row: AuditScenario,
  part: Amount,
  whole: Amount,
  vars: Vars,
  zeroNote = 'Payda sıfır veya negatif olduğu için oran hesaplanamadı.',
): ScenarioOutcome {
  // Checked before the denominator, so that a missing threshold is reported even where no ratio
  // could be formed.
  const limit = limitOf(ctx, row);
  if (isOutcome(limit)) return limit;
  // A negative denominator would turn the sign: 50 against -100 is -0.5, which an upper limit
  // would grade as harmless.
  if (whole.value.lte(0)) return notComputable(zeroNote);
  // An estimate on either side makes the ratio one, as with annualized sales. Only one note is
  // kept, and that of the part goes first.
  const ratio = {
    value: ratioOf(part.value, whole.value),
    sources: sourcesOf(part, whole),
    estimated: part.estimated || whole.estimated,
    note: part.note ?? whole.note,
  };
  return valueOutcome(ctx, row, ratio, vars);
}
