/*
 * Judges one credit limit of a customer against the risk drawn on it. With both amounts known it
 * gives the usage, what is left, what is over, and a state; with either one null all three figures
 * are missing and the state is eksik.
 */
import { D } from '../../money/decimal.ts';
import { type Figure, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { type LimitState, limitName } from './codes.ts';

interface LimitRecord {
  id: string;
  limitKind: string;
  label: string;
  limitMinor: number | null;
  riskMinor: number | null;
  asOf: string | null;
}

export function evaluateLimit(record: LimitRecord): {
  usage: Figure;
  available: Figure;
  excess: Figure;
  state: LimitState;
} {
  const { id, limitMinor, riskMinor, asOf } = record;
  if (limitMinor === null || riskMinor === null) {
    // Only the amounts that are really absent are named, so the message fits each of the three
    // cases.
    const names = [...(limitMinor === null ? ['Limit'] : []), ...(riskMinor === null ? ['Risk'] : [])];
    const unknown = (unit: FigureUnit) =>
      missing(`${names.join(' ve ')} girilmediği için hesaplanamadı.`, [], names, unit);
    return { usage: unknown('yuzde'), available: unknown('para'), excess: unknown('para'), state: 'eksik' };
  }
  const sources = Object.entries({ limit: limitMinor, risk: riskMinor }).map(([what, minor]) =>
    src('girdi', id, `${limitName(record)} · ${what}`, {
      table: 'customer_limits',
      amount: fromMinor(minor),
      ...(asOf && { date: asOf }),
    }),
  );
  // Clamping at zero means that available and excess are never both positive: a limit of 100 with
  // a risk of 130 leaves 0 available and 30 in excess.
  const beyondZero = (minor: number) => figure(fromMinor(Math.max(0, minor)), sources, { unit: 'para' });
  // A limit of zero has no usage ratio but still a state: without risk it is dolu, with any risk
  // above zero asim.
  return {
    usage:
      limitMinor > 0
        ? figure(D(riskMinor).dividedBy(limitMinor), sources, { unit: 'yuzde' })
        : missing('Limit sıfır olduğu için kullanım oranı hesaplanamadı.', sources, [], 'yuzde'),
    available: beyondZero(limitMinor - riskMinor),
    excess: beyondZero(riskMinor - limitMinor),
    state: riskMinor > limitMinor ? 'asim' : riskMinor === limitMinor ? 'dolu' : 'icinde',
  };
}
