import { PERMISSIONS, type Permission } from './permissions.ts';

export const ROLES = ['sahip', 'yonetici', 'finans', 'personel', 'izleyici'] as const;

export type Role = (typeof ROLES)[number];

export const ROLE_LABELS: Readonly<Record<Role, string>> = {
  sahip: 'Sahip',
  yonetici: 'Yönetici',
  finans: 'Finans',
  personel: 'Personel',
  izleyici: 'İzleyici',
};

/** Who may manage the menu and install tools. */
export const ADMIN_ROLES: readonly Role[] = ['sahip', 'yonetici'];

/** What a new user of a role is granted until someone changes it. */
export const ROLE_DEFAULT_PERMISSIONS: Readonly<Record<Role, readonly Permission[]>> = {
  sahip: PERMISSIONS,
  yonetici: PERMISSIONS.filter((permission) => permission !== 'approvePayment'),
  finans: ['read', 'create', 'edit', 'import', 'export', 'history'],
  personel: ['read', 'create', 'edit', 'import'],
  izleyici: ['read'],
};
