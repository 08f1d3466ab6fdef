// From when to when collaterals and their insurance hold.
import { addDays } from '../../dates/iso-date.ts';
import { holdsOn, NEVER, type Span } from '../../dates/span.ts';

interface Given {
  status: string;
  startDate: string | null;
  maturityDate: string | null;
}

/** A letter of guarantee that has expired, or came back, guards nothing any more. */
export const collateralSpan = ({ status, startDate: from, maturityDate: to }: Given): Span =>
  status === 'aktif' ? { from, to } : NEVER;

export const heldCollaterals = <One extends Given>(rows: readonly One[], day: string): One[] =>
  rows.filter((row) => holdsOn(collateralSpan(row), day));

interface Policy {
  id: string;
  companyId: string;
  policyNo: string;
  currency: string;
  status?: string;
  startDate: string;
  endDate: string;
  linkedCollateralId: string | null;
}

export const policySpan = ({ status = 'aktif', startDate: from, endDate: to }: Policy): Span =>
  status === 'aktif' ? { from, to } : NEVER;

/** Both insure the same collateral or, without one, bear the same number. */
export const insureTheSame = (one: Policy, other: Policy): boolean =>
  one.companyId === other.companyId &&
  (one.linkedCollateralId
    ? one.linkedCollateralId === other.linkedCollateralId
    : one.policyNo === other.policyNo);

/** Whether another policy takes over at its end, without a day between. */
export const isRenewed = (policy: Policy, policies: readonly Policy[]): boolean =>
  policies.some(
    (other) =>
      insureTheSame(policy, other) &&
      policySpan(other) !== NEVER &&
      other.endDate > policy.endDate &&
      other.startDate <= addDays(policy.endDate, 1),
  );

/** A policy ends at noon and the next one begins: that day counts once. A policy without a collateral may follow any. */
const follows = (next: Policy, policy: Policy): boolean =>
  next.companyId === policy.companyId &&
  next.currency === policy.currency &&
  (!next.linkedCollateralId ||
    !policy.linkedCollateralId ||
    next.linkedCollateralId === policy.linkedCollateralId);

/** The policies that insure on the day. */
export function heldPolicies<One extends Policy>(rows: readonly One[], day: string): One[] {
  const held = rows.filter((row) => holdsOn(policySpan(row), day));
  const ending = new Set(held.filter(({ startDate, endDate }) => endDate === day && startDate < day));
  for (const next of held.filter(({ startDate }) => startDate === day)) {
    const before = [...ending].filter((policy) => follows(next, policy));
    const replaced = before.find((policy) => insureTheSame(next, policy)) ?? before[0];
    if (!replaced) continue;
    ending.delete(replaced);
    held.splice(held.indexOf(replaced), 1);
  }
  return held;
}
