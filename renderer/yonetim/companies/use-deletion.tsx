/*
 * Backs the permanent deletion of a company with two hooks. The first fetches the deletability of
 * a list of companies and returns a lookup by id. The second takes that lookup to word its
 * question, then sends the company's id and version with the typed reason to the delete mutation.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { COMPANY_DELETE_CONFIRM_TEXT, type CompanyDeletability } from '#shared/contracts/sirket/archiving.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';

/** Which of the companies may be deleted for good; a company that is still being counted has no entry. */
export function useDeletability(companies: readonly Company[]) {
  const { data } = useApiQuery('companies.deletability', { ids: companies.map(({ id }) => id) });
  // Until the query has data the map is empty and the lookup gives undefined, so a caller has to
  // tell "not known yet" apart from a real answer.
  const byId = new Map(data?.map((entry) => [entry.id, entry]));
  return (id: string): CompanyDeletability | undefined => byId.get(id);
}

/** Asks for the reason and deletes one empty company. */
export function useCompanyDeletion(deletabilityOf: (id: string) => CompanyDeletability | undefined) {
  const remove = useApiMutation('companies.sil');
  return useReasonAction<Company>({
    title: ({ name }) => `${name} kalıcı silinsin mi?`,
    description: ({ id }) => {
      // No entry counts as 0, and 0 leaves the clause about periods out: with 3 the text names the
      // card and 3 empty periods, with 0 or no entry the card alone.
      const periods = deletabilityOf(id)?.periodCount ?? 0;
      return `Şirkette kayıt yok. Şirket kartı${periods ? ` ve ${formatInteger(periods)} boş dönemi` : ''} silinir; bu işlem geri alınamaz.`;
    },
    confirmLabel: 'Kalıcı sil',
    destructive: true,
    success: ({ name }) => `${name} kalıcı olarak silindi.`,
    run: ({ id, version }, reason) =>
      remove.mutateAsync({ id, version, reason, confirm: COMPANY_DELETE_CONFIRM_TEXT }),
  });
}
