// The legal values of the incentive calculators, resolved once for a day.
import { type Decimal, ONE, toRatio } from '../../money/decimal.ts';
import { type Figure, figure } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import {
  approvalWord,
  type ParameterSet,
  type ParameterStatus,
  parameterDecimal,
  resolveParameter,
} from '../../parametre/versions.ts';
import { formatFraction } from '../../text/numbers.ts';
import { KATKI_KODLARI, TESVIK_KODLARI } from '../../vergi/parameter-codes.ts';
import {
  INCENTIVE_PARAMETER_CODES,
  INCENTIVE_PROGRAMS,
  MANUFACTURING_CODES,
  STRATEGIC_MINIMUM_CODES,
} from '../../vergi/tesvik/parameter-codes.ts';
import { INCENTIVE_LEGAL_PARAMETERS } from '../../vergi/tesvik/start-values.ts';
import type { TesvikProgrami } from '../../vergi/tesvik-input.ts';
import { MIN_INVESTMENT_UPPER_REGION_LAST } from './definitions.ts';

/**
 * Exists only for a value that could be read as a number; what can't be read becomes null instead
 * of a parameter with a doubtful value.
 */
export interface IncentiveParameter {
  code: string;
  name: string;
  value: Decimal;
  basis: string;
  validFrom: string;
  status: ParameterStatus;
  /** The ledger, or the built-in start value that stands in for it. */
  source: 'defter' | 'varsayilan';
}

/**
 * Null stands both for a code without a version on the day and for one whose value can't be read,
 * so callers can't tell the two apart from it.
 */
type Resolved = IncentiveParameter | null;

/**
 * The contribution rate is taken out because it is a table of codes by program, while each
 * remaining key has a single code.
 */
const { contributionRate, ...SINGLE_CODES } = {
  ...INCENTIVE_PARAMETER_CODES,
  /** For how many periods other income may use the contribution. */
  otherIncomePeriods: TESVIK_KODLARI.digerKazancDonemi,
};

/**
 * Each key of the single codes becomes a property of the set. A code added there is therefore also
 * resolved and reported when it is missing, without a change here.
 */
export type IncentiveParameterSet = Readonly<Record<keyof typeof SINGLE_CODES, Resolved>> & {
  readonly asOf: string;
  readonly contributionRates: Readonly<Record<TesvikProgrami, Resolved>>;
  /**
   * Looks only among the codes resolved up front, so a code outside both lists below gives null
   * even if the ledger has it.
   */
  find(code: string): Resolved;
  /** The value of the day, else the last one that ended before it. */
  latest(code: string): Resolved;
  /**
   * Covers the regular codes only, as does the list of unresolved ones; an occasional code without
   * a value is not reported as lacking.
   */
  resolved(): IncentiveParameter[];
  /** The codes that the ledger lacks. */
  unresolved(): string[];
};

/**
 * The codes expected to have a value: the single ones, then one contribution rate for each
 * program.
 */
export const incentiveParameterCodes: readonly string[] = [
  ...Object.values(SINGLE_CODES),
  ...INCENTIVE_PROGRAMS.map((program) => contributionRate[program]),
];

/** Not every day has a value of them. */
export const occasionalParameterCodes: readonly string[] = [
  ...Object.values(KATKI_KODLARI),
  ...Object.values(STRATEGIC_MINIMUM_CODES),
  ...Object.values(MANUFACTURING_CODES),
];

/** What stands in where the ledger has no usable version. */
export const defaultsOf = (): ParameterSet => INCENTIVE_LEGAL_PARAMETERS;

/**
 * Asks the ledger first and the defaults only when it yields no version for the day. The result
 * records which of them answered.
 */
export function resolveOne(
  ledger: ParameterSet | null | undefined,
  defaults: ParameterSet,
  code: string,
  asOf: string,
): Resolved {
  const stored = resolveParameter(ledger, code, asOf);
  const version = stored ?? resolveParameter(defaults, code, asOf);
  // An unreadable value of the ledger is to be mended there: nothing takes its place unseen.
  const value = parameterDecimal(version);
  // A value of zero passes this check, since a Decimal is an object and so truthy; only a missing
  // version or an unreadable value gives null.
  if (!version || !value) return null;
  const { name = code, basis, validFrom, status } = version;
  return { code, name, value, basis, validFrom, status, source: stored ? 'defter' : 'varsayilan' };
}

/**
 * Keeps the keys of a table and replaces its values. The cast is needed because Object.fromEntries
 * forgets which keys went in.
 */
const mapValues = <Key extends string, From, To>(
  table: Readonly<Record<Key, From>>,
  map: (value: From) => To,
) =>
  Object.fromEntries(Object.entries<From>(table).map(([key, value]) => [key, map(value)])) as Record<Key, To>;

