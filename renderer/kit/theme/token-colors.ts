import { useLayoutEffect, useState } from 'react';
import { useTheme } from './theme.ts';

const FALLBACK_COLOR = '#0E9F8E';

function resolveColor(token: string, root: CSSStyleDeclaration): string {
  if (!token.startsWith('--')) return token;
  return root.getPropertyValue(token).trim() || FALLBACK_COLOR;
}

/** The colours behind a chart's tokens, which a drawing surface can't look up for itself. */
export function useTokenColors(tokens: readonly string[], isDark: boolean): string[] {
  const { palette } = useTheme();
  const key = tokens.join('|');
  const [colors, setColors] = useState(() => tokens.map(() => FALLBACK_COLOR));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the look of the page decides what the variables hold
  useLayoutEffect(() => {
    const root = getComputedStyle(document.documentElement);
    setColors(key.split('|').map((token) => resolveColor(token, root)));
  }, [key, isDark, palette]);
  return colors;
}

/** A chart's data point: a finite number or nothing. */
export function toNumber(value: unknown): number | null {
  if (typeof value !== 'number' && typeof value !== 'string') return null;
  if (typeof value === 'string' && !value.trim()) return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}
