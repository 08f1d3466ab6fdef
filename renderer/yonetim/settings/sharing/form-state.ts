import type { ShareSettingsView } from '#shared/contracts/rapor/paylasim.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import type { EmailChannel, WhatsappMode } from '#shared/rapor/sharing/channels.ts';
import { isSameSmtpHost, SMTP_DEFAULT_PORTS, type SmtpSecurity } from '#shared/rapor/sharing/smtp.ts';

/** The settings as they are typed: a missing text is empty. */
export interface SharingState {
  emailChannel: EmailChannel | null;
  whatsappMode: WhatsappMode;
  fromName: string;
  fromAddress: string;
  host: string;
  port: string;
  security: SmtpSecurity;
  username: string;
  /** Empty unless a new one is typed. */
  password: string;
  clearPassword: boolean;
}

export const stateOf = ({ emailChannel, whatsappMode, smtp }: ShareSettingsView): SharingState => ({
  emailChannel,
  whatsappMode,
  fromName: smtp.fromName ?? '',
  fromAddress: smtp.fromAddress ?? '',
  host: smtp.host ?? '',
  port: String(smtp.port ?? SMTP_DEFAULT_PORTS[smtp.security]),
  security: smtp.security,
  username: smtp.username ?? '',
  password: '',
  clearPassword: false,
});

/** A stored password is never sent to a server that it wasn't typed for. */
export const losesPassword = (state: SharingState, stored: ShareSettingsView['smtp']): boolean =>
  stored.passwordSet && state.host.trim() !== '' && !isSameSmtpHost(state.host, stored.host);

/** The port follows the security mode until the user types one of his own. */
export function withSecurity(state: SharingState, security: SmtpSecurity): SharingState {
  const follows = !state.port.trim() || state.port.trim() === String(SMTP_DEFAULT_PORTS[state.security]);
  return { ...state, security, port: follows ? String(SMTP_DEFAULT_PORTS[security]) : state.port };
}

/** What is no number becomes port 0, which is refused with its sentence; only an empty field takes the usual port. */
const portOf = (typed: string): number | null =>
  typed.trim() ? (/^\d+$/.test(typed.trim()) ? Number(typed) : 0) : null;

export function settingsInput(
  { emailChannel, whatsappMode, port, password, ...smtp }: SharingState,
  version: number | null,
): OperationInput<'paylasim.ayarlarKaydet'> {
  return {
    version,
    emailChannel,
    whatsappMode,
    smtp: { ...smtp, port: portOf(port), ...(password && { password }) },
  };
}
