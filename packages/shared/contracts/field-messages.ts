/*
 * Sets, on import, the Turkish sentences that zod gives for a failed check without a message of
 * its own. The setting is global and works as a side effect: a program that never imports this
 * module gets zod's own texts. `fieldMessage` picks the sentence by issue code and hands size
 * limits to `tooSmall` and `tooBig`.
 */
import { z } from 'zod';
import { formatNumber } from '../text/display.ts';

export const REQUIRED = 'Bu alan boş bırakılamaz.';
const INVALID = 'Girilen değer geçerli değil.';

const FORMAT_MESSAGES: Readonly<Record<string, string>> = {
  date: 'Geçerli bir tarih girin.',
  email: 'E-posta adresini ad@ornek.com biçiminde yazın.',
};

type Limit = { origin: string; size: number | bigint; inclusive?: boolean | undefined };

function tooSmall({ origin, size, inclusive = true }: Limit): string {
  const least = formatNumber(size, 0);
  // A minimum of 1 means the text is required, so `min(1)` gives the same sentence as a missing
  // field.
  if (origin === 'string') return size === 1 ? REQUIRED : `En az ${least} karakter yazılmalıdır.`;
  if (origin === 'array')
    return size === 1 ? 'En az bir satır eklenmelidir.' : `En az ${least} satır eklenmelidir.`;
  // An exclusive bound needs other words: `positive()` has minimum 0, not inclusive, and 0 itself
  // is refused.
  return inclusive ? `En az ${least} olmalıdır.` : `${least} değerinden büyük olmalıdır.`;
}

function tooBig({ origin, size, inclusive = true }: Limit): string {
  const most = formatNumber(size, 0);
  if (origin === 'string') return `En fazla ${most} karakter yazılabilir.`;
  if (origin === 'array') return `En fazla ${most} satır eklenebilir.`;
  return inclusive ? `En fazla ${most} olabilir.` : `${most} değerinden küçük olmalıdır.`;
}

/** What a form shows beside a field whose schema has no sentence of its own. */
function fieldMessage(issue: z.core.$ZodRawIssue): string {
  // Must come before the switch: a missing text is an `invalid_type` issue and would otherwise
  // read as an invalid value.
  if (issue.input === undefined || issue.input === null) return REQUIRED;
  switch (issue.code) {
    case 'invalid_type':
      // 1.5 for `z.int()` fails with expected 'int', whereas the text '5' fails with 'number'.
      if (issue.expected === 'int') return 'Tam sayı girin.';
      return issue.expected === 'number' ? 'Sayı girin.' : INVALID;
    case 'invalid_value':
      return 'Listedeki seçeneklerden birini seçin.';
    case 'invalid_format':
      return FORMAT_MESSAGES[issue.format] ?? 'Yazım biçimi geçerli değil.';
    case 'too_small':
      return tooSmall({ ...issue, size: issue.minimum });
    case 'too_big':
      return tooBig({ ...issue, size: issue.maximum });
    default:
      return INVALID;
  }
}

z.config({ localeError: fieldMessage });
