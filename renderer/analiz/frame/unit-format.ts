/*
 * Writes a ratio's value by its unit; a unit outside the table below is written as a plain ratio.
 */
import { type FigureFormat, formatFigureValue } from '#kit/figures/format-figure.ts';
import type { DecimalInput } from '#shared/money/decimal.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

const FORMATS: Readonly<Record<string, FigureFormat>> = { '%': 'percent', gün: 'days', TL: 'money' };

/** How the values of a ratio with that unit are written. */
export const ratioFormat = (unit: string): FigureFormat => FORMATS[unit] ?? 'ratio';

/**
 * Only null gives the empty mark; a zero is formatted like other values.
 */
export const formatUnitValue = (unit: string, value: DecimalInput | null): string =>
  value === null ? EMPTY_VALUE : formatFigureValue(value, ratioFormat(unit));
