/*
 * Works out the look of the page from the given settings, the stored look and the system's
 * preference, then hands it on in two ways: as a context value for components and as a class,
 * attributes and a variable on the root element for the styles. Settings win over storage, and are
 * written back to it for the next start.
 */
import { type ReactNode, useEffect, useInsertionEffect, useMemo, useSyncExternalStore } from 'react';
import { DEFAULT_BRAND } from '#shared/settings/default-brand.ts';
import {
  CLASSIC_PALETTE,
  DEFAULT_PALETTE,
  isPalette,
  isTheme,
  type Palette,
  type Theme,
} from '#shared/yonetim/interface/appearance.ts';
import { readStored, writeStored } from '../stored.ts';
import { ThemeContext, type ThemeValue } from './theme.ts';

export const THEME_KEY = 'zv.tema';
export const PALETTE_KEY = 'zv.palet';

/** What the signed-in user and the installation have chosen. */
export interface AppearanceSettings {
  theme: Theme;
  palette: Palette;
  brand: { name: string | null; color: string | null };
}

const storedTheme = () => readStored<Theme>(THEME_KEY, 'sistem', isTheme);
export const storedPalette = () => readStored<Palette>(PALETTE_KEY, DEFAULT_PALETTE, isPalette);

const darkPreference = () => window.matchMedia('(prefers-color-scheme: dark)');
const systemPrefersDark = () => darkPreference().matches;

/**
 * `matchMedia` returns a new object on each call, so the listener must be removed from the very
 * object that it was added to.
 */
function onPreferenceChange(listener: () => void): () => void {
  const preference = darkPreference();
  preference.addEventListener('change', listener);
  return () => preference.removeEventListener('change', listener);
}

function applyToPage({ isDark, palette }: ThemeValue): void {
  const root = document.documentElement;
  // Both are set from `isDark`: the class switches the styles, `colorScheme` what the browser
  // draws itself, such as scrollbars.
  root.classList.toggle('dark', isDark);
  root.style.colorScheme = isDark ? 'dark' : 'light';
  // The classic palette is the page without the attribute, so a value left by an earlier palette
  // has to go.
  if (palette === CLASSIC_PALETTE) delete root.dataset.palette;
  else root.dataset.palette = palette;
}

interface Props {
  /** None until they are read; the look of the last run holds meanwhile. */
  settings?: AppearanceSettings;
  logoDataUrl?: string | null;
  children: ReactNode;
}

export function ThemeProvider({ settings, logoDataUrl = null, children }: Props) {
  const prefersDark = useSyncExternalStore(onPreferenceChange, systemPrefersDark);
  const theme = settings?.theme ?? storedTheme();
  const palette = settings?.palette ?? storedPalette();
  const isDark = theme === 'koyu' || (theme === 'sistem' && prefersDark);
  // `||` rather than `??`: an empty name or colour falls back to the default just as null does.
  const brandName = settings?.brand.name || DEFAULT_BRAND.name;
  const brandColor = settings?.brand.color || DEFAULT_BRAND.color;
  // The object stays the same until a part of it changes; otherwise each render would redraw the
  // context's readers and touch the page again.
  const value = useMemo(
    () => ({ theme, isDark, palette, brandName, brandColor, logoDataUrl }),
    [theme, isDark, palette, brandName, brandColor, logoDataUrl],
  );

  // Before the layout effects of what stands within: charts read their colours from the page there.
  useInsertionEffect(() => applyToPage(value), [value]);
  useInsertionEffect(
    () => document.documentElement.style.setProperty('--zv-brand', brandColor),
    [brandColor],
  );
  useEffect(() => {
    // While there are no settings nothing is written, so the look of the last run stays in
    // storage.
    if (!settings) return;
    writeStored(THEME_KEY, settings.theme);
    writeStored(PALETTE_KEY, settings.palette);
  }, [settings]);

  return <ThemeContext value={value}>{children}</ThemeContext>;
}
