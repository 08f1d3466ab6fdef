/*
 * Checks the theme provider through what it leaves on the root element and in storage, and the
 * chart colours through the hook that reads them back. The root element is shared by the tests,
 * while storage is emptied before each one and stubbed globals are restored after it.
 */
import { act, render, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useTheme } from './theme.ts';
import { PALETTE_KEY, THEME_KEY, ThemeProvider } from './theme-provider.tsx';
import { useTokenColors } from './token-colors.ts';

const root = document.documentElement;
const brand = { name: null, color: null };

beforeEach(() => localStorage.clear());
afterEach(() => {
  vi.unstubAllGlobals();
});

test('the window starts as it last looked, then wears what the user has chosen and remembers it', () => {
  // Stored values are JSON, hence the quotes within the string.
  localStorage.setItem(THEME_KEY, '"koyu"');
  localStorage.setItem(PALETTE_KEY, '"eskimis"');
  const { rerender } = render(<ThemeProvider>.</ThemeProvider>);
  // The stored theme is taken, but the unknown palette gives way to the default, which sets no
  // attribute.
  expect([root.className, root.dataset.palette]).toEqual(['dark', undefined]);
  expect(root.style.getPropertyValue('--zv-brand')).toBe('#0F2A47');

  rerender(<ThemeProvider settings={{ theme: 'acik', palette: 'zeytin', brand }}>.</ThemeProvider>);
  expect([root.className, root.dataset.palette]).toEqual(['', 'zeytin']);
  expect(localStorage.getItem(PALETTE_KEY)).toBe('"zeytin"');

  rerender(<ThemeProvider settings={{ theme: 'acik', palette: 'klasik', brand }}>.</ThemeProvider>);
  expect(root.dataset.palette).toBeUndefined();
});

test('the system theme follows the operating system at once', () => {
  // One object answers every `matchMedia` call, so the provider listens on the same target that
  // gets the event below.
  const preference = Object.assign(new EventTarget(), { matches: false });
  vi.stubGlobal('matchMedia', () => preference);
  render(<ThemeProvider>.</ThemeProvider>);
  expect(root.classList.contains('dark')).toBe(false);
  preference.matches = true;
  // `matches` is changed first, because the provider reads it again when the event arrives; `act`
  // lets the new render finish before the check.
  act(() => void preference.dispatchEvent(new Event('change')));
  expect(root.classList.contains('dark')).toBe(true);
});

test('charts get the colour behind a token', () => {
  root.style.setProperty('--zv-accent', ' #123456 ');
  // One token for each way: a variable that is set and gets trimmed, one that isn't and takes the
  // fallback colour, and two without leading dashes that come back as they are.
  const tokens = ['--zv-accent', '--zv-yok', '', 'red'];
  const { result } = renderHook(() => useTokenColors(tokens, false), { wrapper: ThemeProvider });
  expect(result.current).toEqual(['#123456', '#0E9F8E', '', 'red']);
});

const Chart = () => useTokenColors(['--zv-info'], useTheme().isDark);

test('charts change their colours together with the page', () => {
  const style = document.createElement('style');
  style.textContent = ':root { --zv-info: #eee } :root.dark { --zv-info: #111 }';
  document.head.append(style);
  const look = (theme: 'acik' | 'koyu') => (
    <ThemeProvider settings={{ theme, palette: 'klasik', brand }}>
      <Chart />
    </ThemeProvider>
  );
  const { container, rerender } = render(look('acik'));
  // The chart reads its variable in a layout effect, and a child's layout effects run before its
  // parent's. The class must therefore change in the provider's insertion effect; in a layout
  // effect there, the chart would still read `#eee`.
  rerender(look('koyu'));
  expect(container.textContent).toBe('#111');
  style.remove();
});

test('a full storage keeps nobody from working', () => {
  const full = () => {
    throw new DOMException('', 'QuotaExceededError');
  };
  // `render` also runs the effects, so the failing write has happened before the text is read. An
  // error that got out of the effect would take the whole tree down.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: full, clear() {} });
  const settings = { theme: 'koyu', palette: 'klasik', brand } as const;
  expect(render(<ThemeProvider settings={settings}>.</ThemeProvider>).container.textContent).toBe('.');
});
