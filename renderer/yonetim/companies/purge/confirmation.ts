/*
 * Holds the rules for deleting companies together with their data. One function tells whether the
 * deletion may be offered for a selection, and the other checks what the user typed before it goes
 * ahead. Both answer with texts for the screen, and null or an empty object means that nothing
 * stands in the way.
 */
import { COMPANY_DELETE_CONFIRM_TEXT } from '#shared/contracts/sirket/archiving.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { COMPANY_PURGE_MAX_BATCH } from '#shared/contracts/sirket/company-purge.ts';
import { isNameTyped } from '#shared/sirket/companies/typed-name.ts';

const REASON_MIN_LENGTH = 5;

/** Why the companies can't be deleted with their data; `accessReason` is what their user lacks. */
export function purgeUnavailableReason(
  companies: readonly Pick<Company, 'status'>[],
  accessReason: string | null,
): string | null {
  // The first reason that applies is the one shown, and lacking access comes before anything about
  // the selection.
  if (accessReason) return accessReason;
  if (!companies.length) return 'Önce tablodan arşivdeki şirketi seçin.';
  // A single company outside the archive holds back the whole selection.
  if (companies.some(({ status }) => status !== 'arsiv'))
    return 'Verileriyle birlikte silme yalnız arşivdeki şirkette yapılır; önce arşive alın.';
  // A selection of exactly the maximum size still passes.
  return companies.length > COMPANY_PURGE_MAX_BATCH
    ? `Aynı anda en çok ${COMPANY_PURGE_MAX_BATCH} şirket verileriyle birlikte silinebilir; seçimi azaltın.`
    : null;
}

/** What the user writes so that nothing is deleted by accident. */
export interface PurgeConfirmation {
  /** Asked for a single company. */
  typedName: string;
  /** Asked for several. */
  typedCount: string;
  reason: string;
  phrase: string;
  acknowledged: boolean;
}

/**
 * The starting values, none of which passes the checks below for a named company.
 */
export const NO_CONFIRMATION: PurgeConfirmation = {
  typedName: '',
  typedCount: '',
  reason: '',
  phrase: '',
  acknowledged: false,
};

export function purgeConfirmErrors(
  companyNames: readonly string[],
  { typedName, typedCount, reason, phrase, acknowledged }: PurgeConfirmation,
): Partial<Record<keyof PurgeConfirmation, string>> {
  const errors: Partial<Record<keyof PurgeConfirmation, string>> = {};
  const [first = '', ...others] = companyNames;
  // Compared as text after trimming: for three companies ' 3 ' passes, but '03' and 'üç' don't.
  const count = `${companyNames.length}`;
  // Exactly one of the two checks applies: the name when there is at most one company, the count
  // from two on.
  if (!others.length && !isNameTyped(typedName, first))
    errors.typedName = 'Şirket unvanını büyük/küçük harf ve noktalama dahil aynen yazın.';
  if (others.length && typedCount.trim() !== count)
    errors.typedCount = `Silinecek şirket sayısını (${count}) rakamla yazın.`;
  // Spaces at the ends don't count, so '  abc  ' has a length of 3 and is refused.
  if (reason.trim().length < REASON_MIN_LENGTH)
    errors.reason = `Gerekçe en az ${REASON_MIN_LENGTH} karakter olmalıdır.`;
  // The case must match too; only spaces at the ends are forgiven.
  if (phrase.trim() !== COMPANY_DELETE_CONFIRM_TEXT)
    errors.phrase = `Onaylamak için büyük harflerle ${COMPANY_DELETE_CONFIRM_TEXT} yazın.`;
  if (!acknowledged) errors.acknowledged = 'Geri alınamazlık onayını işaretleyin.';
  return errors;
}
