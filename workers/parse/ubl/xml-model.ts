import { attribute, xmlScanner } from '../xlsx/xml.ts';

/** The document can't be taken; the message tells its user why. */
export class UblHatasi extends Error {
  override name = 'UblHatasi';
}

export class XmlHatasi extends UblHatasi {
  override name = 'XmlHatasi';
  readonly tur: 'bicim' | 'guvenlik';

  constructor(tur: XmlHatasi['tur'], message: string) {
    super(message);
    this.tur = tur;
  }
}

export interface XmlElement {
  /** Without its prefix. */
  name: string;
  attributes: string;
  text: string;
  children: XmlElement[];
}

const ONTANIMLI_VARLIK = new Map(Object.entries({ lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" }));

const isXmlCharacter = (code: number) =>
  [0x9, 0xa, 0xd].includes(code) ||
  (code >= 0x20 && code <= 0xd7ff) ||
  (code >= 0xe000 && code <= 0xfffd) ||
  (code >= 0x10000 && code <= 0x10ffff);

function referenced(_whole: string, body: string): string {
  if (body.startsWith('#')) {
    const code = Number(`0${body.slice(1)}`);
    if (isXmlCharacter(code)) return String.fromCodePoint(code);
    throw new XmlHatasi('bicim', `XML içinde geçersiz karakter başvurusu var (&${body};).`);
  }
  const character = ONTANIMLI_VARLIK.get(body);
  if (character) return character;
  throw new XmlHatasi(
    'guvenlik',
    `XML içinde tanımsız varlık başvurusu var (&${body};). Varlık bildirimleri güvenlik nedeniyle desteklenmez.`,
  );
}

/** Declared entities are never expanded, so a document can neither grow by itself nor read a file. */
export const varlikCoz = (text: string): string =>
  text.includes('&') ? text.replace(/&(#x[\da-fA-F]+|#\d+|[A-Za-z][\w.-]*);/g, referenced) : text;

/** The signature and the display stylesheet: most of a document, and nothing of the invoice. */
const UNREAD = new Set(['UBLExtensions', 'Attachment']);

/** An invoice nests a dozen levels; what goes on opening would fill the memory. */
const DEEPEST = 100;

const malformed = () =>
  new XmlHatasi('bicim', 'XML eksik ya da bozuk. Dosyayı entegratörden yeniden indirin.');

export function parseXml(xml: string): XmlElement {
  const document: XmlElement = { name: '', attributes: '', text: '', children: [] };
  const open = [document];
  let unreadDepth = 0;
  xmlScanner({
    open(name, attributes) {
      if (unreadDepth || UNREAD.has(name)) unreadDepth++;
      else {
        const element = { name, attributes, text: '', children: [] };
        open.at(-1)?.children.push(element);
        open.push(element);
        if (open.length > DEEPEST) throw malformed();
      }
    },
    text(text) {
      const element = open.at(-1);
      if (!unreadDepth && element && element !== document && !element.children.length)
        element.text += varlikCoz(text);
    },
    close(name) {
      if (unreadDepth) unreadDepth--;
      else if (open.pop()?.name !== name) throw malformed();
    },
  })(xml);
  const [root] = document.children;
  if (!root || open.length !== 1) throw malformed();
  return root;
}

type Place = XmlElement | undefined;

/** The elements at a path of direct children: the same names occur again deeper down. */
export const elementsAt = (from: Place, ...path: string[]): XmlElement[] =>
  path.reduce(
    (found, name) => found.flatMap(({ children }) => children.filter((child) => child.name === name)),
    from ? [from] : [],
  );

export const elementAt = (from: Place, ...path: string[]): Place => elementsAt(from, ...path)[0];

export const textAt = (from: Place, ...path: string[]): string | null =>
  elementAt(from, ...path)
    ?.text.replace(/\s+/g, ' ')
    .trim() || null;

export const attributeOf = (element: Place, name: string): string | null =>
  varlikCoz(attribute(element?.attributes ?? '', name) ?? '') || null;
