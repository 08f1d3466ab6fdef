// What goes into a "mailto:" address, the only way to open a draft in whatever mail program a user has.

/** Windows hands a program no longer address than about 2,000 characters. */
export const EPOSTA_ADRES_SINIRI = 1900;
export const KISALTMA_NOTU = '\n… (ileti kısaltıldı)';
const KEPT_SHARE = 0.85;

export const encodeText = (text: string): string => encodeURIComponent(text.toWellFormed());
export const encodeAddress = (address: string): string => encodeText(address).replace('%40', '@');
/** RFC 6068: a line ends with both characters. */
export const encodeBody = (body: string): string => encodeText(body.replace(/\r?\n/g, '\r\n'));

/** The longest beginning of the body with which the rendered text stays within the limit; it ends between characters. */
export function fitBody(body: string, render: (body: string) => string, limit: number): string {
  if (render(body).length <= limit) return body;
  const characters = Array.from(new Intl.Segmenter('tr').segment(body), ({ segment }) => segment);
  for (let length = characters.length; length > 0; ) {
    length = Math.floor(length * KEPT_SHARE);
    const candidate = characters.slice(0, length).join('') + KISALTMA_NOTU;
    if (render(candidate).length <= limit) return candidate;
  }
  return '';
}
