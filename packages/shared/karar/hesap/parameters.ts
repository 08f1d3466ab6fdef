// Reading the ledger, so that the output tells which versions it rests on.

import type { Decimal } from '../../money/decimal.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { askedOf } from '../../parametre/uses.ts';
import { type ParameterVersion, parameterDecimal, resolveParameter } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { HesapEnv, HesapOutput } from './output.ts';
import type { HesapParameterUse } from './result.ts';

/**
 * The ledger's own name goes before the caller's. A parameter that wasn't found is still
 * described, by the caller's name and a null id.
 */
export const parameterUse = (
  parameter: ParameterVersion | null,
  code: string,
  name: string,
): HesapParameterUse => ({
  ...askedOf(code, parameter),
  name: parameter?.name ?? name,
  parameterId: parameter?.id ?? null,
});

export function recordParameter(out: HesapOutput, use: HesapParameterUse): void {
  // A version read several times is listed once, while two versions of the same code both stay
  // because their start dates differ.
  if (out.parameters.some(({ code, validFrom }) => code === use.code && validFrom === use.validFrom)) return;
  out.parameters.push(use);
  // Comes after the check for duplicates, so repeated reads of the same entry don't repeat the
  // code.
  if (use.status === 'yok') out.missingParameters.push(use.code);
  // Nothing here sets the flag back: one such version marks the whole output.
  if (use.status === 'dogrulanmali') out.unverified = true;
}

/**
 * A version without an id is identified by code and start date, which together also tell entries
 * apart in `recordParameter`.
 */
export const parameterSource = ({ id, code, name, validFrom }: ParameterVersion): SourceRef =>
  src(
    'parametre',
    id ?? `${code}:${validFrom}`,
    `${name ?? code} (${code}) · ${formatDateTR(validFrom)} yürürlüklü sürüm`,
    { table: 'legal_parameters', date: validFrom },
  );

export const missingParameterNote = (code: string, name: string, date: string): string =>
  `${name} için ${formatDateTR(date)} tarihinde Parametreler defterinde geçerli oran yok (${code}).`;

/**
 * The three fields are null together, so testing one of them narrows the others.
 */
type UsedParameter =
  | { parameter: ParameterVersion; value: Decimal; source: SourceRef }
  | { parameter: null; value: null; source: null };

export function readParameter(
  out: HesapOutput,
  env: HesapEnv,
  code: string,
  name: string,
  date = env.asOf,
): UsedParameter {
  const parameter = resolveParameter(env.parameters, code, date);
  // Recorded before the value is looked at, so that a failed lookup also shows in the output.
  recordParameter(out, parameterUse(parameter, code, name));
  const value = parameterDecimal(parameter);
  // A version without a usable number is returned just like a missing one. A rate of zero passes,
  // since a Decimal is an object and truthy.
  return parameter && value
    ? { parameter, value, source: parameterSource(parameter) }
    : { parameter: null, value: null, source: null };
}
