// Who enters and approves versions besides the users. These texts stand in stored rows: they never change.

export const SEED_ENTERED_BY = 'sistem:yerlesik';
export const SEED_ENTERED_BY_LABEL = 'Yerleşik başlangıç seti';
export const PACKAGE_ENTERED_BY_PREFIX = 'paket:';

/**
 * Written as the approver where no user approved, with a text for each way a version can come in.
 */
export const AUTO_APPROVER = {
  yerlesik: 'otomatik:yerlesik',
  paket: 'otomatik:paket',
  duzenleme: 'otomatik:duzenleme',
} as const;

const AUTO_APPROVER_LABELS: Readonly<Record<string, string>> = {
  [AUTO_APPROVER.yerlesik]: 'Otomatik (yerleşik, kaynağı yazılı)',
  [AUTO_APPROVER.paket]: 'Otomatik (imzalı paket, kaynağı yazılı)',
  [AUTO_APPROVER.duzenleme]: 'Otomatik (onay politikası kapalı)',
};

export const UNKNOWN_USER_LABEL = 'Bilinmeyen kullanıcı';

/**
 * Fixed texts are tried before the users, and an id that nobody has gets the unknown label. A
 * package shows its version: 'paket:1.4' reads "Paket 1.4".
 */
export function enteredByLabel(users: ReadonlyMap<string, string>, id: string): string {
  if (id === SEED_ENTERED_BY) return SEED_ENTERED_BY_LABEL;
  if (id.startsWith(PACKAGE_ENTERED_BY_PREFIX)) return `Paket ${id.slice(PACKAGE_ENTERED_BY_PREFIX.length)}`;
  return AUTO_APPROVER_LABELS[id] ?? users.get(id) ?? UNKNOWN_USER_LABEL;
}
