/*
 * Sets up an owner, then grants that user every permission along with the `tesvik` module, and
 * finally enables the menu group of that name. The owner has to exist first, because the grant
 * needs the id and version that the user list returns.
 */
import { PERMISSIONS } from '#shared/access/permissions.ts';
import type { TestCore } from './test-core.ts';

/** A new installation keeps the incentives closed. */
export async function openIncentives({ request }: TestCore): Promise<void> {
  const password = 'deneme-parolasi';
  await request('auth.setupOwner', {
    username: 'ayse',
    displayName: 'Ayşe',
    password,
    passwordConfirm: password,
  });
  const [owner] = await request('users.list', {});
  await request('users.setPermissions', {
    id: owner?.id ?? '',
    version: owner?.version ?? 0,
    permissions: [...PERMISSIONS],
    moduleOverrides: [{ moduleId: 'tesvik', enabled: true }],
  });
  await request('menu.update', { groupId: 'tesvik', enabled: true });
}
