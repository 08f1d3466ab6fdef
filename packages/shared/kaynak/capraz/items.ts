// The amounts that both the accounting program and this program's own screens know.
import { PRODUCT_TYPES } from '../../banka/kredi/product-types.ts';
import { defined } from '../../money/defined.ts';

export const CROSS_CHECK_KEYS = [
  'bank',
  'cash',
  'chequesReceived',
  'chequesIssued',
  'loansShort',
  'loansLong',
  'receivables',
  'payables',
] as const;
export type CrossCheckKey = (typeof CROSS_CHECK_KEYS)[number];

/**
 * Written out key by key so that the compiler proves the record complete, which building it from a
 * list of entries would not. `of` runs in this order, and if it throws, the later keys aren't
 * reached: normalizeCrossCheckCodes therefore reports the first bad item alone.
 */
export const perKey = <Value>(of: (key: CrossCheckKey) => Value): Record<CrossCheckKey, Value> => ({
  bank: of('bank'),
  cash: of('cash'),
  chequesReceived: of('chequesReceived'),
  chequesIssued: of('chequesIssued'),
  loansShort: of('loansShort'),
  loansLong: of('loansLong'),
  receivables: of('receivables'),
  payables: of('payables'),
});

interface ItemDefinition {
  /**
   * Also appears in the refusals and overlap warnings about account codes.
   */
  label: string;
  /** Where its accounts' balances usually stand. */
  side: 'borc' | 'alacak';
  /**
   * A likely cause when the balance stands on the other side than `side`. It is a clause without
   * capital or full stop, fit to stand inside a sentence.
   */
  reverseHint: string;
  /** What a trial balance can't tell of it. */
  missingNames: readonly string[];
}

/**
 * The names come last as a rest parameter, so an item can list several, as `bank` does.
 */
const item = (
  label: string,
  side: ItemDefinition['side'],
  reverseHint: string,
  ...missingNames: string[]
): ItemDefinition => ({
  label,
  side,
  reverseHint,
  missingNames,
});

export const CROSS_CHECK_ITEMS: Readonly<Record<CrossCheckKey, ItemDefinition>> = {
  bank: item(
    'Banka bakiyeleri',
    'borc',
    'kredili mevduat kullanılmış ya da bir giriş işlenmemiş olabilir',
    'Bloke tutarı',
    'Döviz ayrımı',
  ),
  cash: item('Kasa', 'borc', 'bir tahsilat işlenmemiş olabilir', 'Döviz ayrımı'),
  chequesReceived: item('Alınan çekler', 'borc', 'çekin girişi işlenmemiş olabilir', 'Çek vadeleri'),
  chequesIssued: item(
    'Verilen çekler',
    'alacak',
    'ödenen çekin keşidesi işlenmemiş olabilir',
    'Çek vadeleri',
  ),
  loansShort: item(
    'Kısa vadeli banka kredileri',
    'alacak',
    'faiz anaparadan düşülmüş olabilir',
    'Ödeme planı',
  ),
  loansLong: item(
    'Uzun vadeli banka kredileri',
    'alacak',
    'kısa vadeye fazla aktarım yapılmış olabilir',
    'Ödeme planı',
  ),
  receivables: item(
    'Alıcılar',
    'borc',
    'müşteriden avans alınmış ya da fatura işlenmemiş olabilir',
    'Vade dağılımı',
  ),
  payables: item(
    'Satıcılar',
    'alacak',
    'satıcıya avans verilmiş ya da fatura işlenmemiş olabilir',
    'Vade dağılımı',
  ),
};

/** Account-code prefixes for each item. */
export type CrossCheckCodes = Record<CrossCheckKey, string[]>;

/**
 * These are prefixes, so "102" takes in sub-accounts such as "102.01". No prefix here begins
 * another, which keeps an account from being counted under two items. Callers that need lists of
 * their own get copies from defaultCrossCheckCodes.
 */
export const CROSS_CHECK_DEFAULT_CODES = defined<CrossCheckCodes>(
  {
    bank: ['102'],
    cash: ['100'],
    chequesReceived: ['101'],
    chequesIssued: ['103'],
    loansShort: ['300', '303'],
    loansLong: ['400'],
    receivables: ['120'],
    payables: ['320'],
  },
  'Tekdüzen Hesap Planı.',
  '2026-10-18',
);

/**
 * Differs from CROSS_CHECK_KEYS in the loans: the codes are split into short and long term, the
 * comparisons by where the other figure comes from, product records or Findeks. A comparison key
 * therefore can't always be used to look up CROSS_CHECK_ITEMS.
 */
export const CAPRAZ_COMPARISON_KEYS = [
  'bank',
  'cash',
  'chequesReceived',
  'chequesIssued',
  'loansTotal',
  'loansFindeks',
  'receivables',
  'payables',
] as const;
export type CaprazComparisonKey = (typeof CAPRAZ_COMPARISON_KEYS)[number];

/**
 * The six keys shared with CROSS_CHECK_ITEMS repeat its labels word for word; change both
 * together, or one item will bear two names.
 */
export const CAPRAZ_COMPARISON_LABELS: Readonly<Record<CaprazComparisonKey, string>> = {
  bank: 'Banka bakiyeleri',
  cash: 'Kasa',
  chequesReceived: 'Alınan çekler',
  chequesIssued: 'Verilen çekler',
  loansTotal: 'Banka kredileri (ürün kayıtları)',
  loansFindeks: 'Banka kredileri (Findeks)',
  receivables: 'Alıcılar',
  payables: 'Satıcılar',
};

/** The products that the bank loan accounts hold. */
export const CROSS_CHECK_LOAN_PRODUCTS: readonly string[] = PRODUCT_TYPES.value
  .filter(({ name, cashNoncash }) => cashNoncash === 'nakit' && name !== 'Şirket kredi kartı')
  .map(({ name }) => name);
