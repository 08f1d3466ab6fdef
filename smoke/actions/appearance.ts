import type { Palette, Theme } from '#shared/yonetim/interface/appearance.ts';
import { reloadAndWait, waitUntil } from '../probes.ts';
import type { Scene } from '../scene/scene.ts';

export interface PaletteProbe {
  /** None for the classic palette. */
  palette: string | null;
  dark: boolean;
  accent: string | null;
  /** The accent that the palette's own rule in the style sheet sets. */
  expectedAccent: string | null;
  brand: string | null;
  headerBorderWidth: string | null;
  headerBorderColor: string | null;
  mark: string | null;
  /** The box shadow of the menu's active link. */
  activeShadow: string | null;
}

// Runs in the page: it crosses to it as text.
function readPalette(selector: string): PaletteProbe {
  const ACCENT = '--zv-accent';
  const normal = (text: string) => text.replace(/["']/g, '').replace(/\s+/g, ' ').trim();

  function styleRules(rules: CSSRuleList): CSSStyleRule[] {
    return [...rules].flatMap((rule) => [
      ...(rule instanceof CSSStyleRule ? [rule] : []),
      ...('cssRules' in rule && rule.cssRules instanceof CSSRuleList ? styleRules(rule.cssRules) : []),
    ]);
  }
  function rulesOf(sheet: CSSStyleSheet): CSSStyleRule[] {
    try {
      return styleRules(sheet.cssRules);
    } catch {
      return [];
    }
  }
  /** As the browser names it, so that "#fff" equals "white". */
  function colourOf(text: string | undefined): string | null {
    if (!text?.trim()) return null;
    const sample = document.createElement('span');
    sample.style.color = text;
    document.body.append(sample);
    const { color } = getComputedStyle(sample);
    sample.remove();
    return color;
  }

  const expected = [...document.styleSheets]
    .flatMap(rulesOf)
    .filter((rule) => normal(rule.selectorText) === normal(selector))
    .map((rule) => rule.style.getPropertyValue(ACCENT))
    .filter((value) => value.trim())
    .at(-1);
  const root = document.documentElement;
  const tokens = getComputedStyle(root);
  const bar = document.querySelector('[data-zv="ustcubuk"]');
  const active = document.querySelector('a[data-active]');
  return {
    palette: root.dataset.palette ?? null,
    dark: root.classList.contains('dark'),
    accent: colourOf(tokens.getPropertyValue(ACCENT)),
    expectedAccent: colourOf(expected),
    brand: colourOf(tokens.getPropertyValue('--zv-brand')),
    headerBorderWidth: bar && getComputedStyle(bar).borderBottomWidth,
    headerBorderColor: bar && getComputedStyle(bar).borderBottomColor,
    mark: colourOf(tokens.getPropertyValue('--zv-palette-mark')),
    activeShadow: active && getComputedStyle(active).boxShadow,
  };
}

/** The script that reads the palette in force, and beside it what the style rule with this selector sets. */
export const probeCode = (selector: string): string => `(${readPalette})(${JSON.stringify(selector)})`;

/** Saves the user's palette and theme and opens the window anew; tells whether it then wears them. */
export async function apply({ stage }: Scene, palette: Palette, theme: Theme): Promise<boolean> {
  const { window, core } = stage;
  for (const [name, input] of [
    ['settings.updatePalette', { palette }],
    ['settings.updateTheme', { theme }],
  ] as const)
    if (!(await core.router.dispatch(name, input)).ok) return false;
  const { ok } = await reloadAndWait(window, 'ana');
  return ok && waitUntil(window, paletteIs(palette, theme));
}

/** The window first wears what it remembers, then what the settings say. */
function paletteIs(palette: Palette, theme: Theme): string {
  const wanted = palette === 'klasik' ? 'undefined' : JSON.stringify(palette);
  const dark = theme === 'sistem' ? '' : ` && root.classList.contains('dark') === ${theme === 'koyu'}`;
  return `((root) => root.dataset.palette === ${wanted}${dark})(document.documentElement)`;
}
