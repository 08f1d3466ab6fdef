import * as XLSX from '@e965/xlsx';
import { strToU8, zipSync } from 'fflate';

export type SampleRows = (string | number | boolean | Date | null)[][];

/** A workbook as spreadsheet programs write it. */
export function workbookFile(
  sheets: Readonly<Record<string, SampleRows>>,
  bookType: 'xlsx' | 'biff8' | 'biff2' = 'xlsx',
): Uint8Array {
  const book = XLSX.utils.book_new();
  for (const [name, rows] of Object.entries(sheets))
    XLSX.utils.book_append_sheet(book, XLSX.utils.aoa_to_sheet(rows, { dense: true, UTC: true }), name);
  return new Uint8Array(XLSX.write(book, { type: 'buffer', bookType, compression: true, bookSST: true }));
}

const relations = (list: Readonly<Record<string, string>>) =>
  `<Relationships>${Object.entries(list)
    .map(([target, kind], index) => `<Relationship Id="r${index}" Type="x/${kind}" Target="${target}"/>`)
    .join('')}</Relationships>`;

/** A workbook of one sheet written by hand: `parts` are its cells and what they refer to. */
export const handmadeWorkbook = (parts: {
  sheet: string;
  strings?: string;
  styles?: string;
  workbook?: string;
  /** Attributes of the sheet in the workbook's list. */
  listed?: string;
}) =>
  zipSync({
    '_rels/.rels': strToU8(relations({ 'xl/workbook.xml': 'officeDocument' })),
    'xl/_rels/workbook.xml.rels': strToU8(
      relations({
        'worksheets/sheet.xml': 'worksheet',
        '/xl/strings.xml': 'sharedStrings',
        'styles.xml': 'styles',
      }),
    ),
    'xl/workbook.xml': strToU8(
      `<workbook>${parts.workbook ?? ''}<sheets><sheet name="Borç &amp; Alacak" r:id="r0" ${parts.listed ?? ''}/></sheets></workbook>`,
    ),
    'xl/worksheets/sheet.xml': strToU8(parts.sheet),
    'xl/strings.xml': strToU8(parts.strings ?? '<sst/>'),
    'xl/styles.xml': strToU8(parts.styles ?? '<styleSheet/>'),
  });

type SampleRecord = readonly [type: number, ...content: Uint8Array[]];

export const recordsStream = (records: readonly SampleRecord[]): Buffer =>
  Buffer.concat(
    records.map(([type, ...content]) => {
      const data = Buffer.concat(content);
      const head = Buffer.alloc(4);
      head.writeUInt16LE(type);
      head.writeUInt16LE(data.length, 2);
      return Buffer.concat([head, data]);
    }),
  );

/** An Excel 97-2003 workbook of the given records: type and content. */
export const recordsFile = (records: readonly SampleRecord[]): Uint8Array =>
  compoundFile({ Workbook: recordsStream(records) });

export function compoundFile(streams: Readonly<Record<string, Buffer>>): Uint8Array {
  const container = XLSX.CFB.utils.cfb_new();
  for (const [name, content] of Object.entries(streams))
    XLSX.CFB.utils.cfb_add(container, `/${name}`, content);
  return new Uint8Array(Buffer.from(XLSX.CFB.write(container, { type: 'buffer' })));
}

/** A PDF with one stream for each object that has one; the first three objects are catalogue, pages and page. */
export const pdfFile = (...objects: string[]): Uint8Array =>
  Buffer.from(
    `%PDF-1.4\n${objects.map((body, index) => `${index + 1} 0 obj\n${body}\nendobj\n`).join('')}trailer <</Root 1 0 R>>\n`,
    'latin1',
  );

/** A PDF whose pages have texts at their places, in letters of 10 points where no size is given. */
export function textPdf(
  ...pages: (readonly [left: number, height: number, text: string, size?: number])[][]
): Uint8Array {
  const font = '<</Font <</F <</Type/Font /Subtype/Type1 /BaseFont/Helvetica /Encoding/WinAnsiEncoding>>>>>>';
  const kids = pages.map((_, index) => `${3 + index * 2} 0 R`).join(' ');
  return pdfFile(
    '<</Type/Catalog /Pages 2 0 R>>',
    `<</Type/Pages /Kids [${kids}] /Count ${pages.length}>>`,
    ...pages.flatMap((texts, index) => {
      const content = texts
        .map(
          ([left, height, text, size = 10]) =>
            `BT /F ${size} Tf ${left} ${height} Td (${text.replace(/[()]/g, '\\$&')}) Tj ET`,
        )
        .join('\n');
      return [
        `<</Type/Page /Parent 2 0 R /MediaBox [0 0 600 800] /Resources ${font} /Contents ${4 + index * 2} 0 R>>`,
        `<</Length ${content.length}>>\nstream\n${content}\nendstream`,
      ];
    }),
  );
}

const pdfStream = (fields: string, data: string) =>
  `<<${fields} /Length ${data.length}>>\nstream\n${data}\nendstream`;

/** A picture for a page; `data` holds a byte in each character. */
export const pdfImage = (fields: string, data: string) =>
  pdfStream(`/Type/XObject /Subtype/Image ${fields}`, data);

export interface PicturePage {
  images: string[];
  rotate?: number;
  /** How the pictures lie on the page, all alike or each its own way. */
  placed?: string | readonly string[];
}

/** A PDF whose pages show pictures, as scanners make them. */
export function picturePdf(...pages: PicturePage[]): Uint8Array {
  const objects: string[] = [];
  const add = (body: string) => objects.push(body) + 2;
  const kids = pages.map(({ images, rotate = 0, placed = '9 0 0 6 0 0' }) => {
    const names = images.map((body, index) => `/I${index} ${add(body)} 0 R`).join(' ');
    const placeOf = (index: number) => (typeof placed === 'string' ? placed : placed[index]);
    const drawn = images.map((_, index) => `q ${placeOf(index)} cm /I${index} Do Q`).join(' ');
    const content = add(pdfStream('', drawn));
    return add(
      `<</Type/Page /Parent 2 0 R /MediaBox [0 0 9 9] /Rotate ${rotate} /Resources <</XObject <<${names}>>>> /Contents ${content} 0 R>>`,
    );
  });
  const list = kids.map((no) => `${no} 0 R`).join(' ');
  return pdfFile(
    '<</Type/Catalog /Pages 2 0 R>>',
    `<</Type/Pages /Kids [${list}] /Count ${kids.length}>>`,
    ...objects,
  );
}
