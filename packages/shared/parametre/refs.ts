import type { Decimal } from '../money/decimal.ts';
import {
  type ParameterRef,
  type ParameterSet,
  parameterDecimal,
  paramRef,
  resolveParameter,
} from './versions.ts';

/** Reads legal values on one day and keeps a reference of every code asked for, found or not. */
export function parameterAsker(set: ParameterSet | null | undefined, asOf: string) {
  const refs = new Map<string, ParameterRef>();
  const version = (code: string) => {
    const found = resolveParameter(set, code, asOf);
    refs.set(code, paramRef(found, code));
    return found;
  };
  return {
    text: (code: string): string | null => version(code)?.value ?? null,
    decimal: (code: string): Decimal | null => parameterDecimal(version(code)),
    refs: (): ParameterRef[] => [...refs.values()],
  };
}
export type ParameterAsker = ReturnType<typeof parameterAsker>;
