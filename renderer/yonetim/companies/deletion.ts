/*
 * Decides whether companies can be deleted for good, and why not. planBulkDelete puts each
 * selected company through deleteReason and sorts it by the answer, where null means that nothing
 * stands in the way.
 */
import type { CompanyDeletability } from '#shared/contracts/sirket/archiving.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';

const NOT_COUNTED = 'Bağlı kayıtlar henüz sayılmadı; birazdan yeniden deneyin.';

/** Why a company can't be deleted for good now. */
export function deleteReason(
  deletability: CompanyDeletability | undefined,
  archiveReason: string | null,
): string | null {
  if (archiveReason) return archiveReason;
  // No count yet blocks deletion, just as a linked record does.
  if (!deletability) return NOT_COUNTED;
  return deletability.deletable ? null : (deletability.reason ?? 'Bağlı kayıt var; arşive alın.');
}

interface BulkDeletePlan {
  deletable: Company[];
  blocked: { company: Company; reason: string }[];
  /** The periods that go with the deletable companies. */
  periodTotal: number;
}

export function planBulkDelete(
  selected: readonly Company[],
  deletabilityOf: (id: string) => CompanyDeletability | undefined,
): BulkDeletePlan {
  // If A has 3 periods, B has 2 and C isn't counted yet, A and B become deletable with a
  // periodTotal of 5, and C is blocked with NOT_COUNTED.
  const plan: BulkDeletePlan = { deletable: [], blocked: [], periodTotal: 0 };
  for (const company of selected) {
    const deletability = deletabilityOf(company.id);
    const reason = deleteReason(deletability, null);
    if (reason) plan.blocked.push({ company, reason });
    else {
      plan.deletable.push(company);
      plan.periodTotal += deletability?.periodCount ?? 0;
    }
  }
  return plan;
}
