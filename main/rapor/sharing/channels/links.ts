// The addresses and command lines that are handed to the operating system.
import type { WhatsappTarget } from '#shared/rapor/sharing/channels.ts';
import {
  EPOSTA_ADRES_SINIRI,
  encodeAddress,
  encodeBody,
  encodeText,
  fitBody,
} from '#shared/rapor/sharing/mail-address.ts';

/**
 * The fields hold plain text; encoding happens only when a link or command line is built.
 */
export interface EmailMessage {
  to: readonly string[];
  cc: readonly string[];
  subject: string;
  body: string;
}

/** Outlook reads its compose text as such an address. */
const OUTLOOK_BODY_MAX_LENGTH = EPOSTA_ADRES_SINIRI;
const WHATSAPP_WEB_HOST = 'web.whatsapp.com';
/**
 * Compared with the host including its port, so an entry without a port admits only the default
 * one.
 */
const SHARE_HTTPS_HOSTS = [WHATSAPP_WEB_HOST];

/**
 * The body is a separate parameter because fitBody tries shorter ones. An empty cc or body leaves
 * out its whole field, while the subject is always present.
 */
function composed({ to, cc, subject }: EmailMessage, body: string, between: string) {
  const listed = (addresses: readonly string[]) => addresses.map(encodeAddress).join(between);
  const fields = [
    ...(cc.length ? [`cc=${listed(cc)}`] : []),
    `subject=${encodeText(subject)}`,
    ...(body ? [`body=${encodeBody(body)}`] : []),
  ];
  return { recipients: listed(to), fields: fields.join('&') };
}

/**
 * fitBody measures with the complete link, since encoding lengthens text: one ş counts as six
 * characters.
 */
export function buildMailto(message: EmailMessage): string {
  const mailtoFor = (body: string) => {
    const { recipients, fields } = composed(message, body, ',');
    return `mailto:${recipients}?${fields}`;
  };
  return mailtoFor(fitBody(message.body, mailtoFor, EPOSTA_ADRES_SINIRI));
}

/**
 * Semicolons part the addresses here, where a mail link has commas. The file path is an argument
 * of its own and doesn't count towards the limit.
 */
export function outlookComposeArgs(message: EmailMessage, filePath: string): string[] {
  const composeText = (body: string) => {
    const { recipients, fields } = composed(message, body, ';');
    return `${recipients}&${fields}`;
  };
  const body = fitBody(message.body, composeText, OUTLOOK_BODY_MAX_LENGTH);
  return ['/c', 'ipm.note', '/m', composeText(body), '/a', filePath];
}

/**
 * With a null phone the link names no recipient and carries only the text.
 */
export function whatsappUrl(target: WhatsappTarget, phone: string | null, message: string): string {
  const start = target === 'web' ? `https://${WHATSAPP_WEB_HOST}/send` : 'whatsapp://send';
  const urlFor = (text: string) => `${start}?${phone ? `phone=${phone}&` : ''}text=${encodeText(text)}`;
  return urlFor(fitBody(message, urlFor, EPOSTA_ADRES_SINIRI));
}

export function isAllowedShareUrl(text: string): boolean {
  // Tested on the raw text, because parsing would silently drop or encode such characters and the
  // string that is opened would differ from the one checked.
  const url = /[\s\p{Cc}]/u.test(text) ? null : URL.parse(text);
  if (!url || url.username || url.password) return false;
  if (url.protocol === 'whatsapp:') return url.host === 'send' && ['', '/'].includes(url.pathname);
  if (url.protocol === 'https:') return SHARE_HTTPS_HOSTS.includes(url.host);
  return url.protocol === 'mailto:';
}

class ShareUrlNotAllowedError extends Error {
  override readonly name = 'ShareUrlNotAllowedError';
  readonly kullaniciyaGosterilir = true;
}

/**
 * Returns the address unchanged, so the check can wrap the argument of the call that opens it.
 */
export function assertShareUrl(url: string): string {
  if (isAllowedShareUrl(url)) return url;
  throw new ShareUrlNotAllowedError(
    'Bu adres paylaşım için açılamaz; yalnız WhatsApp ve e-posta adresleri açılabilir.',
  );
}
