/*
 * Builds the Turkish phrases from which the summary's texts are put together, and merges lists of
 * sources. ratioSentence is the largest: it joins the stated value, the band with its range, the
 * good band as the aim, and the sector reference. The other helpers are independent of one another
 * and keep no state, so callers may use them in any order.
 */
import { findBand, type RatioBand } from '../../analiz/bands.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { boundParts } from '../../oran/commentary/bands.ts';
import type { RatioUnit } from '../../oran/definitions/definition.ts';
import { formatMoney, quotedText } from '../../text/display.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { NegativeWeek, SummaryRatio } from './input.ts';

export interface Sentence {
  text: string;
  sources: readonly SourceRef[];
}

/** For the middle of a sentence; an abbreviation ("FAVÖK") keeps its capitals. */
export const lowered = (text: string): string =>
  text.replace(/\p{L}+/gu, (word) => (/^\p{Lu}{2,}$/u.test(word) ? word : word.toLocaleLowerCase('tr')));

/** The sources of several lists, each once. */
export function distinctSources(...lists: readonly (readonly SourceRef[])[]): SourceRef[] {
  const seen = new Set<string>();
  return lists.flat().filter(({ kind, id, label }) => {
    // Entries that share an id but differ in kind or label both stay.
    const key = `${kind}\n${id}\n${label}`;
    // Set.add returns the set, which is truthy, so one expression both records the key and keeps
    // its first occurrence.
    return !seen.has(key) && seen.add(key);
  });
}

/** "1,00–1,50 kat", "45 gün altı", "%60,0 ve üzeri" */
export function spokenRange(unit: RatioUnit, { min, max }: Pick<RatioBand, 'min' | 'max'>): string {
  // Null alone means an open end; a bound of zero still counts. With two ends the suffix is
  // written once, after the upper one.
  const lower = min === null ? null : boundParts(unit, min);
  const upper = max === null ? null : boundParts(unit, max);
  if (lower && upper) return `${lower.text}–${upper.text}${upper.suffix}`;
  if (lower) return `${lower.text}${lower.suffix} ve üzeri`;
  return upper ? `${upper.text}${upper.suffix} altı` : 'tüm değerler';
}

/** "Cari Oran 1,10 kat (önceki dönem 1,80 kat)" */
export function statedValue(
  { name, unit, figure, previous, previousEstimated }: SummaryRatio,
  value: Decimal,
): string {
  // quotedText marks a value by its status, so the previous period needs a status of its own,
  // apart from the current figure's.
  const before = { status: previousEstimated ? 'tahmini' : 'kesin' } as const;
  return `${name} ${quotedText(figure, formatRatioValue(unit, value))}${previous ? ` (önceki dönem ${quotedText(before, formatRatioValue(unit, previous))})` : ''}`;
}

/**
 * Starts with a semicolon because it is appended to a running sentence; empty without a sector.
 */
export const sectorText = ({ unit, sector }: SummaryRatio): string =>
  sector ? `; sektör referansı ${formatRatioValue(unit, sector.value)} (${sector.label})` : '';

export function ratioSentence(ratio: SummaryRatio): Sentence | null {
  const {
    unit,
    band,
    bandLabel,
    figure: { value, sources },
  } = ratio;
  if (!value) return null;
  const record = band && findBand(ratio, band);
  // A ratio already in the good band gets no aim, which would repeat its own range.
  const good = band === 'IYI' ? undefined : findBand(ratio, 'IYI');
  const aim = good ? `, "${good.label}" bant ${spokenRange(unit, good)}` : '';
  // The aim hangs on the band's record, so an unbanded ratio states neither. A label stored with
  // the ratio wins over the record's.
  const standing = record ? `; "${bandLabel ?? record.label}" bant (${spokenRange(unit, record)})${aim}` : '';
  return { text: `${statedValue(ratio, value)}${standing}${sectorText(ratio)}.`, sources };
}

/** The week with the lowest number; of equal ones the first. */
export const firstWeek = (weeks: readonly NegativeWeek[]): NegativeWeek | undefined =>
  weeks.toSorted((a, b) => a.week - b.week)[0];

/** A plan's closing balances are in their own currency. */
export const closingText = ({ closing, currency }: NegativeWeek): string =>
  formatMoney(closing.value, currency);
