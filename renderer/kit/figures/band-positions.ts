import type { BandKey } from './bands.ts';

/** A stretch of the scale: from its lower bound up to, but without, its upper one. */
export interface BandSegment {
  band: BandKey;
  from?: number;
  to?: number;
}

const MARKER_MARGIN = 2;

export const isWithin = (value: number, { from, to }: BandSegment): boolean =>
  (from === undefined || value >= from) && (to === undefined || value < to);

export function thresholdsOf(segments: readonly BandSegment[]): number[] {
  const bounds = segments.flatMap(({ from, to }) => [from, to]).filter((bound) => bound !== undefined);
  return [...new Set(bounds)];
}

/** What is drawn: the thresholds with a quarter of their span on either side. */
export function scaleDomain(thresholds: readonly number[]): { start: number; end: number } {
  const low = Math.min(...thresholds);
  const high = Math.max(...thresholds);
  const margin = (high - low || 1) / 4;
  return { start: low - margin, end: high + margin };
}

/** The place of a number on the scale in per cent; beyond the ends it stays at the edge. */
export function positionOf(value: number, { start, end }: { start: number; end: number }): number {
  return ((Math.min(Math.max(value, start), end) - start) / (end - start)) * 100;
}

/** Keeps the marker of a value off the very edge. */
export const markerPosition = (position: number): number =>
  Math.min(Math.max(position, MARKER_MARGIN), 100 - MARKER_MARGIN);
