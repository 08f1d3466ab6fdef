// Which accounts make up each item; a source may have its own choice.
import { canonicalCode } from '../../analiz/accounts/account-code.ts';
import {
  CROSS_CHECK_DEFAULT_CODES,
  CROSS_CHECK_ITEMS,
  CROSS_CHECK_KEYS,
  type CrossCheckCodes,
  type CrossCheckKey,
  perKey,
} from './items.ts';

/**
 * Counted after blanks and duplicates are dropped.
 */
export const CROSS_CHECK_MAX_CODES = 20;
export const CROSS_CHECK_MAX_CODE_LENGTH = 30;

export class CrossCheckCodeError extends Error {
  override readonly name = 'CrossCheckCodeError';
  /**
   * Null when the whole value is unreadable rather than the list of one item.
   */
  readonly key: CrossCheckKey | null;

  constructor(message: string, key: CrossCheckKey | null = null) {
    super(message);
    this.key = key;
  }
}

/**
 * Each list is copied, so a caller may change its own without altering the shared defaults.
 */
export const defaultCrossCheckCodes = (): CrossCheckCodes =>
  perKey((key) => [...CROSS_CHECK_DEFAULT_CODES.value[key]]);

/** The account is the prefix or one of its sub-accounts; both are canonical. "102.01" doesn't cover "102.010". */
export const covers = (prefix: string, code: string): boolean =>
  prefix.includes('.') ? `${code}.`.startsWith(`${prefix}.`) : code.startsWith(prefix);

/**
 * An array is an object too, and would otherwise pass for a record.
 */
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function normalizeList(key: CrossCheckKey, list: unknown): string[] {
  const { label } = CROSS_CHECK_ITEMS[key];
  const refusal = (message: string) => new CrossCheckCodeError(message, key);
  if (!Array.isArray(list)) throw refusal(`${label} için hesap kodu listesi okunamadı.`);
  // Entries that aren't strings become blank and fall out with the blanks: 102 as a number, " 120
  // " and "120" leave just "120". The first appearance sets the order.
  const codes = [...new Set(list.map((code) => (typeof code === 'string' ? code.trim() : '')))].filter(
    Boolean,
  );
  // A code starts with a digit, so ".102" is refused while "102.01" passes.
  const wrong = codes.find((code) => code.length > CROSS_CHECK_MAX_CODE_LENGTH || !/^\d[\d.]*$/.test(code));
  if (wrong)
    throw refusal(
      `${label}: "${wrong}" geçerli bir hesap kodu öneki değil. Yalnız rakam ve nokta kullanılabilir (ör. 102 veya 102.01).`,
    );
  if (!codes.length) throw refusal(`${label} için en az bir hesap kodu öneki yazılmalıdır.`);
  if (codes.length > CROSS_CHECK_MAX_CODES)
    throw refusal(`${label} için en fazla ${CROSS_CHECK_MAX_CODES} hesap kodu öneki yazılabilir.`);
  return codes;
}

/**
 * Reads the known keys alone, so unknown ones are dropped. A missing key is refused, since
 * undefined isn't a list.
 */
export function normalizeCrossCheckCodes(value: unknown): CrossCheckCodes {
  if (!isRecord(value)) throw new CrossCheckCodeError('Hesap kodu kümeleri okunamadı.');
  return perKey((key) => normalizeList(key, value[key]));
}

export function resolveCrossCheckCodes(stored: unknown): {
  codes: CrossCheckCodes;
  custom: boolean;
  warnings: string[];
} {
  const codes = defaultCrossCheckCodes();
  if (stored === undefined || stored === null) return { codes, custom: false, warnings: [] };
  try {
    if (!isRecord(stored)) throw new CrossCheckCodeError('Kayıtlı kod kümeleri nesne biçiminde değil.');
    // Stored lists are laid over the defaults, so a record with `bank` alone keeps the default
    // codes of the other items. One bad list discards the whole stored record, not just that item.
    return { codes: normalizeCrossCheckCodes({ ...codes, ...stored }), custom: true, warnings: [] };
  } catch (error) {
    // Any other error is a fault in the program and mustn't pass for a bad setting.
    if (!(error instanceof CrossCheckCodeError)) throw error;
    return {
      codes,
      custom: false,
      warnings: [
        `Kaynağın kayıtlı kod kümeleri kullanılamadığı için varsayılanlar kullanıldı: ${error.message}`,
      ],
    };
  }
}

/**
 * Finds accounts that two items would both count. Comparison uses the canonical codes, while the
 * message shows them as they were entered.
 */
export function overlapWarnings(codes: CrossCheckCodes): string[] {
  const all = CROSS_CHECK_KEYS.flatMap((key) =>
    codes[key].map((code) => ({
      key,
      prefix: canonicalCode(code),
      text: `${code} (${CROSS_CHECK_ITEMS[key].label})`,
    })),
  );
  // Each pair is met once, since `b` comes after `a`, so coverage has to be tested both ways:
  // "102" covers "102.01", but not the reverse. Overlaps within one item aren't reported.
  return all.flatMap((a, index) =>
    all
      .slice(index + 1)
      .filter((b) => a.key !== b.key && (covers(a.prefix, b.prefix) || covers(b.prefix, a.prefix)))
      .map(
        (b) =>
          `${a.text} ve ${b.text} kodları çakışıyor; aynı hesap iki kalemde sayılır. Kod kümelerini düzeltin.`,
      ),
  );
}
