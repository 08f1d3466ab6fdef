import type { PartWriter } from './package-file.ts';
import { DistinctPieces, MAIN_SPACE, XML_START, xmlText } from './xml.ts';

/** Excel refuses a file with a longer text. */
const LONGEST = 32_767;

const shortened = (text: string) => (text.length > LONGEST ? `${text.slice(0, LONGEST - 1)}…` : text);

/** Excel takes "_x0041_" for the letter with that number; with its first sign as such a number it stays a text. */
const withoutCodes = (text: string) => text.replace(/_(?=x[\da-f]{4}_)/gi, '_x005F_');

/** The texts of all cells; a cell holds only the place of its own. */
export class Texts {
  readonly #texts = new DistinctPieces();
  #uses = 0;

  placeOf(text: string): number {
    this.#uses++;
    return this.#texts.placeOf(text);
  }

  write(part: PartWriter): void {
    part.write(
      `${XML_START}<sst xmlns="${MAIN_SPACE}" count="${this.#uses}" uniqueCount="${this.#texts.size}">`,
    );
    for (const text of this.#texts)
      part.write(`<si><t xml:space="preserve">${xmlText(withoutCodes(shortened(text)))}</t></si>`);
    part.end('</sst>');
  }
}
