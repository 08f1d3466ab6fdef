/*
 * Decides whether an audit scenario says anything for a company by combining the table cell of its
 * family with the data the scenario reads. The checks run from broad to narrow: the kind of books,
 * the family, then how many inputs need a balance sheet. Each answer is built as a cell and passed
 * through resultOf, so it has the same form as a plain table lookup.
 */
import { defined } from '../../money/defined.ts';
import { type BookType, bookTypeSentence, isBalanceSheetBook } from '../../sirket/companies/book-types.ts';
import { type ApplicabilityResult, cellOf, resultOf } from './applicability.ts';
import { cell } from './row.ts';
import { auditFamilyApplicabilityCode } from './rows/audit-families.ts';

/** Data that audit scenarios read and that only balance-sheet books have. */
export const BALANCE_SHEET_AUDIT_INPUTS = defined<readonly string[]>(
  ['mizan', 'onceki_mizan', 'gelir_tablosu', 'hareket_toplamlari', 'kv_beyanname'],
  'VUK md. 182: bilanço esasında tutulan defterler; KVK md. 14: kurumlar vergisi beyannamesi.',
  '1961-01-01',
);

const needsBalanceSheetBook = (input: string) => BALANCE_SHEET_AUDIT_INPUTS.value.includes(input);

/** Whether an audit scenario of the family, which reads these data, says anything of such a company. */
export function auditScenarioApplicability(
  family: string,
  inputs: readonly string[],
  bookType: BookType,
): ApplicabilityResult {
  // A family without a row is not restricted, so its scenarios apply.
  const ofFamily = cellOf(auditFamilyApplicabilityCode(family), bookType);
  if (isBalanceSheetBook(bookType) || !ofFamily)
    return resultOf(cell('uygulanir', 'Senaryo bilanço esasında tüm veri türleriyle çalışır.'));
  const { status, reason, alternative } = ofFamily;
  // This must come before the inputs are counted: "ortulu_sermaye" stays ruled out for "isletme"
  // even when a scenario reads only "profil".
  if (status === 'uygulanmaz') return resultOf(cell(status, reason));
  const dependent = inputs.filter(needsBalanceSheetBook).length;
  // The first operand matters for an empty list: 0 equals 0, and a scenario without inputs would
  // otherwise be ruled out.
  if (dependent && dependent === inputs.length)
    return resultOf(
      cell(
        'uygulanmaz',
        `${bookTypeSentence(bookType)} Senaryo yalnız mizan, gelir tablosu veya kurumlar vergisi beyannamesi verisine dayandığı için bu defter türünde uygulanmaz.`,
      ),
    );
  // One of the two inputs "mizan" and "kdv_beyan" is enough to get here.
  if (dependent)
    return resultOf(
      cell(
        'kismen',
        `${bookTypeSentence(bookType)} Senaryonun mizana dayanan kısmı hesaplanmaz; diğer veriler girildiğinde senaryo çalışır.`,
        alternative,
      ),
    );
  const independent =
    'Senaryo mizandan bağımsız veriye (hasılat, KDV, POS, e-belge, çalışan, anket; Ba-Bs yalnız Eylül 2024 öncesi dönemler) dayandığı için çalışır.';
  // The family's own reason fits only where the family applies in full; that of a partial family
  // also names scenarios that drop out, so the general sentence replaces it.
  return resultOf(cell('uygulanir', status === 'uygulanir' ? reason : independent, alternative));
}
