import { createCanvas, GlobalFonts } from '@napi-rs/canvas';

const FONT = ['latin', 'latin-ext'].map((letters) => `inter-${letters}-wght-normal`);
const LINE_HEIGHT = 60;
const WIDTH = 1200;

/** A page as a scanner gives it: a picture of the lines. */
export function scannedPage(lines: readonly string[]): { jpeg: Buffer; width: number; height: number } {
  for (const name of FONT)
    GlobalFonts.registerFromPath(`node_modules/@fontsource-variable/inter/files/${name}.woff2`, name);
  const height = (lines.length + 1) * LINE_HEIGHT;
  const canvas = createCanvas(WIDTH, height);
  const paper = canvas.getContext('2d');
  paper.fillStyle = 'white';
  paper.fillRect(0, 0, WIDTH, height);
  paper.fillStyle = 'black';
  paper.font = `32px ${FONT.join(', ')}`;
  for (const [index, line] of lines.entries()) paper.fillText(line, 60, (index + 1) * LINE_HEIGHT);
  return { jpeg: canvas.toBuffer('image/jpeg', 80), width: WIDTH, height };
}
