import { formatInteger } from './display.ts';

const WHOLE = /^-?\d+$/;

/** A typed whole number; none for an empty field and for whatever else stands there. */
export const wholeNumberOf = (text: string): number | null =>
  WHOLE.test(text.trim()) ? Number(text.trim()) : null;

/** What a field says of the whole number in it; nothing as long as it is empty. */
export function wholeNumberProblem(
  text: string,
  { min, max }: { min?: number | undefined; max?: number | undefined } = {},
): string | null {
  if (!text.trim()) return null;
  const value = wholeNumberOf(text);
  if (value === null) return 'Yalnız rakamlarla bir tam sayı yazın (örneğin 1200).';
  if (min !== undefined && value < min) return `En az ${formatInteger(min)} olmalıdır.`;
  return max !== undefined && value > max ? `En fazla ${formatInteger(max)} olabilir.` : null;
}
