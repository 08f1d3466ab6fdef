/*
 * Turns a workbook of zipped XML parts into sheets by following relations: those of the file lead
 * to the workbook, those of the workbook to its strings, styles and worksheets. Strings, styles
 * and the date system are read in full first, because cells refer to them. Each part is scanned
 * piece by piece into a reader that keeps a little state between tags. The worksheets follow one
 * after the other, with a builder each and one SheetRoom for all.
 */
import type { SheetData } from '#shared/sheets/sheet.ts';
import { decodeEntities } from '#shared/text/xml-entities.ts';
import { type NumberFormat, numberFormat } from '../number-formats.ts';
import { SheetBuilder, SheetRoom, visibleFirst } from '../sheet-builder.ts';
import { DAMAGED_MESSAGE, UnreadableFileError } from '../unreadable-file.ts';
import { plainText, type WorkbookParts, worksheetReader } from './worksheet.ts';
import { attribute, type XmlReader, xmlScanner } from './xml.ts';
import { ZipFile } from './zip.ts';

const NO_WORKBOOK_MESSAGE =
  'Dosya bir Excel çalışma kitabı değil. Excel’de .xlsx olarak kaydedip yeniden seçin.';

/** A part that another one names. */
interface Relation {
  id: string;
  /** The last word of its type: "worksheet", "styles". */
  kind: string;
  target: string;
}

/**
 * A part that the archive lacks yields no pieces, so the reader is never called and the caller's
 * list stays empty. A workbook without shared strings or styles gets through this way.
 */
async function read(zip: ZipFile, part: string, reader: XmlReader): Promise<void> {
  const scan = xmlScanner(reader);
  for await (const piece of zip.text(part)) scan(piece);
}

/** What a part refers to, with full names; the part "" is the file itself. */
async function relationsOf(zip: ZipFile, part: string): Promise<Relation[]> {
  // Relations lie in a folder beside their part: "xl/workbook.xml" has
  // "xl/_rels/workbook.xml.rels". For "" the search gives -1, so the cut is at 0 and the name
  // becomes "_rels/.rels".
  const slash = part.lastIndexOf('/') + 1;
  const folder = part.slice(0, slash);
  const relations: Relation[] = [];
  await read(zip, `${folder}_rels/${part.slice(slash)}.rels`, {
    open(name, attributes) {
      if (name !== 'Relationship') return;
      // A relative target counts from the folder of the part: "worksheets/sheet1.xml" in "xl/"
      // becomes "/xl/worksheets/sheet1.xml". One with a leading slash is already complete.
      const target = decodeEntities(attribute(attributes, 'Target') ?? '');
      relations.push({
        id: attribute(attributes, 'Id') ?? '',
        kind: attribute(attributes, 'Type')?.split('/').at(-1) ?? '',
        target: target.startsWith('/') ? target : new URL(target, `file:///${folder}`).pathname,
      });
    },
  });
  return relations;
}

async function readStrings(zip: ZipFile, part: string): Promise<string[]> {
  const strings: string[] = [];
  // Collects across all the runs of an item, since a text with mixed formatting is split into
  // several "t".
  let text = '';
  let inText = false;
  // Reading aids for East Asian text also hold "t" elements, which must not get into the string.
  let phonetic = false;
  await read(zip, part, {
    open(name) {
      if (name === 'si') text = '';
      else if (name === 'rPh') phonetic = true;
      else if (name === 't') inText = !phonetic;
    },
    text(piece) {
      if (inText) text += piece;
    },
    close(name) {
      // An empty item is pushed too; leaving it out would shift the numbers by which cells find
      // their strings.
      if (name === 't') inText = false;
      else if (name === 'rPh') phonetic = false;
      else if (name === 'si') strings.push(plainText(text));
    },
  });
  return strings;
}

async function readStyles(zip: ZipFile, part: string): Promise<NumberFormat[]> {
  // Number formats come before the cell styles in the part, so they are known when an "xf" asks
  // for one.
  const formats = new Map<number, string>();
  const styles: NumberFormat[] = [];
  // Elements named "xf" also stand in "cellStyleXfs". Counting those would shift the style numbers
  // of the cells.
  let inCellStyles = false;
  await read(zip, part, {
    open(name, attributes) {
      const format = Number(attribute(attributes, 'numFmtId'));
      if (name === 'numFmt') formats.set(format, decodeEntities(attribute(attributes, 'formatCode') ?? ''));
      else if (name === 'cellXfs') inCellStyles = true;
      else if (name === 'xf' && inCellStyles) styles.push(numberFormat(format, formats.get(format)));
    },
    close(name) {
      if (name === 'cellXfs') inCellStyles = false;
    },
  });
  return styles;
}

interface SheetList {
  sheets: { name: string; id: string | undefined; isHidden: boolean }[];
  from1904: boolean;
}

async function readSheetList(zip: ZipFile, workbook: string): Promise<SheetList> {
  const list: SheetList = { sheets: [], from1904: false };
  await read(zip, workbook, {
    open(tag, attributes) {
      const name = decodeEntities(attribute(attributes, 'name') ?? '');
      // The pattern takes in "veryHidden" as well as "hidden".
      if (tag === 'sheet')
        list.sheets.push({
          name,
          id: attribute(attributes, 'id'),
          isHidden: /hidden/i.test(attribute(attributes, 'state') ?? ''),
        });
      else if (tag === 'workbookPr')
        list.from1904 = /^(1|true)$/.test(attribute(attributes, 'date1904') ?? '');
    },
  });
  return list;
}

/** The worksheets of a workbook in its order, the hidden ones behind the others. */
export async function xlsxToSheets(bytes: Uint8Array): Promise<SheetData[]> {
  const zip = new ZipFile(bytes);
  const workbook = (await relationsOf(zip, '')).find(({ kind }) => kind === 'officeDocument')?.target;
  // A name in ".bin" is a workbook in binary form, which has no XML to scan.
  if (!workbook || !zip.has(workbook) || workbook.endsWith('.bin'))
    throw new UnreadableFileError(NO_WORKBOOK_MESSAGE);

  // With the leading slash kept, relative targets would resolve to paths with two slashes in
  // front, of which the archive's lookup takes off only one.
  const relations = await relationsOf(zip, workbook.replace(/^\//, ''));
  const partOf = (kind: string) => relations.find((relation) => relation.kind === kind)?.target ?? '';
  const { sheets, from1904 } = await readSheetList(zip, workbook);
  const parts: WorkbookParts = {
    strings: await readStrings(zip, partOf('sharedStrings')),
    styles: await readStyles(zip, partOf('styles')),
    from1904,
  };

  const room = new SheetRoom();
  const found: SheetData[] = [];
  for (const { name, id, isHidden } of visibleFirst(sheets)) {
    const relation = relations.find((candidate) => candidate.id === id);
    // The list also names chart sheets, whose relations are of another kind; they are left out. A
    // worksheet whose part is absent, however, fails the whole workbook.
    if (relation?.kind !== 'worksheet') continue;
    if (!zip.has(relation.target)) throw new UnreadableFileError(DAMAGED_MESSAGE);
    const builder = new SheetBuilder(name, room, isHidden);
    await read(zip, relation.target, worksheetReader(builder, parts));
    found.push(builder.sheet);
  }
  return found;
}
