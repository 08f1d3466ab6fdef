import { ESTIMATED_MARK } from '#shared/rapor/print/cell-format.ts';
import { COLORS, ESTIMATE_MARK_LOOK } from '../layout/style.ts';
import type { FontStyle, Fonts } from './fonts.ts';

export interface TextLook {
  size: number;
  color?: string;
  bold?: boolean;
  italics?: boolean;
}

export interface Run extends TextLook {
  text: string;
}

/** Joined to an "f", an "i" loses its dot and reads as "ı"; the mark of an estimate is drawn by itself. */
const PIECE_EDGE = /(?<=f)(?=[fil])|(?<=~)|(?=~)/;
/** The font's "~" is so flat that before an amount it reads as a minus sign. Its middle is in font sizes above the line. */
const WAVE = { stretch: 2, middle: 0.31 };

function styleOf({ bold, italics }: Omit<TextLook, 'size'>): FontStyle {
  if (bold) return italics ? 'bolditalics' : 'bold';
  return italics ? 'italics' : 'normal';
}

/**
 * All that a report does with its PDF; measures are points from the top left corner. Fonts and pictures reach the
 * library as bytes only, for it would take a text for the path of a file to read.
 */
export class Pen {
  readonly #pdf: PDFKit.PDFDocument;
  readonly #letterEms: Record<FontStyle, Map<string, number>> = {
    normal: new Map(),
    bold: new Map(),
    italics: new Map(),
    bolditalics: new Map(),
  };

  constructor(pdf: PDFKit.PDFDocument, fonts: Fonts) {
    this.#pdf = pdf;
    for (const [style, file] of Object.entries(fonts)) pdf.registerFont(style, file);
  }

  /** Letter by letter: far faster than setting the text, and kerning only makes it narrower. */
  width(text: string, look: TextLook): number {
    const style = styleOf(look);
    const known = this.#letterEms[style];
    let ems = 0;
    for (const letter of text) {
      let em = known.get(letter);
      if (em === undefined) {
        em = this.#pdf.font(style).fontSize(1).widthOfString(letter);
        known.set(letter, em);
      }
      ems += letter === ESTIMATED_MARK ? em + ESTIMATE_MARK_LOOK.gap : em;
    }
    return ems * look.size;
  }

  write(runs: readonly Run[], left: number, baseline: number): void {
    let x = left;
    for (const run of runs) {
      this.#pdf.font(styleOf(run)).fontSize(run.size);
      for (const piece of run.text.split(PIECE_EDGE)) {
        const isWave = piece === ESTIMATED_MARK;
        if (isWave)
          this.#pdf.save().scale(1, WAVE.stretch, { origin: [x, baseline - WAVE.middle * run.size] });
        this.#pdf.fillColor(isWave ? COLORS.estimate : (run.color ?? COLORS.text));
        this.#pdf.text(piece, x, baseline, { lineBreak: false, baseline: 'alphabetic' });
        if (isWave) this.#pdf.restore();
        x += this.#pdf.widthOfString(piece) + (isWave ? ESTIMATE_MARK_LOOK.gap * run.size : 0);
      }
    }
  }

  fill(x: number, y: number, width: number, height: number, color: string): void {
    this.#pdf.rect(x, y, width, height).fill(color);
  }

  rule(x: number, y: number, width: number, thickness: number, color: string = COLORS.border): void {
    this.#pdf
      .moveTo(x, y)
      .lineTo(x + width, y)
      .lineWidth(thickness)
      .stroke(color);
  }

  picture(data: Uint8Array, x: number, y: number, width: number, height: number): void {
    this.#pdf.image(Buffer.from(data), x, y, { fit: [width, height], align: 'center', valign: 'center' });
  }
}
