/**
 * Turns plain texts into pieces of markup: element texts and attribute values pass through
 * escapeHtml, and empty parts drop out before joining. Tag and attribute names are written as
 * given, so callers must pass fixed names.
 */
const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/**
 * A single pass, so the ampersand of a new entity isn't escaped again: a less-than sign gives &lt;
 * and not &amp;lt;.
 */
export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign);

export const dataUri = (data: Uint8Array, format: 'png' | 'jpeg'): string =>
  `data:image/${format};base64,${Buffer.from(data).toString('base64')}`;

type Part = string | false | null | undefined;

export const joined = (parts: readonly Part[], separator: string): string =>
  parts.filter(Boolean).join(separator);

/** Absent parts leave no empty line. */
export const lines = (...parts: readonly Part[]): string => joined(parts, '\n');

/** An empty value gives no attribute. */
export const attribute = (name: string, value: string): string =>
  value ? ` ${name}="${escapeHtml(value)}"` : '';

/** An element around plain text; nothing without one. */
export const textElement = (tag: string, text: string | undefined, className = ''): string =>
  text ? `<${tag}${attribute('class', className)}>${escapeHtml(text)}</${tag}>` : '';

/**
 * Empty items vanish, but the list element itself stays even without items.
 */
export const bulletList = (items: readonly string[]): string =>
  `<ul>${items.map((item) => textElement('li', item)).join('')}</ul>`;
