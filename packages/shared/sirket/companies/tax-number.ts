const digitsOf = (text: string) => [...text].map(Number);
const sum = (digits: readonly number[]) => digits.reduce((total, digit) => total + digit, 0);

/** Vergi kimlik numarası: nine digits and the check digit that the tax administration derives from them. */
export function isValidVkn(text: string): boolean {
  if (!/^\d{10}$/.test(text)) return false;
  const digits = digitsOf(text);
  const weighted = digits.slice(0, 9).map((digit, index) => {
    const shifted = (digit + 9 - index) % 10;
    return shifted && ((shifted * 2 ** (9 - index)) % 9 || 9);
  });
  return (10 - (sum(weighted) % 10)) % 10 === digits[9];
}

/** T.C. kimlik numarası: nine digits and two check digits. */
export function isValidTckn(text: string): boolean {
  if (!/^[1-9]\d{10}$/.test(text)) return false;
  const digits = digitsOf(text);
  const odd = sum(digits.filter((_, index) => index < 9 && index % 2 === 0));
  const even = sum(digits.filter((_, index) => index < 9 && index % 2 === 1));
  return (((7 * odd - even) % 10) + 10) % 10 === digits[9] && sum(digits.slice(0, 10)) % 10 === digits[10];
}

export const vergiKimlikSaglamasiGecerli = (text: string): boolean => isValidVkn(text) || isValidTckn(text);

export const taxNumberKind = (text: string): string => (text.length === 11 ? 'T.C. kimlik' : 'Vergi kimlik');

/** A number as copied from a paper or a web page, without the spaces, dots and hyphens between its digits. */
export const bareNumber = (text: string): string => text.replace(/[\s.-]/g, '');

/** A mistyped digit is worth a warning, but the number may stand so in the books. */
export function vknSaglamaUyarisi(typed: string): string | null {
  const text = bareNumber(typed);
  if (!/^\d{10,11}$/.test(text) || vergiKimlikSaglamasiGecerli(text)) return null;
  return `${taxNumberKind(text)} numarasının sağlama basamağı tutmuyor; yine de kaydedebilirsiniz.`;
}

/** What to say of a return that isn't the company's; a person's two numbers can't be compared with each other. */
export function otherTaxpayerWarning(
  company: { taxNo: string | null } | null | undefined,
  onReturn: string | null,
): string | null {
  const onCard = company?.taxNo?.replace(/\D/g, '');
  return onCard && onReturn && onCard.length === onReturn.length && onCard !== onReturn
    ? 'Dosyadaki vergi kimlik numarası seçili şirketinkinden farklı. Beyannamenin bu şirkete ait olduğundan emin olun.'
    : null;
}
