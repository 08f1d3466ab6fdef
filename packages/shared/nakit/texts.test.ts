/*
 * Checks how one USD sum is worded: a certain zero is an amount, a partial zero reads as awaited
 * information, and a partial five is shown but marked.
 */
import { expect, test } from 'vitest';
import type { FigureStatus } from '../money/figure.ts';
import { currencyAmountsText } from './texts.ts';

test.each<[value: string, status: FigureStatus, text: string]>([
  ['0', 'kesin', '0,00 USD'],
  ['0', 'kismi', 'USD: Bilgi bekleniyor'],
  ['5', 'kismi', '5,00 USD (kısmi)'],
])('a sum of %s that is "%s" is told as %s', (value, status, text) =>
  expect(currencyAmountsText([{ currency: 'USD', figure: { value, status, sources: [] } }])).toBe(text),
);
