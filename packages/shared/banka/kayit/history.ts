// What changed between two versions of a bank record, in the words in which the screens show it.
import type { BankHistoryEntry } from '../../contracts/banka/history.ts';
import { formatDate, formatDateTime } from '../../text/dates.ts';
import { formatMoneyMinor, formatPercent } from '../../text/display.ts';
import * as terms from '../kredi/terms.ts';
import { HISTORY_FIELD_LABELS } from './field-labels.ts';
import * as words from './vocabulary.ts';

/**
 * The values are of unknown type, so `display` checks a type before it relies on one.
 */
type Version = Readonly<Record<string, unknown>>;

export interface HistoryNames {
  bank(id: string): string;
  users: ReadonlyMap<string, string>;
}

const RATE_FIELDS = new Set([
  'interestRate',
  'commissionRate',
  'commissionPct',
  'nominalRate',
  'taxRate',
  'warnBufferPct',
]);
/**
 * These ids are shown by one fixed text. Setting or clearing a link is therefore told, but
 * replacing one linked record by another gives the same text twice and is filtered out by
 * historyChanges.
 */
const LINK_FIELDS = new Set(['linkedProductId', 'linkedCollateralId', 'processId', 'productId']);

/**
 * `status` merges the words of several record types, because a version doesn't say which type it
 * is. If two of them share a status code, the later label wins.
 */
const WORDS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  status: {
    ...words.CLOSABLE_STATUS_LABELS,
    ...words.COLLATERAL_STATUS_LABELS,
    ...words.GUARANTEE_STATUS_LABELS,
    ...words.RENEWAL_STATUS_LABELS,
    ...terms.INSTALLMENT_STATUS_LABELS,
  },
  accountType: words.ACCOUNT_TYPE_LABELS,
  source: words.LIMIT_SOURCE_LABELS,
  cashNoncash: terms.RISK_TYPE_LABELS,
  ratePeriod: terms.RATE_PERIOD_LABELS,
  commissionPeriod: terms.COMMISSION_PERIOD_LABELS,
  installmentFrequency: terms.INSTALLMENT_FREQUENCY_LABELS,
  principalMethod: terms.PRINCIPAL_METHOD_LABELS,
  collateralType: words.COLLATERAL_TYPE_LABELS,
  publicPrivate: words.PUBLIC_PRIVATE_LABELS,
  outcome: words.PROCESS_OUTCOME_LABELS,
  kind: words.PROCESS_NOTE_KIND_LABELS,
  frequency: terms.OFFER_FREQUENCY_LABELS,
  costType: words.COST_TYPE_LABELS,
  basis: words.COVENANT_BASIS_LABELS,
};

/**
 * The text of a field in one version, or null when it is empty. The first matching rule wins:
 * amounts, rates, dates and names come before the general ones, and a value that no rule takes
 * goes to labelOf with the words of its field.
 */
function display(field: string, record: Version, names: HistoryNames): string | null {
  const value = record[field];
  if (value === null || value === undefined || value === '') return null;
  const text = String(value);
  if (field.endsWith('Minor') && typeof value === 'number')
    return formatMoneyMinor(value, typeof record.currency === 'string' ? record.currency : 'TRY');
  if (RATE_FIELDS.has(field)) return formatPercent(text, 2);
  if (field === 'at') return formatDateTime(text);
  if (field.endsWith('Date') || field === 'closedFrom') return formatDate(text);
  if (field === 'bankId') return names.bank(text);
  // A user who isn't in the map gets a general word, so a change between two such users isn't
  // told.
  if (field === 'ownerUserId') return names.users.get(text) ?? 'Kullanıcı';
  if (LINK_FIELDS.has(field)) return 'Bağlı kayıt seçili';
  if (typeof value === 'boolean') return value ? 'Evet' : 'Hayır';
  return words.labelOf(WORDS[field] ?? {}, text);
}

/** A change that leaves the text as it was isn't told. */
export const historyChanges = (
  older: Version,
  newer: Version,
  names: HistoryNames,
): BankHistoryEntry['changes'] =>
  Object.entries(HISTORY_FIELD_LABELS)
    .map(([field, label]) => ({
      field,
      label,
      before: display(field, older, names),
      after: display(field, newer, names),
    }))
    .filter(({ before, after }) => before !== after);
