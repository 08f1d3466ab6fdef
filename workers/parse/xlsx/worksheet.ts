import type { Cell } from '#shared/sheets/sheet.ts';
import { decodeEntities } from '#shared/text/xml-entities.ts';
import { type NumberFormat, shownNumber } from '../number-formats.ts';
import type { SheetBuilder } from '../sheet-builder.ts';
import { attribute, type XmlReader } from './xml.ts';

/** What cells refer to. */
export interface WorkbookParts {
  strings: readonly string[];
  /** By their number. */
  styles: readonly NumberFormat[];
  from1904: boolean;
}

interface OpenCell {
  column: number;
  /** "s" shared text, "b" boolean, "e" error, "d" date, "n" or none a number, else text. */
  type: string | undefined;
  style: string | undefined;
}

/** "AB" of "AB12" as an index from 0. */
function columnOf(reference: string): number {
  let column = 0;
  for (let at = 0; at < reference.length; at++) {
    const letter = reference.charCodeAt(at) & ~32;
    if (letter < 65 || letter > 90) break;
    column = column * 26 + letter - 64;
  }
  return column - 1;
}

export function excelCellValue({ type, style }: OpenCell, written: string, parts: WorkbookParts): Cell {
  switch (type) {
    case 's':
      return parts.strings[Number(written)];
    case 'b':
      return written === '1' || written === 'true';
    case 'd':
      return written.slice(0, 'YYYY-MM-DD'.length);
    case undefined:
    case 'n': {
      if (written.trim() === '') return null;
      const number = Number(written);
      return style ? shownNumber(number, parts.styles[Number(style)], parts.from1904) : number;
    }
    // Also "e", an error: as "#N/A" it is an amount that can't be read, left out it would count as none.
    default:
      return plainText(written);
  }
}

/** Control characters stand as "_x000D_". */
export function plainText(written: string): string {
  const text = decodeEntities(written);
  if (!text.includes('_x')) return text;
  return text.replace(/_x([\dA-F]{4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
}

/** Puts the cells of a worksheet's XML into the builder. Writers may leave out the places of rows and cells. */
export function worksheetReader(builder: SheetBuilder, parts: WorkbookParts): XmlReader {
  let row = -1;
  let column = -1;
  let cell: OpenCell | undefined;
  let written = '';
  let inValue = false;
  return {
    open(name, attributes) {
      if (name === 'c') {
        const reference = attribute(attributes, 'r');
        column = reference ? columnOf(reference) : column + 1;
        cell = { column, type: attribute(attributes, 't'), style: attribute(attributes, 's') };
        written = '';
      } else if (name === 'v' || name === 't') inValue = true;
      else if (name === 'rPh') cell = undefined;
      else if (name === 'row') {
        const number = attribute(attributes, 'r');
        row = number ? Number(number) - 1 : row + 1;
        column = -1;
        if (/^(1|true)$/.test(attribute(attributes, 'hidden') ?? '')) builder.hide(row);
      }
    },
    text(text) {
      if (inValue) written += text;
    },
    close(name) {
      if (name === 'v' || name === 't') inValue = false;
      else if (name === 'c' && cell) {
        if (written) builder.set(row, cell.column, excelCellValue(cell, written, parts));
        cell = undefined;
      }
    },
  };
}
