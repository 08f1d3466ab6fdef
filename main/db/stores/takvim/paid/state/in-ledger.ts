// Taxes and premiums whose payment a company's ledger alone shows: many an office records it nowhere else.
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { LedgerDebit } from '../../../belge/taxes-paid.ts';
import { ledgerAccount } from '../../loaded-statements.ts';
import { type MovedPayment, shownPayment } from '../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import { paysOwnPremium } from '../payments/deadline-words.ts';

/** The same as the movement of a bank that nobody has recorded. */
const asMovement = (companyId: string, debit: LedgerDebit, title = debit.text): MovedPayment => ({
  item: shownPayment(
    { id: debit.id, companyId, title, day: debit.on, amountMinor: debit.minor, currency: 'TRY' },
    debit.isPremium ? 'manuel' : 'vergi',
  ),
  from: ledgerAccount(companyId),
  isToOffice: !debit.isPremium,
  byCode: null,
  isNotedAtEnd: debit.isNotedAtEnd,
});

/** An account of its own has each tax: that of which all sums are that its returns tell. */
function taxesOfAccounts(
  debits: readonly LedgerDebit[],
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): ReadonlyMap<string, string> {
  const taxes = new Map<string, Set<string>>();
  const ofOneTax = debits.filter(({ accountCode }) => accountCode.length > '360'.length);
  for (const deadline of ofOneTax.length ? deadlines.filter((one) => asked.toPayOf(one)) : [])
    for (const { accountCode, on, minor } of ofOneTax)
      if (asked.isAskedOn(deadline, on, minor))
        taxes.set(accountCode, (taxes.get(accountCode) ?? new Set()).add(deadline.taxType));
  return new Map([...taxes].flatMap(([code, [tax = '', ...others]]) => (others.length ? [] : [[code, tax]])));
}

/** What ledgers show as paid for taxes: whatever its words, it left for the tax office. */
export function taxesInLedger(
  companyId: string,
  debits: readonly LedgerDebit[],
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): MovedPayment[] {
  const ofTaxes = debits.filter(({ isPremium }) => !isPremium);
  const unnamed = new Set(ofTaxes.filter(({ text }) => !taxesNamedIn(text).size));
  const taxes = taxesOfAccounts(unnamed.size ? ofTaxes : [], deadlines, asked);
  return ofTaxes.map((debit) => {
    const tax = unnamed.has(debit) ? taxes.get(debit.accountCode) : undefined;
    return asMovement(companyId, debit, tax && `${debit.text} (${tax})`);
  });
}

export const premiumsInLedger = (companyId: string, debits: readonly LedgerDebit[]): MovedPayment[] =>
  debits.flatMap((debit) =>
    debit.isPremium && !paysOwnPremium(normalizeForSearch(debit.text)) ? asMovement(companyId, debit) : [],
  );
