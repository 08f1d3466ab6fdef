import { ZvError } from '#shared/errors/zv-error.ts';
import { columnLetters } from './address.ts';
import type { Picture } from './drawing.ts';
import type { PartWriter } from './package-file.ts';
import type { Look, Styles } from './styles.ts';
import type { Texts } from './texts.ts';
import { MAIN_SPACE, RELATIONS_SPACE, XML_START, xmlText } from './xml.ts';

export interface SheetSetup {
  name: string;
  /** In characters, one for each column. */
  widths: readonly number[];
  /** The first row names the columns: it stays in sight and stands on every printed page. Others are pages of text. */
  hasHead: boolean;
  /** The last row that the buttons in the head filter; without it there are none. */
  filteredTo?: number | undefined;
  landscape: boolean;
  /** In the codes for the edges of a page. */
  header: string;
  footer: string;
}

export interface Cell {
  /** A text stays one, whatever it begins with. */
  value: string | number | null | { formula: string; result: number };
  look: Look;
  /** Over how many columns it reaches. */
  span?: number;
}

/** In points. */
const USUAL_HEIGHT = 15;
const MOST_HEIGHT = 409;
const MOST_ROWS = 1_048_576;

function beginningXml({ widths, hasHead }: SheetSetup): string {
  const view = hasHead
    ? '<sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/><selection pane="bottomLeft"/></sheetView>'
    : '<sheetView showGridLines="0" workbookViewId="0"/>';
  const columns = widths.map(
    (width, index) => `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`,
  );
  return [
    `${XML_START}<worksheet xmlns="${MAIN_SPACE}" ${RELATIONS_SPACE}>`,
    '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>',
    `<sheetViews>${view}</sheetViews>`,
    `<sheetFormatPr defaultRowHeight="${USUAL_HEIGHT}"/>`,
    columns.length ? `<cols>${columns.join('')}</cols>` : '',
    '<sheetData>',
  ].join('');
}

/** Takes its rows from the first to the last. */
export class Sheet {
  readonly #setup: SheetSetup;
  readonly #part: PartWriter;
  readonly #styles: Styles;
  readonly #texts: Texts;
  readonly #merged: string[] = [];
  readonly pictures: Picture[] = [];
  hasFormulas = false;
  #rows = 0;

  constructor(setup: SheetSetup, part: PartWriter, styles: Styles, texts: Texts) {
    this.#setup = setup;
    this.#part = part;
    this.#styles = styles;
    this.#texts = texts;
    part.write(beginningXml(setup));
  }

  /** Without a height, the row is as high as the reader's program makes it. */
  addRow(cells: readonly (Cell | null)[], height?: number): void {
    const row = ++this.#rows;
    if (row > MOST_ROWS)
      throw new ZvError(
        'DOGRULAMA',
        'Rapordaki bir tablo, bir Excel sayfasının alabileceğinden uzun; dönemi daraltıp veya süzgeçle satır sayısını azaltıp yeniden deneyin.',
      );
    const fixed = height ? ` ht="${Math.min(height, MOST_HEIGHT)}" customHeight="1"` : '';
    let xml = `<row r="${row}"${fixed}>`;
    let column = 0;
    for (const cell of cells) {
      if (cell) xml += this.#cellXml(cell, column, row);
      column += cell?.span ?? 1;
    }
    this.#part.write(`${xml}</row>`);
  }

  skipRows(count = 1): void {
    this.#rows += count;
  }

  /** Its upper edge is that of the next row. */
  placePicture(picture: Omit<Picture, 'row'>): void {
    this.pictures.push({ ...picture, row: this.#rows });
  }

  #cellXml({ value, look, span = 1 }: Cell, column: number, row: number): string {
    const address = columnLetters(column) + row;
    const style = this.#styles.placeOf(look);
    const start = `<c r="${address}" s="${style}"`;
    const xml = value === null || value === '' ? `${start}/>` : `${start}${this.#valueXml(value)}</c>`;
    if (span === 1) return xml;
    this.#merged.push(`<mergeCell ref="${address}:${columnLetters(column + span - 1)}${row}"/>`);
    const covered = Array.from(
      { length: span - 1 },
      (_, index) => `<c r="${columnLetters(column + index + 1)}${row}" s="${style}"/>`,
    );
    return xml + covered.join('');
  }

  #valueXml(value: NonNullable<Cell['value']>): string {
    if (typeof value === 'number') return `><v>${value}</v>`;
    if (typeof value === 'string') return ` t="s"><v>${this.#texts.placeOf(value)}</v>`;
    this.hasFormulas = true;
    return `><f>${xmlText(value.formula)}</f><v>${value.result}</v>`;
  }

  /** Excel refuses a sheet whose elements stand in another order. */
  end(): void {
    const { widths, filteredTo, landscape, header, footer } = this.#setup;
    this.#part.end(
      [
        '</sheetData>',
        filteredTo ? `<autoFilter ref="A1:${columnLetters(widths.length - 1)}${filteredTo}"/>` : '',
        this.#merged.length
          ? `<mergeCells count="${this.#merged.length}">${this.#merged.join('')}</mergeCells>`
          : '',
        '<pageMargins left="0.7" right="0.7" top="0.75" bottom="0.9" header="0.3" footer="0.4"/>',
        `<pageSetup paperSize="9" fitToHeight="0" orientation="${landscape ? 'landscape' : 'portrait'}"/>`,
        `<headerFooter><oddHeader>${xmlText(header)}</oddHeader><oddFooter>${xmlText(footer)}</oddFooter></headerFooter>`,
        this.pictures.length ? '<drawing r:id="rId1"/>' : '',
        '</worksheet>',
      ].join(''),
    );
  }
}
