/*
 * Writes a figure with its unit by picking a formatter from a table keyed by unit.
 */
import { D, type DecimalInput } from '../money/decimal.ts';
import type { Figure, FigureUnit } from '../money/figure.ts';
import type { FigureDto } from '../wire/figure-dto.ts';
import { formatInteger, formatRatio, formatTRY } from './display.ts';
import { formatFraction, formatSignedRatio } from './numbers.ts';

/**
 * The table is partial: a unit without an entry, like no unit at all, falls back to formatRatio in
 * unitText.
 */
const UNIT_TEXTS: Readonly<Partial<Record<FigureUnit, (value: DecimalInput) => string>>> = {
  para: formatTRY,
  yuzde: formatFraction,
  gun: (value) => `${D(value).toFixed(0)} gün`,
  puan: (value) => `${D(value).toFixed(0)} puan`,
  adet: formatInteger,
  kat: (value) => `${formatSignedRatio(value)} kat`,
};

/** A value with its unit, as it stands in a sentence. */
export const unitText = (unit: FigureUnit | undefined, value: DecimalInput): string =>
  ((unit && UNIT_TEXTS[unit]) ?? formatRatio)(value);

/**
 * Null is passed on so that the caller decides how a missing figure looks; zero is still written.
 */
export const figureText = ({ unit, value }: Figure | FigureDto): string | null =>
  value === null ? null : unitText(unit, value);
