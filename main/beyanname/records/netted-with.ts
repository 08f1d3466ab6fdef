/*
 * Sorts a trial balance's VAT and tax-debt accounts into the lists of posted codes that a
 * NettedWith holds. Lines of 190 and the withheld-VAT accounts first pass through the voucher
 * check, then two filters divide them; tax debts are divided by the taxes that their names tell.
 */
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import { mayHoldWithheld, namedWithheld } from '#shared/beyanname/estimates/withheld-by-use.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { isAskedBack, isWithheldVat, WITHHELD_VAT_ACCOUNTS } from '#shared/vergi/kdv/carried.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { invoicedWithVat, type NettedWith } from '../../db/stores/belge/taken-back.ts';

type Books = Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>;

/** A program's vouchers tell whether invoices book on an account of refunds what their buyers withhold. */
export function namedByVouchers<Line extends Pick<ParsedMizanLine, 'accountCode' | 'accountName'>>(
  db: Db,
  mizan: Books,
  lines: readonly Line[],
): readonly Line[] {
  const journalId = heldBooks(mizan)?.journalId;
  const doubtful = journalId ? lines.filter(mayHoldWithheld).map(postedCode) : [];
  // Without a journal or a doubtful line the vouchers aren't queried, and the caller gets its own
  // array back.
  return journalId && doubtful.length
    ? namedWithheld(lines, new Set(invoicedWithVat(db, journalId, doubtful)))
    : lines;
}

export function vatNettedWith(db: Db, mizan: Books): NettedWith {
  // Both filters below must read these lines, not the stored ones, or what the vouchers told would
  // be lost.
  const held = namedByVouchers(db, mizan, linesOfAccounts(db, mizan.id, ['190', ...WITHHELD_VAT_ACCOUNTS]));
  const withheld = held.filter(isWithheldVat);
  const askedBack = held.filter(isAskedBack);
  const taxes = linesOfAccounts(db, mizan.id, [TURET_HESAPLAR.value.odenecekVergi]);
  // An account whose name tells no tax is dropped here, so it reaches neither list.
  const named = taxes.filter(({ accountName }) => taxesNamedIn(accountName).size);
  // The order of true and false decides which list is which. A name that tells VAT and another tax
  // counts as VAT only.
  const [toPay, otherTaxes] = [true, false].map((isVat) =>
    named.filter(({ accountName }) => taxesNamedIn(accountName).has('kdv') === isVat).map(postedCode),
  ) as [string[], string[]];
  return { withheld: withheld.map(postedCode), askedBack: askedBack.map(postedCode), toPay, otherTaxes };
}
