/*
 * Decides by a field's name, and for a bare code also by its value, what history may show, and
 * builds copies with the rest replaced. redactSensitive walks objects and arrays and rates each
 * key through sensitivityOf; redactField applies the rating and hands shown values back to
 * redactSensitive, so nested data is covered to any depth. The input itself isn't changed.
 */
import { nowIso } from '../ids.ts';

const HIDDEN = '[gizli]';

const PERSONAL_KEY = /tckn|(?:tc_?)?kimlik_?no|national_?id|pasaport_?no/i;
const SENSITIVE_SUBSTRING =
  /passw|passphrase|parola|[sş]ifre|secret|token|credential|private_?key|api_?key|recovery_?code|kurtarma_?kod/i;
/**
 * Compared with whole words: as a substring, pin would also hide shipping.
 */
const SENSITIVE_WORDS = new Set(['pin', 'otp', 'totp', 'cvv', 'cvc', 'pwd', 'salt']);
const CODE_WORDS = new Set(['code', 'codes', 'kod', 'kodu', 'kodlar', 'kodlari']);
const CODE_CONTEXT_WORDS = new Set([
  'recovery',
  'backup',
  'verification',
  'reset',
  'login',
  'factor',
  'kurtarma',
  'dogrulama',
  'sifirlama',
]);
const ONE_TIME_CODE = /^\d{3} ?\d{3}$/;

/** The words of `recoveryCode1`, `recovery_code` or `RECOVERY-CODE`. */
const keyWords = (key: string) =>
  key
    .replace(/([\p{Ll}\d])(?=\p{Lu})/gu, '$1 ')
    .toLowerCase()
    .split(/[^\p{L}]+/u)
    .filter(Boolean);

export type Sensitivity = 'hidden' | 'shown' | 'hidden when a one-time code';

function secrecyOf(key: string): Sensitivity {
  if (SENSITIVE_SUBSTRING.test(key)) return 'hidden';
  const words = keyWords(key);
  if (words.some((word) => SENSITIVE_WORDS.has(word))) return 'hidden';
  if (!words.some((word) => CODE_WORDS.has(word))) return 'shown';
  if (words.some((word) => CODE_CONTEXT_WORDS.has(word))) return 'hidden';
  // A name that is only code, or code1, may hold an ordinary code or a one-time one, so the value
  // decides. postal_code has a second word and is shown, while resetCode was already hidden above.
  return words.length === 1 ? 'hidden when a one-time code' : 'shown';
}

export const sensitivityOf = (key: string): Sensitivity =>
  PERSONAL_KEY.test(key) ? 'hidden' : secrecyOf(key);

const hides = (sensitivity: Sensitivity, value: unknown) =>
  sensitivity === 'hidden' ||
  (sensitivity !== 'shown' && typeof value === 'string' && ONE_TIME_CODE.test(value.trim()));

const binarySummary = (bytes: Uint8Array) => `[${bytes.byteLength} bayt]`;

/** A field's value as history may show it. That a secret isn't set stays visible. */
export function redactField(sensitivity: Sensitivity, value: unknown): unknown {
  if (value === null || value === undefined || value === false) return value;
  // A hidden name hides its whole value, nested objects included. An empty string or 0 is replaced
  // too, as only null, undefined and false pass above.
  return hides(sensitivity, value) ? HIDDEN : redactSensitive(value);
}

/** A copy of the value in which no secret can be read. */
export function redactSensitive(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  // Must come before the general walk, which would list each byte as a field.
  if (value instanceof Uint8Array) return binarySummary(value);
  // toISOString throws on an invalid date, which would make the save fail for its history.
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? null : nowIso(value);
  if (Array.isArray(value)) return value.map(redactSensitive);
  return Object.fromEntries(
    Object.entries(value).map(([key, field]) => [key, redactField(sensitivityOf(key), field)]),
  );
}
