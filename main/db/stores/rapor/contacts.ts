// Whom the dialogs for sharing a report propose.
import { and, asc, eq, ne } from 'drizzle-orm';
import type { RecipientSource } from '#shared/rapor/sharing/recipients.ts';
import type { Db } from '../../connection.ts';
import { customers, users } from '../../schema/index.ts';
import { listBanks } from '../banka/banks.ts';
import { notOfArchivedCompany, ofCompanies, same } from '../conditions.ts';

export interface ShareContact {
  /** An e-mail address or a phone number. */
  value: string;
  label: string;
  source: RecipientSource;
}

/**
 * Gives a list of one or none, so that callers can flatMap over rows without filtering first.
 * Blanks are trimmed just for the test: the value itself is passed on as stored.
 */
const contact = (
  source: RecipientSource,
  value: string | null,
  name: string,
  person: string | null = null,
): ShareContact[] => (value?.trim() ? [{ value, label: person ? `${person} (${name})` : name, source }] : []);

export const listEmailContacts = (db: Db): ShareContact[] => [
  ...listBanks(db).flatMap((bank) => contact('banka', bank.contactEmail, bank.name, bank.contactName)),
  ...db
    .select()
    .from(users)
    .where(eq(users.status, 'aktif'))
    .orderBy(asc(users.displayName))
    .all()
    .flatMap((user) => contact('kullanici', user.email, user.displayName)),
];

interface PhoneFilter {
  /**
   * Naming a company takes the place of the condition against archived companies, so the two are
   * not applied together.
   */
  companyId?: string;
  /** Who may reach no company is proposed nobody. */
  scope?: readonly string[] | null;
}

/**
 * Both filters narrow the customers alone; the banks follow after them whatever company is asked
 * for.
 */
export function listPhoneContacts(db: Db, { companyId, scope }: PhoneFilter = {}): ShareContact[] {
  // Has to return before the banks are added, as no condition on scope would hold them back. A
  // scope of null or undefined goes on to the query.
  if (scope?.length === 0) return [];
  const known = db
    .select()
    .from(customers)
    .where(
      and(
        ne(customers.status, 'kapali'),
        same(customers.companyId, companyId) ?? notOfArchivedCompany(customers.companyId),
        ofCompanies(customers.companyId, scope),
      ),
    )
    .orderBy(asc(customers.title))
    .all();
  return [
    ...known.flatMap((customer) => contact('musteri', customer.phone, customer.title, customer.contactName)),
    ...listBanks(db).flatMap((bank) => contact('banka', bank.contactPhone, bank.name, bank.contactName)),
  ];
}
