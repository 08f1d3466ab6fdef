/** Steps that people count in. */
const ROUND_STEPS = [1, 2, 2.5, 5, 10];
const WANTED_TICKS = 4;

/** Round values from the lowest to the highest and always zero: a bar without its foot misleads. */
export function axisTicks(values: readonly number[]): number[] {
  const low = Math.min(0, ...values);
  const high = Math.max(0, ...values);
  const rough = (high - low || 1) / WANTED_TICKS;
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = power * (ROUND_STEPS.find((round) => round * power >= rough) ?? 10);
  const first = Math.floor(low / step);
  const last = Math.max(Math.ceil(high / step), first + 1);
  return Array.from({ length: last - first + 1 }, (_, index) => (first + index) * step);
}

/** The places of the columns' middles, and how wide each column is. */
export function columnPlaces(
  count: number,
  start: number,
  end: number,
): { centers: number[]; width: number } {
  const width = (end - start) / Math.max(count, 1);
  return { centers: Array.from({ length: count }, (_, index) => start + width * (index + 0.5)), width };
}
