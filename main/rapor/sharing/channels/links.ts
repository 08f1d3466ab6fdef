// The addresses and command lines that are handed to the operating system.
import type { WhatsappTarget } from '#shared/rapor/sharing/channels.ts';

export interface EmailMessage {
  to: readonly string[];
  cc: readonly string[];
  subject: string;
  body: string;
}

/** Windows hands a program no longer address than about 2,000 characters. */
const MAILTO_MAX_LENGTH = 1900;
/** Outlook reads its compose text as such an address. */
const OUTLOOK_BODY_MAX_LENGTH = MAILTO_MAX_LENGTH;
const TRUNCATION_NOTE = '\n… (ileti kısaltıldı)';
const KEPT_SHARE = 0.85;
const WHATSAPP_WEB_HOST = 'web.whatsapp.com';
const SHARE_HTTPS_HOSTS = [WHATSAPP_WEB_HOST];

const encodeText = (text: string) => encodeURIComponent(text.toWellFormed());
const encodeAddress = (address: string) => encodeText(address).replace('%40', '@');

/** The longest beginning of the body with which the rendered text stays within the limit; it ends between characters. */
export function fitBody(body: string, render: (body: string) => string, limit: number): string {
  if (render(body).length <= limit) return body;
  const characters = Array.from(new Intl.Segmenter('tr').segment(body), ({ segment }) => segment);
  for (let length = characters.length; length > 0; ) {
    length = Math.floor(length * KEPT_SHARE);
    const candidate = characters.slice(0, length).join('') + TRUNCATION_NOTE;
    if (render(candidate).length <= limit) return candidate;
  }
  return '';
}

function composed({ to, cc, subject }: EmailMessage, body: string, between: string) {
  const listed = (addresses: readonly string[]) => addresses.map(encodeAddress).join(between);
  const fields = [
    ...(cc.length ? [`cc=${listed(cc)}`] : []),
    `subject=${encodeText(subject)}`,
    // RFC 6068: a line ends with both characters.
    ...(body ? [`body=${encodeText(body.replace(/\r?\n/g, '\r\n'))}`] : []),
  ];
  return { recipients: listed(to), fields: fields.join('&') };
}

export function buildMailto(message: EmailMessage): string {
  const mailtoFor = (body: string) => {
    const { recipients, fields } = composed(message, body, ',');
    return `mailto:${recipients}?${fields}`;
  };
  return mailtoFor(fitBody(message.body, mailtoFor, MAILTO_MAX_LENGTH));
}

export function outlookComposeArgs(message: EmailMessage, filePath: string): string[] {
  const composeText = (body: string) => {
    const { recipients, fields } = composed(message, body, ';');
    return `${recipients}&${fields}`;
  };
  const body = fitBody(message.body, composeText, OUTLOOK_BODY_MAX_LENGTH);
  return ['/c', 'ipm.note', '/m', composeText(body), '/a', filePath];
}

export function whatsappUrl(target: WhatsappTarget, phone: string | null, message: string): string {
  const start = target === 'web' ? `https://${WHATSAPP_WEB_HOST}/send` : 'whatsapp://send';
  return `${start}?${phone ? `phone=${phone}&` : ''}text=${encodeText(message)}`;
}

export function isAllowedShareUrl(text: string): boolean {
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

export function assertShareUrl(url: string): string {
  if (isAllowedShareUrl(url)) return url;
  throw new ShareUrlNotAllowedError(
    'Bu adres paylaşım için açılamaz; yalnız WhatsApp ve e-posta adresleri açılabilir.',
  );
}
