// Code 128, by which the tax office prints a company's tax number within a picture.
import type { PageImage } from './gray-image.ts';

/** The widths of each symbol's bars and spaces, by its value; the last one ends the code. */
const SYMBOLS =
  `212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222
  123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321
  232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121
  313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224
  111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113
  114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112`.split(/\s+/);

const WIDTHS_OF_SYMBOL = 6;
const MODULES_OF_SYMBOL = 11;
const [TO_C, TO_B, TO_A] = [99, 100, 101];
const [START_A, START_C, STOP] = [103, 105, 106];
const CHECKED_BY = 103;
const FIRST_CHARACTER = 32;

/** The widths of the dark and light runs of a row, from its first dark one. */
function runsOf(pixels: Uint8Array): number[] {
  const [darkest, lightest] = pixels.reduce(
    ([low, high], pixel) => [Math.min(low, pixel), Math.max(high, pixel)],
    [255, 0] as [number, number],
  );
  const runs: number[] = [];
  let isDark = false;
  for (const pixel of pixels) {
    const own = pixel < (darkest + lightest) / 2;
    if (own !== isDark) runs.push(0);
    isDark = own;
    if (runs.length) runs[runs.length - 1] = (runs.at(-1) ?? 0) + 1;
  }
  return runs;
}

function symbolAt(runs: readonly number[], at: number): number {
  const widths = runs.slice(at, at + WIDTHS_OF_SYMBOL);
  const module = widths.reduce((sum, width) => sum + width, 0) / MODULES_OF_SYMBOL;
  return SYMBOLS.indexOf(widths.map((width) => Math.round(width / module)).join(''));
}

/** The values from a start to the end, when the check symbol before the end confirms them. */
function valuesFrom(runs: readonly number[], start: number): number[] | null {
  const values: number[] = [];
  for (let at = start; at + WIDTHS_OF_SYMBOL < runs.length; at += WIDTHS_OF_SYMBOL) {
    const value = symbolAt(runs, at);
    // The end has one bar more than the other symbols.
    if (value < 0 || value === STOP) break;
    values.push(value);
  }
  const check = values.pop();
  const sum = values.reduce((total, value, place) => total + value * Math.max(place, 1), 0);
  return values.length > 1 && sum % CHECKED_BY === check ? values : null;
}

function textOf([start = START_C, ...values]: readonly number[]): string {
  let set = start === START_C ? TO_C : start === START_A ? TO_A : TO_B;
  let text = '';
  for (const value of values)
    if (set === TO_C && value < TO_C) text += String(value).padStart(2, '0');
    else if (value >= TO_C) set = value;
    else text += String.fromCharCode(value + FIRST_CHARACTER);
  return text;
}

const LOOKED_AT = 40;

/** What the bars of a picture say; none where no row of it holds a whole code. */
export function barcodeIn({ data, width, height }: PageImage): string | null {
  const pixels = data.subarray(data.length - width * height);
  const step = Math.max(1, Math.floor(height / LOOKED_AT));
  for (let row = 0; row < height; row += step) {
    const runs = runsOf(pixels.subarray(row * width, (row + 1) * width));
    for (let start = 0; start < runs.length; start++) {
      const value = symbolAt(runs, start);
      const values = value >= START_A && value <= START_C ? valuesFrom(runs, start) : null;
      if (values) return textOf(values);
    }
  }
  return null;
}
