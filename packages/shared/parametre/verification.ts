import { foldChars } from '../text/folding.ts';
import type { ParameterVerification } from './record-values.ts';

/** A basis that holds these words tells that nobody has read the value in an official text. */
export const UNVERIFIED_SOURCE_WORDS = 'birincil kaynağı doğrulanamadı';

interface SourceRecord {
  basis: string;
  officialSource?: string | null;
  explicit?: ParameterVerification | null;
}

/** Whether a built-in or packaged version is in force by itself, or waits for a person's approval. */
export function deriveVerification({
  basis,
  officialSource,
  explicit,
}: SourceRecord): 'kaynakli' | 'dogrulanmali' {
  const doubted =
    explicit === 'dogrulanmali' || foldChars(basis).includes(foldChars(UNVERIFIED_SOURCE_WORDS));
  return doubted || !officialSource?.trim() ? 'dogrulanmali' : 'kaynakli';
}
