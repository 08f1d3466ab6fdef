type SuffixVowel = 'ı' | 'i' | 'u' | 'ü';

// bir, iki, üç, dört, beş, altı, yedi, sekiz, dokuz
const ONES: readonly SuffixVowel[] = ['ı', 'i', 'i', 'ü', 'ü', 'i', 'ı', 'i', 'i', 'u'];
// on, yirmi, otuz, kırk, elli, altmış, yetmiş, seksen, doksan
const TENS: readonly SuffixVowel[] = ['ı', 'u', 'i', 'u', 'ı', 'i', 'ı', 'i', 'i', 'ı'];

const ONES_ENDING_IN_VOWEL = [2, 6, 7];
const TENS_ENDING_IN_VOWEL = [2, 5];

/** The vowel of the possessive suffix after a number read aloud: 25 (yirmi beş) gives "i". */
export function possessiveSuffix(value: number): SuffixVowel {
  const whole = Math.trunc(Math.abs(value));
  if (whole === 0) return 'ı';
  if (whole % 1000 === 0) return 'i';
  if (whole % 100 === 0) return 'ü';
  return (whole % 10 ? ONES[whole % 10] : TENS[(whole % 100) / 10]) ?? 'i';
}

/** "5'i", "6'sı" */
export function withPossessive(value: number): string {
  const whole = Math.trunc(Math.abs(value));
  const endsInVowel =
    whole % 10
      ? ONES_ENDING_IN_VOWEL.includes(whole % 10)
      : TENS_ENDING_IN_VOWEL.includes((whole % 100) / 10);
  return `${value}'${endsInVowel ? 's' : ''}${possessiveSuffix(value)}`;
}
