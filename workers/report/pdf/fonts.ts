/*
 * Finds a folder that holds all the font files and reads them as bytes. resolveFontsDir walks a
 * list of possible folders in order and takes the first complete one, or throws with the folders
 * it tried. loadFonts then reads that folder's files and keeps them in a map shared by later calls
 * in the same thread.
 */
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

/** It has the Turkish letters and the lira sign, and may be embedded freely. */
export const FONT_FAMILY = 'DejaVu Sans';

/**
 * The keys double as the names under which Pen registers the fonts and picks them by bold and
 * italics, so both sides must change together.
 */
export const FONT_FILES = {
  normal: 'DejaVuSans.ttf',
  bold: 'DejaVuSans-Bold.ttf',
  italics: 'DejaVuSans-Oblique.ttf',
  bolditalics: 'DejaVuSans-BoldOblique.ttf',
} as const;

export type FontStyle = keyof typeof FONT_FILES;
export type Fonts = Readonly<Record<FontStyle, Buffer>>;

/** Where the build takes the fonts from, and where a program that runs from source finds them. */
export const packagedFontsDir = (): string =>
  join(dirname(createRequire(import.meta.url).resolve('dejavu-fonts-ttf/package.json')), 'ttf');

const hasFonts = (folder: string) =>
  Object.values(FONT_FILES).every((file) => existsSync(join(folder, file)));

const fontCandidates = (explicit: string | undefined) => [
  explicit,
  process.env.ZV_FONTS_DIR,
  import.meta.filename.endsWith('.ts') ? packagedFontsDir() : join(import.meta.dirname, 'fonts'),
  join(import.meta.dirname, '..', '..', 'resources', 'fonts'),
  join(import.meta.dirname, '..', '..', '..', 'resources', 'fonts'),
];

export function resolveFontsDir(explicit?: string): string {
  // An unset or empty folder becomes an empty list, which flatMap drops; join would throw on
  // undefined.
  const candidates = fontCandidates(explicit).flatMap((folder) => folder || []);
  const found = candidates.find(hasFonts);
  if (found) return found;
  throw new Error(
    `PDF yazı tipleri bulunamadı (${FONT_FAMILY}). Aranan klasörler: ${candidates.join('; ')}. Programı yeniden kurmayı deneyin.`,
  );
}

/**
 * Kept by folder path as long as the module lives: files changed on disk later aren't read again.
 */
const loaded = new Map<string, Fonts>();

export function loadFonts(folder: string): Fonts {
  const read = (style: FontStyle) => readFileSync(join(folder, FONT_FILES[style]));
  const fonts = loaded.get(folder) ?? {
    normal: read('normal'),
    bold: read('bold'),
    italics: read('italics'),
    bolditalics: read('bolditalics'),
  };
  loaded.set(folder, fonts);
  return fonts;
}
