/** Encrypted from the first byte, from the greeting on, or not at all. */
export const SMTP_SECURITY_MODES = ['ssl', 'starttls', 'yok'] as const;
export type SmtpSecurity = (typeof SMTP_SECURITY_MODES)[number];

/** The ports at which mail is handed in (RFC 8314, RFC 6409), and the plain one of relays in the own network. */
export const SMTP_DEFAULT_PORTS: Readonly<Record<SmtpSecurity, number>> = {
  ssl: 465,
  starttls: 587,
  yok: 25,
};

/** Two spellings of one host name compare equal in this form. */
export const normalizeSmtpHost = (host: string): string => host.trim().toLowerCase().replace(/\.$/, '');

/** However it is spelled. */
export const isSameSmtpHost = (a: string | null, b: string | null): boolean =>
  normalizeSmtpHost(a ?? '') === normalizeSmtpHost(b ?? '');

const LABEL = /^[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?$/;

/** A host name or an IPv4 address; nothing with a scheme, a port or a user in it. */
export function isValidSmtpHost(host: string): boolean {
  const name = normalizeSmtpHost(host);
  return name.length <= 253 && name.split('.').every((label) => LABEL.test(label));
}

export const isValidSmtpPort = (port: number): boolean =>
  Number.isInteger(port) && port >= 1 && port <= 65_535;
