const AMOUNT = /^(-?)(\d+)(?:[.,](\d+))?$/;

export const isAmountText = (text: string | null): boolean => !text?.trim() || AMOUNT.test(text.trim());

/** Whole kuruş of a decimal text, half up; 0 for any other text. */
export function kurusOf(text: string | null | undefined): number {
  const [, sign, whole = '0', fraction = ''] = AMOUNT.exec(text?.trim() ?? '') ?? [];
  const kurus = Number(whole + fraction.padEnd(2, '0').slice(0, 2)) + (fraction.charAt(2) >= '5' ? 1 : 0);
  return sign && kurus ? -kurus : kurus;
}

/** What `kurusOf` left off or added, in hundredths of a kuruş. */
export function roundedOff(text: string | null | undefined): number {
  const [, sign, , fraction = ''] = AMOUNT.exec(text?.trim() ?? '') ?? [];
  const rest = Number(fraction.slice(2, 4).padEnd(2, '0'));
  const off = rest >= 50 ? rest - 100 : rest;
  return sign && off ? -off : off;
}
