/*
 * Turns the looks of cells into the stylesheet of a workbook. placeOf splits a look into number
 * format, font, fill and border, keeps every distinct piece once and returns the place of their
 * combination, which is what a cell refers to. xml then writes the gathered lists, so it covers
 * just the looks placed before it is called. Places follow the order of first use and stay as they
 * are, since nothing is ever removed.
 */
import { DistinctPieces, MAIN_SPACE, XML_START, xmlText } from './xml.ts';

/** How a cell looks; colours are written "FF13213A". */
export interface Look {
  bold?: boolean;
  italic?: boolean;
  /** In points. */
  size?: number;
  color?: string;
  fill?: string;
  line?: { side: 'top' | 'bottom'; style: 'thin' | 'medium'; color: string };
  /** Of numbers and dates. */
  format?: string;
  horizontal?: 'left' | 'center' | 'right';
  vertical?: 'top' | 'center' | 'bottom';
  wrap?: boolean;
  shrink?: boolean;
  indent?: number;
}

const GENERAL = 'General';
/** Lower numbers belong to Excel's own formats. */
const FIRST_OWN_FORMAT = 164;
export const USUAL_SIZE = 11;

function fontXml({ bold, italic, size = USUAL_SIZE, color }: Look): string {
  const colour = color ? `<color rgb="${color}"/>` : '';
  return `<font>${bold ? '<b/>' : ''}${italic ? '<i/>' : ''}<sz val="${size}"/>${colour}<name val="Calibri"/><family val="2"/></font>`;
}

const fillXml = ({ fill }: Look): string =>
  fill
    ? `<fill><patternFill patternType="solid"><fgColor rgb="${fill}"/></patternFill></fill>`
    : '<fill><patternFill patternType="none"/></fill>';

function borderXml({ line }: Look): string {
  const side = (name: 'top' | 'bottom') =>
    line?.side === name
      ? `<${name} style="${line.style}"><color rgb="${line.color}"/></${name}>`
      : `<${name}/>`;
  return `<border><left/><right/>${side('top')}${side('bottom')}<diagonal/></border>`;
}

function alignmentXml({ horizontal, vertical, wrap, shrink, indent }: Look): string {
  const settings = [
    horizontal && `horizontal="${horizontal}"`,
    vertical && `vertical="${vertical}"`,
    wrap && 'wrapText="1"',
    indent && `indent="${indent}"`,
    shrink && 'shrinkToFit="1"',
  ].filter(Boolean);
  return settings.length ? `<alignment ${settings.join(' ')}/>` : '';
}

export class Styles {
  /**
   * Keyed by the look's JSON, in which the order of properties counts: { bold, size } and { size,
   * bold } get an entry each, yet end at the same place, because their XML is equal in #cells.
   */
  readonly #known = new Map<string, number>();
  readonly #formats = new DistinctPieces();
  readonly #fonts = new DistinctPieces(fontXml({}));
  /** Excel takes the first two for its own, whatever they say. */
  readonly #fills = new DistinctPieces(fillXml({}), '<fill><patternFill patternType="gray125"/></fill>');
  readonly #borders = new DistinctPieces(borderXml({}));
  readonly #cells = new DistinctPieces();

  constructor() {
    // The plain look must come first: place 0 is the format of a cell that names none.
    this.placeOf({});
  }

  placeOf(look: Look): number {
    const key = JSON.stringify(look);
    let place = this.#known.get(key);
    if (place === undefined) {
      place = this.#cells.placeOf(this.#cellXml(look));
      this.#known.set(key, place);
    }
    return place;
  }

  #cellXml(look: Look): string {
    const { format = GENERAL } = look;
    // The first format other than General becomes 164, the second 165; General stays 0 and takes
    // up no place in the list.
    const numbers = format === GENERAL ? 0 : FIRST_OWN_FORMAT + this.#formats.placeOf(format);
    const font = this.#fonts.placeOf(fontXml(look));
    const fill = this.#fills.placeOf(fillXml(look));
    const border = this.#borders.placeOf(borderXml(look));
    const alignment = alignmentXml(look);
    // Place 0 of fonts, fills and borders is the plain piece put in with the field, so a zero
    // means there is nothing to apply and the attribute is left out.
    const applied = [
      numbers && ' applyNumberFormat="1"',
      font && ' applyFont="1"',
      fill && ' applyFill="1"',
      border && ' applyBorder="1"',
      alignment && ' applyAlignment="1"',
    ].filter(Boolean);
    return `<xf numFmtId="${numbers}" fontId="${font}" fillId="${fill}" borderId="${border}" xfId="0"${applied.join('')}>${alignment}</xf>`;
  }

  xml(): string {
    // Ids are counted again from the order of the formats, which gives the same numbers that
    // #cellXml has already written into the cells' formats.
    const formats = new DistinctPieces(
      ...[...this.#formats].map(
        (format, place) => `<numFmt numFmtId="${FIRST_OWN_FORMAT + place}" formatCode="${xmlText(format)}"/>`,
      ),
    );
    // The schema fixes the order of these elements. The list of number formats may be absent, so
    // it is dropped when empty.
    return [
      `${XML_START}<styleSheet xmlns="${MAIN_SPACE}">`,
      formats.size ? formats.listed('numFmts') : '',
      this.#fonts.listed('fonts'),
      this.#fills.listed('fills'),
      this.#borders.listed('borders'),
      '<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>',
      this.#cells.listed('cellXfs'),
      '<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles>',
      '</styleSheet>',
    ].join('');
  }
}
