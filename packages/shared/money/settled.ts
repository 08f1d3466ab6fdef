import { z } from 'zod';
import { canonicalJson } from '../wire/canonical-json.ts';
import { parseJson } from '../wire/parse-json.ts';
import { isDecimal } from './decimal.ts';
import { type FigureStatus, STATUS_RANK } from './figure.ts';

/**
 * A result that a user finalised, used, saved or filed keeps its figures. Whoever reads it learns in the same answer
 * whether it still fits what it rested on.
 */
export interface Settled<Result> {
  readonly result: Result;
  /** For the user: why it no longer fits and where to renew it. */
  readonly outdated: string | null;
}

/** What a result rested on, each by a name and a value as a user reads them. It is stored with the result. */
export type Basis = Readonly<Record<string, string>>;

const basisSchema = z.record(z.string(), z.string());

/** As it stands beside a saved result; empty for one that takes nothing from other records. */
export const basisJson = (basis: Basis): string => canonicalJson(basis);

/** What a saved result was made of; none where an earlier build saved it without. */
export const storedBasis = (row: { basisJson: string }): Basis | null =>
  basisSchema.safeParse(parseJson(row.basisJson)).data ?? null;

/** What records say that don't have it; a basis names what was looked for and missing in the same words. */
export const NOT_RECORDED = 'kayıtlarda yok';

/** Why a result no longer fits. What only today's records name has changed nothing. */
export function outdatedBy(what: string, then: Basis, today: Basis, renew: string): string | null {
  const changes = Object.entries(then).flatMap(([name, value]) => {
    const now = today[name] ?? NOT_RECORDED;
    return now === value ? [] : `${name} ${value} idi, bugün ${now}`;
  });
  return changes.length ? `${what} artık kayıtlara uymuyor: ${changes.join('; ')}. ${renew}` : null;
}

interface Judged {
  readonly value: unknown;
  readonly status: FigureStatus;
  readonly note?: string | undefined;
  readonly missing?: readonly string[] | undefined;
}

/** A figure of a settled result, in either form. Once outdated it is never exact, and whatever is made of it says why. */
export const settledFigure = <One extends Judged>(one: One, outdated: string | null | undefined): One =>
  outdated && one.value !== null
    ? {
        ...one,
        status: STATUS_RANK[one.status] > STATUS_RANK.kismi ? one.status : 'kismi',
        note: outdated,
        missing: [...(one.missing ?? []).filter((name) => name !== outdated), outdated],
      }
    : one;

const isJudged = (value: object): value is Judged =>
  'value' in value && 'status' in value && 'sources' in value;

/** The same for all figures of a settled result. */
export function settledFigures<Result>(result: Result, outdated: string | null | undefined): Result;
export function settledFigures(result: unknown, outdated: string | null | undefined): unknown {
  if (!outdated || typeof result !== 'object' || result === null || isDecimal(result)) return result;
  if (Array.isArray(result)) return result.map((item) => settledFigures(item, outdated));
  if (isJudged(result)) return settledFigure(result, outdated);
  return Object.fromEntries(
    Object.entries(result).map(([name, field]) => [name, settledFigures(field, outdated)]),
  );
}
