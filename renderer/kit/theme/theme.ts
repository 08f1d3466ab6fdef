/*
 * Carries the look of the page through a context that is null by default, so `useTheme` can throw
 * outside a provider and its callers never handle null.
 */
import { createContext, useContext } from 'react';
import type { Palette, Theme } from '#shared/yonetim/interface/appearance.ts';

export interface ThemeValue {
  theme: Theme;
  isDark: boolean;
  palette: Palette;
  brandName: string;
  brandColor: string;
  logoDataUrl: string | null;
}

export const ThemeContext = createContext<ThemeValue | null>(null);

export function useTheme(): ThemeValue {
  const value = useContext(ThemeContext);
  if (!value) throw new Error('useTheme yalnız ThemeProvider içinde kullanılabilir.');
  return value;
}
