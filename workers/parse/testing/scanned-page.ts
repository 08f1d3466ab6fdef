/*
 * Draws pages for tests as pictures: emptyPage prepares a white canvas with the font set, and the
 * two exported functions write on it, one a bordered table as PNG, the other plain lines as JPEG.
 */
import { createCanvas, GlobalFonts } from '@napi-rs/canvas';

/**
 * Letters such as "ş" and "ğ" are in the latin-ext file, so both families are named in the font.
 */
const FONT = ['latin', 'latin-ext'].map((letters) => `inter-${letters}-wght-normal`);
const LINE_HEIGHT = 60;
const WIDTH = 1200;

function emptyPage(height: number) {
  // The path is relative, so the process must run from the folder that holds node_modules.
  for (const name of FONT)
    GlobalFonts.registerFromPath(`node_modules/@fontsource-variable/inter/files/${name}.woff2`, name);
  const canvas = createCanvas(WIDTH, height);
  const paper = canvas.getContext('2d');
  // A new canvas is transparent and JPEG has no transparency, so the paper is painted before any
  // text.
  paper.fillStyle = 'white';
  paper.fillRect(0, 0, WIDTH, height);
  paper.fillStyle = 'black';
  paper.font = `32px ${FONT.join(', ')}`;
  return { canvas, paper };
}

/** A title above a table of labels and values, each in a cell with borders. */
export function ruledForm(title: string, rows: readonly (readonly string[])[]): Buffer {
  const rowHeight = 80;
  // One extra row holds the title and one stays blank below: three rows give 400 pixels.
  const { canvas, paper } = emptyPage((rows.length + 2) * rowHeight);
  paper.fillText(title, WIDTH / 2 - 120, rowHeight - 30);
  paper.lineWidth = 3;
  for (const [row, cells] of rows.entries())
    for (const [column, text] of cells.entries()) {
      // Two columns fill the width, from 60 to 1140 of 1200; a third would run off the page.
      const [x, y] = [60 + column * 540, (row + 1) * rowHeight];
      paper.strokeRect(x, y, 540, rowHeight);
      paper.fillText(text, x + 20, y + 50);
    }
  return canvas.toBuffer('image/png');
}

/** A page as a scanner gives it: a picture of the lines. */
export function scannedPage(lines: readonly string[]): { jpeg: Buffer; width: number; height: number } {
  const height = (lines.length + 1) * LINE_HEIGHT;
  const { canvas, paper } = emptyPage(height);
  for (const [index, line] of lines.entries()) paper.fillText(line, 60, (index + 1) * LINE_HEIGHT);
  return { jpeg: canvas.toBuffer('image/jpeg', 80), width: WIDTH, height };
}
