import { type Colleague, seesCompany } from '#shared/contracts/colleague.ts';
import type { Db } from '../db/connection.ts';
import { accessOfUsers } from '../db/stores/users/user-access.ts';
import { getUser, listUsers, type UserRow } from '../db/stores/users/users.ts';

/** The active users, to whom work may be given. */
export function listColleagues(db: Db): Colleague[] {
  const accessOf = accessOfUsers(db);
  const companiesOf = (user: UserRow) =>
    user.role === 'sahip' || user.allCompanies ? null : accessOf(user).companyIds;
  return listUsers(db)
    .filter(({ status }) => status === 'aktif')
    .map((user) => ({ id: user.id, displayName: user.displayName, companyIds: companiesOf(user) }));
}

/** Tells who still does a company's work: nobody whose account was closed since, or who no longer sees the company. */
export function workersAmong(colleagues: readonly Colleague[]) {
  const known = new Map<string | null, Colleague>(colleagues.map((colleague) => [colleague.id, colleague]));
  return (userId: string | null, companyId: string | null): string | null => {
    const colleague = known.get(userId);
    return colleague && seesCompany(colleague, companyId) ? colleague.id : null;
  };
}

/** Why the user can't be given a company's work; one who has it keeps it. */
export function assigneeProblem(
  db: Db,
  id: string | null | undefined,
  { companyId, kept }: { companyId: string | null; kept?: string | null },
): string | null {
  if (!id || id === kept) return null;
  const colleague = listColleagues(db).find((user) => user.id === id);
  if (!colleague)
    return getUser(db, id)
      ? 'Seçilen kullanıcı etkin değil; başka birini seçin.'
      : 'Seçilen kullanıcı bulunamadı. Listeden geçerli bir kayıt seçin.';
  return seesCompany(colleague, companyId)
    ? null
    : `${colleague.displayName} bu şirketi göremez; başka birini seçin ya da kendisine şirketi açın.`;
}
