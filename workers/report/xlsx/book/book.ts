// Writes the Excel workbooks of the reports, with no more of the format than they use.
import { drawingXml, type Picture } from './drawing.ts';
import {
  type BookProperties,
  CORE_PROPERTIES,
  contentTypesXml,
  corePropertiesXml,
  programPropertiesXml,
  workbookXml,
} from './frame.ts';
import { PartWriter, packageOf } from './package-file.ts';
import { Sheet, type SheetSetup } from './sheet.ts';
import { Styles } from './styles.ts';
import { Texts } from './texts.ts';
import { relationsXml } from './xml.ts';

/** Takes its sheets one after another, in their order. */
export class Book {
  /**
   * In the order they are begun, which is also their order in the archive.
   */
  readonly #parts: PartWriter[] = [];
  /**
   * Styles and texts are shared by all sheets, whose cells point to them by place, so both can be
   * written only after the last sheet.
   */
  readonly #styles = new Styles();
  readonly #texts = new Texts();
  readonly #sheets: SheetSetup[] = [];
  readonly #drawings: string[] = [];
  /**
   * Counts through the whole book, so that image names do not repeat from sheet to sheet.
   */
  #pictures = 0;
  #hasFormulas = false;
  #open: Sheet | undefined;

  /** Ends the sheet before it. */
  addSheet(setup: SheetSetup): Sheet {
    // Must come before the push below: the drawing of the old sheet takes its number from the
    // count of sheets.
    this.#endSheet();
    // push returns the new length, so the first sheet is number 1.
    const number = this.#sheets.push(setup);
    const part = this.#begin(`xl/worksheets/sheet${number}.xml`);
    this.#open = new Sheet(setup, part, this.#styles, this.#texts);
    return this.#open;
  }

  /**
   * Closes the sheet's part; its caller must add nothing to it afterwards.
   */
  #endSheet(): void {
    if (!this.#open) return;
    const { pictures, hasFormulas } = this.#open;
    this.#open.end();
    this.#open = undefined;
    this.#hasFormulas ||= hasFormulas;
    if (pictures.length) this.#addDrawing(pictures);
  }

  #addDrawing(pictures: readonly Picture[]): void {
    // Drawings share their sheet's number: if only sheets 1 and 3 have pictures, there are
    // drawing1 and drawing3.
    const number = this.#sheets.length;
    const name = `drawing${number}.xml`;
    this.#drawings.push(`drawings/${name}`);
    // The relations must keep the order of the pictures, as drawingXml refers to the first as
    // rId1. Targets are relative to xl/drawings, hence the step up.
    const images = pictures.map(({ data, format }) => {
      const image = `media/image${++this.#pictures}.${format}`;
      this.#add(`xl/${image}`, data);
      return { type: 'image', target: `../${image}` };
    });
    this.#add(`xl/drawings/${name}`, drawingXml(pictures));
    this.#add(`xl/drawings/_rels/${name}.rels`, relationsXml(images));
    // Answers the rId1 that Sheet.end writes when there are pictures.
    this.#add(
      `xl/worksheets/_rels/sheet${number}.xml.rels`,
      relationsXml([{ type: 'drawing', target: `../drawings/${name}` }]),
    );
  }

  #begin(path: string): PartWriter {
    const part = new PartWriter(path);
    this.#parts.push(part);
    return part;
  }

  #add(path: string, content: string | Uint8Array): void {
    this.#begin(path).end(content);
  }

  end(properties: BookProperties): Buffer {
    // Comes first, because the last sheet may still add a drawing and formulas that the parts
    // below report.
    this.#endSheet();
    const sheets = this.#sheets.map((_, index) => `worksheets/sheet${index + 1}.xml`);
    this.#add(
      '_rels/.rels',
      relationsXml([
        { type: 'officeDocument', target: 'xl/workbook.xml' },
        { type: CORE_PROPERTIES, target: 'docProps/core.xml' },
        { type: 'extended-properties', target: 'docProps/app.xml' },
      ]),
    );
    this.#add('docProps/core.xml', corePropertiesXml(properties));
    this.#add('docProps/app.xml', programPropertiesXml(properties));
    this.#add('xl/workbook.xml', workbookXml(this.#sheets, this.#hasFormulas));
    // Worksheets lead the list because workbookXml numbers their relations from rId1; an entry put
    // before them would shift every sheet.
    this.#add(
      'xl/_rels/workbook.xml.rels',
      relationsXml([
        ...sheets.map((target) => ({ type: 'worksheet', target })),
        { type: 'styles', target: 'styles.xml' },
        { type: 'sharedStrings', target: 'sharedStrings.xml' },
      ]),
    );
    this.#add('xl/styles.xml', this.#styles.xml());
    this.#texts.write(this.#begin('xl/sharedStrings.xml'));
    // Programs that look at a file's beginning know a workbook by its first part.
    const types = new PartWriter('[Content_Types].xml');
    // Filled last, when all drawings are known, and kept out of the list of parts so that it can
    // be put in front.
    types.end(contentTypesXml(sheets, this.#drawings));
    return packageOf([types, ...this.#parts]);
  }
}
