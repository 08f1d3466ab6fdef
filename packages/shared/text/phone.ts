import { fieldError } from '../errors/field-issues.ts';

export const DEFAULT_COUNTRY_CODE = '90';

/** The digits of an international number without a plus: "0532 123 45 67" is "905321234567". */
export function normalizePhone(text: string): string {
  const typed = text.trim();
  if (!/^\(?[+\d][\d\s().-]*$/.test(typed))
    throw fieldError(
      'phone',
      'Telefon numarası yalnız rakam, boşluk, parantez, tire ve başta + içerebilir.',
      {
        issue: 'Telefon numarasını rakamlarla yazın (ör. 0532 123 45 67).',
      },
    );
  // Within the country a zero comes first; many write it behind the country code, too: "+90 (0212)", "+44 (0)20".
  const digits = withCountryCode(typed.replace('(0)', '').replace(/\D/g, ''), typed.includes('+')).replace(
    /^900/,
    DEFAULT_COUNTRY_CODE,
  );
  if (digits.length < 10 || digits.length > 15)
    throw fieldError('phone', 'Telefon numarası 10 ile 15 rakam arasında olmalıdır.', {
      issue: 'Telefon numarası eksik veya fazla rakamlı görünüyor.',
    });
  return digits;
}

function withCountryCode(digits: string, international: boolean): string {
  if (international) return digits;
  if (digits.startsWith('00')) return digits.slice(2);
  if (digits.startsWith('0')) return DEFAULT_COUNTRY_CODE + digits.slice(1);
  return digits.length === 10 ? DEFAULT_COUNTRY_CODE + digits : digits;
}
