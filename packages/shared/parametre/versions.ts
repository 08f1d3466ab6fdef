import { validOn } from '../dates/span.ts';
import { D, type Decimal } from '../money/decimal.ts';
import { type SourceRef, src } from '../money/source-ref.ts';
import { compareText } from '../text/folding.ts';

export type ParameterStatus = 'ONAYLI' | 'DOGRULANMALI' | 'PASIF';

/** What a screen says of a version in one word. */
export const PARAMETER_STATE_KINDS = [
  'yerlesik',
  'paket',
  'duzenlenmis',
  'onayli',
  'dogrulanmali',
  'pasif',
] as const;
export type ParameterStateKind = (typeof PARAMETER_STATE_KINDS)[number];

export const PARAMETER_STATE_KIND_LABELS: Readonly<Record<ParameterStateKind, string>> = {
  yerlesik: 'Yerleşik',
  paket: 'Paketten',
  duzenlenmis: 'Düzenlenmiş',
  onayli: 'Onaylı',
  dogrulanmali: 'Doğrulanmalı',
  pasif: 'Pasif',
};

/** One dated value of a legal rate, limit or text. Several share a code: an ordered list of them is a parameter set. */
export interface ParameterVersion {
  id?: string;
  code: string;
  name?: string;
  value: string;
  validFrom: string;
  /** Inclusive; without it the version is open-ended. */
  validTo?: string | null;
  basis: string;
  status: ParameterStatus;
  officialSource?: string | null;
  state?: ParameterStateKind;
  packageVersion?: string | null;
}

export type ParameterSet = readonly ParameterVersion[];

/** What a result keeps of a parameter that it asked for. */
export interface ParameterRef {
  code: string;
  value: string | null;
  status: ParameterStatus | 'YOK';
  basis: string | null;
  validFrom: string | null;
  state?: ParameterStateKind;
  packageVersion?: string;
}

/** Versions of one code that start on the same day and disagree. */
export interface ParameterConflict {
  code: string;
  validFrom: string;
  values: { id: string | null; value: string; state: ParameterStateKind | null }[];
}

const FRACTION = /^(-?\d+(?:\.\d+)?) *\/ *(\d+(?:\.\d+)?)$/;
const PLAIN_NUMBER = /^-?\d+(\.\d+)?$/;

const withPoint = (value: string) => value.trim().replace(',', '.');

function fractionValue(text: string): Decimal | null {
  const [, numerator, denominator] = FRACTION.exec(text) ?? [];
  if (!numerator || !denominator || D(denominator).isZero()) return null;
  return D(numerator).div(denominator);
}

/** The value as a number: a decimal with a comma or a point, or a fraction such as 1/4. */
export function parameterDecimal(
  version: Pick<ParameterVersion, 'value'> | null | undefined,
): Decimal | null {
  if (!version) return null;
  const text = withPoint(version.value);
  return PLAIN_NUMBER.test(text) ? D(text) : fractionValue(text);
}

function lenientNumber(text: string): Decimal | null {
  if (FRACTION.test(text)) return fractionValue(text);
  try {
    return D(text);
  } catch {
    return null; // a text parameter
  }
}

/** "0.20" and "0,2" say the same. */
export function sameValue(a: string, b: string): boolean {
  const [left, right] = [withPoint(a), withPoint(b)];
  if (left === right) return true;
  const [leftNumber, rightNumber] = [lenientNumber(left), lenientNumber(right)];
  return leftNumber !== null && rightNumber !== null && leftNumber.eq(rightNumber);
}

export function findParameterConflicts(
  versions: ParameterSet,
  { code, asOf }: { code?: string; asOf?: string } = {},
): ParameterConflict[] {
  const considered = versions.filter(
    (version) =>
      version.status !== 'PASIF' &&
      (code === undefined || version.code === code) &&
      (asOf === undefined || validOn(version, asOf)),
  );
  const sameStart = Map.groupBy(considered, ({ code, validFrom }) => `${code} ${validFrom}`);
  return [...sameStart.values()]
    .flatMap((group) => {
      const [first, ...others] = group;
      if (!first || others.every(({ value }) => sameValue(value, first.value))) return [];
      const values = group.map(({ id = null, value, state = null }) => ({ id, value, state }));
      return { code: first.code, validFrom: first.validFrom, values };
    })
    .sort((a, b) => compareText(a.code, b.code) || compareText(a.validFrom, b.validFrom));
}

/** The version of the code in force on the date; none while versions of the same day disagree. */
export function resolveParameter(
  versions: ParameterSet | null | undefined,
  code: string,
  asOf: string,
): ParameterVersion | null {
  const candidates = (versions ?? [])
    .filter((version) => version.code === code && version.status !== 'PASIF' && validOn(version, asOf))
    .sort((a, b) => (a.validFrom === b.validFrom ? 0 : a.validFrom < b.validFrom ? 1 : -1));
  const [winner, next] = candidates;
  if (!winner) return null;
  if (next?.validFrom !== winner.validFrom) return winner;
  const conflicts = findParameterConflicts(candidates);
  return conflicts.some(({ validFrom }) => validFrom === winner.validFrom) ? null : winner;
}

/** What a text says of the version that it rests on. */
export const approvalWord = ({ status }: Pick<ParameterVersion, 'status'>): string =>
  status === 'ONAYLI' ? 'onaylı' : 'doğrulanmalı';

/** A version as the source of a figure. */
export const parameterSource = ({ code, validFrom }: ParameterVersion, label: string): SourceRef =>
  src('parametre', code, label, { table: 'legal_parameters', date: validFrom });

export function paramRef(version: ParameterVersion | null | undefined, code: string): ParameterRef {
  if (!version) return { code, value: null, status: 'YOK', basis: null, validFrom: null };
  const { value, status, basis, validFrom, state, packageVersion } = version;
  return {
    code: version.code,
    value,
    status,
    basis,
    validFrom,
    ...(state && { state }),
    ...(packageVersion && { packageVersion }),
  };
}
