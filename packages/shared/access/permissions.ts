/** What a user may be granted. The owner (`sahip`) holds all of them. */
export const PERMISSIONS = [
  'read',
  'create',
  'edit',
  'delete',
  'import',
  'export',
  'history',
  'approveParameter',
  'approvePayment',
  'manageUsers',
] as const;

export type Permission = (typeof PERMISSIONS)[number];

/**
 * The Record type makes the compiler demand a label for each permission, so a new one can't be
 * added without its text.
 */
export const PERMISSION_LABELS: Readonly<Record<Permission, string>> = {
  read: 'Görüntüleme',
  create: 'Kayıt ekleme',
  edit: 'Düzenleme',
  delete: 'Arşivleme ve silme',
  import: 'İçe aktarma',
  export: 'Dışa aktarma',
  history: 'Geçmişi görme',
  approveParameter: 'Parametre onaylama',
  approvePayment: 'Ödeme onaylama',
  manageUsers: 'Kullanıcı yönetimi',
};

/**
 * Narrows an unknown value; other types and different capitals give false.
 */
export function isPermission(value: unknown): value is Permission {
  // Without the wider type, includes would accept only a Permission as its argument.
  return (PERMISSIONS as readonly unknown[]).includes(value);
}