export function resolveIncentiveParameters(
  ledger: ParameterSet | null | undefined,
  asOf: string,
): IncentiveParameterSet {
  const defaults = defaultsOf();
  // Every code is resolved once here, and the lookups below share this map, so they all speak of
  // the same day.
  const byCode = new Map(
    [...incentiveParameterCodes, ...occasionalParameterCodes].map((code) => [
      code,
      resolveOne(ledger, defaults, code, asOf),
    ]),
  );
  const resolve = (code: string) => byCode.get(code) ?? null;
  return {
    asOf,
    find: resolve,
    latest: (code) => {
      // The start days of both sets up to the day asked for, in order; ISO dates sort correctly as
      // text. If the last version ran from 2024-01-01 to the end of that year and the day is in
      // 2026, the code is resolved again as of 2024-01-01, when that version held. With no earlier
      // start the day itself is tried again.
      const earlier = [...(ledger ?? []), ...defaults]
        .filter((version) => version.code === code && version.validFrom <= asOf)
        .map(({ validFrom }) => validFrom)
        .sort();
      return resolve(code) ?? resolveOne(ledger, defaults, code, earlier.at(-1) ?? asOf);
    },
    ...mapValues(SINGLE_CODES, resolve),
    contributionRates: mapValues(contributionRate, resolve),
    // The empty array makes flatMap drop a code without a value, so the list holds no nulls.
    resolved: () => incentiveParameterCodes.flatMap((code) => resolve(code) ?? []),
    unresolved: () => incentiveParameterCodes.filter((code) => !resolve(code)),
  };
}

/**
 * The date of the reference is the day the version took effect, not the day it was resolved for.
 */
export const parameterSource = (parameter: IncentiveParameter): SourceRef => {
  const { code, name, value, validFrom, source } = parameter;
  const origin = source === 'defter' ? 'parametre defteri' : 'başlangıç seti';
  return src('parametre', code, `${name} (${approvalWord(parameter)}, ${origin})`, {
    amount: value,
    date: validFrom,
    table: 'legal_parameters',
  });
};

/**
 * Any status other than ONAYLI counts as unverified, and a single such parameter is enough. With
 * no parameters at all the answer is false.
 */
export const isUnverified = (...parameters: readonly IncentiveParameter[]): boolean =>
  parameters.some(({ status }) => status !== 'ONAYLI');

/** How sure a value is that rests on these and on nothing estimated. */
export const statusOf = (...parameters: readonly IncentiveParameter[]) =>
  isUnverified(...parameters) ? 'tahmini' : 'kesin';

export const missingParameterNote = (code: string, purpose: string): string =>
  `${code} parametresi Parametreler defterinde yok veya okunamıyor (${purpose}). Parametreler ekranından ekleyin.`;

export const UNVERIFIED_PARAMETER_NOTE =
  'Doğrulanmalı durumdaki bir yasal parametreye dayanır; Parametreler ekranında resmî kaynağıyla karşılaştırın.';

/**
 * The rates are fractions, not percentages. A normal rate of 0.25 with a reduction of 0.5 gives a
 * reduced rate of 0.125 and a difference of 0.125, which is the tax saved on each lira of the
 * base.
 */
export interface IncentiveTaxRates {
  normal: Decimal;
  reduced: Decimal;
  difference: Decimal;
  reduction: Decimal;
  figures: { normal: Figure; reduced: Figure; reduction: Figure };
}

export function taxRatesOf({
  corporateRate,
  reductionRate,
}: IncentiveParameterSet): IncentiveTaxRates | null {
  // Without either parameter there are no rates at all, not even the normal one, so callers must
  // handle null.
  if (!corporateRate || !reductionRate) return null;
  const [normal, reduction] = [corporateRate.value, reductionRate.value];
  const reduced = toRatio(normal.times(ONE.minus(reduction)));
  const rate = (value: Decimal, parameters: readonly IncentiveParameter[], note: string) =>
    figure(value, parameters.map(parameterSource), {
      unit: 'yuzde',
      status: statusOf(corporateRate, reductionRate),
      note,
    });
  return {
    normal,
    reduced,
    difference: normal.minus(reduced),
    reduction,
    figures: {
      normal: rate(normal, [corporateRate], `Kurumlar vergisi oranı (${corporateRate.basis}).`),
      reduced: rate(
        reduced,
        [corporateRate, reductionRate],
        `İndirimli oran = ${formatFraction(normal, 2)} × (1 − ${formatFraction(reduction, 0)}) = ${formatFraction(reduced, 2)}.`,
      ),
      reduction: rate(reduction, [reductionRate], `Vergi indirim oranı (${reductionRate.basis}).`),
    },
  };
}

/**
 * The last upper region itself still takes the first value. The result is null when the parameter
 * of that group couldn't be resolved.
 */
export const minimumInvestmentParameter = (region: number, parameters: IncentiveParameterSet): Resolved =>
  region <= MIN_INVESTMENT_UPPER_REGION_LAST.value
    ? parameters.minInvestmentUpperRegions
    : parameters.minInvestmentOtherRegions;
