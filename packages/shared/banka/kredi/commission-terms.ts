// By which terms a product's commission was charged from when: what was charged by then stays as it was.
import { type CostTerms, parseCosts } from './cost-terms.ts';
import { isChangedLater, isExtended } from './product.ts';
import type { EngineProduct } from './records.ts';

export interface CommissionTerm {
  from: string | null;
  maturity: string | null;
  terms: CostTerms;
}

const isSameValue = (a: CostTerms, b: CostTerms): boolean =>
  a.commissionKind === b.commissionKind && String(a.commissionValue) === String(b.commissionValue);

/** From when a change holds beside the terms before it; none when it corrects them. */
function newTermFrom(before: EngineProduct, after: EngineProduct): string | null {
  const [old, now] = [parseCosts(before), parseCosts(after)];
  const newStart = (now.commissionStart ?? '') > (old.commissionStart ?? '') ? now.commissionStart : null;
  if (isExtended(before, after)) return newStart ?? before.maturityDate;
  return isChangedLater(before, after) && !isSameValue(old, now) ? newStart : null;
}

/** The oldest first; none when the product has no commission now. */
export function commissionTerms(versions: readonly EngineProduct[]): CommissionTerm[] {
  const found: (CommissionTerm & { version: EngineProduct })[] = [];
  const current = versions.at(-1);
  if (!current || !parseCosts(current).commissionValue) return [];
  for (const version of versions) {
    const terms = parseCosts(version);
    if (!terms.commissionValue) continue;
    const last = found.at(-1);
    const from = last ? newTermFrom(last.version, version) : terms.commissionStart;
    const term = { from, maturity: version.maturityDate, terms, version };
    if (!last || from) found.push(term);
    else found.splice(-1, 1, { ...term, from: found.length > 1 ? last.from : terms.commissionStart });
  }
  return found;
}
