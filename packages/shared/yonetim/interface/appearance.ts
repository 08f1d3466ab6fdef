/** How the window looks: "sistem" follows the operating system's light or dark preference. */
export const THEMES = ['sistem', 'acik', 'koyu'] as const;

export type Theme = (typeof THEMES)[number];

export const THEME_LABELS: Readonly<Record<Theme, string>> = {
  sistem: 'Sistemle aynı',
  acik: 'Açık',
  koyu: 'Koyu',
};

export function isTheme(value: unknown): value is Theme {
  return (THEMES as readonly unknown[]).includes(value);
}

/** The colour palettes; the style sheet of each stands in `renderer/kit/theme/palettes.css`. */
export const PALETTES = ['klasik', 'okyanus', 'zeytin', 'erguvan', 'bakir'] as const;

export type Palette = (typeof PALETTES)[number];

/** The look of the style sheet's base, which the others override. */
export const CLASSIC_PALETTE: Palette = 'klasik';

export const DEFAULT_PALETTE: Palette = CLASSIC_PALETTE;

export const PALETTE_LABELS: Readonly<Record<Palette, string>> = {
  klasik: 'Klasik',
  okyanus: 'Okyanus',
  zeytin: 'Zeytin',
  erguvan: 'Erguvan',
  bakir: 'Bakır',
};

/** The two dots shown beside a palette's name: its accent and its chart colour. */
export const PALETTE_SWATCHES: Readonly<Record<Palette, readonly [string, string]>> = {
  klasik: ['#0b776d', '#24508a'],
  okyanus: ['#1f63b5', '#0f7c8f'],
  zeytin: ['#55701c', '#7a5a1e'],
  erguvan: ['#93306f', '#4f4a9c'],
  bakir: ['#a14a1c', '#3f5f6e'],
};

export function isPalette(value: unknown): value is Palette {
  return (PALETTES as readonly unknown[]).includes(value);
}
