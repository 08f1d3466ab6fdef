import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import {
  hasStatements,
  returnDutyCode,
  STATEMENT_DUTY_CODES,
  WAGE_DUTY_CODE,
} from '#shared/beyanname/records/stamp-duty.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { toMinor } from '#shared/money/minor.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { resolveParameter } from '#shared/parametre/versions.ts';
import type { Db } from '../../connection.ts';
import { findLegalParameter, hasLegalParameters } from '../parametre/legal-parameters.ts';

export interface FiledTax {
  kind: DeclarationKind;
  otherTax: string | null;
  /** What the return itself leaves to pay; null where it doesn't say. */
  taxMinor: number | null;
  /** The stamp duty withheld from wages; null where the return doesn't say. */
  withheldDutyMinor: number | null;
  paymentsMinor: number | null;
}

export interface ReturnDuty {
  /** What is known of the stamp duty that is paid with the return's tax. */
  minor: number;
  /** The day's legal value isn't known. */
  isUnknown: boolean;
  /** At most so much; null when nobody knows. */
  upToMinor: number | null;
}

/** The stamp duty of returns that are filed on a day. */
export function returnDuties(db: Db): (tax: FiledTax, day: string) => ReturnDuty {
  const known = new Map<string, Decimal | null>();
  let isBuiltIn: boolean | undefined;
  const read = (code: string, day: string) => {
    isBuiltIn ??= !hasLegalParameters(db);
    const version = isBuiltIn
      ? resolveParameter(DEFAULT_LEGAL_PARAMETERS, code, day)
      : findLegalParameter(db, code, day);
    return version ? D(version.value) : null;
  };
  const valueOn = (code: string, day: string): Decimal | null => {
    const key = `${code} ${day}`;
    const value = known.has(key) ? (known.get(key) ?? null) : read(code, day);
    known.set(key, value);
    return value;
  };
  const minorOn = (code: string, day: string) => {
    const value = valueOn(code, day);
    return value && Number(toMinor(value));
  };
  return ({ kind, otherTax, withheldDutyMinor, paymentsMinor }, day) => {
    const code = returnDutyCode(kind, otherTax);
    if (!code) return { minor: 0, isUnknown: false, upToMinor: 0 };
    const fixed = minorOn(code, day);
    const minor = (fixed ?? 0) + (withheldDutyMinor ?? 0);
    const statements = hasStatements(kind, otherTax)
      ? STATEMENT_DUTY_CODES.map((one) => minorOn(one, day) ?? 0).reduce((sum, one) => sum + one)
      : 0;
    const isWithheldUnknown = kind === 'muhtasar' && withheldDutyMinor === null;
    const ofWages = isWithheldUnknown
      ? (valueOn(WAGE_DUTY_CODE, day)
          ?.times(paymentsMinor ?? 0)
          .ceil()
          .toNumber() ?? 0)
      : 0;
    return {
      minor,
      isUnknown: fixed === null,
      upToMinor: fixed === null ? null : minor + statements + ofWages,
    };
  };
}
