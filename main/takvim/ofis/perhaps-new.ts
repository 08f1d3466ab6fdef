// Clients who may have been founded just before the office took them: only their founding day would tell.
import { monthOf } from '#shared/dates/months.ts';
import { monthsOfLabel } from '#shared/parametre/tax-deadline.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { withProofsOfAge } from '../../db/stores/sirket/company-profile.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listPeriodsOfCompanies } from '../../db/stores/sirket/periods.ts';

/**
 * Tells whether a period ended before anything is known of a client's company: its books, its returns or, without books, the
 * office's own first day. Who has written the founding day isn't asked. While nothing is recorded the company may as well be older
 * ("belki").
 */
export function beforeFirstSigns(
  db: Db,
  clients: readonly { companyId: string; startedOn: string | null }[],
): (of: { companyId: string; periodLabel: string | null }) => 'evet' | 'belki' | null {
  const ids = clients.map(({ companyId }) => companyId);
  const withBooks = new Set(listPeriodsOfCompanies(db, ids).map(({ companyId }) => companyId));
  const withoutBooks = ids.filter((id) => !withBooks.has(id));
  const proofs = new Map(
    listCompanies(db, { companyIds: withoutBooks, includeArchived: true })
      .map(withProofsOfAge(db, withoutBooks))
      .flatMap((card) => (card?.provenOn ? [[card.id, card.provenOn] as const] : [])),
  );
  const firstSigns = new Map(
    clients.flatMap(({ companyId, startedOn }) => {
      const { beganOn, mayBeOlder, mayHaveBegunOn } = companyYears(db, companyId);
      if (beganOn && !mayBeOlder) return [];
      const ofBooks = mayHaveBegunOn ?? beganOn;
      // Most books begin with a year.
      if (ofBooks?.endsWith('-01-01') && (startedOn ?? '') < ofBooks) return [];
      const day = withBooks.has(companyId) ? ofBooks : startedOn;
      const isOlder = day && (proofs.get(companyId) ?? day) < day;
      return day && !isOlder ? [[companyId, monthOf(day)] as const] : [];
    }),
  );
  return ({ companyId, periodLabel }) => {
    const [last, first] = [monthsOfLabel(periodLabel ?? '')?.last, firstSigns.get(companyId)];
    if (last === undefined || first === undefined || last >= first) return null;
    return withBooks.has(companyId) || proofs.has(companyId) ? 'evet' : 'belki';
  };
}
