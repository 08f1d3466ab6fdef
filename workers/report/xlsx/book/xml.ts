import { printableLines } from '../../layout/wording.ts';

export const XML_START = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
export const MAIN_SPACE = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const OFFICE_RELATIONS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
export const RELATIONS_SPACE = `xmlns:r="${OFFICE_RELATIONS}"`;

const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** Any text as the content of an element or an attribute; what XML can't hold becomes a blank. */
export const xmlText = (text: string): string =>
  printableLines(text)
    .join('\n')
    .replace(/[&<>"]/g, (sign) => ENTITIES[sign] ?? sign);

/** Pieces of which each is written once and then known by its place. */
export class DistinctPieces {
  readonly #places = new Map<string, number>();

  constructor(...first: string[]) {
    for (const piece of first) this.placeOf(piece);
  }

  placeOf(piece: string): number {
    let place = this.#places.get(piece);
    if (place === undefined) {
      place = this.#places.size;
      this.#places.set(piece, place);
    }
    return place;
  }

  get size(): number {
    return this.#places.size;
  }

  [Symbol.iterator](): Iterator<string> {
    return this.#places.keys();
  }

  /** As a list under an element that counts them. */
  listed(element: string): string {
    return `<${element} count="${this.size}">${[...this].join('')}</${element}>`;
  }
}

export interface Relation {
  /** The last word of its type's address. */
  type: string;
  target: string;
}

/** Where a part finds the others it names: the first is "rId1". */
export function relationsXml(relations: readonly Relation[]): string {
  const items = relations.map(({ type, target }, index) => {
    const address = type.startsWith('http') ? type : `${OFFICE_RELATIONS}/${type}`;
    return `<Relationship Id="rId${index + 1}" Type="${address}" Target="${target}"/>`;
  });
  const space = 'http://schemas.openxmlformats.org/package/2006/relationships';
  return `${XML_START}<Relationships xmlns="${space}">${items.join('')}</Relationships>`;
}
